#include "net/NetworkModule.h"

#include <gtest/gtest.h>

#include "events/BridgeEvent.h"
#include "events/game/NetWorkEvents.h"
#include "net/MessageHandler.h"
#include "platform/FrameLoop.h"
#include "platform/system/Workers.h"
#include "protocol/MessageCatalogue.h"
#include "support/ErrorLines.h"
#include "support/ScriptedServer.h"

using namespace EngineCore;
using namespace QuarinGame::GameEvents;
using Platform::Bind;

namespace {

std::string ReplyToPing(const ScriptedServer::Request&) {
    return ScriptedServer::MakeResponse("msgId: " + std::to_string(MessageDefine::SCPingResponse) + "\r\n",
                                        "");
}

void WaitForReplies() {
    while (Platform::Workers::ActiveCount()) Platform::FrameLoop::RunFrame();
}

}  // namespace

TEST(NetworkModule, SendsRequestsAndPassesRepliesToTheirHandlers) {
    ScriptedServer server(ReplyToPing);
    EngineCoreEvents::BridgeEvent::GetServerAddress = Bind([&] { return server.Address(); });
    int replies = 0;
    MessageHandler::RegisterMessageHandler(MessageDefine::SCPingResponse, Bind([&] { ++replies; }));

    auto module = Platform::Make<NetworkModule>();
    module->Start();
    module->Start();  // has no further effect
    module->Update();
    auto ping = std::make_shared<CSPingRequest>();
    NetWorkEvents::SendMsg(ping);  // in the game, also shows the waiting overlay
    NetWorkEvents::SendAsyncMsg(ping);
    WaitForReplies();
    EXPECT_EQ(replies, 0);  // Handlers run in Update().
    module->Update();
    EXPECT_EQ(replies, 2);

    module->Dispose();
    NetWorkEvents::SendMsg(ping);
    WaitForReplies();
    module->Update();
    EXPECT_EQ(replies, 2);
}

TEST(NetworkModule, KeepsTheRemainingRepliesWhenAHandlerThrows) {
    ScriptedServer server(ReplyToPing);
    EngineCoreEvents::BridgeEvent::GetServerAddress = Bind([&] { return server.Address(); });
    int replies = 0;
    MessageHandler::RegisterMessageHandler(MessageDefine::SCPingResponse, Bind([&] {
                                               if (++replies == 1) throw std::runtime_error("failed");
                                           }));
    auto module = Platform::Make<NetworkModule>();
    module->Start();
    for (int i = 0; i < 3; ++i) NetWorkEvents::SendAsyncMsg(std::make_shared<CSPingRequest>());
    WaitForReplies();
    EXPECT_THROW(module->Update(), std::runtime_error);
    EXPECT_EQ(replies, 1);
    module->Update();
    EXPECT_EQ(replies, 3);
}

TEST(NetworkModule, ReportsMessagesThatItCannotSend) {
    auto module = Platform::Make<NetworkModule>();
    module->Start();
    ExpectErrorLine("no server ip");  // GetServerAddress isn't set: each test runs in its own process.
    NetWorkEvents::SendMsg(std::make_shared<CSPingRequest>());
    ExpectErrorLine("GiftItem no message Id");
    NetWorkEvents::SendMsg(std::make_shared<GiftItem>());  // only a part of other messages
}
