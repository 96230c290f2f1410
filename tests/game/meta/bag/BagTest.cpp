// Tests the bag window with a real game server.
#include <gmock/gmock.h>

#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "config/tables/PropTables.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/SkillEvents.h"
#include "game/meta/bag/BagHelper.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/TablesFile.h"

using namespace QuarinGame;
using namespace GameEvents;
using testing::Contains;
using testing::ElementsAre;

namespace {

const std::string bag = "UI_bag_1", dialog = "UI_bag_useprop", single = "miaosu:btnMultiFunc";

struct Bag : testing::Test {
    ClientStage stage;

    // Gives the player some props, beside those that every new player has, and opens the bag.
    void Open(const std::map<int64_t, int32_t>& props) {
        stage.ComeHome();
        for (auto& [prop, count] : props) stage.GetProp(prop, count);
        stage.Run(1);
        stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_3");
        stage.WaitFor(bag);
        stage.Run(1);
    }
    void Turn(const std::string& page) {
        stage.Tap(bag, "leftBtn:" + page);
        stage.Run(0.5f);
    }
    std::vector<std::string> Stacks() {
        std::vector<std::string> counts;
        auto rows = stage.Find(bag, "Panel:grid")->ChildCount() - 1;
        for (size_t i = 0; i < rows; ++i)
            counts.push_back(stage.Text(bag, "Panel:grid[" + std::to_string(i) + "]:Text"));
        return counts;
    }
    void Confirm() {
        stage.Tap(dialog, "Button_continue");
        stage.WaitUntilGone(dialog);
        stage.Run(1);
    }
    bool Shows(const std::string& id) { return stage.Find(bag, id)->IsActive(); }
    static int32_t Coins() { return GlobalInfo::MY_PLAYER_INFO()->Coin(); }
};

TEST_F(Bag, SellsAPartOfAStack) {
    Open({{201, 120}});
    Turn("btnPieces");
    EXPECT_THAT(Stacks(), ElementsAre("99", "21"));
    stage.Tap(bag, "Panel:grid[1]");
    EXPECT_EQ(stage.Text(bag, "detail:Image:sum"), "x21");
    EXPECT_FALSE(Shows("miaosu:btnSale")) << "one button is enough";
    EXPECT_EQ(stage.Text(bag, single), "Sale");
    stage.Tap(bag, single);
    stage.WaitFor(dialog);
    EXPECT_EQ(stage.Text(dialog, "title"), "Sale Prop");
    stage.Tap(dialog, "btnMax");
    stage.Tap(dialog, "btnAdd");
    EXPECT_EQ(stage.Text(dialog, "Imagenumber:Text"), "21");
    for (int i = 0; i < 18; ++i) stage.Tap(dialog, "btnReduce");
    EXPECT_EQ(stage.Text(dialog, "income:number"), "15");
    int32_t coins = Coins();
    Confirm();
    EXPECT_EQ(Coins(), coins + 15);
    EXPECT_THAT(Stacks(), ElementsAre("99", "18"));
}

TEST_F(Bag, ShowsPropsThatArriveWhileItIsOpen) {
    Open({});
    stage.GetProp(201, 37);
    stage.Run(1);
    GlobalInfo::MY_PLAYER_INFO()->SyncPlayerBag();
    stage.Run(1);
    EXPECT_THAT(Stacks(), Contains("37"));
}

TEST_F(Bag, ARefusedSaleBringsNoCoins) {
    Open({{201, 2}});
    Turn("btnPieces");
    auto elsewhere = std::make_shared<PlayerPropSellRequest>();
    auto* sold = elsewhere->add_playerprops();
    sold->set_propid(201);
    sold->set_count(2);
    NetWorkEvents::SendMsg(elsewhere);
    stage.Run(1);
    stage.Tap(bag, single);
    stage.WaitFor(dialog);
    int32_t coins = Coins();
    ExpectErrorLine("not enough props");
    stage.Tap(dialog, "Button_continue");
    stage.WaitFor("UI_popup_0");
    EXPECT_EQ(Coins(), coins);
    EXPECT_THAT(stage.Windows(), Contains(dialog));
}

TEST_F(Bag, UsesMealsAfterTheServersReply) {
    Open({{11, 1}});
    EXPECT_EQ(Stacks()[0], "2") << "one is the daily present";
    stage.Tap(bag, single);
    stage.WaitFor(dialog);
    Skill_Event::OnSkillFinish(12);
    stage.Tap(dialog, "btnMax");
    int32_t energy = GlobalInfo::MY_PLAYER_INFO()->Vit();
    Confirm();
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->Vit(), energy + 40);
    Turn("btnEnergy");
    EXPECT_THAT(Stacks(), ElementsAre());
}

TEST_F(Bag, AlwaysOpensOnTheFirstPage) {
    Open({});
    Turn("btnEnergy");
    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_0");
    stage.WaitUntilGone(bag);
    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_3");
    stage.WaitFor(bag);
    stage.Run(1);
    EXPECT_TRUE(Shows("leftBtn:btnTotal:Background:Arrow"));
}

