#pragma once
#include <map>
#include <memory>

#include "client/player/LevelUps.h"
#include "client/player/PlayerInfo.h"
#include "engine/kernel/Singleton.h"
#include "events/SafeAction.h"

class MarkeBuyResponse;
class SCOfficerListResponse;
class SCPlayerPropResponse;

namespace QuarinGame {

// The server's data about the current player: their record (name, level, money and energy), the bag with
// their items ("props"), and the officers who help them in searches. Requests the data again after changes.
class PlayerInfoManager final : public EngineCore::Singleton<PlayerInfoManager> {
public:
    PlayerInfoManager();

    void AddPlayerInfo(const Platform::Ref<PlayerInfo>& player);  // call at each login
    // Finds any player who has logged in since the client started. For others, returns null.
    Platform::Weak<PlayerInfo> GetPlayerInfo(int64_t playerId) const;
    void SyncLatestPlayerInfo();  // requests the record, with the waiting overlay
    void SyncOfficers();          // requests the officers

    // Requests the record and the bag after 0.5 s. Further calls until then have no effect.
    void RefreshSoon();
    void EndSession();  // cancels a request that RefreshSoon() has planned, and clears the queue of level-ups

    // Opens a window for each new level that the player hasn't seen, one after the other. Then runs the
    // continuation or, if the last level has unlocked a building, shows that. Returns false if no window
    // opens: then it never runs the continuation.
    bool DoShowLevelUp(const SafeAction<>& continuation) { return m_levelUps->DoShowLevelUp(continuation); }

    // Raised when a player record from the server has been applied.
    static inline SafeAction<Platform::Weak<PlayerInfo>> OnPlayerInfoUpdatedEvent;
    int32_t LimitNum = 0;  // how many officers the player can choose from for a search; 0: all

private:
    void OnPlayerInfoUpdated(const std::shared_ptr<const SCPlayerInfoResponse>& reply);
    void OnInitPlayerOfficerListReponse(const std::shared_ptr<const SCOfficerListResponse>& reply);
    void OnBag(const std::shared_ptr<const SCPlayerPropResponse>& reply);
    void OnBought(const std::shared_ptr<const MarkeBuyResponse>& reply);
    void OnPropsGained(const std::map<int64_t, int32_t>& countsByPropId);
    void Refresh();  // sends the requests that RefreshSoon() has planned
    void SyncBag();
    void LimitPoliceNum(int32_t count) { LimitNum = count; }  // "police" are officers
    void OnReconnected(const std::set<int32_t>& lostRequestTypes);

    std::map<int64_t, Platform::Ref<PlayerInfo>> m_player_infos_dict;  // by player id
    Platform::Ref<LevelUps> m_levelUps = Platform::Make<LevelUps>();
};

}  // namespace QuarinGame
