#include "game/meta/mainscreen/RedPointManager.h"

#include <algorithm>

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "events/game/GameSystemEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/RedPointEvents.h"
#include "game/common/PoliceUILogicAssist.h"
#include "game/meta/trophies/AchievementTools.h"
#include "net/Replies.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace GameEvents::RedPointEvents;
using EngineCore::Replies::Listen;
using EngineCore::Replies::StopListening;
using GameEvents::NetWorkEvents::SendAsyncMsg;
using enum ENUM_PREF_KEY;
using Platform::Bind;
using PlayerPrefTool::GetIsThereNew;
using PlayerPrefTool::SetIsThereNew;

// Badges ("red points") mark buttons that lead to news, such as a new mail. SetIsThereNew() stores for each
// kind of news whether the player still has to see some, so that the badge returns after a restart.

// Code in src/client must not include headers of src/game, so it creates the manager through this hook.
static const AtStart setHooks([] { GameHooks::Badges::Init = Bind([] { RedPointManager::Instance(); }); });

// Subscribes to all news. Events whose names begin with "User_" show or hide a badge. Events with "Readed" in
// their names are raised when the player has seen the news. "Police" means officers, "Apply" friend requests.
RedPointManager::RedPointManager() {
    Listen<&RedPointManager::OnMail>(this);
    Listen<&RedPointManager::OnActivity>(this);
    Listen<&RedPointManager::OnAchievement>(this);
    Listen<&RedPointManager::OnBag>(this);
    Listen<&RedPointManager::OnFriend>(this);
    GameEvents::System_Events::OnBagAddItems += Bind<&RedPointManager::OnBagAddItems>(this);
    GameEvents::NetWorkEvents::OnReconnected += Bind<&RedPointManager::OnReconnected>(this);
    Sys_OnRefreshByPlayerPrefs += Bind<&RedPointManager::ShowAll>(this);  // when the main screen opens
    // Only clears the stored flags: the windows hide these badges themselves.
    auto forgetNewsOn = [this](SafeAction<>& event, ENUM_PREF_KEY kind) {
        event += Bind(this, [kind] { SetIsThereNew(kind, false); });
    };
    forgetNewsOn(Sys_OnNewEmailReadedEvent, E_NEW_EMAIL);
    forgetNewsOn(Sys_OnNewActivityReadedEvent, E_NEW_ACTIVITY);
    forgetNewsOn(Sys_OnNewAchievementReadedEvent, E_NEW_ACHIEVEMENT);
    Sys_OnNewFriendReadedEvent += Bind(this, [this] { ClearFriendNews(E_NEW_FRIEND); });
    Sys_OnNewApplyReadedEvent += Bind(this, [this] { ClearFriendNews(E_NEW_APPLY); });
    Sys_OnNewGiftReadedEvent += Bind(this, [this] { ClearFriendNews(E_NEW_GIFT); });
}

// Three kinds of news share the badge of the friends' tab: new friends, friend requests and gifts.
static bool HasFriendNews() {
    return GetIsThereNew(E_NEW_FRIEND) || GetIsThereNew(E_NEW_APPLY) || GetIsThereNew(E_NEW_GIFT);
}
void RedPointManager::ClearFriendNews(ENUM_PREF_KEY kind) {
    SetIsThereNew(kind, false);
    if (!HasFriendNews()) User_OnNewFriendEvent(false);
}

// The badges of friends, achievements ("trophies") and activities stay hidden until the tutorial has
// introduced the feature. Activities count as introduced once it has unlocked all tabs of the main screen.
static bool IsIntroduced(Lesson lesson) { return GuidNewManager::Instance().GetProgressByIndex(lesson); }

static void ShowMail() {
    DebugUtil::LogWarning("新邮件通知！！！！！！！！");  // "New mail!"
    User_OnNewEmailEvent();
}

void RedPointManager::ShowAll() {
    if (GetIsThereNew(E_NEW_EMAIL)) ShowMail();
    if (HasFriendNews() && IsIntroduced(Lesson::Friends)) User_OnNewFriendEvent(true);
    if (GetIsThereNew(E_NEW_ACTIVITY) && IsIntroduced(Lesson::AllTabs)) User_OnNewActivityEvent();
    if (GetIsThereNew(E_NEW_ACHIEVEMENT) && IsIntroduced(Lesson::Trophies)) User_OnNewAchievementEvent();
    if (GetIsThereNew(E_NEW_POLICE)) User_OnNewPoliceEvent(true);
}

void RedPointManager::OnMail(const std::shared_ptr<const SCEmailChangeNotice>&) {
    SetIsThereNew(E_NEW_EMAIL, true);
    ShowMail();
}
void RedPointManager::OnFriend(const std::shared_ptr<const SCFriendNoticeResponse>& news) {
    // point() is the kind of news: 1 to 3, in this order.
    constexpr ENUM_PREF_KEY kinds[] = {E_NEW_FRIEND, E_NEW_APPLY, E_NEW_GIFT};
    if (news->point() >= 1 && news->point() <= 3) MarkFriendNews(kinds[news->point() - 1]);
}
void RedPointManager::MarkFriendNews(ENUM_PREF_KEY kind) {
    SetIsThereNew(kind, true);
    if (IsIntroduced(Lesson::Friends)) User_OnNewFriendEvent(true);
}
void RedPointManager::OnActivity(const std::shared_ptr<const SCActivityNewResponse>&) { MarkNewActivity(); }
void RedPointManager::MarkNewActivity() {
    SetIsThereNew(E_NEW_ACTIVITY, true);
    if (IsIntroduced(Lesson::AllTabs)) User_OnNewActivityEvent();
}
void RedPointManager::OnAchievement(const std::shared_ptr<const SCAchievementUnlockResponse>&) {
    MarkNewAchievement();
}
void RedPointManager::MarkNewAchievement() {
    SetIsThereNew(E_NEW_ACHIEVEMENT, true);
    if (IsIntroduced(Lesson::Trophies)) User_OnNewAchievementEvent();
}

