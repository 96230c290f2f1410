// Tests the officers' window with a real game server, and then functions for officers without the window.
// Players employ officers to help them in searches for hidden objects.
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/OfficerTables.h"
#include "events/game/NetWorkEvents.h"
#include "game/common/PoliceDispatchManager.h"
#include "game/common/PoliceUILogicAssist.h"
#include "game/common/SkillUtil.h"
#include "main/TextOverflows.h"
#include "platform/pointer/Controls.h"
#include "support/ManualServerStage.h"

using namespace QuarinGame;
using testing::ElementsAre;

namespace {

// The main screen with two of its tabs, and the officers' window.
const std::string mainScreen = "UI_mainpanel_1", cityTab = "Panel_down:grid:Toggle_0",
                  officersTab = "Panel_down:grid:Toggle_2", window = "UI_Police";
// The window has two panels for the chosen officer: "upgrade" employs or promotes them, and "detail"
// describes them. Choosing an officer opens "upgrade". The button "btnBack" of each panel opens the other.
const std::string upgrade = "Right_Root:Upgrade:", detail = "Right_Root:detail:";
// Four effects mark new levels. This one is for the levels 1 to 4.
const std::string promotionEffect = upgrade + "Effect_Root:UI_jingyuanpaiqian_xunzhang01";

// Players employ and promote officers with props: tools (201 to 205), which they keep, and parts, which are
// used up. A formula lists the props that are needed to reach a level.
using Props = std::map<int64_t, int32_t>;                        // how many of each prop, by its id
constexpr int64_t letterOfReference = 211, promotionPart = 212;  // parts
Props ToolsAnd(const Props& parts) {
    Props props{{201, 1}, {202, 1}, {203, 1}, {204, 1}, {205, 1}};
    props.insert(parts.begin(), parts.end());
    return props;
}

struct Officers : testing::Test {
    ClientStage stage;  // with a real server

