// The comic in which a new player chooses a portrait and a name. Its pages belong to guides 10000 to 10002.
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "events/UIEvent.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "msg.pb.h"
#include "platform/pointer/InputField.h"
#include "support/ClientStage.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;
using namespace Platform;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
namespace Guid = GameEvents::UI_Guid_Event;

namespace {

const std::string comic = "UI_comics_newhand_new", dialog = "UI_popup_0";

struct NewcomerComic : testing::Test {
    ClientStage stage;
    std::vector<int64_t> ended;

    NewcomerComic() {
        stage.EnterCityAndCollectReward();
        Guid::OnGuidNewEnd = Bind(nullptr, [this](int64_t guide) {
            ended.push_back(guide);
            Guid::OnGuidNewNext(guide == 10002 ? 0 : guide + 1);
        });
    }
    void Open(int64_t guide) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam({.UIName = comic, .Param = guide});
        stage.WaitFor(comic);
        stage.Run(0.2f);
    }
    std::string Page() { return stage.Text(comic, "Text_pagenumber"); }
    static std::string On(int page, const std::string& id) {
        return "Panel_" + std::to_string(page) + ":" + id;
    }
    void Tap() {
        stage.TapAt({20, 20});
        stage.Run(0.3f);
    }
    // Skips all animations of the page and turns it.
    void Turn() {
        auto page = Page();
        for (int taps = 0; Page() == page && taps < 5; ++taps) Tap();
    }
    // Expects a message and closes it.
    void Dismiss(const std::string& notice) {
        stage.WaitFor(dialog);
        stage.Run(0.5f);
        EXPECT_EQ(stage.Text(dialog, "Panel_use:content"), notice);
        stage.Tap(dialog, "Panel_use:one:btn0");
        stage.WaitUntilGone(dialog);
        stage.Run(0.5f);
    }
};

TEST_F(NewcomerComic, SavesThePortraitAndTheName) {
    Open(10000);
    EXPECT_EQ(Page(), "1/9");
    Turn();
    Turn();
    EXPECT_EQ(Page(), "3/9");
    Tap();
    EXPECT_EQ(Page(), "3/9") << "no portrait is chosen yet";
    stage.Run(1);
    stage.Tap(comic, On(3, "Panel:grid[1]"));
    stage.Tap(comic, On(3, "Panel:grid[1]:sure"));
    stage.Run(1);
    Tap();
    ASSERT_TRUE(stage.Until([this] { return Page() == "4/9"; }, 5));
    EXPECT_THAT(ended, ElementsAre(10000));
    while (Page() != "8/9") Turn();

    Tap();
    EXPECT_THAT(stage.Windows(), Not(Contains(dialog))) << "the first tap only ends the page's animations";
    stage.Run(1);
    Tap();
    Dismiss("A badge needs a name.");
    stage.Tap(comic, On(8, "Panel (1):RawImage:InputField"));
    stage.Type("十一个字的名字实在太长了");  // Chinese characters count twice.
    Tap();
    Dismiss("That name does not fit on the badge.");
    stage.Find(comic, On(8, "Panel (1):RawImage:InputField"))->Get<InputField>()->SetText("");
    stage.Tap(comic, On(8, "Panel (1):RawImage:InputField"));
    stage.Type("Ada");
    Tap();
    ASSERT_TRUE(stage.Until([this] { return Page() == "9/9"; }, 5));
    EXPECT_THAT(ended, ElementsAre(10000, 10001));
    stage.Run(2);
    Tap();
    EXPECT_THAT(ended, ElementsAre(10000, 10001, 10002));

    auto player = GlobalInfo::MY_PLAYER_INFO();
    EXPECT_EQ(player->PlayerNickName(), "Ada");
    EXPECT_EQ(player->PlayerIcon(), "image_player_size1_2.png");
}

TEST_F(NewcomerComic, ContinuesAtTheFirstPageOfTheGuide) {
    Open(10001);
    EXPECT_EQ(Page(), "4/9");
    EngineCore::FrameMgr::Instance().HideAllFrames();
    stage.WaitUntilGone(comic);
    Open(10002);
    EXPECT_EQ(Page(), "9/9");
    EXPECT_THAT(ended, IsEmpty());
}

TEST_F(NewcomerComic, DoesntRenameAPlayerWhoKeepsTheirName) {
    int renames = 0;
    auto send = GameEvents::NetWorkEvents::SendMsg;
    GameEvents::NetWorkEvents::SendMsg =
        Bind(nullptr, [&](const GameEvents::NetWorkEvents::Request& request) {
            renames += dynamic_cast<const CSRenameRequest*>(request.get()) != nullptr;
            send(request);
        });
    for (bool isFirstTime : {true, false}) {
        Open(10001);
        while (Page() != "8/9") Turn();
        stage.Run(1);
        if (isFirstTime)
            stage.Find(comic, On(8, "Panel (1):RawImage:InputField"))->Get<InputField>()->SetText("Ada");
        Tap();
        ASSERT_TRUE(stage.Until([this] { return Page() == "9/9"; }, 5));
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.WaitUntilGone(comic);
    }
    EXPECT_EQ(renames, 1);
}

}  // namespace
