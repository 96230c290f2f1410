#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/Math.h"

namespace QuarinGame {

// A piece of a jigsaw: a picture, and where it sits in its cell.
struct JigsawChipJson {
    std::string texture;
    Platform::Rectangle place;  // x and y are the picture's anchored position
};

struct JigsawGameData {
    int32_t M_game_template_id = 0;  // by which a jigsaw scene names it
    int32_t M_game_dimention = 0;    // as it was cut; the board has 4 by 4 cells whatever it says
    std::map<std::string, JigsawChipJson> M_game_chips;

    const JigsawChipJson* GetChip(int row, int column) const;  // both from 0; none for an empty cell

    // "Jigsaw.json". What is broken costs an error line and is left out.
    static std::vector<std::shared_ptr<const JigsawGameData>> ReadAll(const std::string& fileName,
                                                                      const std::string& text);
};

// A comic puzzle: the clips of each panel, without their ending ".mp4".
struct CartoonItemJson {
    int64_t Item_id = 0;
    std::vector<std::vector<std::string>> M_cartoons;

    // "Cartoon.json". What is broken costs an error line and is left out.
    static std::vector<std::shared_ptr<const CartoonItemJson>> ReadAll(const std::string& fileName,
                                                                       const std::string& text);
};

}  // namespace QuarinGame
