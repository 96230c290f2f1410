#include "support/ClientStage.h"

#include <stdexcept>
#include <utility>

#include "main/EntryScene.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/render/Device.h"
#include "platform/system/Workers.h"

using namespace Platform;

// A stage is the whole client, started for a test. tutorialMask has a bit for each group of the tutorial
// that new players have already completed.
ClientStage::ClientStage(const std::string& tutorialMask)
    : server({"--test", "--guide", tutorialMask, "--players", Folders::Data().PathOf("players.db")}) {
    // A second client in the same process would find the state of the first one, and hang.
    static bool exists = false;
    if (std::exchange(exists, true))
        throw std::logic_error("only one ClientStage per process; ./test runs each test in its own");
    // Each run starts at 2027-01-15 12:01 UTC. The Herring Festival is on then, so the city has an event.
    Clock::UseManualTime(1'800'014'460'000);
    Device::Create(Device::Kind::Counting);  // records draw calls, but draws nothing
    server.UseForClient();
    QuarinGame::LoadEntryScene();
}

ClientStage::~ClientStage() {
    FrameLoop::Quit();
    Workers::Stop();
}

void ClientStage::ReachLogin() {
    WaitFor("UI_activities_1");  // the notice board
    WaitSeconds(1);
    Tap("UI_activities_1", "Button_close");
    WaitSeconds(1);
}
void ClientStage::EnterCity() {
    ReachLogin();
    Tap("UI_login_1", "btn_play");
    WaitFor("UI_mainpanel_1", /*seconds=*/60);
    WaitSeconds(2);
}
void ClientStage::EnterCityAndCollectReward() {
    EnterCity();
    WaitFor("UI_dailyattendance");  // the daily reward
    Tap("UI_dailyattendance", "btn_buy");
    WaitFor("UI_GiftResult");
    Tap("UI_GiftResult", "btnSure");
    WaitUntilGone("UI_GiftResult");
}
