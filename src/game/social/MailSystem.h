#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "client/player/PlayerInfo.h"
#include "game/common/ItemWrapper.h"

class EmailInfo;
class SCEmailChangeNotice;
class SCEmailListResponse;
class SCEmailRewardResponse;

namespace QuarinGame {

enum class MailType { FRIEND = 1, SYSTEM = 2 };
enum class MailStatus { Unread, Read, Rewarded };

// A mail. Its title and text are text keys.
class Mail final : public Platform::Object {
public:
    explicit Mail(const EmailInfo& info);

    const int64_t MailUUID;
    const QuarinGame::MailType MailType;
    const int64_t MailSendTime, MailExpireTime;  // ticks of 100 ns since 1970
    const std::string MailTitle, MailDesc;
    std::vector<ItemWrapper> MailRewardItemList;
    QuarinGame::MailStatus MailStatus;

    bool HasRewardItem() const { return !MailRewardItemList.empty(); }
    bool IsExpire() const;
    // Mails that have been read are hidden, unless they contain rewards that haven't been taken.
    bool IsVisiable() const;
    // A mail with rewards counts as unread until they have been taken.
    bool IsRead() const;
};

// The player's mails in the current session.
class MailSystem final : public PlayerSystem {
public:
    using Mails = std::vector<Platform::Weak<Mail>>;

    MailSystem();
    void Dispose() override { Retire(); }

    void SyncPlayerMails();  // requests new mails
    void OnReadMail(int64_t mailUUID);

    Platform::Weak<Mail> FindMailByID(int64_t mailUUID) const;
    // Newest first.
    Mails FilterMailByMailType(MailType type) const;
    Mails FilterUnreadMail() const;
    Mails FilterUnreadMailByType(MailType type) const;
    // All mails in the order of the mailbox: unopened mails, newest first, then the others by expiry date.
    Mails SortMailList() const;

private:
    struct MailSortKey {
        int64_t MailSendTime, MailUUID;
        bool operator<(const MailSortKey& other) const;
    };

    void ClearBadge() const;  // if no mail is unopened
    void OnSyncMailList(const std::shared_ptr<const SCEmailListResponse>& reply);
    void OnMailRewardResponse(const std::shared_ptr<const SCEmailRewardResponse>& reply);
    void OnReconnected(const std::set<int32_t>& lostRequests);
    void OnNewEmailNotify(const std::shared_ptr<const SCEmailChangeNotice>&) { SyncPlayerMails(); }
    template <class Condition>
    Mails Filter(const Condition& isMeant) const;

    std::map<MailSortKey, Platform::Ref<Mail>> m_mailList;
};

}  // namespace QuarinGame
