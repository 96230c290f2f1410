#include <gmock/gmock.h>

#include <algorithm>
#include <set>

#include "protocol/MessageCatalogue.h"
#include "protocol/StatusCodes.h"
#include "server/ServerFixture.h"

using namespace QuarinGame::MsgStatusCodeUtil;
namespace MessageDefine = EngineCore::MessageDefine;

using ServerFriends = ServerFixture;

constexpr int64_t marlowe = 100001;  // A built-in player: accepts friend requests and returns gifts at once.

TEST_F(ServerFriends, MakesFriendsAndLetsThemSendOneGiftADay) {
    TestClient other(m_server);
    other.LogIn();
    int64_t me = Info(m_player).playerid(), them = Info(other).playerid();
    // AGREEING: requests to the player; ADDINFO: the player's accepted requests; ADDED: friends.
    auto list = [](TestClient& player, FriendReqType type) {
        CSFriendRequest request;
        request.set_type(type);
        return player.Send<SCFriendResponse>(request);
    };
    CSFriendAddRequest apply;
    apply.set_playerid(them);
    EXPECT_FALSE(m_player.Send<SCFriendAddResponse>(apply).has_status());
    EXPECT_EQ(m_player.Send<SCFriendAddResponse>(apply).status().code(), FRIEND_ADDED);
    EXPECT_EQ(list(other, AGREEING).friends(0).playerid(), me);
    EXPECT_EQ(list(other, AGREEING).friends(0).gender(), 1)
        << "must be male, like the picture of new players";
    m_player.PassTime(7 * 24 * 3600 + 1);
    EXPECT_EQ(list(other, AGREEING).friends_size(), 0) << "friend requests must expire after seven days";
    EXPECT_FALSE(m_player.Send<SCFriendAddResponse>(apply).has_status());
    apply.set_playerid(999'999);  // doesn't exist
    EXPECT_EQ(m_player.Send<SCFriendAddResponse>(apply).status().code(), NO_USER);

    CSFriendAgreeRequest agree;
    agree.set_playerid(me);
    EXPECT_FALSE(other.Send<SCFriendAgreeResponse>(agree).has_status());
    EXPECT_EQ(list(other, AGREEING).friends_size(), 0);
    EXPECT_EQ(list(other, ADDED).friends(0).playerid(), me);
    EXPECT_THAT(FetchPushes(), testing::Contains(MessageDefine::SCFriendNoticeResponse));
    EXPECT_TRUE(list(m_player, ADDED).lastagree()) << "must announce the new friend";
    EXPECT_EQ(list(m_player, ADDINFO).friends(0).playerid(), them);
    EXPECT_FALSE(list(m_player, ADDED).lastagree()) << "must not announce a friend whom the player has seen";

    CSFriendGiftSendRequest gift;
    gift.set_friendid(them);
    EXPECT_FALSE(m_player.Send<SCFriendGiftSendResponse>(gift).has_status());
    EXPECT_EQ(m_player.Send<SCFriendGiftSendResponse>(gift).status().code(), FRIEND_GIFT_SENDED);
    CSRenameRequest rename;
    rename.set_newname("Ada");
    m_player.Send(rename);
    auto gifts = other.Send<SCFriendGiftResponse>(CSFriendGiftRequest());
    EXPECT_EQ(gifts.friendgiftlists(0).playerfriends().playerid(), me);
    EXPECT_EQ(gifts.friendgiftlists(0).playerfriends().name(), "Ada")
        << "must be the name in the list of friends";
    CSFriendGiftDrawRequest draw;
    EXPECT_EQ(other.Send<SCFriendGiftDrawResponse>(draw).playerpropmsg_size(), 1);
    EXPECT_EQ(other.Send<SCFriendGiftDrawResponse>(draw).status().code(), FRIEND_GIFT_NO);

    CSFriendDelRequest unfriend;
    unfriend.set_playerid(me);
    other.Send(unfriend);
    for (auto type : {ADDED, ADDINFO})
        EXPECT_EQ(list(m_player, type).friends_size(), 0) << "must not mention a former friend: " << type;
}

TEST_F(ServerFriends, HandlesMutualFriendRequests) {
    TestClient other(m_server);
    other.LogIn();
    CSFriendAddRequest apply;
    CSFriendAgreeRequest agree;
    std::pair<TestClient*, int64_t> players[] = {{&m_player, Info(other).playerid()},
                                                 {&other, Info(m_player).playerid()}};
    for (auto [player, otherId] : players) {
        apply.set_playerid(otherId);
        EXPECT_FALSE(player->Send<SCFriendAddResponse>(apply).has_status());
    }
    CSFriendRequest applications;
    applications.set_type(AGREEING);
    EXPECT_EQ(m_player.Send<SCFriendResponse>(applications).friends_size(), 1);
    EXPECT_THAT(FetchPushes(), testing::Not(testing::Contains(MessageDefine::SCFriendNoticeResponse)))
        << "must not announce a request that the player has already seen";
    for (auto [player, otherId] : players) {
        agree.set_playerid(otherId);
        EXPECT_FALSE(player->Send<SCFriendAgreeResponse>(agree).has_status());
    }
    agree.set_playerid(marlowe);
    EXPECT_EQ(other.Send<SCFriendAgreeResponse>(agree).status().code(), FRIEND_NO_APPLY)
        << "must not accept a request that was never made";
}

TEST_F(ServerFriends, LimitsFriendsAndTheGiftsOfADay) {
    CSFriendAddRequest apply;
    apply.set_playerid(Info(m_player).playerid());
    std::vector<int64_t> friends;
    constexpr int maxFriends = 50, maxGifts = 10;
    for (int i = 1; i <= maxFriends + 1; ++i) {
        TestClient other(m_server);
        other.LogIn();
        other.Send(apply);
        CSFriendAgreeRequest agree;
        agree.set_playerid(Info(other).playerid());
        EXPECT_EQ(m_player.Send<SCFriendAgreeResponse>(agree).status().code(),
                  i <= maxFriends ? SUCCESS : FRIEND_LIMIT)
            << i;
        friends.push_back(agree.playerid());
        if (i > maxGifts + 1) continue;
        CSFriendGiftSendRequest gift;
        gift.set_friendid(apply.playerid());
        EXPECT_FALSE(other.Send<SCFriendGiftSendResponse>(gift).has_status()) << i;
    }
    CSFriendGiftSendRequest gift;
    for (int i = 1; i <= maxGifts + 1; ++i) {
        gift.set_friendid(friends[i]);
        EXPECT_EQ(m_player.Send<SCFriendGiftSendResponse>(gift).status().code(),
                  i <= maxGifts ? SUCCESS : FRIEND_GIFT_LIMIT)
            << i;
    }
    auto acceptGifts = [&] { return m_player.Send<SCFriendGiftDrawResponse>(CSFriendGiftDrawRequest()); };
    EXPECT_EQ(acceptGifts().playerpropmsg_size(), maxGifts) << "one of the gifts must wait until tomorrow";
    EXPECT_EQ(acceptGifts().status().code(), FRIEND_GIFT_DRAW_LIMIT);
    m_player.PassTime(24 * 3600);
    EXPECT_EQ(acceptGifts().playerpropmsg_size(), 1);
}

TEST_F(ServerFriends, KeepsTheNewestGiftsWhileThePlayerIsAway) {
    TestClient other(m_server);
    other.LogIn();
    CSFriendAddRequest apply;
    apply.set_playerid(Info(m_player).playerid());
    other.Send(apply);
    CSFriendAgreeRequest agree;
    agree.set_playerid(Info(other).playerid());
    m_player.Send(agree);
    FetchPushes();

    CSFriendGiftSendRequest gift;
    gift.set_friendid(apply.playerid());
    for (int day = 0; day < 60; ++day) {
        m_player.PassTime(24 * 3600);
        ASSERT_FALSE(other.Send<SCFriendGiftSendResponse>(gift).has_status());
    }
    m_player.PassTime(20 * 24 * 3600);  // Gifts don't expire.
    EXPECT_THAT(FetchPushes(), testing::UnorderedElementsAre(MessageDefine::SCEmailChangeNotice,
                                                             MessageDefine::SCFriendNoticeResponse))
        << "identical notifications must be merged";
    EXPECT_EQ(m_player.Send<SCFriendGiftResponse>(CSFriendGiftRequest()).friendgiftlists_size(), 50);
}

TEST_F(ServerFriends, KeepsUnclaimedGiftsWhenTheClockWasWrong) {
    CSFriendAddRequest apply;
    apply.set_playerid(marlowe);
    m_player.Send(apply);
    CSFriendGiftSendRequest gift;  // Marlowe returns each gift.
    gift.set_friendid(apply.playerid());
    constexpr double week = 7 * 24 * 3600;
    for (double seconds : {week, 52 * week, -52 * week}) {  // The clock jumps by a year and back.
        EXPECT_FALSE(m_player.Send<SCFriendGiftSendResponse>(gift).has_status());
        m_player.PassTime(seconds);
    }
    EXPECT_EQ(m_player.Send<SCFriendGiftResponse>(CSFriendGiftRequest()).friendgiftlists_size(), 3);
}

TEST_F(ServerFriends, HasBuiltInPlayersWhoAcceptEveryFriendRequest) {
    CSFriendAddRequest apply;
    apply.set_playerid(marlowe);
    for (int i = 0; i < 51; ++i) {  // more than other players can have
        TestClient player(m_server);
        player.LogIn();
        ASSERT_FALSE(player.Send<SCFriendAddResponse>(apply).has_status()) << i;
    }
    EXPECT_FALSE(m_player.Send<SCFriendAddResponse>(apply).has_status());

    // Befriending the same player again must not count towards the achievement.
    CSFriendDelRequest unfriend;
    unfriend.set_playerid(marlowe);
    for (int i = 0; i < 3; ++i) {
        m_player.Send(unfriend);
        EXPECT_FALSE(m_player.Send<SCFriendAddResponse>(apply).has_status());
    }
    apply.set_playerid(marlowe + 1);  // another built-in player
    EXPECT_FALSE(m_player.Send<SCFriendAddResponse>(apply).has_status());
    auto reply = m_player.Send<SCAchievementResponse>(CSAchievementRequest());
    auto& achievements = reply.achievements();
    auto friends = std::find_if(achievements.begin(), achievements.end(), [](auto& achievement) {
        return achievement.id() == World::friendAchievement;
    });
    ASSERT_NE(friends, achievements.end());
    EXPECT_EQ(friends->progress(), 2);
}

TEST_F(ServerFriends, HasBuiltInPlayersWhoReturnEveryGiftWithAMail) {
    CSFriendAddRequest apply;
    apply.set_playerid(marlowe);
    EXPECT_FALSE(m_player.Send<SCFriendAddResponse>(apply).has_status());
    CSFriendGiftSendRequest gift;
    gift.set_friendid(marlowe);
    FetchPushes();
    EXPECT_FALSE(m_player.Send<SCFriendGiftSendResponse>(gift).has_status());
    EXPECT_EQ(m_player.Send<SCFriendGiftResponse>(CSFriendGiftRequest()).friendgiftlists_size(), 1);
    EXPECT_THAT(FetchPushes(), testing::Not(testing::Contains(MessageDefine::SCFriendNoticeResponse)))
        << "must not announce a gift that the player has already seen";
    auto mails = m_player.Send<SCEmailListResponse>(CSEmailListRequest()).emails();
    constexpr int fromAFriend = 1;
    EXPECT_EQ(mails.rbegin()->type(), fromAFriend);
    EXPECT_EQ(mails.rbegin()->title(), "Marlowe");
    for (int day = 0; day < 2; ++day) {
        m_player.PassTime(24 * 3600);
        EXPECT_FALSE(m_player.Send<SCFriendGiftSendResponse>(gift).has_status());
    }
    std::multiset<std::string> texts;
    mails = m_player.Send<SCEmailListResponse>(CSEmailListRequest()).emails();
    for (auto& mail : mails)
        if (mail.title() == "Marlowe") texts.insert(mail.content());
    EXPECT_EQ(texts.size(), 3);
    for (auto& text : texts) EXPECT_EQ(texts.count(text), 1) << "must not repeat " << text;
}
