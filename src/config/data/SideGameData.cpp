#include "config/data/SideGameData.h"

#include "config/data/JsonField.h"
#include "platform/Log.h"

using namespace Platform;
using nlohmann::json;

namespace QuarinGame {

// M_dimention (sic) is the number of pieces per side. A chip is a piece: M_tex_anme (sic) is its picture, and
// M_tex_size its size and its offset from the centre of its cell on the board. Missing fields are 0 or empty.
static JigsawGameData ReadJigsaw(const json& data) {
    JigsawGameData jigsaw{.M_game_template_id = JsonField<int32_t>(data, "M_template_id"),
                          .M_game_dimention = JsonField<int32_t>(data, "M_dimention")};
    for (auto& chip : JsonField<json::array_t>(data, "M_chips")) {
        auto rectangle = JsonField(chip, "M_tex_size", json::object());
        auto name = JsonField<std::string>(chip, "M_chip_name");
        JigsawChipJson piece{JsonField<std::string>(chip, "M_tex_anme"),
                             {JsonField(rectangle, "M_x", 0.f), JsonField(rectangle, "M_y", 0.f),
                              JsonField(rectangle, "M_w", 0.f), JsonField(rectangle, "M_h", 0.f)}};
        bool isNew = jigsaw.M_game_chips.emplace(name, piece).second;
        if (!isNew)
            throw std::runtime_error(
                Join("jigsaw ", jigsaw.M_game_template_id, " has the chip ", name, " twice"));
    }
    return jigsaw;
}

// Reads the level Item_id of a comic puzzle. In the file, M_cartoons is both the list of levels and, within a
// level, the list of panels. M_names are the video clips that a panel can show.
static CartoonItemJson ReadComicLevel(const json& data) {
    CartoonItemJson level{.Item_id = JsonField<int64_t>(data, "Item_id")};
    for (auto& panel : JsonField<json::array_t>(data, "M_cartoons"))
        level.M_cartoons.push_back(JsonField<std::vector<std::string>>(panel, "M_names"));
    return level;
}

// Reads the array `key` of a JSON file. Entries for which `read` throws are logged and left out.
template <class T>
static std::vector<std::shared_ptr<const T>> ReadList(const std::string& fileName, const std::string& text,
                                                      const char* key, T (*read)(const json&)) {
    std::vector<std::shared_ptr<const T>> entries;
    // If a function throws, Guarded() only logs the error, prefixed with the name of the file.
    Guarded(fileName, [&] {
        for (auto& data : JsonField<json::array_t>(json::parse(text), key))
            Guarded(fileName, [&] { entries.push_back(std::make_shared<const T>(read(data))); });
    });
    return entries;
}

const JigsawChipJson* JigsawGameData::GetChip(int row, int column) const {
    auto found = M_game_chips.find(Join(row, column));  // The names are "00" to "33".
    return found == M_game_chips.end() ? nullptr : &found->second;
}

std::vector<std::shared_ptr<const JigsawGameData>> JigsawGameData::ReadAll(const std::string& fileName,
                                                                           const std::string& text) {
    return ReadList(fileName, text, "M_jon_datas", ReadJigsaw);
}

std::vector<std::shared_ptr<const CartoonItemJson>> CartoonItemJson::ReadAll(const std::string& fileName,
                                                                             const std::string& text) {
    return ReadList(fileName, text, "M_cartoons", ReadComicLevel);
}

}  // namespace QuarinGame
