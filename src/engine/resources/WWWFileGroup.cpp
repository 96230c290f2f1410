#include "engine/resources/WWWFileGroup.h"

#include <algorithm>

#include "engine/resources/WWWUtil.h"
#include "platform/Log.h"

namespace EngineCore {

using namespace Platform;

void WWWFileGroup::GetTextFile(const std::string& name, const TextCallback& callback) {
    if (name.empty()) return;
    auto sameFile = std::find_if(m_requests.begin(), m_requests.end(),
                                 [&](auto& request) { return request.file == name; });
    auto transfer =
        sameFile == m_requests.end() ? Transfer::File(WWWUtil::GetPathNew(name)) : sameFile->transfer;
    m_requests.push_back({name, callback, callback.Receiver(), transfer});
}

void WWWFileGroup::Update() {
    for (size_t i = 0; i < m_requests.size();) {
        if (!m_requests[i].transfer->IsDone()) {
            ++i;
            continue;
        }
        auto request = std::move(m_requests[i]);
        m_requests.erase(m_requests.begin() + i);
        auto& transfer = *request.transfer;
        auto text = transfer.Error().empty() ? std::optional(transfer.Bytes()) : std::nullopt;
        Guarded("text", [&] { request.callback(request.file, text); });
    }
}

}  // namespace EngineCore