    Officers() { stage.EnterCityAndCollectReward(); }  // The daily reward would cover the main screen.
    // Gives the player some props and opens the window.
    void Open(const Props& props) {
        for (auto& [prop, count] : props) stage.AddProp(prop, count);
        stage.WaitSeconds(1);
        stage.Tap(mainScreen, officersTab);
        stage.WaitFor(window);
        stage.WaitSeconds(1);
    }
    void SelectPage(int page) {
        stage.Tap(window, "leftBtn:" + std::to_string(page));
        stage.WaitSeconds(0.5f);
    }
    bool Shows(const std::string& id) { return stage.Find(window, id)->IsActive(); }
    // The first page lists all officers, each other page one profession.
    static constexpr int pageCount = 7;
    // Which pages have a red badge.
    std::vector<bool> PageBadges() {
        std::vector<bool> badges;
        for (int i = 0; i < pageCount; ++i)
            badges.push_back(Shows("leftBtn:" + std::to_string(i) + ":ImgWarn"));
        return badges;
    }
    bool CanPress(const std::string& button) {
        return Shows(upgrade + button) &&
               stage.Find(window, upgrade + button)->Get<Platform::Button>()->IsInteractable();
    }
    // The officer's level; 0 if they aren't employed.
    static int32_t LevelOf(int64_t officer) {
        auto record = GlobalInfo::MY_PLAYER_INFO()->GetOfficerInfo(officer);
        return record ? record->level() : 0;
    }
};

// An officer who isn't employed at first, and where to find them.
constexpr int64_t blum = 3;
constexpr int patrolPage = 2;
const std::string blumsRow = "Panel:grid[1]";

TEST_F(Officers, CanBeEmployedAndPromoted) {
    Open(ToolsAnd({{letterOfReference, 1}}));
    // Badges mark the pages of all officers who can be employed with the same props as Blum.
    std::vector<bool> expected(pageCount);
    for (auto* officer : ConfOfficer::Array())
        if (officer->unlockFormula == ConfOfficer::Get(blum)->unlockFormula && LevelOf(officer->id) == 0)
            expected[0] = expected[officer->profession + 1] = true;
    EXPECT_EQ(PageBadges(), expected);
    SelectPage(patrolPage);
    stage.Tap(window, blumsRow);
    EXPECT_EQ(stage.Text(window, upgrade + "Image_Level:title"), LocalizeModule::GetString("officer.blum"));
    ASSERT_TRUE(CanPress("btnEmploy"));
    EXPECT_TRUE(Shows(upgrade + "Panel_Items:Image0"));
    EXPECT_FALSE(Shows(upgrade + "Panel_Items:Image1"))
        << "must show only the one kind of parts that is needed";
    stage.Tap(window, upgrade + "btnEmploy");
    stage.WaitSeconds(1);
    EXPECT_EQ(LevelOf(blum), 1);
    EXPECT_FALSE(Shows(upgrade + "btnEmploy"));
    EXPECT_TRUE(Shows(promotionEffect));
    EXPECT_THAT(PageBadges(), testing::Each(false));
    EXPECT_FALSE(CanPress("btnUpgrade")) << "must be disabled when no parts are left";

    stage.Tap(mainScreen, cityTab);                      // closes the officers' window
    Open({{letterOfReference, 2}, {promotionPart, 1}});  // the parts for level 2
    SelectPage(patrolPage);
    stage.Tap(window, blumsRow);
    ASSERT_TRUE(CanPress("btnUpgrade"));
    stage.Tap(window, upgrade + "btnUpgrade");
    stage.WaitSeconds(1);
    EXPECT_EQ(LevelOf(blum), 2);
    EXPECT_EQ(stage.Text(window, upgrade + "Panel_Items:Image0:Text_Num"), "0")
        << "must show that no letters are left";
    EXPECT_TRUE(Shows(upgrade + "btnUpgrade"));
    EXPECT_FALSE(CanPress("btnUpgrade"));
}

// After an officer was employed, the button for promotions appears at the same position.
TEST_F(Officers, ADoubleTapOnEmployDoesNotPromote) {
    Open(ToolsAnd({{letterOfReference, 3}, {promotionPart, 1}}));  // for both levels
    SelectPage(patrolPage);
    stage.Tap(window, blumsRow);
    auto button = stage.CentreOf(*stage.Find(window, upgrade + "btnEmploy"));
    stage.TapAt(button);
    stage.WaitSeconds(0.1f);  // a double tap
    stage.TapAt(button);
    stage.WaitSeconds(1);
    EXPECT_EQ(LevelOf(blum), 1);
    stage.TapAt(button);  // a later tap promotes
    stage.WaitSeconds(1);
    EXPECT_EQ(LevelOf(blum), 2);
}

TEST_F(Officers, CanBePromotedOneRightAfterTheOther) {
    Open(ToolsAnd({{letterOfReference, 9}, {promotionPart, 9}}));
    int promoted = 0;
    for (int i = 0; i < 4; ++i) {  // Employed officers are listed first.
        stage.Tap(window, "Panel:grid[" + std::to_string(i) + "]");
        if (!CanPress("btnUpgrade")) continue;
        stage.TapAt(stage.CentreOf(*stage.Find(window, upgrade + "btnUpgrade")));
        stage.WaitSeconds(1);
        promoted += Shows(promotionEffect);
    }
    EXPECT_EQ(promoted, 2) << "must promote both officers that new players have";
}

TEST_F(Officers, SkillTextsOfAllLevelsFitIntoThePanel) {
    Open({});
    for (auto* language : {"en_GB.UTF-8", "zh_CN.UTF-8"}) {
        setenv("LC_ALL", language, /*overwrite=*/1);
        LocalizeModule::InitLocalizeLanguage();
        for (int level = 1; level <= ConfOfficer::highestLevel; ++level) {
            std::vector<PlayerInfo::Officer> all;
            for (auto* row : ConfOfficer::Array()) {
                auto record = std::make_shared<OfficerInfo>();
                record->set_officerid(row->id);
                record->set_level(level);
                all.push_back(record);
            }
            GlobalInfo::MY_PLAYER_INFO()->SetOfficerInfos(all);
            // Start with the last officer: tapping the first, who is already chosen, would change nothing.
            for (size_t i = all.size(); i-- > 0;) {
                stage.Tap(window, "Panel:grid[" + std::to_string(i) + "]");
                EXPECT_THAT(FindTextOverflows(), testing::IsEmpty());
                stage.Tap(window, upgrade + "btnBack");
                EXPECT_THAT(FindTextOverflows(), testing::IsEmpty());
            }
        }
    }
}

TEST_F(Officers, HaveABadgeIfTheyCanBeEmployed) {
    Open(ToolsAnd({{letterOfReference, 3}}));  // The best officers also need other parts.
    std::vector<std::string> namesWithBadge;
    for (int i = 0; i < 8; ++i) {  // all officers
        auto row = "Panel:grid[" + std::to_string(i) + "]";
        if (!Shows(row + ":ImgWarn")) continue;
        stage.Tap(window, row);
        namesWithBadge.push_back(stage.Text(window, upgrade + "Image_Level:title"));
        EXPECT_TRUE(CanPress("btnEmploy"));
    }
    EXPECT_THAT(namesWithBadge, ElementsAre(LocalizeModule::GetString("officer.pike"),
                                            LocalizeModule::GetString("officer.vell"),
                                            LocalizeModule::GetString("officer.blum")));
}

TEST_F(Officers, GreyButtonsSendNoRequest) {
    Open({});
    int requests = 0;
    GameEvents::NetWorkEvents::SendMsg = Platform::Bind([&] { ++requests; });
    // The first officer is employed, and the third one isn't.
    for (auto [row, button] : {std::pair("Panel:grid[0]", "btnUpgrade"), {"Panel:grid[2]", "btnEmploy"}}) {
        stage.Tap(window, row);
        ASSERT_TRUE(Shows(upgrade + button));
        stage.Tap(window, upgrade + button);
        EXPECT_EQ(requests, 0) << button;
    }
}

TEST_F(Officers, ShowAnEffectForANewLevelAndNoButtonAtTheHighest) {
    Open({});
    for (auto [level, expectedEffect] : {std::pair(4, 1), {5, 2}, {6, 2}, {7, 3}, {9, 4}, {10, 4}}) {
        SCOPED_TRACE(level);
        // To reach any level, the test makes up the server's replies. The second one updates the panel.
        auto record = std::make_shared<OfficerInfo>();
        record->set_officerid(1);
        record->set_level(level);
        GlobalInfo::MY_PLAYER_INFO()->SetOfficerInfos({record});
        SCOfficerUpdateResponse promoted;
        promoted.set_result(1);  // success
        Receive(promoted);
        Receive(SCPlayerPropResponse());
        for (int i = 1; i <= 4; ++i)
            EXPECT_EQ(Shows(upgrade + "Effect_Root:UI_jingyuanpaiqian_xunzhang0" + std::to_string(i)),
                      i == expectedEffect);
        bool canBePromoted = level < ConfOfficer::highestLevel;
        EXPECT_EQ(Shows(upgrade + "btnUpgrade"), canBePromoted);
        EXPECT_EQ(Shows(upgrade + "Panel_Tools:Image0"), canBePromoted);
    }
}

TEST_F(Officers, PanelsShowPropsAbilitiesAndTraits) {
    Open({});
    // While an icon is held, a tool tip shows how many of the prop the player has and needs.
    auto part = stage.Find(window, upgrade + "Panel_Items:Image0:Icon");
    stage.Press(stage.CentreOf(*part));
    stage.WaitSeconds(0.6f);
    EXPECT_TRUE(Shows(upgrade + "Panel_Tools:Tips_BG"));
    EXPECT_EQ(stage.Text(window, upgrade + "Panel_Tools:Tips_BG:BG:Text_number"), "0 / 2");
    stage.Release();
    stage.WaitSeconds(0.1f);
    EXPECT_FALSE(Shows(upgrade + "Panel_Tools:Tips_BG"));

    stage.Tap(window, upgrade + "btnBack");
    EXPECT_EQ(stage.Text(window, detail + "Image_Head:title"), LocalizeModule::GetString("officer.finch"));
    EXPECT_EQ(stage.Text(window, detail + "Ability:Text_Observation:Text"), "24");
    // The officer has three traits. The first one is Image_key0.
    EXPECT_TRUE(Shows(detail + "Image_key2"));
    EXPECT_FALSE(Shows(detail + "Image_key3"));
    stage.Tap(window, detail + "btnBack");
    EXPECT_TRUE(Shows(upgrade + "btnUpgrade"));
}

TEST_F(Officers, WithoutASkillShowNone) {
    constexpr int64_t finch = 1;  // the first officer in the list, whose skill is kept
    for (auto* officer : ConfOfficer::Array())
        if (officer->id != finch) const_cast<ConfOfficer*>(officer)->skillId = 0;  // changes the loaded table
    Open({});
    for (int row : {0, 1}) {
        stage.Tap(window, "Panel:grid[" + std::to_string(row) + "]");
        stage.Tap(window, upgrade + "btnBack");
        EXPECT_EQ(Shows(detail + "miaosu:skill_icon"), row == 0);  // "miaosu" means description
    }
    EXPECT_EQ(stage.Text(window, detail + "miaosu:Tips"), "");
}

struct OfficersWithoutWindow : testing::Test {
    ManualServerStage stage;  // the tests send the replies of the server

