#pragma once
#include <cstdint>
#include <memory>

#include "config/tables/OfficerTables.h"
#include "events/SafeAction.h"
#include "events/game/GameStatus.h"

class SCSkillEmitResponse;
class SCSkillTimerEmitResp;

namespace QuarinGame {

// A timer that can rest.
struct SkillTimer {
    SafeAction<> done;
    float m_surPlusTime = 0;  // seconds, while it rests
    void Start(float seconds);
    void Pause();
    void Resume();
    void Break();
    float Left() const;  // seconds
};

// What a prop or an officer does, and how long it then rests.
class GameSkillBase : public Platform::Object {
public:
    explicit GameSkillBase(const ConfSkill& skill) : m_confSkill(skill) {}
    void SetOnEnd(const SafeAction<>& func) { m_OnEnd = func; }  // it has rested
    void SetReleaseCount(int32_t value) { count = value; }       // of the props that are used at once

    virtual void OnStart();
    void OnPause();
    void OnResume();
    virtual void BreadSkill();  // ends it silently

protected:
    const ConfSkill& m_confSkill;
    int32_t count = 1;

private:
    void OnEnd() { m_OnEnd(); }
    SafeAction<> m_OnEnd;
    SkillTimer m_coolDown{Platform::Bind<&GameSkillBase::OnEnd>(this)};
};

namespace GameSkillFactory {
// By the type of its row; none for a type that does nothing, and for a skill without a row.
Platform::Ref<GameSkillBase> CreateSkill(int64_t skillId, const SafeAction<>& onEnd);
}  // namespace GameSkillFactory

// Whoever has a skill: a prop, or an officer in the search. The server decides on each use.
class GameSkillCarryBase : public Platform::Object {
public:
    explicit GameSkillCarryBase(int64_t carryID) : m_carryID(carryID) {}

    bool OnStart(int32_t count);  // asks the server. False: it has no skill, or rests
    void OnBreak();               // usable again, without a word
    virtual void OnDestory();

protected:
    void InitCarryBase(int64_t skillId);
    virtual void OnRequestSkill(int32_t count) = 0;
    void Release();  // the server has agreed

    const int64_t m_carryID;
    int64_t m_skillID = -1;
    Platform::Ref<GameSkillBase> m_skillBase;
    enum class SkillStatus { Normal, Release } m_skillStatus = SkillStatus::Normal;  // released: it rests

private:
    void OnEnd();
};

// Of a prop, by its id, in a search and outside.
class GamePropSKill final : public GameSkillCarryBase {
public:
    GamePropSKill(int64_t propId, int64_t skillId);
    bool BringsTime() const;  // was used, and the server hasn't answered yet

private:
    void OnRequestSkill(int32_t count) override;
    void OnRes(const std::shared_ptr<const SCSkillEmitResponse>& reply);
    void OnGameStatusChange(GameStatus status);

    double m_answeredBy = 0;  // at the latest
};

// Of an officer in the search, by the number that the player's own copy of the officer has.
class GamePoliceSkill final : public GameSkillCarryBase {
public:
    explicit GamePoliceSkill(int64_t playerOfficerId);
    void OnDestory() override;

private:
    void OnRequestSkill(int32_t count) override;
    void OnRes(const std::shared_ptr<const SCSkillTimerEmitResp>& reply);
};

}  // namespace QuarinGame
