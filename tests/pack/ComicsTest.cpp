#include "pack/Comics.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <set>

#include "config/data/SideGameData.h"
#include "engine/kernel/LoadPriority.h"
#include "events/ResourceEvent.h"
#include "platform/assets/AssetKinds.h"
#include "platform/system/Format.h"
#include "support/Stage.h"

using namespace Platform;
using namespace QuarinGame;
using namespace EngineCore::EngineCoreEvents;

namespace {

// A panel as it lies on the board: the traveller's doors, turned with it.
struct Panel {
    int entrance, exit, turns = 0;

    explicit Panel(const std::string& clip) : entrance(Door(clip, 3)), exit(Door(clip, 1)) {}
    static int Door(const std::string& clip, size_t fromBehind) {
        return static_cast<int>(Platform::ParseIntegerOrZero(clip.substr(clip.size() - fromBehind, 1)));
    }
    int Now(int door) const { return door == 9 ? 9 : (door - 1 - 2 * turns + 8) % 8 + 1; }
};

// Leaves by one door, comes in by the one that faces it.
bool ReachesTheEnd(const std::vector<Panel>& panels) {
    constexpr int facing[] = {0, 6, 5, 8, 7, 2, 1, 4, 3};
    int exit = 4;
    for (auto& panel : panels) {
        if (exit == 9 || panel.Now(panel.entrance) != facing[exit]) return false;
        exit = panel.Now(panel.exit);
    }
    return exit == 9;
}

TEST(Comics, CanBeSolvedInOneWayAndAreNotSolvedYet) {
    auto cut = Pack::CutAllComics(CONTENT "/comics");
    std::set<std::string> clips;
    for (auto& clip : cut.clips) clips.insert(clip.name);
    auto levels = CartoonItemJson::ReadAll("Cartoon.json", cut.json);
    ASSERT_EQ(levels.size() % 2, 0u) << "a comic has two pages";
    for (int64_t id = 1001; auto& level : levels) {
        EXPECT_EQ(level->id, id++);
        std::vector<Panel> panels;
        for (auto& names : level->panels) {
            ASSERT_EQ(names.size(), 1u);
            EXPECT_TRUE(clips.contains(names[0] + ".mp4")) << names[0];
            panels.emplace_back(names[0]);
        }
        ASSERT_EQ(panels.size(), 6u);
        EXPECT_FALSE(ReachesTheEnd(panels)) << level->id;

        // The second to the fourth panel can change places, the fifth can be turned.
        int ways = 0;
        std::vector<int> order{1, 2, 3};
        do
            for (int turns = 0; turns < 4; ++turns) {
                auto moved = panels;
                for (int i = 0; i < 3; ++i) moved[i + 1] = panels[order[i]];
                moved[4].turns = turns;
                ways += ReachesTheEnd(moved);
            }
        while (std::next_permutation(order.begin(), order.end()));
        EXPECT_EQ(ways, 1) << level->id;
    }
}

TEST(Comics, ShowTheTravellerOnItsWay) {
    Stage stage;
    Ref<MovingClip> clip;
    auto take = [&clip](const std::string&, const Ref<Object>& asset) {
        clip = Ref<MovingClip>(dynamic_cast<MovingClip*>(asset.Get()));
    };
    ResourceEvent::GetAssetEvent("1-1-7-3.mp4", Bind(nullptr, take), EngineCore::LoadPriority::HighPrior);
    for (int i = 0; !clip && i < 600; ++i) stage.Frame();
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->name, "1-1-7-3");
    EXPECT_EQ(clip->pictures.size(), 10u);
}

}  // namespace
