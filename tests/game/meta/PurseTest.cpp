// Whatever a player pays or gets: afterwards his purse holds what the server counts, also when the answer
// was lost or he tapped twice.
#include <gtest/gtest.h>

#include <atomic>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "events/UIEvent.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Interceptor.h"

using namespace QuarinGame;

namespace {

struct Purse {
    int32_t coins, cash;
    std::map<int64_t, int32_t> props;
    bool operator==(const Purse&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Purse& purse) {
        return out << purse.coins << " coins, " << purse.cash << " cash, props "
                   << testing::PrintToString(purse.props);
    }
};

struct Road {
    const char *name, *request;
    bool startsInTheShop;
    std::vector<std::pair<const char*, const char*>> taps;  // window and button; the last one decides
};

const Road roads[] = {
    {"Market", "player/market/buy", true, {{"UI_store_1", "btn_buy"}, {"UI_popup_0", "Panel_use:one:btn0"}}},
    {"BlackMarket",
     "player/market/black/fresh",
     true,
     {{"UI_store_1", "btnBlackMarket"}, {"UI_store_1", "btn_refresh"}}},
    {"Meal",
     "player/market/buy",
     false,
     {{"UI_store_energy", "grid[1]:btnbuy"}, {"UI_popup_0", "Panel_use:one:btn0"}}},
    {"Coins",
     "player/market/buy",
     false,
     {{"UI_store_coin", "grid[0]:btnbuy"}, {"UI_popup_0", "Panel_use:one:btn0"}}},
    {"Wheel", "player/lotto/buy", false, {{"UI_slots_1", "btn_play"}}},
    {"Present", "checkin/checkin", false, {{"UI_dailyattendance", "btn_buy"}}},
};
void PrintTo(const Road& road, std::ostream* out) { *out << road.name; }

struct PurseTest : testing::TestWithParam<Road> {
    ClientStage stage;
    Interceptor between{stage.server.Address()};
    std::atomic<int> asked = 0;
    std::atomic<bool> isLost = false;

    void Walk(int lastTaps) {
        between.loses = [this](const std::string& path) {
            if (path != GetParam().request) return false;
            ++asked;
            return isLost.exchange(false);
        };
        GameConst::SetServerIP(between.Address());
        GlobalInfo::SERVER_ADDRESS = between.Address();
        auto& taps = GetParam().taps;
        std::string first = taps[0].first;
        if (first == "UI_dailyattendance") {
            stage.EnterCity();
        } else {
            stage.ComeHome();
            if (GetParam().startsInTheShop)
                stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_5");
            else
                EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(first + ".prefab");
        }
        for (auto& [window, button] : taps) {
            stage.WaitFor(window);
            stage.Run(1);
            auto at = stage.CentreOf(*stage.Find(window, button));
            for (int i = &taps.back().first == &window ? lastTaps : 1; i > 0; --i) stage.TapAt(at);
        }
        stage.Run(1);
    }
    static Purse Count() {
        auto player = GlobalInfo::MY_PLAYER_INFO();
        Purse purse{player->Coin(), player->Cash(), {}};
        for (auto& [id, prop] : player->BagInfos())
            if (prop.count != 0) purse.props[id] = prop.count;
        return purse;
    }
    Purse AsTheServerCounts() {
        PlayerInfoManager::Instance().SyncLatestPlayerInfo();
        GlobalInfo::MY_PLAYER_INFO()->SyncPlayerBag();
        stage.Run(1);
        return Count();
    }
};

TEST_P(PurseTest, PaysOnceForTwoTaps) {
    Walk(2);
    EXPECT_EQ(asked, 1);
    stage.Run(8);
    auto purse = Count();
    EXPECT_EQ(purse, AsTheServerCounts());
}

TEST_P(PurseTest, IsRightAfterALostAnswer) {
    isLost = true;
    ExpectErrorLine("returned nothing");
    Walk(1);
    stage.WaitFor("UI_popup_0");
    stage.Run(1);
    stage.Tap("UI_popup_0", "Panel_use:two:btn1");
    stage.WaitUntilGone("UI_popup_0");
    stage.Run(3);
    EXPECT_EQ(asked, 1) << "nothing that pays is asked for by itself again";
    auto purse = Count();
    EXPECT_EQ(purse, AsTheServerCounts());
}

INSTANTIATE_TEST_SUITE_P(Road, PurseTest, testing::ValuesIn(roads),
                         [](auto& info) { return std::string(info.param.name); });

}  // namespace
