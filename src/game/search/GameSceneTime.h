#pragma once
#include <cstdint>

#include "events/game/GameStatus.h"
#include "platform/Math.h"
#include "platform/Object.h"

namespace QuarinGame {

// The countdown of one search. It stops during pauses and subtracts a penalty for every sixth miss.
class GameSceneTime final : public Platform::Object {
public:
    explicit GameSceneTime(float sceneTotalTime);
    void Dispose();  // stops listening to the game's events

    void Tick(float deltaTime);

    float RemainTime() const { return m_gameRemainTime; }
    // The time used, including penalties.
    float GameCostTime() const { return m_gameTotalTime + m_totalAddTime - m_gameRemainTime; }
    int32_t TotalErrorTimes() const { return m_totalErrorTimes; }  // misses without a penalty
    int32_t PunishTimes() const { return m_punishTimes; }

private:
    void GameTimeOut();
    void OnGameStatusChanged(GameStatus status);
    void OnErrorTouch(float gameRealTime, const Platform::Vec2& touchScreenPoint);
    // If isTime is true, the time is in seconds, otherwise in per cent of the remaining time.
    void AddGameTime(bool isTime, float time);

    float m_gameTotalTime, m_gameRemainTime, m_totalAddTime = 0;
    int32_t m_errorTouchCounter = 0, m_totalErrorTimes = 0, m_punishTimes = 0;
    GameStatus m_currentGameStatus = GameStatus::NONE;
};

}  // namespace QuarinGame
