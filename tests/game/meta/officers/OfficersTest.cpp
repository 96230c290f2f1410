// The officers' window, connected to a game server.
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/OfficerTables.h"
#include "events/game/NetWorkEvents.h"
#include "main/TextOverflows.h"
#include "net/MessageHandler.h"
#include "platform/pointer/Controls.h"
#include "support/ClientStage.h"

using namespace QuarinGame;
using testing::ElementsAre;

namespace {

const std::string window = "UI_Police", upgrade = "Right_Root:Upgrade:", detail = "Right_Root:detail:";

struct Officers : testing::Test {
    ClientStage stage;

    Officers() { stage.ComeHome(); }
    void Open(const std::map<int64_t, int32_t>& props) {
        for (auto& [prop, count] : props) stage.GetProp(prop, count);
        stage.Run(1);
        stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_2");
        stage.WaitFor(window);
        stage.Run(1);
    }
    void Turn(int page) {
        stage.Tap(window, "leftBtn:" + std::to_string(page));
        stage.Run(0.5f);
    }
    bool Shows(const std::string& id) { return stage.Find(window, id)->IsActive(); }
    std::vector<bool> PageBadges() {
        std::vector<bool> badges;
        for (int i = 0; i < 7; ++i) badges.push_back(Shows("leftBtn:" + std::to_string(i) + ":ImgWarn"));
        return badges;
    }
    bool CanPress(const std::string& button) {
        return Shows(upgrade + button) &&
               stage.Find(window, upgrade + button)->Get<Platform::Button>()->IsInteractable();
    }
    static int32_t LevelOf(int64_t officer) {
        auto own = GlobalInfo::MY_PLAYER_INFO()->GetOfficerInfo(officer);
        return own ? own->level() : 0;
    }
};

// A patrol officer, not employed at first.
constexpr int64_t blum = 3;

TEST_F(Officers, CanBeEmployedAndPromoted) {
    Open({{201, 1}, {202, 1}, {203, 1}, {204, 1}, {205, 1}, {211, 1}});
    std::vector<bool> pages(7);  // the first one lists all officers
    for (auto* officer : ConfOfficer::Array())
        if (officer->unlockFormula == ConfOfficer::Get(blum)->unlockFormula && LevelOf(officer->id) == 0)
            pages[0] = pages[officer->profession + 1] = true;
    EXPECT_EQ(PageBadges(), pages);
    Turn(2);
    stage.Tap(window, "Panel:grid[1]");
    EXPECT_EQ(stage.Text(window, upgrade + "Image_Level:title"), "Teddy Blum");
    ASSERT_TRUE(CanPress("btnEmploy"));
    EXPECT_TRUE(Shows(upgrade + "Panel_Items:Image0"));
    EXPECT_FALSE(Shows(upgrade + "Panel_Items:Image1")) << "none of these is needed";
    stage.Tap(window, upgrade + "btnEmploy");
    stage.Run(1);
    EXPECT_EQ(LevelOf(blum), 1);
    EXPECT_FALSE(Shows(upgrade + "btnEmploy"));
    EXPECT_TRUE(Shows(upgrade + "Effect_Root:UI_jingyuanpaiqian_xunzhang01"));
    EXPECT_THAT(PageBadges(), testing::Each(false));
    EXPECT_FALSE(CanPress("btnUpgrade"));

    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_0");
    Open({{211, 2}, {212, 1}});
    Turn(2);
    stage.Tap(window, "Panel:grid[1]");
    ASSERT_TRUE(CanPress("btnUpgrade"));
    stage.Tap(window, upgrade + "btnUpgrade");
    stage.Run(1);
    EXPECT_EQ(LevelOf(blum), 2);
    EXPECT_EQ(stage.Text(window, upgrade + "Panel_Items:Image0:Text_Num"), "0");
    EXPECT_TRUE(Shows(upgrade + "btnUpgrade"));
    EXPECT_FALSE(CanPress("btnUpgrade"));
}

TEST_F(Officers, SecondTapOnHireDoesNotPromote) {
    Open({{201, 1}, {202, 1}, {203, 1}, {204, 1}, {205, 1}, {211, 3}, {212, 1}});
    Turn(2);
    stage.Tap(window, "Panel:grid[1]");
    auto at = stage.CentreOf(*stage.Find(window, upgrade + "btnEmploy"));
    stage.TapAt(at);
    stage.Run(0.1f);
    stage.TapAt(at);
    stage.Run(1);
    EXPECT_EQ(LevelOf(blum), 1);
    stage.TapAt(at);
    stage.Run(1);
    EXPECT_EQ(LevelOf(blum), 2);
}

TEST_F(Officers, CanBePromotedOneRightAfterTheOther) {
    Open({{201, 1}, {202, 1}, {203, 1}, {204, 1}, {205, 1}, {211, 9}, {212, 9}});
    int promoted = 0;
    for (int i = 0; i < 4; ++i) {
        stage.Tap(window, "Panel:grid[" + std::to_string(i) + "]");
        if (!CanPress("btnUpgrade")) continue;
        stage.TapAt(stage.CentreOf(*stage.Find(window, upgrade + "btnUpgrade")));
        stage.Run(1);
        promoted += Shows(upgrade + "Effect_Root:UI_jingyuanpaiqian_xunzhang01");
    }
    EXPECT_EQ(promoted, 2);
}

TEST_F(Officers, SkillTextsOfAllRanksFitIntoThePanel) {
    Open({});
    for (auto* language : {"en_GB.UTF-8", "zh_CN.UTF-8"}) {
        setenv("LC_ALL", language, 1);
        LocalizeModule::InitLocalizeLanguage();
        for (int level = 1; level <= ConfOfficer::highestLevel; ++level) {
            std::vector<PlayerInfo::Officer> all;
            for (auto* row : ConfOfficer::Array()) {
                auto own = std::make_shared<OfficerInfo>();
                own->set_officerid(row->id);
                own->set_level(level);
                all.push_back(own);
            }
            GlobalInfo::MY_PLAYER_INFO()->SetOfficerInfos(all);
            for (size_t i = all.size(); i-- > 0;) {  // the first one is chosen already
                stage.Tap(window, "Panel:grid[" + std::to_string(i) + "]");
                EXPECT_THAT(FindTextOverflows(), testing::IsEmpty());
                stage.Tap(window, upgrade + "btnBack");
                EXPECT_THAT(FindTextOverflows(), testing::IsEmpty());
            }
        }
    }
}

TEST_F(Officers, HaveABadgeIfTheyCanBeEmployed) {
    Open({{201, 1}, {202, 1}, {203, 1}, {204, 1}, {205, 1}, {211, 3}});
    std::vector<std::string> marked;
    for (int i = 0; i < 8; ++i) {
        auto face = "Panel:grid[" + std::to_string(i) + "]";
        if (!Shows(face + ":ImgWarn")) continue;
        stage.Tap(window, face);
        marked.push_back(stage.Text(window, upgrade + "Image_Level:title"));
        EXPECT_TRUE(CanPress("btnEmploy"));
    }
    EXPECT_THAT(marked, ElementsAre("Juno Pike", "Ambrose Vell", "Teddy Blum"));
}

TEST_F(Officers, GreyButtonsSendNoRequest) {
    Open({});
    int asked = 0;
    GameEvents::NetWorkEvents::SendMsg = Platform::Bind(nullptr, [&] { ++asked; });
    for (auto [face, button] : {std::pair("Panel:grid[0]", "btnUpgrade"), {"Panel:grid[2]", "btnEmploy"}}) {
        stage.Tap(window, face);
        ASSERT_TRUE(Shows(upgrade + button));
        stage.Tap(window, upgrade + button);
        EXPECT_EQ(asked, 0) << button;
    }
}

TEST_F(Officers, EffectOfAPromotionDependsOnTheLevel) {
    Open({});
    for (auto [level, medal] : {std::pair(4, 1), {5, 2}, {6, 2}, {7, 3}, {9, 4}, {10, 4}}) {
        auto own = std::make_shared<OfficerInfo>();
        own->set_officerid(1);
        own->set_level(level);
        GlobalInfo::MY_PLAYER_INFO()->SetOfficerInfos({own});
        auto promoted = std::make_shared<SCOfficerUpdateResponse>();
        promoted->set_result(1);
        EngineCore::MessageHandler::Call(1512, promoted);
        EngineCore::MessageHandler::Call(1202, std::make_shared<SCPlayerPropResponse>());
        for (int i = 1; i <= 4; ++i)
            EXPECT_EQ(Shows(upgrade + "Effect_Root:UI_jingyuanpaiqian_xunzhang0" + std::to_string(i)),
                      i == medal)
                << level;
        EXPECT_EQ(Shows(upgrade + "btnUpgrade"), level < 10);
        EXPECT_EQ(Shows(upgrade + "Panel_Tools:Image0"), level < 10);
    }
}

TEST_F(Officers, PanelsShowPropsAbilitiesAndTraits) {
    Open({});
    auto part = stage.Find(window, upgrade + "Panel_Items:Image0:Icon");
    stage.Press(stage.CentreOf(*part));
    stage.Run(0.6f);
    EXPECT_TRUE(Shows(upgrade + "Panel_Tools:Tips_BG"));
    EXPECT_EQ(stage.Text(window, upgrade + "Panel_Tools:Tips_BG:BG:Text_number"), "0 / 2");
    stage.Release();
    stage.Run(0.1f);
    EXPECT_FALSE(Shows(upgrade + "Panel_Tools:Tips_BG"));

    stage.Tap(window, upgrade + "btnBack");
    EXPECT_EQ(stage.Text(window, detail + "Image_Head:title"), "Maple Finch");
    EXPECT_EQ(stage.Text(window, detail + "Ability:Text_Observation:Text"), "24");
    EXPECT_TRUE(Shows(detail + "Image_key2"));
    EXPECT_FALSE(Shows(detail + "Image_key3")) << "three traits";
    stage.Tap(window, detail + "btnBack");
    EXPECT_TRUE(Shows(upgrade + "btnUpgrade"));
}

TEST_F(Officers, WithoutASkillShowNone) {
    for (auto* officer : ConfOfficer::Array())
        if (officer->id != 1) const_cast<ConfOfficer*>(officer)->skillId = 0;
    Open({});
    for (int officer : {0, 1}) {
        stage.Tap(window, "Panel:grid[" + std::to_string(officer) + "]");
        stage.Tap(window, upgrade + "btnBack");
        EXPECT_EQ(Shows(detail + "miaosu:skill_icon"), officer == 0);
    }
    EXPECT_EQ(stage.Text(window, detail + "miaosu:Tips"), "");
}

}  // namespace
