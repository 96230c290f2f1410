#include "game/guide/GuidSight.h"

#include <gtest/gtest.h>

using namespace QuarinGame;
using namespace Platform;

TEST(GuideHand, PointsFromOutsideAndFromWhereItHidesLeast) {
    const Rectangle screen{-568, -320, 1136, 640}, besideTheButton{130, -280, 100, 40};
    const GuidNewTools::Place button{{0, 0}, {200, 60}}, lowButton{{0, -260}, {200, 60}},
        cornerButton{{522, 274}, {64, 64}};
    struct {
        const char* what;
        GuidNewTools::Place hole;
        float wanted;
        GuidSight::Rectangles words;
        float rotation;
        Vec2 tip;
    } cases[] = {
        {"from below", button, 0, {}, 0, {0, -30}},
        {"a tab, from above", lowButton, 180, {}, 180, {0, -230}},
        {"no room below", lowButton, 0, {}, 90, {100, -260}},
        {"no room for its other fingers", cornerButton, 0, {}, 270, {490, 274}},
        {"something to read beside it", lowButton, 0, {besideTheButton}, 270, {-100, -260}},
        {"what stands in the hole hides from nobody", button, 0, {{-50, -15, 100, 30}}, 0, {0, -30}},
    };
    for (auto& [what, hole, wanted, words, rotation, tip] : cases) {
        auto hand = GuidSight::PointAt(hole, wanted, screen, words);
        EXPECT_EQ(hand.rotation, rotation) << what;
        EXPECT_TRUE(Near(hand.tip, tip)) << what << ": " << hand.tip.x << " " << hand.tip.y;
    }
}