    OfficersWithoutWindow() {
        GlobalInfo::MY_PLAYER_ID = 7;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(7));
    }
};

TEST_F(OfficersWithoutWindow, AreListedWithTheEmployedOnesFirst) {
    using namespace PoliceUILogicAssist;
    SCOfficerListResponse reply;
    auto all = GetAllOfficers();
    ASSERT_GE(all.size(), 3u);
    for (size_t i = 1; i < all.size(); ++i) EXPECT_GE(all[i - 1].m_data->quality, all[i].m_data->quality);
    // Employ the last two officers of the list.
    auto last = all.back().m_data, beforeLast = all[all.size() - 2].m_data;
    for (auto [officer, level] : {std::pair(last, 2), {beforeLast, 1}}) {
        auto* record = reply.add_officers();
        record->set_officerid(officer->id);
        record->set_level(level);
    }
    Receive(reply);
    auto sorted = GetOfficerByPageType(ENUM_PAGE_TYPE::E_ALL);
    EXPECT_EQ(sorted.size(), all.size());
    EXPECT_THAT((std::vector{sorted[0].m_data, sorted[1].m_data}),
                testing::UnorderedElementsAre(last, beforeLast));
    auto colleagues = GetOfficerByPageType(static_cast<ENUM_PAGE_TYPE>(last->profession + 1));
    ASSERT_FALSE(colleagues.empty());
    EXPECT_EQ(colleagues[0].m_data, last);
    for (auto& officer : colleagues) EXPECT_EQ(officer.m_data->profession, last->profession);
    EXPECT_TRUE(GetOfficerByPageType(ENUM_PAGE_TYPE::E_INVALID).empty());
}

