#include <algorithm>

#include "Handlers.h"
#include "Player.h"
#include "Players.h"
#include "config/local/GameConst.h"
#include "config/tables/ServiceTables.h"
#include "engine/kernel/StringUtils.h"
#include "platform/system/Format.h"

namespace Server {

using namespace EngineCore;

namespace {

void GetPlayer(Player& player, const CSPlayerInfoRequest&, SCPlayerInfoResponse& reply) {
    auto& state = player.state;
    reply.set_playerid(player.id);
    reply.set_playername(state.name());
    reply.set_playericon(state.icon());
    reply.set_coin(state.coin());
    reply.set_cash(state.cash());
    reply.set_vit(state.energy());
    reply.set_level(state.level());
    reply.set_exp(state.exp());
    // Confetl has the experience that each level requires, and no row for the highest level.
    if (auto row = Confetl::OfLevel(state.level())) reply.set_upgradeexp(row->exp - state.exp());
    reply.set_expmultiple(1);
    // Seconds since the recovery of the next point of energy ("vit") began.
    if (state.energy() < fullEnergy) reply.set_lastaddvittime((Now() - state.energysince()) / 1000);
    reply.set_millisrecoveronevit(recoveryMillis);
    reply.set_hasrenamed(state.renames() + 1);  // 1: the player has never chosen a name
}

void Rename(Player& player, const CSRenameRequest& request, SCRenameResponse& reply) {
    auto& name = request.newname();
    Demand(!StringUtils::IsNullEmptyOrWhiteSpace(name), PLAER_NAME_NULL);
    // The same measure as in the client: Chinese characters count twice.
    auto width =
        Platform::ToUtf16(name).size() + static_cast<size_t>(StringUtils::ChineseCountInString(name));
    Demand(width <= GameConst::MAX_NAME_CHAR_COUNT, PLAER_NAME_TOO_LONG);
    // The first name is free. So is keeping a name, as the client repeats its request after a lost reply.
    bool isUnchanged = name == player.state.name();
    if (player.state.renames() && !isUnchanged) player.Pay({.cash = ValueOf(ServiceSetting::RENAME_PRICE)});
    player.state.set_renames(player.state.renames() + 1);
    player.state.set_name(name);
    reply.set_playerid(player.id);
    reply.set_newname(name);
}

void ChangePicture(Player& player, const CSPlayerRenewIconReq& request, SCPlayerRenewIconResp& reply) {
    // Friends' clients load the picture, so players must not be able to set any address they like.
    Demand(std::ranges::any_of(QuarinGame::CommonData::DEFAULT_PLAYER_IMAGE_LIST,
                               [&](auto& portrait) { return portrait.image == request.newicon(); }),
           NotAllowed);
    player.state.set_icon(request.newicon());
    reply.set_newicon(request.newicon());
}

// The mask has a bit for each finished group of tutorial steps, in decimal. "guild" is a misspelt "guide".
void GetTutorialMask(Player& player, const CSPlayerGuildRequest&, SCPlayerGuildResponse& reply) {
    reply.set_guild(player.state.tutorialmask());
}

void SaveTutorialMask(Player& player, const CSPlayerGuildUpdateRequest& request) {
    auto mask = Platform::ParseInteger(request.guild());
    // The client can't log in players with a larger mask.
    Demand(mask && *mask >= 0 && *mask <= INT32_MAX, NotAllowed);
    // Requests can arrive out of order, so bits are only ever added.
    player.state.set_tutorialmask(
        std::to_string(Platform::ParseIntegerOrZero(player.state.tutorialmask()) | *mask));
}

// Works without a login, as the login screen also has the feedback form.
void SaveFeedback(Player* player, const CSPlayerFeedbackRequest& request, SCPlayerFeedbackResponse&) {
    Players::Instance().SaveFeedback(player ? player->id : 0, request.content());
}

const Handlers registration{GetPlayer,       Rename,           ChangePicture,
                            GetTutorialMask, SaveTutorialMask, SaveFeedback};

}  // namespace

}  // namespace Server
