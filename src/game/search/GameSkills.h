#pragma once
#include <cstdint>
#include <memory>
#include <set>

#include "config/tables/OfficerTables.h"
#include "events/SafeAction.h"
#include "events/game/GameStatus.h"

class SCPlayerPropResponse;
class SCSkillEmitResponse;
class SCSkillTimerEmitResp;

namespace QuarinGame {

// A timer that can be paused. Times are in seconds.
struct SkillTimer {
    SafeAction<> onDone;
    float m_surPlusTime = 0;  // remaining time while paused; otherwise 0
    void Start(float seconds);
    void Pause();
    void Resume();
    void Break();        // stops the timer without calling onDone
    float Left() const;  // also correct while paused
};

// The skill of a prop, or of an officer who helps the player in a search. This base class has a cool-down,
// but no effect: derived classes add it.
class GameSkillBase : public Platform::Object {
public:
    explicit GameSkillBase(const ConfSkill& skill) : m_confSkill(skill) {}
    void SetOnEnd(const SafeAction<>& func) { m_OnEnd = func; }   // called after the cool-down
    void SetReleaseCount(int32_t count) { m_propCount = count; }  // how many props are used at once

    virtual void OnStart();  // starts the cool-down; derived classes also apply the effect
    void OnPause();
    void OnResume();
    virtual void BreadSkill();  // meant as "break": ends the cool-down without calling OnEnd()

protected:
    const ConfSkill& m_confSkill;
    int32_t m_propCount = 1;

private:
    void OnEnd() { m_OnEnd(); }
    SafeAction<> m_OnEnd;
    SkillTimer m_coolDown{Platform::Bind<&GameSkillBase::OnEnd>(this)};
};

namespace GameSkillFactory {
// Null if the skill has no row in the skill table, or an unknown type.
Platform::Ref<GameSkillBase> CreateSkill(int64_t skillId, const SafeAction<>& onEnd);
}  // namespace GameSkillFactory

// The "carrier" of a skill: a prop or an officer. OnStart() asks the server to allow the use of the skill. If
// the server agrees, Release() applies the skill, which then cools down. OnEnd() is called after the
// cool-down: the skill can be used again.
class GameSkillCarryBase : public Platform::Object {
public:
    explicit GameSkillCarryBase(int64_t carryID) : m_carryID(carryID) {}

    bool OnStart(int32_t count);  // Returns false if there is no skill, or if it is cooling down.
    virtual void OnBreak();       // ends the cool-down without calling OnEnd()
    virtual void OnDestory();     // call when the search ends

protected:
    void InitCarryBase(int64_t skillId);             // creates the skill
    virtual void OnRequestSkill(int32_t count) = 0;  // sends the request
    void Release();

    const int64_t m_carryID;
    int64_t m_skillID = -1;
    Platform::Ref<GameSkillBase> m_skillBase;
    // Release: the skill is cooling down. Normal: it isn't, but the server's reply may be pending.
    enum class SkillStatus { Normal, Release } m_skillStatus = SkillStatus::Normal;

private:
    void OnEnd();
};

// The skill of a prop. Its carrier id is the prop's id.
class GamePropSKill final : public GameSkillCarryBase {
public:
    GamePropSKill(int64_t propId, int64_t skillId);
    // True if the prop adds time to the search, and the server's reply to its use is pending.
    bool IsExtraTimePending() const;
    void OnBreak() override;

private:
    void OnRequestSkill(int32_t count) override;
    void OnRes(const std::shared_ptr<const SCSkillEmitResponse>& reply);
    void OnAllowed();
    void OnReconnected(const std::set<int32_t>& lostRequests);
    void OnBag(const std::shared_ptr<const SCPlayerPropResponse>& reply);
    void OnGameStatusChange(GameStatus status);  // The cool-down stops while the search is paused.

    double m_replyDeadline = 0;    // when the pending request times out; 0 if there is none
    int32_t m_countBeforeUse = 0;  // how many of the prop the player had at the last request
    bool m_isReplyLost = false;    // The reply was lost: the bag will show whether the prop was used.
};

// The skill of an officer. It is used at regular intervals, without an action of the player.
class GamePoliceSkill final : public GameSkillCarryBase {
public:
    explicit GamePoliceSkill(int64_t playerOfficerId);  // the officer's id in the player's data
    void OnDestory() override;

private:
    void OnRequestSkill(int32_t count) override;
    void OnRes(const std::shared_ptr<const SCSkillTimerEmitResp>& reply);
};

}  // namespace QuarinGame
