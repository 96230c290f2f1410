#include "game/sidegames/jigsaw/JigsawDataManager.h"

#include "client/GameHooks.h"

namespace QuarinGame {

JigsawDataManager::Jigsaw JigsawDataManager::GetJigsaw(int32_t templateId) const {
    auto found = m_dict.find(templateId);
    return found == m_dict.end() ? nullptr : found->second;
}

static const AtStart serve([] {
    GameHooks::Story::TakeJigsaws = Platform::Bind(nullptr, [](const std::string& json) {
        for (auto& jigsaw : JigsawGameData::ReadAll("Jigsaw.json", json))
            JigsawDataManager::Instance().AddJigsaw(jigsaw->M_game_template_id, jigsaw);
    });
});

}  // namespace QuarinGame
