#pragma once
#include <vector>

#include "game/common/GuidTypes.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIContainer.h"

namespace QuarinGame {

class GuidNewMainIconComponent;

// Locks the tabs of the main screen until the tutorial unlocks them. Then the icon of the new tab flies to
// its place.
class GuidNewMainIconUILogic final : public EngineCore::GameUIContainer {
public:
    using Tab = Platform::Weak<EngineCore::GameCheckBox>;

    // "Banner" in names means a tab. Tabs have the same indices as their icons.
    void SetBannerWidget(std::vector<Tab> tabs) { m_banners = std::move(tabs); }
    const Tab& TabAt(int32_t index) const { return m_banners.at(index); }
    Platform::Vec3 GetBannerWorldPosByIndex(int32_t index) const { return TabAt(index)->Position(); }
    int GetBannerSiblingIndex(int32_t index) const { return TabAt(index)->gameObject()->SiblingIndex(); }

private:
    void OnInit() override;
    void OnMainIcon(const std::vector<GuidNewMainIconData>& icons);
    void OnMainIconUnLock(int32_t iconIndex);
    Platform::Weak<GuidNewMainIconComponent> GetMainIconByIndex(int32_t iconIndex) const;
    Platform::Weak<Platform::SceneObject> DestinationOf(int32_t iconIndex) const;

    std::vector<Tab> m_banners;
};

}  // namespace QuarinGame
