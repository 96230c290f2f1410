#include "Mails.h"

#include <algorithm>

#include "Answers.h"

namespace Server {

namespace {

enum Status { Unread, Read, Rewarded };

EmailInfo& MailOf(Player& player, int64_t id) {
    for (auto& mail : *player.state.mutable_mails())
        if (mail.id() == id) return mail;
    throw Refusal{Code::NotNow};
}

void List(Player& player, const CSEmailListRequest&, SCEmailListResponse& reply) {
    auto& mails = *player.state.mutable_mails();
    mails.erase(std::remove_if(mails.begin(), mails.end(), [](auto& mail) { return mail.deadline() < now; }),
                mails.end());
    *reply.mutable_emails() = mails;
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

void SendMail(Player& player, const std::string& title, const std::string& content, const Goods& goods) {
    constexpr int32_t fromTheGame = 2;
    int64_t last = player.state.mails().empty() ? 0 : player.state.mails().rbegin()->id();
    auto* mail = player.state.add_mails();
    mail->set_id(std::max(last + 1, now));  // never that of a mail which has expired
    mail->set_type(fromTheGame);
    mail->set_title(title);
    mail->set_content(content);
    mail->set_receivetime(now);
    mail->set_deadline(now + 30 * dayMillis);
    for (auto [prop, count] : goods.props) {
        auto* reward = mail->add_rewards();
        reward->set_propid(prop);
        reward->set_count(count);
    }
    player.Push(SCEmailChangeNotice());
}

}  // namespace Server
