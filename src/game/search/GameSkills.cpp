#include "game/search/GameSkills.h"

#include <algorithm>
#include <utility>

#include "client/GameHooks.h"
#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/Analytics.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/PlayerBag.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/SkillEvents.h"
#include "game/common/SkillUtil.h"
#include "game/search/GameSceneBase.h"
#include "game/search/SceneModule.h"
#include "net/Replies.h"
#include "platform/Clock.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace GameEvents;

// Skills belong to "carriers": to props, or to the officers who help the player in a search. For each use,
// the carrier asks the server (OnStart). When the server has allowed it, the skill takes effect and starts to
// cool down (Release). After that it can be used again (OnEnd). Skill_Event reports all this to windows.

// m_surPlusTime is the remaining time while the timer is paused.
void SkillTimer::Start(float seconds) {
    m_surPlusTime = 0;
    TimeModule::Instance().SetTimeout(onDone, seconds);
}
float SkillTimer::Left() const {
    auto timer = TimeModule::Instance().GetDuplicate(onDone);  // null unless it is running
    return timer ? timer->time : m_surPlusTime;
}
void SkillTimer::Pause() {
    float left = Left();
    Break();  // resets m_surPlusTime
    m_surPlusTime = left;
}
void SkillTimer::Resume() {
    if (m_surPlusTime > 0) Start(m_surPlusTime);
}
void SkillTimer::Break() {
    m_surPlusTime = 0;
    TimeModule::Instance().RemoveTimeaction(onDone);
}

void GameSkillBase::OnStart() { m_coolDown.Start(static_cast<float>(m_confSkill.cd)); }
void GameSkillBase::OnPause() { m_coolDown.Pause(); }
void GameSkillBase::OnResume() { m_coolDown.Resume(); }
void GameSkillBase::BreadSkill() { m_coolDown.Break(); }  // "break" (sic)

namespace {

using enum ConfSkill::Effect;

// The server's reply can start a skill during a pause. Its timers then have to wait.
bool IsSearchPaused() {
    auto search = SceneModule::Instance()->CurrentGameScene();
    return search && search->IsPaused();
}

// Switches the special effect of the scene, which is fog or darkness, off for some seconds. All skills share
// this timer: a second skill can only extend the time. While the search is paused, the timer stops.
class ClearSightTimer final : public Singleton<ClearSightTimer> {
public:
    ClearSightTimer() {
        MainGameEvents::OnGameStatusChange += Bind<&ClearSightTimer::OnGameStatusChange>(this);
    }
    void Start(float seconds) {
        MainGameEvents::EnableSceneSpecialEffect(false);
        if (m_timer.Left() > seconds) return;
        m_timer.Break();
        m_timer.Start(seconds);
        if (IsSearchPaused()) m_timer.Pause();
    }
    void Cancel() { m_timer.Break(); }  // for the end of the search: the effect doesn't return

private:
    void OnGameStatusChange(GameStatus status) {
        if (status == GameStatus::PAUSE) m_timer.Pause();
        if (status == GameStatus::GAMING) m_timer.Resume();
    }
    void RecoverSceneSpecialEffect() { MainGameEvents::EnableSceneSpecialEffect(true); }

    SkillTimer m_timer{Bind<&ClearSightTimer::RecoverSceneSpecialEffect>(this)};
};

// Skills that help in a search. They raise MainGameEvents, which the search and its window carry out.
class GameCollectSkill final : public GameSkillBase {
public:
    using GameSkillBase::GameSkillBase;

private:
    void OnStart() override {
        GameSkillBase::OnStart();
        using namespace MainGameEvents;
        int32_t gain = m_confSkill.gain;  // strength of the effect: a number of seconds, per cent or items
        // Whether a hint turns the camera to the items. Officers help unasked, so their hints don't turn it.
        bool turnsView = m_confSkill.phase != ConfSkill::OfAnOfficer;
        // Without a default the compiler reports missing cases.
        switch (static_cast<ConfSkill::Effect>(m_confSkill.type)) {
            case MoreSeconds:
            case MorePerCent:
                return AddGameTime(/*isInSeconds=*/m_confSkill.type == MoreSeconds, static_cast<float>(gain));
            case Hint:
                if (gain == 1) RequestHintSceneItemList(gain, turnsView);
                // For several items a light scans the scene, for as long as the skill cools down.
                if (gain > 1) ScanAndNotifyHintItems(static_cast<float>(m_confSkill.cd), gain, turnsView);
                return;
            case AutoPick:
                return AutoPickSceneItems(gain);
            case ClearSight:
                return ClearSightTimer::Instance().Start(static_cast<float>(gain));
            case PlainNames:
                return RevertItemNameToNormal(gain);
            case MoreEnergy:
            case FullEnergy:
            case EndlessEnergy:
                return;  // handled by GameNormalSkill
        }
    }
    void BreadSkill() override {
        GameSkillBase::BreadSkill();
        if (m_confSkill.type == ClearSight) ClearSightTimer::Instance().Cancel();
    }
};

// Skills that give energy ("vit"). The next player info from the server replaces the energy that is set here.
class GameNormalSkill final : public GameSkillBase {
public:
    using GameSkillBase::GameSkillBase;

private:
    void OnStart() override {
        GameSkillBase::OnStart();
        auto player = GlobalInfo::MY_PLAYER_INFO();
        if (!player) return;
        if (m_confSkill.type == MoreEnergy) player->ChangeVit(m_propCount * m_confSkill.gain);
        if (m_confSkill.type == FullEnergy)
            player->ChangeVit(std::max(0, static_cast<int32_t>(CommonData::MAXVIT) - player->Vit()));
        if (m_confSkill.type == EndlessEnergy) Skill_Event::OnUnlimitedVitSkillStart();
    }
};

// Only props 1 to 6 have their own sounds.
std::string SoundOfProp(int64_t id) {
    using namespace GameCustomAudioKey;
    constexpr const char* sounds[]{item_xunwujing, item_tanceyi,   item_boom,
                                   item_jiashiqi,  item_shizhijin, item_yingjideng};
    return id >= 1 && id <= std::ssize(sounds) ? sounds[id - 1] : EngineCommonAudioKey::Button_Click_Common;
}

}  // namespace