TEST_F(Bag, KeepsAPicnicWhileEnergyIsFull) {
    constexpr int64_t picnic = 13;
    Open({{picnic, 1}});
    Turn("btnEnergy");
    stage.Tap(bag, "Panel:grid[prop_picnic.png]");
    stage.Tap(bag, single);
    stage.WaitFor(dialog);
    stage.Tap(dialog, "Button_continue");
    stage.WaitFor("UI_popup_0");
    GlobalInfo::MY_PLAYER_INFO()->SyncPlayerBag();
    stage.Run(1);
    auto player = GlobalInfo::MY_PLAYER_INFO();
    ASSERT_TRUE(player->GetBagInfosByID(picnic));

    stage.Tap("UI_popup_0", "Panel_use:one:btn0");
    stage.WaitUntilGone("UI_popup_0");
    player->ChangeVit(-30);
    Confirm();
    EXPECT_EQ(player->Vit(), CommonData::MAXVIT) << "the second try has worked";
}

TEST_F(Bag, ShowsTheContentsOfAGiftBox) {
    Open({{301, 1}});
    Turn("btnGiffBox");
    stage.Tap(bag, "miaosu:btnUse");
    stage.WaitFor(dialog);
    EXPECT_EQ(stage.Text(dialog, "title"), "Use Prop");
    stage.Tap(dialog, "btnAdd");
    EXPECT_EQ(stage.Text(dialog, "Imagenumber:Text"), "1") << "there is only one";
    Confirm();
    stage.WaitFor("UI_GiftResult");
    EXPECT_NE(stage.Text("UI_GiftResult", "BG:Scroll_View[0]:name"), "");
    stage.Tap("UI_GiftResult", "btnSure");
    EXPECT_THAT(Stacks(), ElementsAre());
}

TEST_F(Bag, ShowsNewPropsOnce) {
    Open({{201, 7}});
    Turn("btnRecently");
    EXPECT_THAT(Stacks(), Contains("7"));
    EXPECT_FALSE(Shows("detail:miaosu"));
    Turn("btnTotal");
    EXPECT_TRUE(Shows("detail:miaosu"));
    Turn("btnRecently");
    EXPECT_THAT(Stacks(), ElementsAre());
    EXPECT_TRUE(Shows("nothingTips"));
}

TEST_F(Bag, AnEmptyPageLeadsToTheMarketOnceItIsUnlocked) {
    Open({});
    Turn("btnElse");
    GuidNewManager::Instance().SyncProgress(0);
    stage.Tap(bag, single);
    stage.WaitFor("UI_popup_0");
    stage.Tap("UI_popup_0", "Panel_use:one:btn0");
    stage.WaitUntilGone("UI_popup_0");
    GuidNewManager::Instance().SyncProgress(131071);
    stage.Tap(bag, single);
    EXPECT_EQ(UIEvents::UI_GameEntry_Event::GetCurrentGameEntryUI(), "UI_store_1.prefab");
}

TEST(BagHelper, LimitsTheNumberOfStacks) {
    TablesFile tables;
    tables.Add(ConfProp{.id = 1, .heapSize = 99});
    SQLiteHelper::Initialize(tables.Path());
    google::protobuf::RepeatedPtrField<PlayerPropMsg> props;
    props.Add()->set_propid(1);
    props[0].set_count(2'000'000'000);
    int64_t count = 0;
    auto stacks = BagHelper::getPropData(props);
    for (auto& stack : stacks) count += stack.num;
    EXPECT_EQ(count, 2'000'000'000);
    EXPECT_LT(stacks.size(), 10'000u);
}

TEST(BagHelper, SortsPropsByKindAndId) {
    struct Row {
        int64_t id;
        int32_t type;
    };
    std::vector<ConfProp> rows;
    for (auto [id, type] : {Row{8, 7}, {4, 4}, {3, 0}, {9, 3}, {1, 2}, {6, 1}, {2, 3}, {5, 0}}) {
        rows.emplace_back().id = id;
        rows.back().type = type;
    }
    std::vector<PropData> stacks;
    for (auto& row : rows) stacks.push_back({&row, 1});
    auto on = [&](BagTypeEnum page) {
        std::vector<int64_t> ids;
        for (auto& stack : BagHelper::getPropForPage(page, stacks)) ids.push_back(stack.prop->id);
        return ids;
    };
    EXPECT_THAT(on(BagTypeEnum::Total), ElementsAre(2, 9, 3, 5, 6, 1, 4, 8));
    EXPECT_THAT(on(BagTypeEnum::Energy), ElementsAre(3, 5));
    EXPECT_THAT(on(BagTypeEnum::GiftBox), ElementsAre(9, 2)) << "in the order of the reply";
    EXPECT_THAT(on(BagTypeEnum::Else), ElementsAre(4));
}

}  // namespace
