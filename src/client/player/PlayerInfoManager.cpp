#include "client/player/PlayerInfoManager.h"

#include <algorithm>

#include "client/Above.h"
#include "client/player/VitManager.h"
#include "client/services/CommonHelper.h"
#include "client/session/GlobalInfo.h"
#include "client/session/HttpPingModule.h"
#include "client/session/OfPlayer.h"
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
    Replies::Listen<&PlayerInfoManager::OnInitPlayerOfficerListReponse>(this);
    Replies::Listen<&PlayerInfoManager::OnProps>(this);
    Replies::Listen<&PlayerInfoManager::OnLevelUp>(this);
    Replies::Listen<&PlayerInfoManager::OnBought>(this);
    GameEvents::System_Events::OnBagAddItems += Bind<&PlayerInfoManager::OnPropsGained>(this);
    GameEvents::NetWorkEvents::OnReconnected += Bind<&PlayerInfoManager::OnReconnected>(this);
    GameEvents::PlayerEvents::OnExpChanged += Bind<&PlayerInfoManager::ShowLevelUp>(this);
    GameEvents::UIEvents::UI_Enter_Event::OnLimitPoliceNum += Bind<&PlayerInfoManager::LimitPoliceNum>(this);
}

void PlayerInfoManager::AddPlayerInfo(const Ref<PlayerInfo>& player) {
    m_player_infos_dict[player->Player_id()] = player;
    m_noticedLevel = player->Level();
    m_presumedLevel = 0;
    GameEvents::PlayerEvents::RequestLatestPlayerInfo = Bind<&PlayerInfoManager::SyncLatestPlayerInfo>(this);
}

Weak<PlayerInfo> PlayerInfoManager::GetPlayerInfo(int64_t playerId) const {
    auto found = m_player_infos_dict.find(playerId);
    if (found == m_player_infos_dict.end()) return {};
    return found->second;
}

void PlayerInfoManager::SyncLatestPlayerInfo() {
    GameEvents::NetWorkEvents::SendMsg(OfPlayer<CSPlayerInfoRequest>());
}

void PlayerInfoManager::AskForGains() {
    constexpr float gathering = 0.5f;  // seconds: several gains are one question
    TimeModule::Instance().SetTimeout(Bind<&PlayerInfoManager::LookUpGains>(this), gathering);
}
void PlayerInfoManager::LookUpGains() {
    SyncBag();
    GameEvents::NetWorkEvents::SendAsyncMsg(OfPlayer<CSPlayerInfoRequest>());
}
void PlayerInfoManager::ForgetGains() {
    m_level_ups.clear();
    auto& time = TimeModule::Instance();
    time.RemoveTimeaction(Bind<&PlayerInfoManager::LookUpGains>(this));
    time.RemoveTimeaction(Bind<&PlayerInfoManager::TellFromRecord>(this));
    StopWatchLevelUp();
}

void PlayerInfoManager::SyncOfficers() {
    GameEvents::NetWorkEvents::SendAsyncMsg(OfPlayer<CSOfficerListRequest>());
    DebugUtil::Log("send CSOfficerListRequest");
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
    if (!player) return DebugUtil::Log("player :", reply->playerid(), " is null");
    player->Apply(*reply);
    VitManager::Instance().SetLastAddVitTime(reply->millisrecoveronevit(), reply->lastaddvittime());
    if (reply->playerid() == GlobalInfo::MY_PLAYER_ID) ExpectNoticeOf(player->Level());
    OnPlayerInfoUpdatedEvent(player);
}

void PlayerInfoManager::OnInitPlayerOfficerListReponse(
    const std::shared_ptr<const SCOfficerListResponse>& reply) {
    std::vector<PlayerInfo::Officer> officers;
    for (auto& officer : reply->officers()) officers.emplace_back(reply, &officer);
    GlobalInfo::MY_PLAYER_INFO()->SetOfficerInfos(std::move(officers));
    DebugUtil::Log("警员信息下载完成");
}

void PlayerInfoManager::OnProps(const std::shared_ptr<const SCPlayerPropResponse>& reply) {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    // A refusal carries no props, and would empty the bag.
    if (!player || reply->reponsestatus().code() != 0) return;
    std::vector<PlayerInfo::Prop> props;
    for (auto& prop : reply->playerprops()) props.push_back({prop.propid(), prop.count(), prop.expiretime()});
    player->SetBagInfos(props);
}
// The shop itself may be closed by now.
void PlayerInfoManager::OnBought(const std::shared_ptr<const MarkeBuyResponse>&) { AskForGains(); }
void PlayerInfoManager::SyncBag() {
    if (auto player = GlobalInfo::MY_PLAYER_INFO()) player->SyncPlayerBag();
}

