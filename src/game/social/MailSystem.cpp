#include "game/social/MailSystem.h"

#include <algorithm>
#include <tuple>

#include "client/GameHooks.h"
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

static const AtStart serve([] {
    GameHooks::Story::MakeMails = Bind(nullptr, [](PlayerInfo&) -> Ref<PlayerSystem> {
        auto mails = Platform::Make<MailSystem>();
        mails->SyncPlayerMails();
        return mails;
    });
});

constexpr int64_t ticksInMilli = 10000;

Mail::Mail(const EmailInfo& info)
    : MailUUID(info.id()),
      MailType(static_cast<QuarinGame::MailType>(info.type())),
      MailSendTime(info.receivetime() * ticksInMilli),
      MailExpireTime(info.deadline() * ticksInMilli),
      MailTitle(info.title()),
      MailDesc(info.content()),
      MailStatus(static_cast<QuarinGame::MailStatus>(info.status())) {
    for (auto& reward : info.rewards()) MailRewardItemList.push_back({reward.propid(), reward.count()});
}
bool Mail::IsExpire() const {
    return EngineCore::ServerClock::UniversalMillis() * ticksInMilli > MailExpireTime;
}
bool Mail::IsVisiable() const {
    if (HasRewardItem() && MailStatus == MailStatus::Rewarded) return false;
    return !IsExpire() && (MailStatus != MailStatus::Read || HasRewardItem());
}
bool Mail::IsRead() const {
    return MailStatus == MailStatus::Rewarded || (MailStatus == MailStatus::Read && !HasRewardItem());
}

bool MailSystem::MailSortKey::operator<(const MailSortKey& other) const {
    return std::tie(other.MailSendTime, MailUUID) < std::tie(MailSendTime, other.MailUUID);
}

MailSystem::MailSystem() {
    Listen<&MailSystem::OnSyncMailList>(this);
    Listen<&MailSystem::OnMailRewardResponse>(this);
    Listen<&MailSystem::OnNewEmailNotify>(this);
    MailEvents::OnReadMail += Bind<&MailSystem::OnReadMail>(this);
    NetWorkEvents::OnReconnected += Bind<&MailSystem::OnReconnected>(this);
}

void MailSystem::SyncPlayerMails() { NetWorkEvents::SendAsyncMsg(std::make_shared<CSEmailListRequest>()); }

void MailSystem::OnReconnected(const std::set<int32_t>& lost) {
    if (EngineCore::Replies::HasAny<CSPingRequest, CSEmailListRequest, CSEmailRewardRequest>(lost))
        SyncPlayerMails();
}

void MailSystem::OnSyncMailList(const std::shared_ptr<const SCEmailListResponse>& reply) {
    bool isNew = false;
    for (auto& info : reply->emails()) {
        auto mail = Platform::Make<Mail>(info);
        if (auto known = FindMailByID(info.id())) {
            // The status can have changed on the server if a response got lost.
            isNew |= mail->MailStatus > known->MailStatus;
            known->MailStatus = std::max(known->MailStatus, mail->MailStatus);
            continue;
        }
        if (mail->MailStatus == MailStatus::Rewarded) continue;
        m_mailList.emplace(MailSortKey{info.receivetime(), info.id()}, mail);
        isNew = true;
    }
    // The mailbox window may already be open.
    if (isNew) MailEvents::OnMailListChanged(MailType::SYSTEM, SortMailList());
    ClearBadge();
}
// The badge can refer to mails that have expired, or that were read when they arrived.
void MailSystem::ClearBadge() const {
    auto isNew = [](const Mail& mail) { return mail.MailStatus == MailStatus::Unread; };
    if (Filter(isNew).empty()) RedPointEvents::Sys_OnNewEmailReadedEvent();
}

void MailSystem::OnMailRewardResponse(const std::shared_ptr<const SCEmailRewardResponse>& reply) {
    auto mail = FindMailByID(reply->id());
    if (mail && reply->result() != 0 && mail->IsExpire())
        return PopUpManager::OpenNormalOnePop("mail_expired");
    if (MsgStatusCodeUtil::OnError(reply->result())) return;
    if (!mail || std::exchange(mail->MailStatus, MailStatus::Rewarded) == MailStatus::Rewarded) return;
    std::map<int64_t, int32_t> gained;
    for (auto& item : mail->MailRewardItemList) gained[item.ItemID] += item.ItemNum;
    if (auto player = GlobalInfo::MY_PLAYER_INFO()) player->AddBagInfo(gained);
    MailEvents::OnMailListChanged(mail->MailType, FilterMailByMailType(mail->MailType));
    ClearBadge();
    PlayerEvents::RequestLatestPlayerInfo();
}

void MailSystem::OnReadMail(int64_t mailUUID) {
    auto mail = FindMailByID(mailUUID);
    if (!mail) return;
    // Keep the status Rewarded.
    if (mail->MailStatus == MailStatus::Unread) mail->MailStatus = MailStatus::Read;
    auto request = std::make_shared<CSEmailReadRequest>();
    request->set_id(mailUUID);
    KXGUI::UnattributedRequests scope;
    NetWorkEvents::SendAsyncMsg(request);
    MailEvents::OnMailListChanged(mail->MailType, SortMailList());
    ClearBadge();
}

Weak<Mail> MailSystem::FindMailByID(int64_t mailUUID) const {
    for (auto& [key, mail] : m_mailList)
        if (key.MailUUID == mailUUID) return mail;
    return {};
}

template <class Condition>
MailSystem::Mails MailSystem::Filter(const Condition& isMeant) const {
    Mails found;
    for (auto& [key, mail] : m_mailList)
        if (isMeant(*mail)) found.emplace_back(mail);
    return found;
}
MailSystem::Mails MailSystem::FilterMailByMailType(MailType type) const {
    return Filter([type](const Mail& mail) { return mail.MailType == type; });
}
MailSystem::Mails MailSystem::FilterUnreadMail() const {
    return Filter([](const Mail& mail) { return !mail.IsRead() && mail.IsVisiable(); });
}
MailSystem::Mails MailSystem::FilterUnreadMailByType(MailType type) const {
    auto unread = FilterUnreadMail();
    std::erase_if(unread, [type](auto& mail) { return mail->MailType != type; });
    return unread;
}
MailSystem::Mails MailSystem::SortMailList() const {
    auto isUnread = [](const Mail& mail) { return mail.MailStatus == MailStatus::Unread; };
    auto list = Filter(isUnread);
    auto others = Filter([&](const Mail& mail) { return !isUnread(mail) && mail.IsVisiable(); });
    std::stable_sort(others.begin(), others.end(),
                     [](auto& a, auto& b) { return a->MailExpireTime < b->MailExpireTime; });
    list.insert(list.end(), others.begin(), others.end());
    return list;
}

}  // namespace QuarinGame
