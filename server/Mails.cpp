#include "Mails.h"

#include <algorithm>

#include "Handlers.h"

namespace Server {

namespace {

enum Status { Unread, Read, Rewarded };

// Mails with unclaimed rewards never expire, as the player may be away for long or the clock may be wrong.
bool HasUnclaimedReward(const EmailInfo& mail) {
    return !mail.rewards().empty() && mail.status() != Rewarded;
}
bool IsExpired(const EmailInfo& mail) { return mail.deadline() < Now() && !HasUnclaimedReward(mail); }

// Also deletes expired mails.
auto& MailsOf(Player& player) {
    auto& mails = *player.state.mutable_mails();
    mails.erase(std::remove_if(mails.begin(), mails.end(), IsExpired), mails.end());
    return mails;
}

EmailInfo& MailOf(Player& player, int64_t id) {
    for (auto& mail : *player.state.mutable_mails())
        if (mail.id() == id) return mail;
    throw Refusal{NotAllowed};
}

void List(Player& player, const CSEmailListRequest&, SCEmailListResponse& reply) {
    // The client hides mails after their deadline, and may keep this list for a whole session. Unclaimed
    // rewards must stay visible that long.
    constexpr int64_t longestSession = 10 * dayMillis;
    *reply.mutable_emails() = MailsOf(player);
    for (auto& mail : *reply.mutable_emails())
        if (HasUnclaimedReward(mail)) mail.set_deadline(std::max(mail.deadline(), Now() + longestSession));
}

void ClaimReward(Player& player, const CSEmailRewardRequest& request, SCEmailRewardResponse& reply) {
    reply.set_id(request.id());
    auto& mail = MailOf(player, request.id());
    if (mail.status() == Rewarded) return;
    mail.set_status(Rewarded);
    Goods goods;
    for (auto& reward : mail.rewards()) goods.props[reward.propid()] += reward.count();
    player.Gain(goods);
}

void MarkRead(Player& player, const CSEmailReadRequest& request) {
    auto& mail = MailOf(player, request.id());
    if (mail.status() == Unread) mail.set_status(Read);
}

const Handlers registration{List, ClaimReward, MarkRead};

}  // namespace

void SendMail(const Mail& message, Player& to) {
    auto& mails = MailsOf(to);
    int64_t last = mails.empty() ? 0 : mails.rbegin()->id();
    auto* mail = mails.Add();
    mail->set_id(std::max(last + 1, Now()));  // Ids are times, so that those of deleted mails aren't reused.
    mail->set_type(static_cast<int32_t>(message.from));  // The type tells the client who sent the mail.
    mail->set_title(message.title);
    mail->set_content(message.text);
    mail->set_receivetime(Now());
    mail->set_deadline(Now() + message.days * dayMillis);
    Write(message.props, *mail->mutable_rewards());
    to.Push(SCEmailChangeNotice());
}

}  // namespace Server
