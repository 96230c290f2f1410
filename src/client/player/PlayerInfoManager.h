#pragma once
#include <deque>
#include <map>
#include <memory>

#include "client/player/PlayerInfo.h"
#include "engine/kernel/Singleton.h"
#include "events/SafeAction.h"

class MarkeBuyResponse;
class SCOfficerListResponse;
class SCPlayerPropResponse;
class SCPlayerUpLevel;

namespace QuarinGame {

// The level-up window's parameter.
struct LevelUpData {
    std::shared_ptr<const SCPlayerUpLevel> msg;
    SafeAction<> m_click_act;
};

// The players that this client knows, kept up to date by the server's replies, and the levels that they gain.
class PlayerInfoManager final : public EngineCore::Singleton<PlayerInfoManager> {
public:
    PlayerInfoManager();

    void AddPlayerInfo(const Platform::Ref<PlayerInfo>& player);
    Platform::Weak<PlayerInfo> GetPlayerInfo(int64_t playerId) const;
    void SyncLatestPlayerInfo();  // asks the server, while the player waits
    void SyncOfficers();

    // Shows the levels that were gained and not told yet, one after the other. The action runs after the
    // last. False, and nothing happens, without one, or while another is celebrated.
    bool DoShowLevelUp(const SafeAction<>& closed);
    void ForgetGains();  // with the session that ends

    static inline SafeAction<Platform::Weak<PlayerInfo>> OnPlayerInfoUpdatedEvent;
    int32_t LimitNum = 0;  // how many officers may be selected; 0: any

private:
    void OnPlayerInfoUpdated(const std::shared_ptr<const SCPlayerInfoResponse>& reply);
    void OnInitPlayerOfficerListReponse(const std::shared_ptr<const SCOfficerListResponse>& reply);
    void OnProps(const std::shared_ptr<const SCPlayerPropResponse>& reply);
    void OnLevelUp(const std::shared_ptr<const SCPlayerUpLevel>& notice);
    void OnBought(const std::shared_ptr<const MarkeBuyResponse>& reply);
    void OnPropsGained(const std::map<int64_t, int32_t>& gained);
    // The record and the bag hold what the player has just gained: one question for several gains.
    void AskForGains();
    void LookUpGains();
    void SyncBag();
    void LimitPoliceNum(int32_t count) { LimitNum = count; }

    void OnReconnected(const std::set<int32_t>& lostRequests);

    bool ShowLevelUp(const SafeAction<>& closed, int32_t gainedExp);
    // The server's notice can come a little after the experience that it is about.
    void StartWatchLevelUp();
    void StopWatchLevelUp();
    void Watching();

    // A notice can get lost with the ping that brought it: the record tells of the level all the same.
    void ExpectNoticeOf(int32_t level);
    void TellFromRecord();
    void TellUpTo(int32_t level);

    std::map<int64_t, Platform::Ref<PlayerInfo>> m_player_infos_dict;
    std::deque<std::shared_ptr<const SCPlayerUpLevel>> m_level_ups;
    int32_t m_noticedLevel = 0;   // the last one that was told of; 0: whatever the first record says
    int32_t m_presumedLevel = 0;  // up to here we did it ourselves
};

}  // namespace QuarinGame
