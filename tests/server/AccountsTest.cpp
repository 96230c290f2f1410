#include <gmock/gmock.h>

#include <set>

#include "protocol/MessageCatalogue.h"
#include "protocol/StatusCodes.h"
#include "server/ServerFixture.h"

using namespace QuarinGame::MsgStatusCodeUtil;
namespace MessageDefine = EngineCore::MessageDefine;

using ServerAccounts = ServerFixture;

TEST_F(ServerAccounts, IdentifiesPlayersByAccessTokenOnly) {
    auto mine = Info(m_player);
    TestClient other(m_server);
    other.LogIn();
    auto theirs = Info(other);
    EXPECT_NE(mine.playerid(), theirs.playerid());

    CSPlayerInfoRequest request;
    request.set_playerid(theirs.playerid());
    EXPECT_EQ(m_player.Send<SCPlayerInfoResponse>(request).playerid(), mine.playerid());
    CSRenameRequest rename;
    rename.set_playerid(theirs.playerid());
    rename.set_newname("Holmes");
    EXPECT_EQ(m_player.Send<SCRenameResponse>(rename).result(), 0);
    EXPECT_EQ(Info(other).playername(), theirs.playername());
    EXPECT_EQ(Info(m_player).playername(), "Holmes");
}

TEST_F(ServerAccounts, EndsASessionWhenTheAccountLogsInElsewhere) {
    TestClient elsewhere(m_server);
    // Several times: the first client may be suspended, and only notices when it wakes up.
    for (int i = 0; i < 3; ++i) elsewhere.LogIn(m_player.identity);
    EXPECT_EQ(m_player.Send(CSPingRequest()), MessageDefine::ExceptionRemoteLoginResponse);
    EXPECT_EQ(m_player.Send(CSNoticeListRequest()), MessageDefine::SCNoticeListResponse)
        << "must still work, as it needs no login";
    EXPECT_EQ(elsewhere.Send(CSPingRequest()), MessageDefine::SCPingResponse);
}

TEST_F(ServerAccounts, KeepsTheSessionOfAClientThatLogsInAgain) {
    TestClient beforeReply = m_player;  // still uses the earlier token
    m_player.LogIn(m_player.identity);
    EXPECT_EQ(beforeReply.Send(CSPingRequest()), MessageDefine::SCPingResponse);
    EXPECT_EQ(m_player.Send(CSPingRequest()), MessageDefine::SCPingResponse);
}

TEST_F(ServerAccounts, RefusesUnknownTokensAndIdentities) {
    TestClient unknown(m_server);
    unknown.token = "invalid";
    EXPECT_EQ(unknown.Send(CSPingRequest()), MessageDefine::ExceptionResponse);
    CSIdentifyCheckRequest request;
    request.set_identify("invalid");
    EXPECT_EQ(unknown.Send<SCIdentifyCheckRepsonse>(request).status().code(), NO_USER);
}

// Both the reply to a social login and the one to a link contain a new identity.
TEST_F(ServerAccounts, KeepsEarlierIdentitiesOfASocialAccount) {
    auto playerOf = [&](const std::string& identity) {
        TestClient device(m_server);
        device.LogIn(identity);
        return Info(device).playerid();
    };
    auto player = Info(m_player).playerid();
    CSFBBindRequest link;
    link.set_identify(m_player.identity);
    link.set_fbid("4711");
    m_player.Send(link);  // This reply is lost, so the client tries again.
    auto linked = m_player.Send<SCFBBindResponse>(link);
    EXPECT_EQ(linked.status().code(), 0);
    CSFBLoginRequest login;
    login.set_fbid("4711");
    auto secondDevice = m_player.Send<SCFBLoginResponse>(login).identify();
    for (auto& identity : {m_player.identity, linked.identify(), secondDevice})
        EXPECT_EQ(playerOf(identity), player);

    link.set_fbid("4712");
    EXPECT_EQ(m_player.Send<SCFBBindResponse>(link).status().code(), USER_BIND)
        << "the first social account must keep its player";
}

// Only these requests work without a login. The feedback form is also on the login screen.
TEST_F(ServerAccounts, RefusesAllButAFewRequestsWithoutLogin) {
    std::set<std::string> accepted;
    TestClient client(m_server);
    auto* schema = ResponseStatus::descriptor()->file();
    for (int i = 0; i < schema->message_type_count(); ++i) {
        auto& options = schema->message_type(i)->options();
        if (!options.HasExtension(serverTarget)) continue;
        auto request = EngineCore::MessageParser::New(options.GetExtension(messageId));
        // The server sends an ExceptionResponse if the client isn't logged in.
        if (client.Send(*request) != MessageDefine::ExceptionResponse)
            accepted.insert(request->GetTypeName());
    }
    EXPECT_THAT(accepted,
                testing::UnorderedElementsAre(
                    "CSRegGuestRequest", "CSIdentifyCheckRequest", "CSFBLoginRequest", "CSFBBindRequest",
                    "CSPlayerFeedbackRequest", "CSGetServiceConfigSingleRequest", "CSNoticeListRequest",
                    // These have no handler and get an empty reply:
                    "CSAuthRequest", "CSBuyItemRequest", "CSCartoonQuitRequest", "CSGetServiceConfigRequest",
                    "CSMessageRequest", "CSRegRequest", "CSTriggerTaskActiveRequest", "CSloginRequest"));

    CSFBLoginRequest withoutId;
    EXPECT_EQ(client.Send<SCFBLoginResponse>(withoutId).status().code(), FS_ACCESSTOKEN_ERROR);
}
