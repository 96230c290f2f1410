#include <algorithm>

#include "Achievements.h"
#include "Handlers.h"
#include "Mails.h"
#include "Players.h"
#include "Tables.h"
#include "Titles.h"

namespace Server {

namespace {

// Friend requests are called applications, as a request is a message from a client. Each day, friends can
// send each other a gift: a prop, which is an item for the bag. Built-in players are simulated by the server:
// they accept every application, can have any number of friends, and return every gift.

constexpr int32_t maxFriends = 50;
constexpr int32_t maxGiftsSent = 10, maxGiftsClaimed = 10;  // per day
constexpr int32_t mailDays = 3, applicationDays = 7;        // until mails and applications expire

// Texts of the mails that announce gifts, as keys of the client's language table.
constexpr std::string_view giftTexts[] = {
    "mail_gift_text",  "mail.gift.halves",  "mail.gift.gull",   "mail.gift.evidence",   "mail.gift.sergeant",
    "mail.gift.brief", "mail.gift.postman", "mail.gift.hungry", "mail.gift.interrupted"};

// What a notice announces: the client shows a badge for it. The protocol calls it "point".
enum NoticeType { NewFriend = 1, NewApplication = 2, NewGift = 3 };

Player& PlayerWithId(int64_t id) {
    auto* player = Players::Instance().Find(id);
    Demand(player, NO_USER);
    return *player;
}

SCFriendNoticeResponse Notice(NoticeType type) {
    SCFriendNoticeResponse notice;
    notice.set_point(type);
    return notice;
}

// Also resets the daily limits on a new day, and removes expired applications.
Friends& FriendsOf(Player& player) {
    auto& friends = *player.state.mutable_friends();
    if (IsNewDaySince(friends.day())) {
        friends.set_day(Today());
        friends.clear_sentto();  // friends who got a gift today
        friends.set_giftsclaimed(0);
    }
    auto& applications = *friends.mutable_applications();
    for (auto application = applications.begin(); application != applications.end();) {
        bool isExpired = application->second + applicationDays * dayMillis < Now();
        application = isExpired ? applications.erase(application) : std::next(application);
    }
    return friends;
}

bool HasSentTo(const Friends& friends, int64_t id) {
    return std::find(friends.sentto().begin(), friends.sentto().end(), id) != friends.sentto().end();
}

enum Gender { Male = 1, Female = 2 };

Gender GenderOf(const std::string& portrait) {
    bool isFemale = portrait == "image_player_size1_2.png" || portrait == "image_player_size1_4.png" ||
                    portrait == "image_player_size2_ivy.png";
    return isFemale ? Female : Male;
}

void WriteProfile(Player& player, PlayerFriendMsg& message) {
    message.set_playerid(player.id);
    message.set_name(player.state.name());
    message.set_level(player.state.level());
    message.set_icon(player.state.icon());
    message.set_gender(GenderOf(player.state.icon()));
    if (auto* title = WornTitle(player)) message.set_titleid(title->titleid());
}

// Lists players by type. ADDED: friends; AGREEING: applicants who wait for this player's answer; ADDINFO:
// friends who accepted this player's request; APPLYING: those who haven't answered yet, which the client
// doesn't show.
void List(Player& player, const CSFriendRequest& request, SCFriendResponse& reply) {
    auto& friends = FriendsOf(player);
    reply.set_type(request.type());
    reply.set_limit(maxFriends);
    reply.set_total(friends.friends_size());
    reply.set_giftcountleft(maxGiftsSent - friends.sentto_size());
    reply.set_addswitch(friends.refusesapplications());
    if (request.type() == ADDINFO) friends.set_hasnewfriends(false);
    // The player sees this list now, so a pending notification about it is pointless.
    if (request.type() == AGREEING) player.CancelPush(Notice(NewApplication));
    if (request.type() == ADDINFO) player.CancelPush(Notice(NewFriend));
    reply.set_lastagree(friends.hasnewfriends());  // shows a badge for new friends
    if (request.type() == APPLYING) return;
    auto& list = request.type() == ADDED      ? friends.friends()
                 : request.type() == AGREEING ? friends.applications()
                                              : friends.accepted();
    for (auto [id, since] : list) {
        if (request.type() == ADDINFO && !friends.friends().contains(id)) continue;  // no longer a friend
        auto* other = Players::Instance().Find(id);
        if (!other) continue;
        auto* entry = reply.add_friends();
        WriteProfile(*other, *entry);
        entry->set_statustime(since);
        entry->set_gift(!HasSentTo(friends, id));  // whether the player can send one today
    }
}

// The status codes are for the acceptor: FRIEND_LIMIT means that they have too many friends themselves,
// FRIEND_TARGET_LIMIT that the applicant has.
void Befriend(Player& applicant, Player& acceptor) {
    auto &acceptorFriends = FriendsOf(acceptor), &applicantFriends = FriendsOf(applicant);
    Demand(acceptorFriends.friends_size() < maxFriends || Players::IsBuiltIn(acceptor.id), FRIEND_LIMIT);
    Demand(applicantFriends.friends_size() < maxFriends, FRIEND_TARGET_LIMIT);
    acceptorFriends.mutable_applications()->erase(applicant.id);
    applicantFriends.mutable_applications()->erase(acceptor.id);
    (*acceptorFriends.mutable_friends())[applicant.id] = Now();
    (*applicantFriends.mutable_friends())[acceptor.id] = Now();
    (*applicantFriends.mutable_accepted())[acceptor.id] = Now();
    applicantFriends.set_hasnewfriends(true);
    applicant.Push(Notice(NewFriend));
    // Not AddProgress, as removing a friend and befriending them again must not count.
    RaiseProgressTo(applicant, AchievementGoal::FriendMade, applicantFriends.friends_size());
    RaiseProgressTo(acceptor, AchievementGoal::FriendMade, acceptorFriends.friends_size());
}

void Apply(Player& player, const CSFriendAddRequest& request, SCFriendAddResponse&) {
    Demand(request.playerid() != player.id, FRIEND_SAME);
    auto& other = PlayerWithId(request.playerid());
    auto& otherFriends = FriendsOf(other);
    Demand(!otherFriends.friends().contains(player.id), FRIENDED);  // already friends
    Demand(!otherFriends.refusesapplications(), FRIEND_ADD_CLOSED);
    Demand(!otherFriends.applications().contains(player.id), FRIEND_ADDED);  // already applied
    Demand(FriendsOf(player).friends_size() < maxFriends, FRIEND_LIMIT);
    if (Players::IsBuiltIn(other.id)) return Befriend(player, other);
    (*otherFriends.mutable_applications())[player.id] = Now();
    other.Push(Notice(NewApplication));
}

void Agree(Player& player, const CSFriendAgreeRequest& request, SCFriendAgreeResponse&) {
    auto& friends = FriendsOf(player);
    // If both players had applied, the other one may have accepted first.
    if (friends.friends().contains(request.playerid())) return;
    Demand(friends.applications().contains(request.playerid()), FRIEND_NO_APPLY);
    Befriend(PlayerWithId(request.playerid()), player);
}

void Decline(Player& player, const CSFriendDelApplyRequest& request, SCFriendDelApplyResponse&) {
    auto& applications = *FriendsOf(player).mutable_applications();
    if (!request.friendid())  // No id means all applications.
        applications.clear();
    else
        Demand(applications.erase(request.friendid()), FRIEND_NO_APPLY);
}

void Remove(Player& player, const CSFriendDelRequest& request, SCFriendDelResponse&) {
    Demand(FriendsOf(player).mutable_friends()->erase(request.playerid()), FRIEND_NO);
    if (auto* other = Players::Instance().Find(request.playerid()))
        FriendsOf(*other).mutable_friends()->erase(player.id);
}

void ToggleApplications(Player& player, const CSFriendSwitchRequest&, SCFriendSwitchResponse&) {
    auto& friends = FriendsOf(player);
    friends.set_refusesapplications(!friends.refusesapplications());
}

void View(Player& player, const CSFriendViewRequest& request, SCFriendViewResponse& reply) {
    Demand(FriendsOf(player).friends().contains(request.friendid()), FRIEND_NO);
    auto& other = PlayerWithId(request.friendid());
    WriteProfile(other, *reply.mutable_playerfriendmsg());
    for (auto& achievement : other.state.achievements())
        // Another message type with the same fields.
        reply.add_achievementmsgs()->ParseFromString(achievement.SerializeAsString());
}

void ListGifts(Player& player, const CSFriendGiftRequest&, SCFriendGiftResponse& reply) {
    auto& friends = FriendsOf(player);
    *reply.mutable_friendgiftlists() = friends.gifts();
    for (auto& gift : *reply.mutable_friendgiftlists())  // The sender may have a new name since.
        if (auto* sender = Players::Instance().Find(gift.playerfriends().playerid()))
            WriteProfile(*sender, *gift.mutable_playerfriends());
    reply.set_limit(maxGiftsClaimed);
    reply.set_count(friends.giftsclaimed());
    player.CancelPush(Notice(NewGift));  // The player sees them now.
}

// Chooses a text that the player's mailbox doesn't contain yet, if possible.
std::string ChooseGiftText(const Player& player) {
    return std::string(*std::ranges::min_element(giftTexts, {}, [&](std::string_view text) {
        return std::ranges::count(player.state.mails(), text, &EmailInfo::content);
    }));
}

void DeliverGift(Player& from, Player& to) {
    auto& gifts = *FriendsOf(to).mutable_gifts();
    int64_t last = gifts.empty() ? 0 : gifts.rbegin()->giftid();
    // Unclaimed gifts pile up while a player is away. Keep only as many as all friends can send in a day.
    if (int tooMany = gifts.size() + 1 - maxFriends; tooMany > 0) gifts.DeleteSubrange(0, tooMany);
    auto* gift = gifts.Add();
    gift->set_giftid(std::max(last + 1, Now()));  // never the id of an earlier gift
    WriteProfile(from, *gift->mutable_playerfriends());
    gift->mutable_playerfriends()->set_statustime(Now());
    gift->mutable_playpropmsg()->set_propid(FriendGiftProp());
    gift->mutable_playpropmsg()->set_count(1);
    to.Push(Notice(NewGift));
    SendMail({.title = from.state.name(),
              .text = ChooseGiftText(to),
              .from = Mail::From::Friend,
              .days = mailDays},
             to);
}

void SendGift(Player& player, const CSFriendGiftSendRequest& request, SCFriendGiftSendResponse&) {
    auto& friends = FriendsOf(player);
    Demand(friends.friends().contains(request.friendid()), FRIEND_NO);
    Demand(!HasSentTo(friends, request.friendid()), FRIEND_GIFT_SENDED);
    Demand(friends.sentto_size() < maxGiftsSent, FRIEND_GIFT_LIMIT);
    friends.add_sentto(request.friendid());
    auto& other = PlayerWithId(request.friendid());
    if (Players::IsBuiltIn(other.id))
        DeliverGift(other, player);
    else
        DeliverGift(player, other);
}

void ClaimGifts(Player& player, const CSFriendGiftDrawRequest& request, SCFriendGiftDrawResponse& reply) {
    auto& friends = FriendsOf(player);
    Goods goods;
    google::protobuf::RepeatedPtrField<FriendGift> remaining;
    // No id means all gifts: newest first, as the daily limit may not allow all.
    for (int i = friends.gifts_size(); i-- > 0;) {
        auto& gift = friends.gifts(i);
        bool isRequested = !request.giftid() || gift.giftid() == request.giftid();
        if (!isRequested || friends.giftsclaimed() >= maxGiftsClaimed) {
            *remaining.Add() = gift;
            continue;
        }
        friends.set_giftsclaimed(friends.giftsclaimed() + 1);
        goods.props[gift.playpropmsg().propid()] += gift.playpropmsg().count();
        *reply.add_playerpropmsg() = gift.playpropmsg();
    }
    Demand(reply.playerpropmsg_size() > 0,
           friends.giftsclaimed() >= maxGiftsClaimed ? FRIEND_GIFT_DRAW_LIMIT : FRIEND_GIFT_NO);
    std::reverse(remaining.begin(), remaining.end());
    friends.mutable_gifts()->Swap(&remaining);
    player.Gain(goods);
}

const Handlers registration{List, Apply,     Agree,    Decline,   Remove, ToggleApplications,
                            View, ListGifts, SendGift, ClaimGifts};

}  // namespace

}  // namespace Server
