#include "pack/Jigsaws.h"

#include <gmock/gmock.h>

#include "config/data/SideGameData.h"

using namespace QuarinGame;

namespace {

TEST(Jigsaws, PiecesFitTheirNeighbours) {
    auto assets = Pack::ReadJigsaws(CONTENT "/jigsaws");
    auto jigsaws = JigsawGameData::ReadAll("Jigsaw.json", assets.json);
    ASSERT_FALSE(jigsaws.empty());
    constexpr float cell = 120;
    for (auto& jigsaw : jigsaws)
        for (int row = 0; row < 4; ++row)
            for (int column = 0; column < 4; ++column) {
                auto* chip = jigsaw->GetChip(row, column);
                ASSERT_TRUE(chip && assets.pictures.contains(chip->texture)) << row << column;
                // How far the picture of a piece extends beyond the right or left edge of its cell.
                auto right = [](const JigsawChipJson& c) { return c.place.x + (c.place.width - cell) / 2; };
                auto left = [](const JigsawChipJson& c) { return -c.place.x + (c.place.width - cell) / 2; };
                if (column == 3) continue;
                constexpr float margin = 24;  // a tab extends farther
                bool hasTab = right(*chip) > margin,
                     neighbourHasTab = left(*jigsaw->GetChip(row, column + 1)) > margin;
                EXPECT_NE(hasTab, neighbourHasTab)
                    << "Exactly one of the pieces must have a tab here: " << row << column;
            }
}

}  // namespace
