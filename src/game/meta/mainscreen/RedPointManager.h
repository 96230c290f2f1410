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

// Controls the red badges that tell the player about news, such as a new mail. Stores on this device which
// news the player hasn't seen yet.
class RedPointManager final : public EngineCore::Singleton<RedPointManager> {
public:
    RedPointManager();

    // Players employ and promote officers by combining props. The first function finds the officers for whom
    // the player has all props; the second tells whether an officer was among them.
    void RefreshAllOfficersListCouldCombine();
    bool IsThisOfficerInCombinedList(int64_t id) const;

private:
    using PropCounts = std::map<int64_t, int32_t>;  // by prop id

    void OnMail(const std::shared_ptr<const SCEmailChangeNotice>&);
    void OnFriend(const std::shared_ptr<const SCFriendNoticeResponse>& news);
    void OnActivity(const std::shared_ptr<const SCActivityNewResponse>&) { MarkNewActivity(); }
    void OnAchievement(const std::shared_ptr<const SCAchievementUnlockResponse>&) { MarkNewAchievement(); }
    void OnBag(const std::shared_ptr<const SCPlayerPropResponse>& reply);  // has all props of the player
    void OnBagAddItems(const PropCounts& added);  // only new props; like OnBag(), for the officers' badge

    // `lostRequests`: the types of the requests without a reply, as message ids. Replies to pings announce
    // news. So if one was lost, the client requests the lists of achievements, activities, friends and gifts.
    // The functions below receive these lists, and show badges for the news in them.
    void OnReconnected(const std::set<int32_t>& lostRequests);
    void OnAchievementList(const std::shared_ptr<const SCAchievementResponse>& reply);
    void OnActivityList(const std::shared_ptr<const SCActivityBaseListResponse>& reply);
    void OnFriendList(const std::shared_ptr<const SCFriendResponse>& reply);
    void OnGiftList(const std::shared_ptr<const SCFriendGiftResponse>& reply);

    void ShowAll();  // shows the badges of all stored news
    // These store that there is news, and show its badge if the tutorial has introduced the feature.
    void MarkNewActivity();
    void MarkNewAchievement();
    void MarkFriendNews(ENUM_PREF_KEY kind);   // the key under which this kind of news is stored
    void ClearFriendNews(ENUM_PREF_KEY kind);  // hides the friends' badge if no other friend news is left

    std::vector<int64_t> m_could_comined_officers;  // officers who can be employed or promoted
    std::set<int> m_awaitedLists;  // FriendReqType of the requested friend lists that haven't arrived yet
};

}  // namespace QuarinGame
