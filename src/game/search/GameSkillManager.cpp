#include "game/search/GameSkillManager.h"

#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "config/tables/OfficerTables.h"
#include "config/tables/PropTables.h"
#include "events/game/MainGameEvents.h"
#include "events/game/SkillEvents.h"
#include "net/Replies.h"

namespace QuarinGame {

using namespace Platform;
using namespace GameEvents;

// Props and officers ("police" or "hero" in names) have skills. The player decides when to use a prop.
// Officers help without being asked, but only in a search, which is a round of the game: every 18 s the first
// officer sends a request for the whole team, and the server chooses whose skill is used.

GameSkillManager::GameSkillManager() {
    for (auto* prop : ConfProp::Array())
        if (prop->skillId > 0 && (prop->type == EnergyProp || prop->type == FunctionProp))
            m_propSkills.emplace(prop->id, Make<GamePropSKill>(prop->id, prop->skillId));
}

// True if the prop would fill the energy ("vit"), but the energy is already full.
static bool HasNoEffect(int64_t propId) {
    auto* prop = ConfProp::Get(propId);
    auto* skill = prop ? ConfSkill::Get(prop->skillId) : nullptr;
    auto player = GlobalInfo::MY_PLAYER_INFO();
    return skill && player && skill->type == ConfSkill::FullEnergy &&
           static_cast<float>(player->Vit()) >= CommonData::MAXVIT;
}

void GameSkillManager::OnStartSkill(int64_t propId, int32_t count) {
    if (HasNoEffect(propId)) return PopUpManager::OpenNormalOnePop("energy.full");
    if (auto prop = m_propSkills.find(propId); prop != m_propSkills.end()) prop->second->OnStart(count);
}
// Whether the player has used a prop that adds time to the search, and the server hasn't replied yet.
bool GameSkillManager::IsExtraTimePending() const {
    return std::any_of(m_propSkills.begin(), m_propSkills.end(),
                       [](auto& prop) { return prop.second->IsExtraTimePending(); });
}
// Ends the cool-downs of these props.
void GameSkillManager::OnBreakPropSkill(const std::vector<int64_t>& props) {
    for (int64_t id : props)
        if (auto prop = m_propSkills.find(id); prop != m_propSkills.end()) prop->second->OnBreak();
}

// Sets the officers of the next search. Their ids are those in the player's data.
void GameSkillManager::CreatePoliceSkill(const std::vector<int64_t>& polices) {
    policeSkills.clear();
    for (int64_t id : polices) policeSkills.push_back(Make<GamePoliceSkill>(id));
}

void GameSkillManager::Start() {
    OnPoliceSkillFinish();  // resets the state, which is still that of the last search
    Skill_Event::OnHeroSKillResult += Bind<&GameSkillManager::OnPoliceSkillFinish>(this);
    MainGameEvents::OnGameTimeTick += Bind<&GameSkillManager::OnGameTimeTick>(this);
    EngineCore::Replies::Listen<&GameSkillManager::OnReconnected>(this);
}
void GameSkillManager::OnDestory() {
    for (auto& police : policeSkills) police->OnDestory();
    policeSkills.clear();
    Skill_Event::OnHeroSKillResult -= Bind<&GameSkillManager::OnPoliceSkillFinish>(this);
    MainGameEvents::OnGameTimeTick -= Bind<&GameSkillManager::OnGameTimeTick>(this);
    EngineCore::Replies::StopListening<&GameSkillManager::OnReconnected>(this);
}

// Called in each frame with the countdown of the search, in whole seconds.
void GameSkillManager::OnGameTimeTick(int32_t remainTime) {
    if (remainTime == m_gameRemainTime) return;  // still the same second
    m_gameRemainTime = remainTime;
    ++m_gameTotalTime;  // seconds since the last reply to an officer's request
    constexpr int32_t secondsBetweenSkills = 18;
    // m_isPoliceSkillRelease is true while the reply to such a request is pending.
    if (m_gameTotalTime >= secondsBetweenSkills && !m_isPoliceSkillRelease)
        m_isPoliceSkillRelease = TickPolice();
}
// Returns whether a request was sent. None is sent while the first officer's own skill cools down.
bool GameSkillManager::TickPolice() {
    return !policeSkills.empty() && policeSkills.front()->OnStart(/*count=*/1);
}
// Called when the server has replied to an officer's request. The next request follows 18 s later.
void GameSkillManager::OnPoliceSkillFinish() {
    m_gameTotalTime = 0;
    m_gameRemainTime = 0;  // The next frame then counts as a new second.
    m_isPoliceSkillRelease = false;
}
// A pending request, or its reply, may have been lost with the connection. Allow another one.
void GameSkillManager::OnReconnected(const std::shared_ptr<const SCSceneReconnectResponse>& reply) {
    if (reply->responsestatus().code() == 0) m_isPoliceSkillRelease = false;
}

}  // namespace QuarinGame
