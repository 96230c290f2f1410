#include "main/ActionLog.h"

#include <sstream>

#include "main/AutoPlayer.h"
#include "platform/Log.h"
#include "platform/system/TemporaryFolder.h"

namespace QuarinGame {

void ActionLog::Add(const std::string& action) {
    constexpr size_t maxActions = 40;
    m_actions.push_back(action);
    if (m_actions.size() > maxActions) m_actions.pop_front();
    DebugUtil::Log(m_owner, ": ", action);
}

std::string ActionLog::Report() {
    std::ostringstream text;
    text << "\nwindows:";
    for (auto& window : m_player.Windows()) text << " " << window;
    auto picture = Platform::TemporaryFolder::DefaultParent() / (m_owner + ".png");
    if (m_player.SavePicture(picture)) text << "\npicture: " << picture.string();
    text << "\nlast actions:";
    for (auto& action : m_actions) text << "\n" << action;
    return text.str();
}

}  // namespace QuarinGame
