#pragma once
#include <map>

#include "game/guide/GuidCoverage.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/GameUIEffect.h"

namespace QuarinGame {

// The guide's effects: frames around the holes of the mask, the pointing hand, and effects that steps load.
// Effects with ids from 10000 on belong to the mask and are hidden together with it.
class GuidNewEffectSystem final : public EngineCore::GameUIContainer {
public:
    std::optional<GuidCoverage::Hand> PointingHand() const;  // empty while it is hidden

private:
    void OnInit() override;

    Platform::Weak<GameUIEffect> PreLoadEffect(int64_t effectID, const std::string& resName);
    void OnLoadEffect(int64_t effectID, const std::string& resName, const Platform::Vec2& pos,
                      const Platform::Vec2& scale, float rotation);
    void OnRemoveEffect(int64_t effectID, bool destroy);
    void OnRemoveMaskEffect(bool destroy);
    void OnClearGuid();

    std::map<int64_t, Platform::Weak<GameUIEffect>> m_allEffect;  // by effect id
};

}  // namespace QuarinGame
