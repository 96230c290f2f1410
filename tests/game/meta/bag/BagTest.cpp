// Tests the bag window, which lists the player's props (items) in stacks, with a real game server.
#include <gmock/gmock.h>

#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/services/LocalizeModule.h"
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
using Platform::Bind;
using testing::Contains;
using testing::ElementsAre;

namespace {

// Windows and tabs. `dialog` asks how many props to sell or use, `popUp` only shows a message.
const std::string home = "UI_mainpanel_1", cityTab = "Panel_down:grid:Toggle_0",
                  bagTab = "Panel_down:grid:Toggle_3", bag = "UI_bag_1", dialog = "UI_bag_useprop",
                  popUp = "UI_popup_0", popUpButton = "Panel_use:one:btn0";
// Parts of the panel for the selected stack. If only one action is possible, a single button replaces those
// for selling and using. On an empty page, it opens the market.
const std::string singleButton = "miaosu:btnMultiFunc", buttonArea = "detail:miaosu";

// Ids of props. Notebooks can only be sold, meals can only be used. Parcels, which contain gifts, allow both.
constexpr int64_t pizza = 11, hotpot = 12, picnic = 13, notebook = 201, parcel = 301;

struct Bag : testing::Test {
    ClientStage stage;

    // Gives the player some props, beside those that every new player has, and opens the bag.
    void Open(const std::map<int64_t, int32_t>& props) {
        stage.EnterCityAndCollectReward();
        for (auto& [prop, count] : props) stage.AddProp(prop, count);
        stage.WaitSeconds(1);
        stage.Tap(home, bagTab);
        stage.WaitFor(bag);
        stage.WaitSeconds(1);
    }
    // Pages: btnTotal has all props, btnRecently those that the player got since its last visit, btnEnergy
    // meals, btnPieces notebooks, btnGiffBox parcels, and btnElse props without a special purpose.
    void SelectPage(const std::string& page) {
        stage.Tap(bag, "leftBtn:" + page);
        stage.WaitSeconds(0.5f);
    }
    // The number of props in each stack of the selected page.
    std::vector<std::string> StackSizes() {
        std::vector<std::string> sizes;
        // The first child is a template, which the indices in [] skip.
        auto stacks = stage.Find(bag, "Panel:grid")->ChildCount() - 1;
        for (size_t i = 0; i < stacks; ++i)
            sizes.push_back(stage.Text(bag, "Panel:grid[" + std::to_string(i) + "]:Text"));
        return sizes;
    }
    void Confirm() {
        stage.Tap(dialog, "Button_continue");
        stage.WaitUntilGone(dialog);
        stage.WaitSeconds(1);
    }
    bool Shows(const std::string& id) { return stage.Find(bag, id)->IsActive(); }
    static int32_t Coins() { return GlobalInfo::MY_PLAYER_INFO()->Coin(); }
};

TEST_F(Bag, SellsAPartOfAStack) {
    Open({{notebook, 120}});
    SelectPage("btnPieces");
    EXPECT_THAT(StackSizes(), ElementsAre("99", "21")) << "99 is the largest stack";
    stage.Tap(bag, "Panel:grid[1]");
    EXPECT_EQ(stage.Text(bag, "detail:Image:sum"), "x21");
    EXPECT_FALSE(Shows("miaosu:btnSale")) << "this button is only for props that can also be used";
    EXPECT_EQ(stage.Text(bag, singleButton), LocalizeModule::GetString("bag.sale"));
    stage.Tap(bag, singleButton);
    stage.WaitFor(dialog);
    EXPECT_EQ(stage.Text(dialog, "title"), LocalizeModule::GetString("bag.sale_prop"));
    stage.Tap(dialog, "btnMax");
    stage.Tap(dialog, "btnAdd");
    EXPECT_EQ(stage.Text(dialog, "Imagenumber:Text"), "21") << "the stack has no more";
    for (int i = 0; i < 18; ++i) stage.Tap(dialog, "btnReduce");
    int32_t coins = Coins(), income = 3 * ConfProp::Get(notebook)->SellPrice();
    EXPECT_EQ(stage.Text(dialog, "income:number"), std::to_string(income)) << "for three notebooks";
    Confirm();
    EXPECT_EQ(Coins(), coins + income);
    EXPECT_THAT(StackSizes(), ElementsAre("99", "18"));
}

TEST_F(Bag, ShowsPropsThatArriveWhileItIsOpen) {
    Open({});
    stage.AddProp(notebook, 37);
    stage.WaitSeconds(1);
    GlobalInfo::MY_PLAYER_INFO()->SyncPlayerBag();
    stage.WaitSeconds(1);
    EXPECT_THAT(StackSizes(), Contains("37"));
}

TEST_F(Bag, ARefusedSaleBringsNoCoins) {
    Open({{notebook, 2}});
    SelectPage("btnPieces");
    // Sells the notebooks without the window's knowledge, so that the server refuses to buy them again.
    auto earlierSale = std::make_shared<PlayerPropSellRequest>();
    auto* sold = earlierSale->add_playerprops();
    sold->set_propid(notebook);
    sold->set_count(2);
    NetWorkEvents::SendMsg(earlierSale);
    stage.WaitSeconds(1);
    stage.Tap(bag, singleButton);
    stage.WaitFor(dialog);
    int32_t coins = Coins();
    ExpectErrorLine("not enough props");
    stage.Tap(dialog, "Button_continue");
    stage.WaitFor(popUp);
    EXPECT_EQ(Coins(), coins);
    EXPECT_THAT(stage.Windows(), Contains(dialog)) << "the dialog must stay open";
}

TEST_F(Bag, UsesAllMealsOfAStack) {
    Open({{pizza, 1}});
    EXPECT_EQ(StackSizes()[0], "2") << "one is today's reward for signing in";
    stage.Tap(bag, singleButton);
    stage.WaitFor(dialog);
    Skill_Event::OnSkillFinish(hotpot);  // as if another meal had been used: the dialog must stay open
    stage.Tap(dialog, "btnMax");
    int32_t energy = GlobalInfo::MY_PLAYER_INFO()->Vit();
    Confirm();
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->Vit(), energy + 40) << "each pizza gives 20";
    SelectPage("btnEnergy");
    EXPECT_THAT(StackSizes(), ElementsAre());
}

