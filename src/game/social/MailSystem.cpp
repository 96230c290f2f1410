#include "game/social/MailSystem.h"

#include <algorithm>

#include "client/GameHooks.h"
#include "client/services/CommonTools.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "events/game/MailEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "events/game/RedPointEvents.h"
#include "net/Replies.h"
#include "net/ServerClock.h"
#include "ui/toolkit/EventTriggerListener.h"

namespace QuarinGame {

using namespace GameEvents;
using EngineCore::Replies::Listen;
using Platform::Bind;
using Platform::Ref;
using Platform::Weak;

static const AtStart setHooks([] {
    GameHooks::PlayerSystems::CreateMails = Bind([](PlayerInfo&) -> Ref<PlayerSystem> {
        auto system = Platform::Make<MailSystem>();
        system->SyncPlayerMails();
        return system;
    });
});

using CommonTools::ticksPerMilli;

// MailStatus is Unread until the player opens the mail, then Read, and Rewarded once the rewards are
// collected. But for IsRead() and the FilterUnread...() functions, a mail with uncollected rewards is still
// unread.
static bool IsUnopened(const Mail& mail) { return mail.MailStatus == MailStatus::Unread; }

Mail::Mail(const EmailInfo& info)
    : MailUUID(info.id()),
      MailType(static_cast<QuarinGame::MailType>(info.type())),
      MailSendTime(info.receivetime() * ticksPerMilli),
      MailExpireTime(info.deadline() * ticksPerMilli),
      MailTitle(info.title()),
      MailDesc(info.content()),
      MailStatus(static_cast<QuarinGame::MailStatus>(info.status())) {
    for (auto& reward : info.rewards()) MailRewardItemList.push_back({reward.propid(), reward.count()});
}
bool Mail::IsExpire() const {
    return EngineCore::ServerClock::UniversalMillis() * ticksPerMilli > MailExpireTime;
}
bool Mail::IsRead() const {
    return MailStatus == MailStatus::Rewarded || (MailStatus == MailStatus::Read && !HasRewardItem());
}
bool Mail::IsVisiable() const {
    // Without rewards, Rewarded is an invalid status, and the player may not have read the mail yet.
    bool hasInvalidStatus = MailStatus == MailStatus::Rewarded && !HasRewardItem();
    return !IsExpire() && (!IsRead() || hasInvalidStatus);
}

bool MailSystem::MailSortKey::operator<(const MailSortKey& other) const {
    if (MailSendTime != other.MailSendTime) return MailSendTime > other.MailSendTime;
    return MailUUID < other.MailUUID;
}

MailSystem::MailSystem() {
    Listen<&MailSystem::OnSyncMailList>(this);
    Listen<&MailSystem::OnMailRewardResponse>(this);
    Listen<&MailSystem::OnNewEmailNotify>(this);  // requests the list again
    MailEvents::OnReadMail += Bind<&MailSystem::OnReadMail>(this);
    NetWorkEvents::OnReconnected += Bind<&MailSystem::OnReconnected>(this);
}

void MailSystem::SyncPlayerMails() { NetWorkEvents::SendAsyncMsg(std::make_shared<CSEmailListRequest>()); }

// The lost replies may have contained news about mails: even replies to pings announce new ones.
void MailSystem::OnReconnected(const std::set<int32_t>& lostRequests) {
    if (EngineCore::Replies::HasAny<CSPingRequest, CSEmailListRequest, CSEmailRewardRequest>(lostRequests))
        SyncPlayerMails();
}

void MailSystem::OnSyncMailList(const std::shared_ptr<const SCEmailListResponse>& reply) {
    bool hasChanged = false;
    for (auto& info : reply->emails()) {
        auto mail = Platform::Make<Mail>(info);
        if (auto existing = FindMailByID(info.id())) {
            // Keep the status that is further advanced. The client's is outdated if a reply was lost, the
            // server's if it hasn't received the client's latest request yet.
            hasChanged |= mail->MailStatus > existing->MailStatus;
            existing->MailStatus = std::max(existing->MailStatus, mail->MailStatus);
            continue;
        }
        if (mail->MailStatus == MailStatus::Rewarded) continue;
        // MailSortKey has the time in milliseconds, Mail in ticks.
        m_mailList.emplace(MailSortKey{info.receivetime(), info.id()}, mail);
        hasChanged = true;
    }
    // Updates the mailbox window if it is open. The window ignores the arguments, so any type will do.
    if (hasChanged) MailEvents::OnMailListChanged(MailType::SYSTEM, SortMailList());
    ClearBadgeIfAllOpened();
}
// Removes the badge for new mails, which is saved between sessions. Call this for each list from the server,
// too: if the mail behind a saved badge has expired, the list may lack it, and nothing else would remove the
// badge.
void MailSystem::ClearBadgeIfAllOpened() const {
    if (Filter(IsUnopened).empty()) RedPointEvents::Sys_OnNewEmailReadedEvent();
}

void MailSystem::OnMailRewardResponse(const std::shared_ptr<const SCEmailRewardResponse>& reply) {
    auto mail = FindMailByID(reply->id());
    if (mail && reply->result() != 0 && mail->IsExpire())
        return PopUpManager::OpenNormalOnePop("mail_expired");
    if (MsgStatusCodeUtil::OnError(reply->result())) return;
    if (!mail || mail->MailStatus == MailStatus::Rewarded) return;  // The reply can arrive twice.
    mail->MailStatus = MailStatus::Rewarded;
    std::map<int64_t, int32_t> rewards;
    for (auto& item : mail->MailRewardItemList) rewards[item.ItemID] += item.ItemNum;
    if (auto player = GlobalInfo::MY_PLAYER_INFO()) player->AddBagInfo(rewards);
    MailEvents::OnMailListChanged(mail->MailType, FilterMailByMailType(mail->MailType));
    ClearBadgeIfAllOpened();
    PlayerEvents::RequestLatestPlayerInfo();  // Some rewards give experience.
}

// The player has opened a mail.
void MailSystem::OnReadMail(int64_t mailUUID) {
    auto mail = FindMailByID(mailUUID);
    if (!mail) return;
    if (mail->MailStatus == MailStatus::Unread) mail->MailStatus = MailStatus::Read;
    auto request = std::make_shared<CSEmailReadRequest>();
    request->set_id(mailUUID);
    // A request normally counts as sent by the tapped button, which then ignores taps until the reply
    // arrives. This object prevents that.
    KXGUI::UnattributedRequests scope;
    NetWorkEvents::SendAsyncMsg(request);
    MailEvents::OnMailListChanged(mail->MailType, SortMailList());
    ClearBadgeIfAllOpened();
}

Weak<Mail> MailSystem::FindMailByID(int64_t mailUUID) const {
    for (auto& [key, mail] : m_mailList)
        if (key.MailUUID == mailUUID) return mail;
    return {};
}

template <class Condition>
MailSystem::Mails MailSystem::Filter(const Condition& condition) const {
    Mails filtered;
    for (auto& [key, mail] : m_mailList)
        if (condition(*mail)) filtered.emplace_back(mail);
    return filtered;
}
MailSystem::Mails MailSystem::FilterMailByMailType(MailType type) const {
    return Filter([type](const Mail& mail) { return mail.MailType == type; });
}
MailSystem::Mails MailSystem::FilterUnreadMail() const {
    return Filter([](const Mail& mail) { return !mail.IsRead() && !mail.IsExpire(); });
}
MailSystem::Mails MailSystem::FilterUnreadMailByType(MailType type) const {
    auto unread = FilterUnreadMail();
    std::erase_if(unread, [type](auto& mail) { return mail->MailType != type; });
    return unread;
}
// Returns the mails that the mailbox window shows.
MailSystem::Mails MailSystem::SortMailList() const {
    // Even expired ones: the badge stays until all mails are opened, so the player must be able to open them.
    auto unopened = Filter(IsUnopened);
    auto others = Filter([](const Mail& mail) { return !IsUnopened(mail) && mail.IsVisiable(); });
    std::stable_sort(others.begin(), others.end(),
                     [](auto& a, auto& b) { return a->MailExpireTime < b->MailExpireTime; });
    unopened.insert(unopened.end(), others.begin(), others.end());
    return unopened;
}

}  // namespace QuarinGame
