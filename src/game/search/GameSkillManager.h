#pragma once
#include <cstdint>
#include <map>
#include <vector>

#include "engine/kernel/Singleton.h"
#include "game/search/GameSkills.h"

class SCSceneReconnectResponse;

namespace QuarinGame {

// Owns the skills of all props and of the officers in the current search. All uses of props go through it,
// also those from the bag.
class GameSkillManager final : public EngineCore::Singleton<GameSkillManager> {
public:
    GameSkillManager();  // reads the prop table, which must be open

    void OnStartSkill(int64_t propId, int32_t count = 1);  // uses props
    bool IsExtraTimePending() const;  // whether a prop that adds time waits for the server's reply
    void OnBreakPropSkill(const std::vector<int64_t>& props);  // ends their cool-downs

    // The officers of one search, by their ids in the player's data. Every 18 s the first one asks the server
    // to use a skill, and the server chooses the officer. While the first one cools down, the request waits.
    void CreatePoliceSkill(const std::vector<int64_t>& polices);
    void Start();
    void OnDestory();  // call when the search ends

private:
    void OnGameTimeTick(int32_t remainTime);
    bool TickPolice();  // True if a request was sent.
    void OnPoliceSkillFinish();
    void OnReconnected(const std::shared_ptr<const SCSceneReconnectResponse>& reply);

    std::map<int64_t, Platform::Ref<GamePropSKill>> m_propSkills;
    std::vector<Platform::Ref<GamePoliceSkill>> policeSkills;
    int32_t m_gameTotalTime = 0;   // seconds of the search since the last reply to an officer's request
    int32_t m_gameRemainTime = 0;  // last value of the countdown
    bool m_isPoliceSkillRelease = false;  // The reply to an officer's request is pending.
};

}  // namespace QuarinGame
