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

// Records of the players who have logged in since the start of the client, updated by the server's replies.
class PlayerInfoManager final : public EngineCore::Singleton<PlayerInfoManager> {
public:
    PlayerInfoManager();

    void AddPlayerInfo(const Platform::Ref<PlayerInfo>& player);
    Platform::Weak<PlayerInfo> GetPlayerInfo(int64_t playerId) const;
    void SyncLatestPlayerInfo();  // requests the player record, with the waiting overlay
    void SyncOfficers();          // requests the player's officers

    // Requests the player record and the bag, which contains the player's items ("props"), shortly after a
    // change. Several changes share one request.
    void RefreshSoon();
    void EndSession();  // cancels a request that RefreshSoon() has planned, and clears the queue of level-ups

    // Opens the level-up window for the first new level that the player hasn't seen. The continuation runs
    // when they have closed the window of the last one. If no window opens, returns false and never calls it.
    bool DoShowLevelUp(const SafeAction<>& continuation) { return m_levelUps->DoShowLevelUp(continuation); }

    // Raised when a player record from the server has been applied.
    static inline SafeAction<Platform::Weak<PlayerInfo>> OnPlayerInfoUpdatedEvent;
    int32_t LimitNum = 0;  // maximum number of officers for a search; 0: no limit

private:
    void OnPlayerInfoUpdated(const std::shared_ptr<const SCPlayerInfoResponse>& reply);
    void OnInitPlayerOfficerListReponse(const std::shared_ptr<const SCOfficerListResponse>& reply);
    void OnBag(const std::shared_ptr<const SCPlayerPropResponse>& reply);
    void OnBought(const std::shared_ptr<const MarkeBuyResponse>& reply);
    void OnPropsGained(const std::map<int64_t, int32_t>& gained);
    void Refresh();  // sends the requests that RefreshSoon() has planned
    void SyncBag();
    void LimitPoliceNum(int32_t count) { LimitNum = count; }  // "police" are officers
    void OnReconnected(const std::set<int32_t>& lostRequestTypes);

    std::map<int64_t, Platform::Ref<PlayerInfo>> m_player_infos_dict;  // by player id
    Platform::Ref<LevelUps> m_levelUps = Platform::Make<LevelUps>();
};

}  // namespace QuarinGame
