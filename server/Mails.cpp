#include "Mails.h"

#include <algorithm>

#include "Answers.h"

namespace Server {

namespace {

enum Status { Unread, Read, Rewarded };

bool IsOutdated(const EmailInfo& mail) { return mail.deadline() < Now(); }

EmailInfo& MailOf(Player& player, int64_t id) {
    for (auto& mail : *player.state.mutable_mails())
        if (mail.id() == id && !IsOutdated(mail)) return mail;
    throw Refusal{NotNow};
}

// One with a present is hidden, and kept: the clock may be a year ahead, until somebody sees it.
void List(Player& player, const CSEmailListRequest&, SCEmailListResponse& reply) {
    auto& mails = *player.state.mutable_mails();
    auto isRubbish = [](auto& mail) {
        return IsOutdated(mail) && (mail.rewards().empty() || mail.status() == Rewarded);
    };
    mails.erase(std::remove_if(mails.begin(), mails.end(), isRubbish), mails.end());
    for (auto& mail : mails)
        if (!IsOutdated(mail)) *reply.add_emails() = mail;
}

void TakeReward(Player& player, const CSEmailRewardRequest& request, SCEmailRewardResponse& reply) {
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

const Answers mails{List, TakeReward, MarkRead};

}  // namespace

void Send(const Letter& letter, Player& to) {
    int64_t last = to.state.mails().empty() ? 0 : to.state.mails().rbegin()->id();
    auto* mail = to.state.add_mails();
    mail->set_id(std::max(last + 1, Now()));  // never that of a mail which has expired
    mail->set_type(static_cast<int32_t>(letter.from));
    mail->set_title(letter.title);
    mail->set_content(letter.text);
    mail->set_receivetime(Now());
    mail->set_deadline(Now() + letter.days * dayMillis);
    Write(letter.props, *mail->mutable_rewards());
    to.Push(SCEmailChangeNotice());
}

}  // namespace Server
