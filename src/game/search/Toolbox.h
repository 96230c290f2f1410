#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "events/game/GameStatus.h"
#include "game/search/SearchTools.h"
#include "ui/windows/GameUIContainer.h"

namespace QuarinGame::SearchDisplay {

// The prop buttons of the HUD and the panel that sells missing props. A bought prop is used as soon as the
// search continues.
class Toolbox final : public GameUIComponent {
public:
    SafeAction<> OnOffer;  // called when the panel that sells a prop has opened

    void RefreshPlayerPropItems(const std::vector<int64_t>& props);  // shows a button for each prop
    void SetEnable(bool enable);
    // Whether the panel that sells a prop is open.
    bool IsOffering() const { return m_gameInternalShopComponent->Visible(); }

private:
    void OnInit() override;
    void OnShow(const Value&) override;
    void OnHide() override;

    void OnRequestBuyPropInfo(int64_t propID);
    void OnSearchBuyPropInfoResponse(const std::shared_ptr<const SCMarketItemResponse>& reply);
    void OnBought(int64_t propID);
    void OnGameStatusChange(GameStatus status);
    std::vector<Weak<UseableItem>> PropButtons() const;
    Weak<UseableItem> GetUseableItemByItemID(int64_t itemID) const;

    Weak<GameUIContainer> m_useItemContainer =
        Make<GameUIContainer>("Panel_Item:Scroll View:Viewport:Content");
    Weak<GameInternalShopComponent> m_gameInternalShopComponent =
        Make<GameInternalShopComponent>("Panel_Buy");
    std::vector<int64_t> m_props;  // the props with a button
    // The prop whose button is pressed when the search continues: the player has bought it, or its offer
    // arrived during a pause. -1 for none.
    int64_t m_autoUseItemAfterBuy = -1;
    bool m_isPaused = false;  // whether the search is paused
};

}  // namespace QuarinGame::SearchDisplay