void RedPointManager::OnReconnected(const std::set<int32_t>& lostRequests) {
    // Replies to pings announce news. If one was lost, check all lists. (MailSystem requests the mails.)
    if (!EngineCore::Replies::HasAny<CSPingRequest>(lostRequests)) return;
    Listen<&RedPointManager::OnAchievementList>(this);
    Listen<&RedPointManager::OnActivityList>(this);
    Listen<&RedPointManager::OnFriendList>(this);
    Listen<&RedPointManager::OnGiftList>(this);
    SendAsyncMsg(std::make_shared<CSAchievementRequest>());
    SendAsyncMsg(std::make_shared<CSActivityBaseListRequest>());
    SendAsyncMsg(std::make_shared<CSFriendGiftRequest>());
    m_awaitedFriendLists = {ADDED, AGREEING};  // friends, and friend requests to the player
    for (auto type : {ADDED, AGREEING}) {
        auto request = std::make_shared<CSFriendRequest>();
        request->set_type(type);
        SendAsyncMsg(request);
    }
}
void RedPointManager::OnAchievementList(const std::shared_ptr<const SCAchievementResponse>& reply) {
    StopListening<&RedPointManager::OnAchievementList>(this);
    auto& all = reply->achievements();
    if (std::any_of(all.begin(), all.end(), AchievementTools::HasUnclaimedReward)) MarkNewAchievement();
}
void RedPointManager::OnActivityList(const std::shared_ptr<const SCActivityBaseListResponse>& reply) {
    StopListening<&RedPointManager::OnActivityList>(this);
    auto& all = reply->baseinfos();
    auto hasStarted = [](auto& activity) { return activity.stage() != 0; };
    if (std::any_of(all.begin(), all.end(), hasStarted)) MarkNewActivity();
}
void RedPointManager::OnFriendList(const std::shared_ptr<const SCFriendResponse>& reply) {
    m_awaitedFriendLists.erase(reply->type());
    if (m_awaitedFriendLists.empty()) StopListening<&RedPointManager::OnFriendList>(this);
    bool hasNewFriends = reply->lastagree();
    if (reply->type() == ADDED && hasNewFriends) MarkFriendNews(E_NEW_FRIEND);
    if (reply->type() == AGREEING && reply->friends_size() > 0) MarkFriendNews(E_NEW_APPLY);
}
void RedPointManager::OnGiftList(const std::shared_ptr<const SCFriendGiftResponse>& reply) {
    StopListening<&RedPointManager::OnGiftList>(this);
    if (reply->friendgiftlists_size() > 0) MarkFriendNews(E_NEW_GIFT);
}

// The officers' badge tells that the player can employ an officer, or promote one to the next level. Both
// take props from the player's bag; names call this "combine". A formula lists the props for one level.

// Whether any formula needs one of the props.
static bool HasIngredient(const std::map<int64_t, int32_t>& props) {
    auto formulas = ConfCombineFormula::Array();
    return std::any_of(formulas.begin(), formulas.end(), [&](auto* formula) {
        auto ingredients = formula->Ingredients();
        return std::any_of(ingredients.begin(), ingredients.end(),
                           [&](auto& ingredient) { return props.contains(ingredient.prop); });
    });
}
static bool CanCombineAny(const std::map<int64_t, int32_t>& bag) {
    auto rows = ConfOfficer::Array();
    return std::any_of(rows.begin(), rows.end(),
                       [&](auto* row) { return PoliceUILogicAssist::CanCombine(*row, bag); });
}
void RedPointManager::OnBag(const std::shared_ptr<const SCPlayerPropResponse>& reply) {
    if (reply->reponsestatus().code() != 0) return;  // an error: the reply doesn't contain the bag
    PropCounts bag;
    for (auto& prop : reply->playerprops()) bag[prop.propid()] += prop.count();
    // Without any ingredient in the bag, the badge is hidden, even if a formula lists no props by mistake.
    bool canCombine = HasIngredient(bag) && CanCombineAny(bag);
    User_OnNewPoliceEvent(canCombine);
    SetIsThereNew(E_NEW_POLICE, canCombine);
}
// Called when the client itself has added props to the bag. More props can show the badge, but never hide it.
void RedPointManager::OnBagAddItems(const PropCounts& added) {
    bool isShown = GetIsThereNew(E_NEW_POLICE);
    if (isShown || !HasIngredient(added) || !CanCombineAny(PoliceUILogicAssist::GetPlayerBag())) return;
    User_OnNewPoliceEvent(true);
    SetIsThereNew(E_NEW_POLICE, true);
}

// For the window that lists all officers, and marks those whom the player can employ or promote now.
void RedPointManager::RefreshAllOfficersListCouldCombine() {
    m_could_comined_officers.clear();
    auto bag = PoliceUILogicAssist::GetPlayerBag();
    for (auto* officer : ConfOfficer::Array())
        if (PoliceUILogicAssist::CanCombine(*officer, bag)) m_could_comined_officers.push_back(officer->id);
}
bool RedPointManager::IsThisOfficerInCombinedList(int64_t id) const {
    return std::find(m_could_comined_officers.begin(), m_could_comined_officers.end(), id) !=
           m_could_comined_officers.end();
}

}  // namespace QuarinGame