// Unknown levels have the highest skill, but no formula. So does level 0, which means that the officer isn't
// employed. But its description and its rank icon are those of level 1.
TEST_F(OfficersWithoutWindow, TheLevelDeterminesSkillFormulaAndRankIcon) {
    auto& finch = *ConfOfficer::Get(1);
    struct {
        int32_t level;
        int64_t skill;
        bool hasFormula, isDescribed;
    } cases[] = {{0, finch.level10SkillId, false, true},   {1, finch.skillId, true, true},
                 {2, finch.level2SkillId, true, true},     {10, finch.level10SkillId, true, true},
                 {11, finch.level10SkillId, false, false}, {-1, finch.level10SkillId, false, false}};
    for (auto& c : cases) {
        std::string icon, text;
        EXPECT_EQ(SkillTools::GetSkillIdByLevel(finch, c.level), c.skill) << c.level;
        EXPECT_EQ(PoliceUILogicAssist::GetCombineInfo(finch, c.level) != nullptr, c.hasFormula) << c.level;
        EXPECT_EQ(SkillUtil::GetCurLevelSkillIconAndDesc(1, c.level, icon, text), c.isDescribed) << c.level;
        EXPECT_EQ(icon.empty(), !c.isDescribed) << c.level;
    }
    EXPECT_EQ(PoliceUILogicAssist::GetPoliceRankIcon(0), PoliceUILogicAssist::GetPoliceRankIcon(1));
}

// Officers who help in a search for hidden objects. Each has a slot, but their list has an order of its own:
// a new officer takes the position that became free last. If none is free, they come last.
TEST(OfficerDispatch, ANewOfficerTakesThePositionOfTheLastOneRemoved) {
    auto& dispatch = PoliceDispatchManager::Instance();
    for (int slot : {0, 1, 2, 3}) EXPECT_TRUE(dispatch.AddDispatch(slot, /*officerId=*/10 + slot));
    EXPECT_FALSE(dispatch.AddDispatch(0, 12)) << "an officer must not take two slots";
    EXPECT_TRUE(dispatch.AddDispatch(1, 21));  // replaces officer 11
    dispatch.RemoveDispath(0);
    dispatch.RemoveDispath(2);
    EXPECT_THAT(dispatch.GetAllDispathOfficersID(), ElementsAre(21, 13));
    dispatch.AddDispatch(0, 30);  // takes the third position, which became free last
    dispatch.AddDispatch(2, 10);  // takes the first position
    dispatch.AddDispatch(4, 40);  // no position is free: comes last
    EXPECT_THAT(dispatch.GetAllDispathOfficersID(), ElementsAre(10, 21, 30, 13, 40));
    dispatch.Clear();
    dispatch.AddDispatch(3, 13);
    EXPECT_THAT(dispatch.GetAllDispathOfficersID(), ElementsAre(13));
}

}  // namespace
