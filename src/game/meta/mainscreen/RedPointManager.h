#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "config/local/PlayerPrefTool.h"
#include "engine/kernel/Singleton.h"
#include "platform/Object.h"

class SCAchievementUnlockResponse;
class SCActivityNewResponse;
class SCEmailChangeNotice;
class SCFriendNoticeResponse;
class SCPlayerPropResponse;

namespace QuarinGame {

// The badges that call the player to something new. This device remembers them until they are seen.
class RedPointManager final : public EngineCore::Singleton<RedPointManager> {
public:
    RedPointManager();

    // Officers who can be employed or promoted with what is in the bag now.
    void RefreshAllOfficersListCouldCombine();
    bool IsThisOfficerInCombinedList(int64_t id) const;

private:
    using Bag = std::map<int64_t, int32_t>;

    void OnMail(const std::shared_ptr<const SCEmailChangeNotice>&);
    void OnFriend(const std::shared_ptr<const SCFriendNoticeResponse>& news);
    void OnActivity(const std::shared_ptr<const SCActivityNewResponse>&);
    void OnAchievement(const std::shared_ptr<const SCAchievementUnlockResponse>&);
    void OnProps(const std::shared_ptr<const SCPlayerPropResponse>& reply);
    void OnBagAddItems(const Bag& added);

    void ShowAll();
    void ReadFriends(ENUM_PREF_KEY what);

    std::vector<int64_t> m_could_comined_officers;
};

}  // namespace QuarinGame
