#include "client/player/PlayerInfoManager.h"

#include <algorithm>

#include "client/Above.h"
#include "client/player/VitManager.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/ServiceTables.h"
#include "engine/kernel/TimeModule.h"
#include "events/UIEvent.h"
#include "events/game/EnterEvents.h"
#include "events/game/GameSystemEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "protocol/MessageCatalogue.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;

PlayerInfoManager::PlayerInfoManager() {
    Replies::Listen<&PlayerInfoManager::OnPlayerInfoUpdated>(this);
    Replies::Listen<&PlayerInfoManager::OnOfficerList>(this);
    Replies::Listen<&PlayerInfoManager::OnProps>(this);
    Replies::Listen<&PlayerInfoManager::OnLevelUp>(this);
    GameEvents::System_Events::OnBagAddItems += Bind<&PlayerInfoManager::OnPropsGained>(this);
    GameEvents::NetWorkEvents::OnReconnected += Bind<&PlayerInfoManager::OnReconnected>(this);
    GameEvents::PlayerEvents::OnExpChanged += Bind<&PlayerInfoManager::ShowLevelUp>(this);
    GameEvents::UIEvents::UI_Enter_Event::OnLimitPoliceNum += Bind<&PlayerInfoManager::LimitPoliceNum>(this);
}

void PlayerInfoManager::AddPlayerInfo(const Ref<PlayerInfo>& player) {
    m_players[player->PlayerId()] = player;
    GameEvents::PlayerEvents::RequestLatestPlayerInfo = Bind<&PlayerInfoManager::SyncLatestPlayerInfo>(this);
}

Weak<PlayerInfo> PlayerInfoManager::GetPlayerInfo(int64_t playerId) const {
    auto found = m_players.find(playerId);
    if (found == m_players.end()) return {};
    return found->second;
}

void PlayerInfoManager::SyncLatestPlayerInfo() {
    auto request = std::make_shared<CSPlayerInfoRequest>();
    request->set_playerid(GlobalInfo::MY_PLAYER_ID);
    GameEvents::NetWorkEvents::SendMsg(request);
}

void PlayerInfoManager::SyncOfficers() {
    auto request = std::make_shared<CSOfficerListRequest>();
    request->set_playerid(GlobalInfo::MY_PLAYER_ID);
    GameEvents::NetWorkEvents::SendAsyncMsg(request);
    Log::Info("send CSOfficerListRequest");
}
void PlayerInfoManager::OnReconnected(const std::set<int32_t>& lost) {
    // Whatever was asked for may have been paid for, and have brought something.
    SyncLatestPlayerInfo();
    if (lost != std::set<int32_t>{MessageDefine::CSPingRequest}) SyncBag();
    if (Replies::HasAny<CSOfficerListRequest, CSOfficerCombineRequest, CSOfficerUpdateRequest>(lost))
        SyncOfficers();
    // Whoever would have told of a new level may wait for an answer that never comes.
    if (!Above::Scenes::IsPlaying()) StartWatchLevelUp();
}

void PlayerInfoManager::OnPlayerInfoUpdated(const std::shared_ptr<const SCPlayerInfoResponse>& reply) {
    auto player = GetPlayerInfo(reply->playerid());
    if (!player) return Log::Info("player :", reply->playerid(), " is null");
    player->Apply(*reply);
    VitManager::Instance().Sync(reply->millisrecoveronevit(), reply->lastaddvittime());
    OnPlayerInfoUpdatedEvent(player);
}

void PlayerInfoManager::OnOfficerList(const std::shared_ptr<const SCOfficerListResponse>& reply) {
    std::vector<PlayerInfo::Officer> officers;
    for (auto& officer : reply->officers()) officers.emplace_back(reply, &officer);
    GlobalInfo::MY_PLAYER_INFO()->SetOfficerInfos(std::move(officers));
    Log::Info("警员信息下载完成");
}

void PlayerInfoManager::OnProps(const std::shared_ptr<const SCPlayerPropResponse>& reply) {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    // A refusal carries no props, and would empty the bag.
    if (!player || reply->reponsestatus().code() != 0) return;
    std::vector<PlayerInfo::Prop> props;
    for (auto& prop : reply->playerprops()) props.push_back({prop.propid(), prop.count(), prop.expiretime()});
    player->SetBagInfos(props);
}
void PlayerInfoManager::OnPropsGained() {
    constexpr float gathering = 0.5f;  // seconds: several gains are one question
    TimeModule::Instance().SetTimeout(Bind<&PlayerInfoManager::SyncBag>(this), gathering);
}
void PlayerInfoManager::SyncBag() {
    if (auto player = GlobalInfo::MY_PLAYER_INFO()) player->SyncPlayerBag();
}

void PlayerInfoManager::OnLevelUp(const std::shared_ptr<const SCPlayerUpLevel>& notice) {
    Log::Info("奖励页面下发");
    if (notice->rewards_size() > 0) SyncBag();
    m_levelUps.push_back(notice);
}

bool PlayerInfoManager::ShowLevelUp(const SafeAction<>& closed, int32_t gainedExp) {
    // The record may know of the new level already: what the server has told is reason enough.
    if (ShowNextLevelUp(closed)) return true;
    auto player = GlobalInfo::MY_PLAYER_INFO();
    if (!player) return false;
    auto& levels = Confetl::Array();
    auto level =
        std::find_if(levels.begin(), levels.end(), [&](auto* row) { return row->level == player->Level(); });
    if (level == levels.end() || gainedExp < player->UpgradeExp()) return false;
    StartWatchLevelUp();
    return false;
}

void PlayerInfoManager::StartWatchLevelUp() {
    TimeModule::Instance().SetTimeInterval(Bind<&PlayerInfoManager::Watching>(this), 0.5f);
    TimeModule::Instance().SetTimeout(Bind<&PlayerInfoManager::StopWatchLevelUp>(this), 3);
}
void PlayerInfoManager::StopWatchLevelUp() {
    TimeModule::Instance().RemoveTimeaction(Bind<&PlayerInfoManager::Watching>(this));
}
void PlayerInfoManager::Watching() {
    if (ShowNextLevelUp({})) StopWatchLevelUp();
}

bool PlayerInfoManager::ShowNextLevelUp(const SafeAction<>& closed) {
    if (m_levelUps.empty()) return false;
    auto data = std::make_shared<LevelUpData>();
    data->msg = m_levelUps.front();
    data->closed = closed;
    m_levelUps.pop_front();
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
        {.UIName = UIDefine::UI_LEVEL_UP, .Param = data});
    return true;
}

}  // namespace QuarinGame
