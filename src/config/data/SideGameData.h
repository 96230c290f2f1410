#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/Math.h"

namespace QuarinGame {

// A piece of a jigsaw.
struct JigsawChipJson {
    std::string texture;
    // The picture's size, and the position of its centre relative to the centre of the piece's cell.
    Platform::Rectangle place;
};

// A jigsaw puzzle. Each cell of its board can have one piece ("chip").
struct JigsawGameData {
    int32_t M_game_template_id = 0;  // the id that a jigsaw scene refers to
    // The number of rows according to the file. Not used: the board always has 4 by 4 cells.
    int32_t M_game_dimention = 0;
    // The pieces by row and column: "03" is at the end of the first row.
    std::map<std::string, JigsawChipJson> M_game_chips;

    const JigsawChipJson* GetChip(int row, int column) const;  // both start at 0; null for an empty cell

    // Reads "Jigsaw.json". Invalid entries are logged and left out.
    static std::vector<std::shared_ptr<const JigsawGameData>> ReadAll(const std::string& fileName,
                                                                      const std::string& text);
};

// A level of a comic puzzle. Its panels show video clips.
struct CartoonItemJson {
    int64_t Item_id = 0;  // the number of the level
    // For each panel the names of its clips, without ".mp4".
    std::vector<std::vector<std::string>> M_cartoons;

    // Reads "Cartoon.json". Invalid entries are logged and left out.
    static std::vector<std::shared_ptr<const CartoonItemJson>> ReadAll(const std::string& fileName,
                                                                       const std::string& text);
};

}  // namespace QuarinGame
