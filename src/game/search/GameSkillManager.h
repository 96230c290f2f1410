#pragma once
#include <cstdint>
#include <map>
#include <vector>

#include "engine/kernel/Singleton.h"
#include "game/search/GameSkills.h"

class SCSceneReconnectResponse;

namespace QuarinGame {

// Whoever has a skill. Every use of a prop, in a search or out of the bag, begins here.
class GameSkillManager final : public EngineCore::Singleton<GameSkillManager> {
public:
    GameSkillManager();  // not before the tables are open

    void OnStartSkill(int64_t propId, int32_t count = 1);
    bool IsTimeOnItsWay() const;                               // a prop's, on a slow line
    void OnBreakPropSkill(const std::vector<int64_t>& props);  // so that none rests into the next search

    // The officers of one search. Every 18 seconds or so the first of them asks whether somebody can help, or
    // as soon as he has rested.
    void CreatePoliceSkill(const std::vector<int64_t>& polices);
    void Start();
    void OnDestory();

private:
    void OnGameTimeTick(int32_t remainTime);
    bool TickPolice();  // whether the first officer has asked
    void OnPoliceSkillFinish();
    void OnReconnected(const std::shared_ptr<const SCSceneReconnectResponse>& reply);

    std::map<int64_t, Platform::Ref<GamePropSKill>> m_propSkills;
    std::vector<Platform::Ref<GamePoliceSkill>> policeSkills;
    int32_t m_gameTotalTime = 0, m_gameRemainTime = 0;  // changes of the clock, and its last value
    bool m_isPoliceSkillRelease = false;                // he has asked, and no answer came yet
};

}  // namespace QuarinGame
