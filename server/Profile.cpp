#include "Answers.h"
#include "Players.h"
#include "Tables.h"

namespace Server {

namespace {

constexpr int longestName = 20;  // a character beyond ASCII counts as two

void TellPlayer(Player& player, const CSPlayerInfoRequest&, SCPlayerInfoResponse& reply) {
    auto& state = player.state;
    reply.set_playerid(player.id);
    reply.set_playername(state.name());
    reply.set_playericon(state.icon());
    reply.set_coin(state.coin());
    reply.set_cash(state.cash());
    reply.set_vit(state.energy());
    reply.set_level(state.level());
    reply.set_exp(state.exp());
    if (auto row = LevelRow(state.level())) reply.set_upgradeexp(row->exp - state.exp());
    reply.set_expmultiple(1);
    if (state.energy() < fullEnergy) reply.set_lastaddvittime((now - state.energysince()) / 1000);
    reply.set_millisrecoveronevit(recoveryMillis);
    reply.set_hasrenamed(state.renames() + 1);  // the client counts from one
}

int Length(const std::string& text) {
    int length = 0;
    for (unsigned char byte : text)
        if (byte < 0x80)
            length += 1;
        else if (byte >= 0xC0)
            length += 2;
    return length;
}

void Rename(Player& player, const CSRenameRequest& request, SCRenameResponse& reply) {
    auto& name = request.newname();
    Demand(name.find_first_not_of(" \t\r\n") != name.npos, Code::NameEmpty);
    Demand(Length(name) <= longestName, Code::NameTooLong);
    if (player.state.renames()) player.Pay({.cash = ServiceSetting(7)});
    player.state.set_renames(player.state.renames() + 1);
    player.state.set_name(name);
    reply.set_playerid(player.id);
    reply.set_newname(name);
}

void ChangePicture(Player& player, const CSPlayerRenewIconReq& request, SCPlayerRenewIconResp& reply) {
    Demand(!request.newicon().empty() && request.newicon().size() <= 500, Code::NotNow);
    player.state.set_icon(request.newicon());
    reply.set_newicon(request.newicon());
}

void TellGuide(Player& player, const CSPlayerGuildRequest&, SCPlayerGuildResponse& reply) {
    reply.set_guild(player.state.guide());
}

void KeepGuide(Player& player, const CSPlayerGuildUpdateRequest& request) {
    auto& mask = request.guild();
    Demand(!mask.empty() && mask.size() < 11 && mask.find_first_not_of("0123456789") == mask.npos,
           Code::NotNow);
    player.state.set_guide(mask);
}

// The login screen has the same form.
void TakeFeedback(Player* player, const CSPlayerFeedbackRequest& request, SCPlayerFeedbackResponse&) {
    Players::All().KeepFeedback(player ? player->id : 0, request.content());
}

const Answers profile{TellPlayer, Rename, ChangePicture, TellGuide, KeepGuide, TakeFeedback};

}  // namespace

}  // namespace Server