// Of a new level. It comes with a ping.
static void AskForNotice() {
    if (auto ping = HttpPingModule::Instance(); ping && ping->Enable()) ping->SendPing();
}
void PlayerInfoManager::OnPropsGained(const std::map<int64_t, int32_t>& gained) {
    AskForGains();
    bool holdsExperience = std::any_of(gained.begin(), gained.end(), [](auto& prop) {
        return CommonHelper::GetPropExp(prop.first, prop.second) > 0;
    });
    if (!holdsExperience) return;
    AskForNotice();
    StartWatchLevelUp();
}

void PlayerInfoManager::OnLevelUp(const std::shared_ptr<const SCPlayerUpLevel>& notice) {
    DebugUtil::Log("奖励页面下发");
    if (notice->newlevel() <= m_presumedLevel) return;  // it was told without it
    TellUpTo(notice->oldlevel());
    m_noticedLevel = std::max(m_noticedLevel, notice->newlevel());
    m_level_ups.push_back(notice);
    AskForGains();
}

void PlayerInfoManager::ExpectNoticeOf(int32_t level) {
    constexpr float patience = 5;  // seconds; a ping goes out every 4
    if (m_noticedLevel == 0) m_noticedLevel = level;
    if (level > m_noticedLevel)
        TimeModule::Instance().SetTimeout(Bind<&PlayerInfoManager::TellFromRecord>(this), patience);
}
void PlayerInfoManager::TellFromRecord() {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    if (!player) return;
    TellUpTo(player->Level());
    // Whoever has gained it may have asked before anybody told of it.
    if (!m_level_ups.empty() && !Above::Scenes::IsPlaying()) StartWatchLevelUp();
}

// To everybody who listens, as if the server had: houses open with a level, too.
void PlayerInfoManager::TellUpTo(int32_t level) {
    for (int32_t former = m_noticedLevel; former > 0 && former < level; ++former) {
        auto notice = std::make_shared<SCPlayerUpLevel>();
        notice->set_oldlevel(former);
        notice->set_newlevel(former + 1);
        if (auto* row = Confetl::OfLevel(former)) {
            notice->set_unlockbuildid(row->building);
            for (auto [prop, count] : row->Rewards()) {
                auto* reward = notice->add_rewards();
                reward->set_propid(prop);
                reward->set_num(count);
            }
        }
        MessageHandler::Call(MessageDefine::SCPlayerUpLevel, notice);
        m_presumedLevel = former + 1;
    }
}

bool PlayerInfoManager::ShowLevelUp(const SafeAction<>& closed, int32_t gainedExp) {
    if (gainedExp > 0) AskForGains();
    // The record may know of the new level already: what the server has told is reason enough.
    if (DoShowLevelUp(closed)) return true;
    auto player = GlobalInfo::MY_PLAYER_INFO();
    if (player && Confetl::OfLevel(player->Level()) && gainedExp >= player->UpgradeExp()) {
        AskForNotice();
        StartWatchLevelUp();
    }
    return false;
}

void PlayerInfoManager::StartWatchLevelUp() {
    StopWatchLevelUp();
    TimeModule::Instance().SetTimeInterval(Bind<&PlayerInfoManager::Watching>(this), 0.5f);
    TimeModule::Instance().SetTimeout(Bind<&PlayerInfoManager::StopWatchLevelUp>(this), 3);
}
void PlayerInfoManager::StopWatchLevelUp() {
    TimeModule::Instance().RemoveTimeaction(Bind<&PlayerInfoManager::Watching>(this));
    TimeModule::Instance().RemoveTimeaction(Bind<&PlayerInfoManager::StopWatchLevelUp>(this));
}

void PlayerInfoManager::Watching() {
    // Whoever is given something puts that away first, and is told then.
    auto& windows = FrameMgr::Instance();
    if (windows.IsOpen(UIDefine::UI_GIFTRESULT) || windows.IsOpen(UIDefine::UI_SIGNIN))
        return StartWatchLevelUp();
    if (DoShowLevelUp({})) StopWatchLevelUp();
}

bool PlayerInfoManager::DoShowLevelUp(const SafeAction<>& closed) {
    if (m_level_ups.empty() || FrameMgr::Instance().IsOpen(UIDefine::UI_LEVEL_UP)) return false;
    auto data = std::make_shared<LevelUpData>();
    data->msg = m_level_ups.front();
    data->m_click_act = closed;
    m_level_ups.pop_front();
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
        {.UIName = UIDefine::UI_LEVEL_UP, .Param = data});
    return true;
}

}  // namespace QuarinGame
