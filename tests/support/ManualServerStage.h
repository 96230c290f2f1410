#pragma once
#include <string>
#include <vector>

#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "net/Replies.h"
#include "support/ClientStage.h"
#include "support/Receive.h"
#include "ui/windows/FrameMgr.h"

// The client with all windows hidden. The test takes the place of the game server: it finds the client's
// requests in `requests`, and passes responses to the client with Receive().
class ManualServerStage : public ClientStage {
public:
    ManualServerStage() {
        WaitFor("UI_login_1");
        WaitSeconds(1);
        EngineCore::FrameMgr::Instance().HideAllFrames();
        WaitSeconds(1);
        using namespace QuarinGame::GameEvents;
        NetWorkEvents::SendMsg = Platform::Bind([this](const NetWorkEvents::Request& request) {
            requests.push_back(std::string(request->GetDescriptor()->name()) + " " +
                               request->ShortDebugString());
        });
        NetWorkEvents::SendAsyncMsg = NetWorkEvents::SendMsg;
    }
    // Opens a window, then clears `requests`.
    void Open(const std::string& window, const Platform::Value& param = {}) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam({.UIName = window, .Param = param});
        WaitFor(window);
        WaitSeconds(1);
        requests.clear();
    }
    // Passes a message to the client, as if the game server had sent it.
    template <class Message>
    static void Receive(const Message& message) {
        ::Receive(message);
    }

    // The client's requests, each as the name of the message, a space and its fields.
    std::vector<std::string> requests;
};
