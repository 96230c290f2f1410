#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "config/local/PlayerPrefTool.h"
#include "engine/kernel/Singleton.h"
#include "platform/Object.h"

class SCAchievementResponse;
class SCAchievementUnlockResponse;
class SCActivityBaseListResponse;
class SCActivityNewResponse;
class SCEmailChangeNotice;
class SCFriendGiftResponse;
class SCFriendNoticeResponse;
class SCFriendResponse;
class SCPlayerPropResponse;

namespace QuarinGame {

// The badges that call the player to something new. This device remembers them until they are seen.
class RedPointManager final : public EngineCore::Singleton<RedPointManager> {
public:
    RedPointManager();

    // Officers who can be employed or promoted with what is in the bag now, all of them together.
    void RefreshAllOfficersListCouldCombine();
    bool IsThisOfficerInCombinedList(int64_t id) const;

private:
    using Bag = std::map<int64_t, int32_t>;

    void OnMail(const std::shared_ptr<const SCEmailChangeNotice>&);
    void OnFriend(const std::shared_ptr<const SCFriendNoticeResponse>& news);
    void OnActivity(const std::shared_ptr<const SCActivityNewResponse>&);
    void OnAchievement(const std::shared_ptr<const SCAchievementUnlockResponse>&) { TellOfTrophies(); }
    void OnProps(const std::shared_ptr<const SCPlayerPropResponse>& reply);
    void OnBagAddItems(const Bag& added);

    // What a lost ping told of is lost with it: whatever waits for the player now counts as new.
    void OnReconnected(const std::set<int32_t>& lostRequests);
    void OnTrophies(const std::shared_ptr<const SCAchievementResponse>& reply);
    void OnActivities(const std::shared_ptr<const SCActivityBaseListResponse>& reply);
    void OnFriendList(const std::shared_ptr<const SCFriendResponse>& reply);
    void OnGifts(const std::shared_ptr<const SCFriendGiftResponse>& reply);

    void ShowAll();
    void TellOfTrophies();
    void TellOfFriends(ENUM_PREF_KEY what);
    void ReadFriends(ENUM_PREF_KEY what);

    std::vector<int64_t> m_could_comined_officers;
    std::set<int> m_awaitedLists;  // of friends
};

}  // namespace QuarinGame