TEST_F(Bag, AMealLeavesTheBagEvenIfItsDialogIsClosedBeforeTheReply) {
    Open({});
    SelectPage("btnEnergy");
    EXPECT_THAT(StackSizes(), ElementsAre("1")) << "today's reward for signing in";
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::Request delayed;
    NetWorkEvents::SendAsyncMsg = Bind([&](const NetWorkEvents::Request& request) {
        dynamic_cast<const CSSkillEmitRequest*>(request.get()) ? void(delayed = request) : send(request);
    });
    stage.Tap(bag, singleButton);
    stage.WaitFor(dialog);
    stage.Tap(dialog, "Button_continue");
    stage.Tap(dialog, "Button_close");
    stage.WaitUntilGone(dialog);
    ASSERT_TRUE(delayed);
    send(delayed);
    stage.WaitSeconds(2);
    EXPECT_THAT(StackSizes(), ElementsAre());
}

TEST_F(Bag, AlwaysOpensOnTheFirstPage) {
    Open({});
    SelectPage("btnEnergy");
    stage.Tap(home, cityTab);
    stage.WaitUntilGone(bag);
    stage.Tap(home, bagTab);
    stage.WaitFor(bag);
    stage.WaitSeconds(1);
    EXPECT_TRUE(Shows("leftBtn:btnTotal:Background:Arrow")) << "the arrow marks the selected page";
}

TEST_F(Bag, CanUseAPicnicOnlyBelowFullEnergy) {
    Open({{picnic, 1}});
    SelectPage("btnEnergy");
    stage.Tap(bag, "Panel:grid[prop_picnic.png]");  // the cell with this picture
    stage.Tap(bag, singleButton);
    stage.WaitFor(dialog);
    stage.Tap(dialog, "Button_continue");
    stage.WaitFor(popUp);  // tells that the energy is full
    GlobalInfo::MY_PLAYER_INFO()->SyncPlayerBag();
    stage.WaitSeconds(1);
    auto player = GlobalInfo::MY_PLAYER_INFO();
    ASSERT_TRUE(player->GetBagInfosByID(picnic)) << "it must not be used up";

    stage.Tap(popUp, popUpButton);
    stage.WaitUntilGone(popUp);
    player->ChangeVit(-30);
    Confirm();  // the dialog has stayed open
    EXPECT_EQ(player->Vit(), CommonData::MAXVIT);
}

