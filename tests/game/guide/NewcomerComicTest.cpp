// The comic in which a new player chooses a portrait and a name. It belongs to three parts of the tutorial,
// called guides ("Guid" in names): pages 1 to 3 to guide 10000, pages 4 to 8 to 10001, and page 9 to 10002.
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "events/UIEvent.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "msg.pb.h"
#include "platform/pointer/InputField.h"
#include "support/ClientStage.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;
using namespace Platform;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
namespace Guid = GameEvents::UI_Guid_Event;

namespace {

const std::string comic = "UI_comics_newhand_new", dialog = "UI_popup_0";  // windows
const std::string nameField = "Panel_8:Panel (1):RawImage:InputField";

struct NewcomerComic : testing::Test {
    ClientStage stage;
    std::vector<int64_t> endedGuides;

    NewcomerComic() {
        stage.EnterCityAndCollectReward();
        // Replaces the guide module: when a guide ends, starts the next one.
        Guid::OnGuidNewEnd = Bind([this](int64_t guide) {
            endedGuides.push_back(guide);
            constexpr int64_t lastGuide = 10002, none = 0;
            Guid::OnGuidNewNext(guide == lastGuide ? none : guide + 1);
        });
    }
    void Open(int64_t guide) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam({.UIName = comic, .Param = guide});
        stage.WaitFor(comic);
        stage.WaitSeconds(0.2f);
    }
    // The number of the current page, such as "1/9".
    std::string Page() { return stage.Text(comic, "Text_pagenumber"); }
    // Taps the page outside its controls. This skips an animation or turns the page.
    void TapPage() {
        stage.TapAt({20, 20});
        stage.WaitSeconds(0.3f);
    }
    // Skips all animations of the page and turns it.
    void TurnPage() {
        auto page = Page();
        for (int taps = 0; Page() == page && taps < 5; ++taps) TapPage();
    }
    void ExpectAndCloseMessage(const std::string& message) {
        stage.WaitFor(dialog);
        stage.WaitSeconds(0.5f);
        EXPECT_EQ(stage.Text(dialog, "Panel_use:content"), message);
        stage.Tap(dialog, "Panel_use:one:btn0");
        stage.WaitUntilGone(dialog);
        stage.WaitSeconds(0.5f);
    }
};

TEST_F(NewcomerComic, SavesThePortraitAndTheName) {
    Open(10000);
    EXPECT_EQ(Page(), "1/9");
    TurnPage();
    TurnPage();
    EXPECT_EQ(Page(), "3/9");
    TapPage();
    EXPECT_EQ(Page(), "3/9") << "the page must not turn until a portrait is chosen";
    stage.WaitSeconds(1);
    stage.Tap(comic, "Panel_3:Panel:grid[1]");  // the second portrait
    stage.Tap(comic, "Panel_3:Panel:grid[1]:sure");
    stage.WaitSeconds(1);
    TapPage();
    ASSERT_TRUE(stage.Until([this] { return Page() == "4/9"; }, 5));
    EXPECT_THAT(endedGuides, ElementsAre(10000));
    auto newcomer = stage.Find(comic, "Panel_4:picture:newcomer")->Get<KXGUI::LazyLoadImage>();
    EXPECT_EQ(newcomer->SpriteName(), "comic_newcomer_2.png") << "must look like the chosen portrait";
    while (Page() != "8/9") TurnPage();

    TapPage();
    EXPECT_THAT(stage.Windows(), Not(Contains(dialog)))
        << "the first tap must only end the page's animations";
    stage.WaitSeconds(1);
    TapPage();
    ExpectAndCloseMessage(LocalizeModule::GetString("UI_PLAYERINFO_NICK_NULL"));
    stage.Tap(comic, nameField);
    stage.Type("十一个字的名字实在太长了");  // too long, as Chinese characters count twice
    TapPage();
    ExpectAndCloseMessage(LocalizeModule::GetString("UI_PLAYERINFO_NICK_OVERFLOW"));
    stage.Tap(comic, nameField);
    stage.Type("Ada");
    TapPage();
    ASSERT_TRUE(stage.Until([this] { return Page() == "9/9"; }, 5));
    EXPECT_THAT(endedGuides, ElementsAre(10000, 10001));
    stage.WaitSeconds(2);
    TapPage();
    EXPECT_THAT(endedGuides, ElementsAre(10000, 10001, 10002));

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
    EXPECT_THAT(endedGuides, IsEmpty());
}

TEST_F(NewcomerComic, DoesntRenameAPlayerWhoKeepsTheirName) {
    int renames = 0;
    auto send = GameEvents::NetWorkEvents::SendMsg;
    GameEvents::NetWorkEvents::SendMsg = Bind([&](const GameEvents::NetWorkEvents::Request& request) {
        renames += dynamic_cast<const CSRenameRequest*>(request.get()) != nullptr;
        send(request);
    });
    for (bool isFirstTime : {true, false}) {
        Open(10001);
        while (Page() != "8/9") TurnPage();
        stage.WaitSeconds(1);
        // The second time, the name field already contains the player's name.
        if (isFirstTime) stage.Find(comic, nameField)->Get<InputField>()->SetText("Ada");
        TapPage();
        ASSERT_TRUE(stage.Until([this] { return Page() == "9/9"; }, 5));
        EngineCore::FrameMgr::Instance().HideAllFrames();
        stage.WaitUntilGone(comic);
    }
    EXPECT_EQ(renames, 1);
}

}  // namespace