Ref<GameSkillBase> GameSkillFactory::CreateSkill(int64_t skillId, const SafeAction<>& onEnd) {
    auto* row = ConfSkill::Get(skillId);
    if (!row) {
        DebugUtil::LogError("skill is not exist: ", skillId);
        return {};
    }
    Ref<GameSkillBase> skill;
    auto use = ConfSkill::UseOf(row->type);
    if (use == ConfSkill::Use::HelpsASearch) skill = Make<GameCollectSkill>(*row);
    if (use == ConfSkill::Use::GivesEnergy) skill = Make<GameNormalSkill>(*row);
    if (use == ConfSkill::Use::OnlyCoolsDown) skill = Make<GameSkillBase>(*row);
    if (skill) skill->SetOnEnd(onEnd);
    return skill;
}

void GameSkillCarryBase::InitCarryBase(int64_t skillId) {
    m_skillID = skillId;
    m_skillBase = GameSkillFactory::CreateSkill(skillId, Bind<&GameSkillCarryBase::OnEnd>(this));
}

bool GameSkillCarryBase::OnStart(int32_t count) {
    bool isReady = m_skillBase && m_skillStatus == SkillStatus::Normal;
    if (isReady) OnRequestSkill(count);
    return isReady;
}

// Called when the server has allowed the use.
void GameSkillCarryBase::Release() {
    m_skillStatus = SkillStatus::Release;   // until the skill has cooled down
    Skill_Event::OnSkillFinish(m_carryID);  // The request has finished.
    m_skillBase->OnStart();
}

void GameSkillCarryBase::OnEnd() {
    m_skillStatus = SkillStatus::Normal;
    Skill_Event::OnSkillReset(m_carryID);   // also sent when the server has refused the use
    Skill_Event::OnSkillCDOver(m_carryID);  // only sent after a cool-down
}

void GameSkillCarryBase::OnBreak() {
    if (m_skillBase) m_skillBase->BreadSkill();
    m_skillStatus = SkillStatus::Normal;
}
void GameSkillCarryBase::OnDestory() {
    OnBreak();
    Retire();  // Callbacks no longer reach this object.
}

GamePropSKill::GamePropSKill(int64_t propId, int64_t skillId) : GameSkillCarryBase(propId) {
    Replies::Listen<&GamePropSKill::OnRes>(this);
    Replies::Listen<&GamePropSKill::OnBag>(this);
    NetWorkEvents::OnReconnected += Bind<&GamePropSKill::OnReconnected>(this);
    MainGameEvents::OnGameStatusChange += Bind<&GamePropSKill::OnGameStatusChange>(this);
    InitCarryBase(skillId);
}

void GamePropSKill::OnRequestSkill(int32_t count) {
    auto request = std::make_shared<CSSkillEmitRequest>();
    request->set_propid(m_carryID);
    request->set_count(count);
    request->set_inoroutscene(GameHooks::Scenes::IsSearching() ? InOrOutScene::IN_SCENE
                                                               : InOrOutScene::OUT_SCENE);
    m_skillBase->SetReleaseCount(count);
    constexpr double timeOut = 15;  // in seconds, as for all requests
    m_replyDeadline = Clock::UnscaledTime() + timeOut;
    m_countBeforeUse = PlayerBag::Count(m_carryID);
    NetWorkEvents::SendAsyncMsg(request);
}
// While this is true, the search doesn't end at 0 s, since the reply may add time. MorePerCent isn't checked:
// it adds a part of the time that is left, which is nothing at 0 s.
bool GamePropSKill::IsExtraTimePending() const {
    auto* skill = ConfSkill::Get(m_skillID);
    return skill && skill->type == MoreSeconds && Clock::UnscaledTime() < m_replyDeadline;
}

