#pragma once
#include <map>
#include <memory>

#include "config/data/SideGameData.h"
#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// The templates of the jigsaws. A template lists the pieces with their textures.
class JigsawDataManager final : public EngineCore::Singleton<JigsawDataManager> {
public:
    using Jigsaw = std::shared_ptr<const JigsawGameData>;

    void AddJigsaw(int32_t templateId, const Jigsaw& jigsaw) { m_dict[templateId] = jigsaw; }
    Jigsaw GetJigsaw(int32_t templateId) const;  // null if the template doesn't exist
    void RemoveJigsaw(int32_t templateId) { m_dict.erase(templateId); }

private:
    std::map<int32_t, Jigsaw> m_dict;
};

}  // namespace QuarinGame
