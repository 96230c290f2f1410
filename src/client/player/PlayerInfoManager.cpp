#include "client/player/PlayerInfoManager.h"

#include <algorithm>

#include "client/player/VitManager.h"
#include "client/services/CommonHelper.h"
#include "client/session/GlobalInfo.h"
#include "client/session/OfPlayer.h"
#include "engine/kernel/TimeModule.h"
#include "events/game/EnterEvents.h"
#include "events/game/GameSystemEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "protocol/MessageCatalogue.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;

PlayerInfoManager::PlayerInfoManager() {
    Replies::Listen<&PlayerInfoManager::OnPlayerInfoUpdated>(this);
    Replies::Listen<&PlayerInfoManager::OnInitPlayerOfficerListReponse>(this);
    Replies::Listen<&PlayerInfoManager::OnBag>(this);
    Replies::Listen<&PlayerInfoManager::OnBought>(this);
    GameEvents::System_Events::OnBagAddItems += Bind<&PlayerInfoManager::OnPropsGained>(this);
    GameEvents::NetWorkEvents::OnReconnected += Bind<&PlayerInfoManager::OnReconnected>(this);
    // The tutorial can limit the choice of officers for a search.
    GameEvents::UIEvents::UI_Enter_Event::OnLimitPoliceNum += Bind<&PlayerInfoManager::LimitPoliceNum>(this);
}

// Called at each login. From then on, m_levelUps opens a window for each new level that the player reaches.
// The server reports new levels with a notice in its response to a ping.
void PlayerInfoManager::AddPlayerInfo(const Ref<PlayerInfo>& player) {
    m_player_infos_dict[player->Player_id()] = player;
    m_levelUps->StartSession(player->Level());
    // Set this only now: before the first login, there is no player to request.
    GameEvents::PlayerEvents::RequestLatestPlayerInfo = Bind<&PlayerInfoManager::SyncLatestPlayerInfo>(this);
}

Weak<PlayerInfo> PlayerInfoManager::GetPlayerInfo(int64_t playerId) const {
    auto found = m_player_infos_dict.find(playerId);
    if (found == m_player_infos_dict.end()) return {};
    return found->second;
}

// Shows the waiting overlay until the reply arrives: SendMsg() does so, SendAsyncMsg() doesn't.
void PlayerInfoManager::SyncLatestPlayerInfo() {
    GameEvents::NetWorkEvents::SendMsg(MakePlayerRequest<CSPlayerInfoRequest>());
}

void PlayerInfoManager::RefreshSoon() {
    constexpr float delay = 0.5f;  // in seconds; until then, further calls don't start another timer
    TimeModule::Instance().SetTimeout(Bind<&PlayerInfoManager::Refresh>(this), delay);
}
void PlayerInfoManager::Refresh() {
    SyncBag();
    GameEvents::NetWorkEvents::SendAsyncMsg(MakePlayerRequest<CSPlayerInfoRequest>());
}
void PlayerInfoManager::EndSession() {
    TimeModule::Instance().RemoveTimeaction(Bind<&PlayerInfoManager::Refresh>(this));
    m_levelUps->EndSession();
}

void PlayerInfoManager::SyncOfficers() {
    GameEvents::NetWorkEvents::SendAsyncMsg(MakePlayerRequest<CSOfficerListRequest>());
    DebugUtil::Log("send CSOfficerListRequest");
}
void PlayerInfoManager::OnReconnected(const std::set<int32_t>& lostRequestTypes) {
    // The server may have processed requests whose responses were lost.
    SyncLatestPlayerInfo();
    bool isOnlyPing = lostRequestTypes == std::set<int32_t>{MessageDefine::CSPingRequest};
    if (!isOnlyPing) SyncBag();
    if (Replies::HasAny<CSOfficerListRequest, CSOfficerCombineRequest, CSOfficerUpdateRequest>(
            lostRequestTypes))
        SyncOfficers();
    // A lost reply may have brought the experience for a new level. If a notice arrives soon, show it.
    m_levelUps->StartWatchLevelUp();
}

void PlayerInfoManager::OnPlayerInfoUpdated(const std::shared_ptr<const SCPlayerInfoResponse>& reply) {
    auto player = GetPlayerInfo(reply->playerid());
    if (!player) return DebugUtil::Log("player :", reply->playerid(), " is null");
    player->Apply(*reply);
    // Corrects the countdown to the next point of energy.
    VitManager::Instance().SetLastAddVitTime(reply->millisrecoveronevit(), reply->lastaddvittime());
    // If the level is new but the server's notice of it doesn't arrive soon, the client creates the notice.
    if (reply->playerid() == GlobalInfo::MY_PLAYER_ID) m_levelUps->EnsureLevelUpNotice(player->Level());
    OnPlayerInfoUpdatedEvent(player);
}

void PlayerInfoManager::OnInitPlayerOfficerListReponse(
    const std::shared_ptr<const SCOfficerListResponse>& reply) {
    std::vector<PlayerInfo::Officer> officers;
    // Each pointer shares the ownership of the reply that contains the officer.
    for (auto& officer : reply->officers()) officers.emplace_back(reply, &officer);
    GlobalInfo::MY_PLAYER_INFO()->SetOfficerInfos(std::move(officers));
    DebugUtil::Log("警员信息下载完成");  // "officers loaded"
}

void PlayerInfoManager::OnBag(const std::shared_ptr<const SCPlayerPropResponse>& reply) {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    // An error response has no props and would empty the bag.
    if (!player || reply->reponsestatus().code() != 0) return;
    std::vector<PlayerInfo::Prop> props;
    for (auto& prop : reply->playerprops()) props.push_back({prop.propid(), prop.count(), prop.expiretime()});
    player->SetBagInfos(props);
}
// The shop window handles this reply, too, but it may be closed by now.
void PlayerInfoManager::OnBought(const std::shared_ptr<const MarkeBuyResponse>&) { RefreshSoon(); }
void PlayerInfoManager::SyncBag() {
    if (auto player = GlobalInfo::MY_PLAYER_INFO()) player->SyncPlayerBag();
}

void PlayerInfoManager::OnPropsGained(const std::map<int64_t, int32_t>& countsByPropId) {
    RefreshSoon();
    bool givesExperience = std::any_of(countsByPropId.begin(), countsByPropId.end(), [](auto& prop) {
        auto [propId, count] = prop;
        return CommonHelper::GetPropExp(propId, count) > 0;
    });
    if (givesExperience) m_levelUps->RequestLevelUpNotice();  // sends a ping, since the level may be new
}

}  // namespace QuarinGame