void GamePropSKill::OnRes(const std::shared_ptr<const SCSkillEmitResponse>& reply) {
    if (reply->propid() != m_carryID || (reply->skillid() != 0 && reply->skillid() != m_skillID)) return;
    m_replyDeadline = 0;
    // The server refuses the use with a 0 in either field.
    if (reply->skillid() == 0 || reply->result() == 0 || !m_skillBase) {
        DebugUtil::LogWarning("skill release error : ", m_carryID);
        Skill_Event::OnSkillError(m_carryID);
        return Skill_Event::OnSkillReset(m_carryID);
    }
    OnAllowed();
}
void GamePropSKill::OnAllowed() {
    LogEvent(UBSEventKeyName::Pror_use, 1.f,
             UBSParams{{UBSParamKeyName::ContentID, m_carryID},
                       {UBSParamKeyName::ContentType, 0},
                       {UBSParamKeyName::Description, UBSDescription::PROPUSE}});
    EngineCoreEvents::AudioEvents::PlayEffectAudio(SoundOfProp(m_carryID), {});
    Release();
    if (IsSearchPaused()) m_skillBase->OnPause();
    // Outside of searches, the window that updates the bag may have been closed before the reply arrived.
    if (!GameHooks::Scenes::IsSearching()) PlayerInfoManager::Instance().RefreshSoon();
}

void GamePropSKill::OnReconnected(const std::set<int32_t>& lostRequests) {
    // A second outage can lose the request for the bag.
    m_isReplyLost =
        m_replyDeadline != 0 && Replies::HasAny<CSSkillEmitRequest, CSPlayerPropRequest>(lostRequests);
}
// After an outage, PlayerInfoManager requests the bag, and stores it before this is called. If the prop was
// used up, the server had allowed its use. So the player still gets the effect.
void GamePropSKill::OnBag(const std::shared_ptr<const SCPlayerPropResponse>& reply) {
    if (reply->reponsestatus().code() != 0 || !std::exchange(m_isReplyLost, false)) return;
    m_replyDeadline = 0;
    if (!GameHooks::Scenes::IsSearching() || PlayerBag::Count(m_carryID) >= m_countBeforeUse) return;
    GlobalInfo::MY_PLAYER_INFO()->AddSingleBagInfo(m_carryID, 1);  // The prop's button removes it again.
    OnAllowed();
}

// Called when the search ends. A lost reply must not make the prop take effect in a later search.
void GamePropSKill::OnBreak() {
    GameSkillCarryBase::OnBreak();
    m_replyDeadline = 0;
}

void GamePropSKill::OnGameStatusChange(GameStatus status) {
    if (m_skillStatus == SkillStatus::Normal) return;
    if (status == GameStatus::PAUSE) m_skillBase->OnPause();
    if (status == GameStatus::GAMING) m_skillBase->OnResume();
}

// An officer has two ids: playerOfficerId in the player's data, and officerid() in the table ConfOfficer.
GamePoliceSkill::GamePoliceSkill(int64_t playerOfficerId) : GameSkillCarryBase(playerOfficerId) {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    auto officer = player ? player->GetOfficerInfoByPlayId(playerOfficerId) : nullptr;
    auto* row = officer ? ConfOfficer::Get(officer->officerid()) : nullptr;
    if (!row) return;
    Replies::Listen<&GamePoliceSkill::OnRes>(this);
    InitCarryBase(SkillTools::GetSkillIdByLevel(*row, officer->level()));
}
void GamePoliceSkill::OnDestory() {
    Replies::StopListening<&GamePoliceSkill::OnRes>(this);
    GameSkillCarryBase::OnDestory();
}

// The request is empty: the server chooses one of the officers in the search.
void GamePoliceSkill::OnRequestSkill(int32_t) {
    NetWorkEvents::SendAsyncMsg(std::make_shared<CSSkillTimerEmitReq>());
}

// All officers in the search receive and report this reply, but only the chosen one uses their skill.
void GamePoliceSkill::OnRes(const std::shared_ptr<const SCSkillTimerEmitResp>& reply) {
    bool isAllowed = reply->result() == 1;
    if (isAllowed && m_skillBase && reply->skillid() == m_skillID && reply->playerofficerid() == m_carryID) {
        EngineCoreEvents::AudioEvents::PlayEffectAudio(GameCustomAudioKey::policeman_skill, {});
        Release();
    }
    Skill_Event::OnHeroSKillResult(m_carryID, isAllowed);
}

}  // namespace QuarinGame
