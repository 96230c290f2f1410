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

// Shows red badges at buttons that lead to news, such as a new mail. Stores on this device which kinds of
// news the player hasn't seen yet, so that their badges return after a restart.
class RedPointManager final : public EngineCore::Singleton<RedPointManager> {
public:
    RedPointManager();

    // To employ or promote an officer, the player combines props. The first function finds the officers for
    // whom the player has all props; the second tells whether it has found this one.
    void RefreshAllOfficersListCouldCombine();
    bool IsThisOfficerInCombinedList(int64_t id) const;

private:
    // The server announces these news in its replies to pings.
    void OnMail(const std::shared_ptr<const SCEmailChangeNotice>&);
    void OnFriend(const std::shared_ptr<const SCFriendNoticeResponse>& news);
    void OnActivity(const std::shared_ptr<const SCActivityNewResponse>&);
    void OnAchievement(const std::shared_ptr<const SCAchievementUnlockResponse>&);

    // The officers' badge tells that the player has all props to employ or promote an officer.
    using PropCounts = std::map<int64_t, int32_t>;  // by prop id
    // Called when the server has sent all props of the player.
    void OnBag(const std::shared_ptr<const SCPlayerPropResponse>& reply);
    void OnBagAddItems(const PropCounts& added);  // called when the player has gained props

    // If the reply to a ping was lost, news may have been lost with it. So this requests the lists of
    // achievements, activities, friends and gifts, and the functions below look for news in them.
    // `lostRequests` has the types (message ids) of all requests without a reply.
    void OnReconnected(const std::set<int32_t>& lostRequests);
    void OnAchievementList(const std::shared_ptr<const SCAchievementResponse>& reply);
    void OnActivityList(const std::shared_ptr<const SCActivityBaseListResponse>& reply);
    void OnFriendList(const std::shared_ptr<const SCFriendResponse>& reply);
    void OnGiftList(const std::shared_ptr<const SCFriendGiftResponse>& reply);

    // "Mark" means: store that there is news, and show its badge if the tutorial has introduced the feature.
    void MarkNewActivity();
    void MarkNewAchievement();
    // New friends, friend requests and gifts share one badge. It hides when all three kinds are cleared.
    void MarkFriendNews(ENUM_PREF_KEY kind);
    void ClearFriendNews(ENUM_PREF_KEY kind);
    void ShowAll();  // shows the badges of all stored news

    std::vector<int64_t> m_could_comined_officers;  // officers who can be employed or promoted
    // Friends and friend requests are separate lists. These are the types (FriendReqType) of the lists that
    // OnReconnected() has requested and that haven't arrived yet.
    std::set<int> m_awaitedFriendLists;
};

}  // namespace QuarinGame
