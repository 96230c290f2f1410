#include "config/data/SideGameData.h"

#include <nlohmann/json.hpp>

#include "platform/Log.h"

using namespace Platform;
using nlohmann::json;

namespace QuarinGame {

static JigsawGameData ReadJigsaw(const json& data) {
    JigsawGameData jigsaw{.templateId = data.value("M_template_id", 0)};
    for (auto& chip : data.value("M_chips", json::array())) {
        auto size = chip.value("M_tex_size", json::object());
        auto name = chip.value("M_chip_name", "");
        bool isNew = jigsaw.chips
                         .emplace(name, JigsawChip{chip.value("M_tex_anme", ""),
                                                   {size.value("M_x", 0.f), size.value("M_y", 0.f),
                                                    size.value("M_w", 0.f), size.value("M_h", 0.f)}})
                         .second;
        if (!isNew)
            throw std::runtime_error(Join("jigsaw ", jigsaw.templateId, " has the chip ", name, " twice"));
    }
    return jigsaw;
}

static CartoonItemJson ReadCartoon(const json& data) {
    CartoonItemJson cartoon{.id = data.value("Item_id", int64_t{0})};
    for (auto& panel : data.value("M_cartoons", json::array()))
        cartoon.panels.push_back(panel.value("M_names", std::vector<std::string>()));
    return cartoon;
}

template <class T>
static std::vector<std::shared_ptr<const T>> ReadList(const std::string& fileName, const std::string& text,
                                                      const char* list, T (*read)(const json&)) {
    std::vector<std::shared_ptr<const T>> all;
    Guarded(fileName, [&] {
        for (auto& data : json::parse(text).value(list, json::array()))
            Guarded(fileName, [&] { all.push_back(std::make_shared<const T>(read(data))); });
    });
    return all;
}

const JigsawChip* JigsawGameData::GetChip(int row, int column) const {
    auto found = chips.find(Join(row, column));
    return found == chips.end() ? nullptr : &found->second;
}

std::vector<std::shared_ptr<const JigsawGameData>> JigsawGameData::ReadAll(const std::string& fileName,
                                                                           const std::string& text) {
    return ReadList(fileName, text, "M_jon_datas", ReadJigsaw);
}

std::vector<std::shared_ptr<const CartoonItemJson>> CartoonItemJson::ReadAll(const std::string& fileName,
                                                                             const std::string& text) {
    return ReadList(fileName, text, "M_cartoons", ReadCartoon);
}

}  // namespace QuarinGame
