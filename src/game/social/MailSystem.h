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

enum class MailType { FRIEND = 1, SYSTEM = 2 };  // SYSTEM: from the game
// Unread: never opened. Read: opened. Rewarded: the player has collected the rewards. A mail's status never
// goes back.
enum class MailStatus { Unread, Read, Rewarded };

// A mail from the game or from a friend. Its title and text are language keys, but the title of a friend's
// mail is the friend's name.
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
    // Whether the player has opened the mail and collected its rewards, if it has any. So a mail with
    // uncollected rewards isn't read, even if its status is Read.
    bool IsRead() const;
    // Whether the mail is neither read nor expired. The mailbox shows some others, too: see SortMailList().
    bool IsVisiable() const;
};

// The mails of the logged-in player.
class MailSystem final : public PlayerSystem {
public:
    using Mails = std::vector<Platform::Weak<Mail>>;

    MailSystem();
    void Dispose() override { Retire(); }  // Events and replies don't reach retired objects.

    void SyncPlayerMails();             // requests the list of mails from the server
    void OnReadMail(int64_t mailUUID);  // marks the mail as opened, also on the server

    Platform::Weak<Mail> FindMailByID(int64_t mailUUID) const;
    // These three lists begin with the newest mail. The unread ones are those for which IsRead() is false,
    // without expired mails.
    Mails FilterMailByMailType(MailType type) const;
    Mails FilterUnreadMail() const;
    Mails FilterUnreadMailByType(MailType type) const;
    // The mails that the mailbox shows. First all that were never opened, even expired ones, newest first.
    // Then opened ones with uncollected rewards that haven't expired, those that expire soonest first.
    Mails SortMailList() const;

private:
    struct MailSortKey {
        int64_t MailSendTime, MailUUID;                  // MailSendTime is in milliseconds, unlike in Mail.
        bool operator<(const MailSortKey& other) const;  // later mails first
    };

    void ClearBadgeIfAllOpened() const;  // the badge of the mail button on the main screen
    void OnSyncMailList(const std::shared_ptr<const SCEmailListResponse>& reply);
    void OnMailRewardResponse(const std::shared_ptr<const SCEmailRewardResponse>& reply);
    void OnReconnected(const std::set<int32_t>& lostRequests);  // gets the list again if a reply was lost
    void OnNewEmailNotify(const std::shared_ptr<const SCEmailChangeNotice>&) { SyncPlayerMails(); }
    template <class Condition>
    Mails Filter(const Condition& condition) const;

    std::map<MailSortKey, Platform::Ref<Mail>> m_mailList;  // listed by the server since the login
};

}  // namespace QuarinGame
