#pragma once
#include <cstdint>
#include <map>
#include <vector>

#include "engine/kernel/Singleton.h"
#include "game/search/GameSkills.h"

class SCSceneReconnectResponse;

namespace QuarinGame {

// Owns the skills of all props and of the officers in the current search. All uses of props go through this
// class, also those from the bag. Officers ("police") use their skills by themselves: every 18 s the first
// officer sends a request, and the server chooses the officer whose skill is used. While the first officer's
// skill cools down, the request waits.
class GameSkillManager final : public EngineCore::Singleton<GameSkillManager> {
public:
    GameSkillManager();  // reads the prop table, which must be open

    void OnStartSkill(int64_t propId, int32_t count = 1);  // uses props
    bool IsExtraTimePending() const;  // whether a prop that adds time waits for the server's reply
    void OnBreakPropSkill(const std::vector<int64_t>& props);  // ends their cool-downs

    // Sets the officers of the next search, by their ids in the player's data.
    void CreatePoliceSkill(const std::vector<int64_t>& polices);
    void Start();      // call when the search starts
    void OnDestory();  // call when the search ends

private:
    void OnGameTimeTick(int32_t remainTime);
    bool TickPolice();           // True if a request was sent.
    void OnPoliceSkillFinish();  // The server has replied to an officer's request.
    void OnReconnected(const std::shared_ptr<const SCSceneReconnectResponse>& reply);

    std::map<int64_t, Platform::Ref<GamePropSKill>> m_propSkills;  // by prop id
    std::vector<Platform::Ref<GamePoliceSkill>> policeSkills;
    int32_t m_gameTotalTime = 0;   // seconds of the search since the last reply to an officer's request
    int32_t m_gameRemainTime = 0;  // last value of the countdown
    bool m_isPoliceSkillRelease = false;  // The reply to an officer's request is pending.
};

}  // namespace QuarinGame