TEST_F(Bag, ShowsTheContentsOfAGiftBox) {
    Open({{parcel, 1}});
    SelectPage("btnGiffBox");
    stage.Tap(bag, "miaosu:btnUse");
    stage.WaitFor(dialog);
    EXPECT_EQ(stage.Text(dialog, "title"), LocalizeModule::GetString("bag.use_prop"));
    stage.Tap(dialog, "btnAdd");
    EXPECT_EQ(stage.Text(dialog, "Imagenumber:Text"), "1") << "there is only one";
    Confirm();
    stage.WaitFor("UI_GiftResult");
    EXPECT_NE(stage.Text("UI_GiftResult", "BG:Scroll_View[0]:name"), "");
    stage.Tap("UI_GiftResult", "btnSure");
    EXPECT_THAT(StackSizes(), ElementsAre());
}

TEST_F(Bag, ThePageForNewPropsListsThemOnceAndHasNoButtons) {
    Open({{notebook, 7}});
    SelectPage("btnRecently");
    EXPECT_THAT(StackSizes(), Contains("7"));
    EXPECT_FALSE(Shows(buttonArea));
    SelectPage("btnTotal");
    EXPECT_TRUE(Shows(buttonArea));
    SelectPage("btnRecently");
    EXPECT_THAT(StackSizes(), ElementsAre());
    EXPECT_TRUE(Shows("nothingTips"));
}

TEST_F(Bag, AnEmptyPageLeadsToTheMarketOnceItIsUnlocked) {
    Open({});
    SelectPage("btnElse");
    GuidNewManager::Instance().SyncProgress(0);  // as if the tutorial hadn't begun
    stage.Tap(bag, singleButton);
    stage.WaitFor(popUp);  // tells that the market is still locked
    stage.Tap(popUp, popUpButton);
    stage.WaitUntilGone(popUp);
    constexpr int32_t allLessons = 131071;  // one bit for each
    GuidNewManager::Instance().SyncProgress(allLessons);
    stage.Tap(bag, singleButton);
    EXPECT_EQ(UIEvents::UI_GameEntry_Event::GetCurrentGameEntryUI(), "UI_store_1.prefab");
}

// heapSize is the largest size of a stack. Only if there are very many props, the last stack is larger.
TEST(BagHelper, LimitsTheNumberOfStacksButNotOfProps) {
    TablesFile tables;
    tables.Add(ConfProp{.id = 1, .heapSize = 99});
    SQLiteHelper::Initialize(tables.Path());
    google::protobuf::RepeatedPtrField<PlayerPropMsg> props;
    props.Add()->set_propid(1);
    props[0].set_count(2'000'000'000);
    int64_t total = 0;
    auto stacks = BagHelper::getPropData(props);
    for (auto& stack : stacks) total += stack.num;
    EXPECT_EQ(total, 2'000'000'000);
    EXPECT_LT(stacks.size(), 10'000u);
}

TEST(BagHelper, SelectsThePropsOfAPage) {
    struct Row {
        int64_t id;
        int32_t type;
    };
    std::vector<ConfProp> rows;
    for (auto [id, type] : {Row{8, ExperienceProp},
                            {4, NormalProp},
                            {3, EnergyProp},
                            {9, GiftBoxProp},
                            {1, PiecesProp},
                            {6, FunctionProp},
                            {2, GiftBoxProp},
                            {5, EnergyProp}}) {
        rows.emplace_back().id = id;
        rows.back().type = type;
    }
    std::vector<PropData> stacks;
    for (auto& row : rows) stacks.push_back({&row, 1});
    auto idsOn = [&](BagTypeEnum page) {
        std::vector<int64_t> ids;
        for (auto& stack : BagHelper::getPropForPage(page, stacks)) ids.push_back(stack.prop->id);
        return ids;
    };
    EXPECT_THAT(idsOn(BagTypeEnum::Total), ElementsAre(2, 9, 3, 5, 6, 1, 4, 8)) << "by type, then by id";
    EXPECT_THAT(idsOn(BagTypeEnum::Energy), ElementsAre(3, 5));
    EXPECT_THAT(idsOn(BagTypeEnum::GiftBox), ElementsAre(9, 2)) << "in the given order";
    EXPECT_THAT(idsOn(BagTypeEnum::Else), ElementsAre(4)) << "only normal props";
}

}  // namespace
