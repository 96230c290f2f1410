#pragma once
#include <vector>

#include "game/common/GuidTypes.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIContainer.h"

namespace QuarinGame {

class GuidNewMainIconComponent;

// Locks tabs and banner items of the main screen until the tutorial unlocks them. An unlocked feature's icon
// flies to its place.
class GuidNewMainIconUILogic final : public EngineCore::GameUIContainer {
public:
    using Tab = Platform::Weak<EngineCore::GameCheckBox>;

    // "Banner" in these names is the tab bar of the main screen.
    void SetBannerWidget(std::vector<Tab> tabs) { m_banners = std::move(tabs); }
    const Tab& Banner(int32_t index) const { return m_banners.at(index); }
    Platform::Vec3 GetBannerWorldPosByIndex(int32_t index) const { return Banner(index)->Position(); }
    int GetBannerSiblingIndex(int32_t index) const { return Banner(index)->gameObject()->SiblingIndex(); }

private:
    void OnInit() override;
    void OnMainIcon(const std::vector<GuidNewMainIconData>& icons);
    void OnMainIconUnLock(int32_t iconIndex);
    Platform::Weak<GuidNewMainIconComponent> GetMainIconByIndex(int32_t iconIndex) const;
    Platform::Weak<Platform::SceneObject> DestinationOf(int32_t iconIndex) const;

    std::vector<Tab> m_banners;
};

}  // namespace QuarinGame
