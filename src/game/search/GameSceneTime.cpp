#include "game/search/GameSceneTime.h"

#include <cmath>

#include "client/services/GameCustomAudioKey.h"
#include "config/local/GameConst.h"
#include "events/AudioEvents.h"
#include "events/game/MainGameEvents.h"
#include "game/search/GameSkillManager.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents;
using Platform::Bind;

GameSceneTime::GameSceneTime(float sceneTotalTime)
    : m_gameTotalTime(sceneTotalTime), m_gameRemainTime(sceneTotalTime) {
    MainGameEvents::OnGameStatusChange += Bind<&GameSceneTime::OnGameStatusChanged>(this);
    MainGameEvents::OnErrorTouch += Bind<&GameSceneTime::OnErrorTouch>(this);
    MainGameEvents::AddGameTime += Bind<&GameSceneTime::AddGameTime>(this);
}
void GameSceneTime::Dispose() {
    MainGameEvents::OnGameStatusChange -= Bind<&GameSceneTime::OnGameStatusChanged>(this);
    MainGameEvents::OnErrorTouch -= Bind<&GameSceneTime::OnErrorTouch>(this);
    MainGameEvents::AddGameTime -= Bind<&GameSceneTime::AddGameTime>(this);
}

void GameSceneTime::Tick(float deltaTime) {
    if (m_currentGameStatus != GameStatus::GAMING) return;
    m_gameRemainTime -= deltaTime;
    // If the player has just used a prop that adds time, wait at 0 for the server's reply.
    if (m_gameRemainTime <= 0 && GameSkillManager::Instance().IsExtraTimePending()) {
        m_gameRemainTime = 0;
        return MainGameEvents::OnGameTimeTick(0);
    }
    if (m_gameRemainTime > 0)
        return MainGameEvents::OnGameTimeTick(static_cast<int32_t>(std::floor(m_gameRemainTime)));
    GameTimeOut();
}
void GameSceneTime::GameTimeOut() {
    OnGameStatusChanged(GameStatus::GAMEOVER);
    MainGameEvents::OnGameOver(GameResult::TIME_OUT);
}

void GameSceneTime::OnGameStatusChanged(GameStatus status) {
    m_currentGameStatus = status;
    if (status == GameStatus::GAMEOVER) Dispose();
}

// Counts a tap that found nothing. Every sixth one costs time, and counts in m_punishTimes instead.
void GameSceneTime::OnErrorTouch(float /*seconds since the client's start*/,
                                 const Platform::Vec2& touchScreenPoint) {
    if (m_currentGameStatus != GameStatus::GAMING) return;
    constexpr int32_t missesBeforePenalty = 5;
    if (m_errorTouchCounter < missesBeforePenalty) {
        ++m_errorTouchCounter;
        ++m_totalErrorTimes;
        return;
    }
    EngineCoreEvents::AudioEvents::PlayEffectAudio(GameCustomAudioKey::error, {});
    m_errorTouchCounter = 0;
    ++m_punishTimes;
    m_gameRemainTime -= GameConst::PUNISH_TIME;
    MainGameEvents::OnPunish(GameConst::PUNISH_TIME, touchScreenPoint, m_gameRemainTime);
}

// `time` is in seconds if isTime is true, otherwise in per cent of the remaining time.
void GameSceneTime::AddGameTime(bool isTime, float time) {
    if (isTime) m_totalAddTime += time;  // doesn't include time that was added in per cent
    m_gameRemainTime += isTime ? time : time / 100 * m_gameRemainTime;
}

}  // namespace QuarinGame
