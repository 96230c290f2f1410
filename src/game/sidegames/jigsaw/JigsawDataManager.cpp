#include "game/sidegames/jigsaw/JigsawDataManager.h"

#include "client/GameHooks.h"

namespace QuarinGame {

JigsawDataManager::Jigsaw JigsawDataManager::GetJigsaw(int32_t jigsawId) const {
    auto entry = m_dict.find(jigsawId);
    return entry == m_dict.end() ? nullptr : entry->second;
}

static const AtStart setHooks([] {
    GameHooks::Story::ParseJigsaws = Platform::Bind([](const std::string& json) {
        for (auto& jigsaw : JigsawGameData::ReadAll("Jigsaw.json", json))
            JigsawDataManager::Instance().AddJigsaw(jigsaw->M_game_template_id, jigsaw);
    });
});

}  // namespace QuarinGame
