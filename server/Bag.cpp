#include "Drops.h"
#include "Handlers.h"
#include "Player.h"
#include "config/tables/PropTables.h"

namespace Server {

namespace {

void ListProps(Player& player, const CSPlayerPropRequest&, SCPlayerPropResponse& reply) {
    Write(player.state.bag(), *reply.mutable_playerprops());
    Write(player.state.recentprops(), *reply.mutable_recentprops());
}

// Recent props are those gained since the player last opened their page in the bag.
void ClearRecent(Player& player, const CSPlayerPropRecentRequest&, SCPlayerPropRecentResposne&) {
    player.state.clear_recentprops();
}

void Sell(Player& player, const PlayerPropSellRequest& request, PlayerPropSellResposne&) {
    for (auto& sold : request.playerprops()) {
        auto row = ConfProp::Get(sold.propid());
        Demand(row && !(row->tradeLimit & ConfProp::noSale) && row->SellPrice() > 0 && sold.count() > 0,
               NotAllowed);
        player.Pay({.props = {{sold.propid(), sold.count()}}});
        player.Gain(Goods{.coin = row->SellPrice()} * sold.count());
    }
}

// Opens gift boxes. The protocol calls their content a drop.
void OpenBoxes(Player& player, const CSDropReq& request, SCDropResp& reply) {
    auto row = ConfProp::Get(request.propid());
    Demand(row && row->type == GiftBoxProp && request.count() > 0, NotAllowed);
    player.Pay({.props = {{request.propid(), request.count()}}});
    auto box = ContentOf(request.propid());
    Goods content;
    for (int i = 0; i < request.count(); ++i) content += box.Roll();
    player.Gain(content);
    Write(content.props, *reply.mutable_dropinfos());
}

const Handlers registration{ListProps, ClearRecent, Sell, OpenBoxes};

}  // namespace

}  // namespace Server
