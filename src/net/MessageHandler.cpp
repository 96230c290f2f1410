#include "net/MessageHandler.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

namespace EngineCore {

namespace {

struct Registration {
    MessageHandler::Handler func;
    Platform::AnyRef receiver;  // keeps the receiver in memory
};
// By message id. Never destroyed: destroying receivers during the exit of the process could access objects
// that are gone.
auto& m_messageHandlerDict = *new std::unordered_map<int32_t, std::vector<Registration>>;

void Remove(int32_t msgid, const MessageHandler::Handler& func) {
    auto found = m_messageHandlerDict.find(msgid);
    if (found == m_messageHandlerDict.end()) return;
    std::erase_if(found->second, [&](const Registration& entry) { return entry.func == func; });
}

// Removes handlers whose receiver was retired (disposed) without unregistering. Otherwise the receiver, such
// as a closed window, would stay in memory.
void RemoveRetired() {
    for (auto& [id, list] : m_messageHandlerDict)
        std::erase_if(list, [](const Registration& entry) { return !entry.func.IsCallable(); });
}

}  // namespace

void MessageHandler::RegisterMessageHandler(int32_t msgid, const Handler& func) {
    RemoveRetired();
    Remove(msgid, func);
    m_messageHandlerDict[msgid].push_back({func, func.Receiver()});
}

void MessageHandler::UnRegisterMessageHandler(int32_t msgid, const Handler& func) { Remove(msgid, func); }

void MessageHandler::Call(int32_t msgid, const Reply& msg) {
    auto found = m_messageHandlerDict.find(msgid);
    if (found == m_messageHandlerDict.end()) return;
    auto list = found->second;  // a copy: handlers may register and unregister
    for (auto& entry : list) entry.func(msg);
}

}  // namespace EngineCore
