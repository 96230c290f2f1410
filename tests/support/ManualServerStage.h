#pragma once
#include <string>
#include <vector>

#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "net/Replies.h"
#include "support/ClientStage.h"
#include "support/Receive.h"
#include "ui/windows/FrameMgr.h"

// The client without any open windows. The test plays the game server: it checks the requests in `requests`
// and sends responses with Receive.
class ManualServerStage : public ClientStage {
public:
    ManualServerStage() {
        WaitFor("UI_login_1");
        Run(1);
        EngineCore::FrameMgr::Instance().HideAllFrames();
        Run(1);
        using namespace QuarinGame::GameEvents;
        NetWorkEvents::SendMsg = Platform::Bind(nullptr, [this](const NetWorkEvents::Request& request) {
            requests.push_back(std::string(request->GetDescriptor()->name()) + " " +
                               request->ShortDebugString());
        });
        NetWorkEvents::SendAsyncMsg = NetWorkEvents::SendMsg;
    }
    void Open(const std::string& window, const Platform::Value& param = {}) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam({.UIName = window, .Param = param});
        WaitFor(window);
        Run(1);
        requests.clear();
    }
    template <class Message>
    static void Receive(const Message& message) {
        ::Receive(message);
    }

    std::vector<std::string> requests;  // requests since the last window was opened
};
