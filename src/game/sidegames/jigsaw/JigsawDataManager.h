#pragma once
#include <map>
#include <memory>

#include "config/data/SideGameData.h"
#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// The data of all jigsaws: their pieces with the textures.
class JigsawDataManager final : public EngineCore::Singleton<JigsawDataManager> {
public:
    using Jigsaw = std::shared_ptr<const JigsawGameData>;

    void AddJigsaw(int32_t jigsawId, const Jigsaw& jigsaw) { m_dict[jigsawId] = jigsaw; }
    Jigsaw GetJigsaw(int32_t jigsawId) const;  // null if the jigsaw doesn't exist
    void RemoveJigsaw(int32_t jigsawId) { m_dict.erase(jigsawId); }

private:
    std::map<int32_t, Jigsaw> m_dict;
};

}  // namespace QuarinGame
