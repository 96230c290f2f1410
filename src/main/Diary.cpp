#include "main/Diary.h"

#include <sstream>

#include "main/AutoPlayer.h"
#include "platform/Log.h"
#include "platform/system/TemporaryFolder.h"

namespace QuarinGame {

void Diary::Note(const std::string& deed) {
    constexpr size_t remembered = 40;
    m_deeds.push_back(deed);
    if (m_deeds.size() > remembered) m_deeds.pop_front();
    DebugUtil::Log(m_owner, ": ", deed);
}

std::string Diary::Circumstances() {
    std::ostringstream text;
    text << "\nwindows:";
    for (auto& window : m_player.Windows()) text << " " << window;
    auto picture = Platform::TemporaryFolder::Place() / (m_owner + ".png");
    if (m_player.SavePicture(picture)) text << "\npicture: " << picture.string();
    text << "\nlast deeds:";
    for (auto& deed : m_deeds) text << "\n" << deed;
    return text.str();
}

}  // namespace QuarinGame
