#include "pack/Jigsaws.h"

#include <gmock/gmock.h>

#include "config/data/SideGameData.h"

using namespace QuarinGame;

namespace {

TEST(Jigsaws, PiecesFitTheirNeighbours) {
    auto cut = Pack::ReadJigsaws(CONTENT "/jigsaws");
    auto all = JigsawGameData::ReadAll("Jigsaw.json", cut.json);
    ASSERT_FALSE(all.empty());
    constexpr float cell = 120;
    for (auto& jigsaw : all)
        for (int row = 0; row < 4; ++row)
            for (int column = 0; column < 4; ++column) {
                auto* chip = jigsaw->GetChip(row, column);
                ASSERT_TRUE(chip && cut.pictures.contains(chip->texture)) << row << column;
                // How far the picture of a piece extends beyond the right or left edge of its cell.
                auto right = [](const JigsawChipJson& c) { return c.place.x + (c.place.width - cell) / 2; };
                auto left = [](const JigsawChipJson& c) { return -c.place.x + (c.place.width - cell) / 2; };
                if (column == 3) continue;
                float here = right(*chip), there = left(*jigsaw->GetChip(row, column + 1));
                EXPECT_NE(here > 24, there > 24)
                    << "one has the tab, the other the hollow: " << row << column;
            }
}

}  // namespace
