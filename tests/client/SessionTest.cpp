// Login, logout and connection errors, tested with the whole client and a game server. Each test runs in a
// process of its own, so static variables need no reset.
//
// A login exchanges the identity of the account, a stored secret ("username" in names), for an access token.
// The session then lasts until the client returns to the login screen. It sends regular pings; a connection
// error stops them and opens the offline dialog, with which the player retries or returns to the login.
#include <gmock/gmock.h>
#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <functional>
#include <mutex>
#include <set>
#include <sstream>

#include "client/player/PlayerInfo.h"
#include "client/services/CommonHelper.h"
#include "client/services/LocalizeModule.h"
#include "client/services/PopUpManager.h"
#include "client/session/GameRoot.h"
#include "client/session/GlobalInfo.h"
#include "client/session/HttpPingModule.h"
#include "client/session/LoadingManager.h"
#include "client/session/LoginProcess.h"
#include "client/session/LoginUtil.h"
#include "config/local/GameConst.h"
#include "config/local/PlayerPrefTool.h"
#include "config/tables/CityTables.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/LoadPriority.h"
#include "engine/kernel/TimeModule.h"
#include "events/ResourceEvent.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "events/game/GameStatus.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PauseEvents.h"
#include "game/social/MailSystem.h"
#include "game/story/ChapterSystem.h"
#include "game/story/TaskSystem.h"
#include "main/RunScript.h"
#include "net/NetworkStatus.h"
#include "net/Replies.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "platform/sound/Audio.h"
#include "platform/system/Device.h"
#include "platform/system/Files.h"
#include "platform/system/Services.h"
#include "protocol/StatusCodes.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Interceptor.h"
#include "support/Receive.h"
#include "support/TestClient.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

using namespace QuarinGame;
namespace Folders = Platform::Folders;
using EngineCore::MessageHandler;
using EngineCore::Replies::Listen;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

// Names of windows, which the class FrameMgr calls "frames".
constexpr const char *loginScreen = "UI_login_1", *noticeBoard = "UI_activities_1",
                     *mainScreen = "UI_mainpanel_1", *dailyReward = "UI_dailyattendance",
                     *dialog = "UI_popup_0", *loadingScreen = "UI_Loading_1",
                     *waitingOverlay = "UI_Loading_Sync";

constexpr const char* otherMessage = "text of a dialog that is already open";

struct Session : testing::Test {
    ClientStage stage;

    // The client's state is LOGIN until a login succeeds, and NORMAL during the session.
    static bool IsIn(ClientFSM::ClientState state) {
        auto current = GameRoot::Instance()->GameFSM().CurrentState();
        return current && current->StateFlag == state;
    }
    // Logs in and waits until the game starts.
    void Play() {
        stage.Tap(loginScreen, "btn_play");
        ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    }
    // Makes the client connect to the interceptor, which forwards requests to the server.
    static void ConnectTo(const Interceptor& interceptor) {
        GameConst::SetServerIP(interceptor.Address());
        GlobalInfo::SERVER_ADDRESS = interceptor.Address();  // The client may have copied the old address.
    }
    static bool SendsPings() { return HttpPingModule::Instance()->Enable(); }
    bool Shows(const std::string& window) {
        auto windows = stage.Windows();
        return std::find(windows.begin(), windows.end(), window) != windows.end();
    }
    std::string DialogText() const { return stage.Text(dialog, "Panel_use:content"); }

    // Buttons of the message dialog, which has one or two.
    static constexpr const char* onlyButton = "one:btn0";
    // In the offline dialog. On the login screen, there is nothing to retry, and both buttons only close it.
    static constexpr const char *retryButton = "two:btn0", *toLoginButton = "two:btn1",
                                *closeButton = retryButton, *otherCloseButton = toLoginButton;
    // In the dialogs that offer another account.
    static constexpr const char *keepAccountButton = "two:btn0", *newAccountButton = "two:btn1";
    // Waits for the message dialog, and closes it with a button.
    void Answer(const std::string& button) {
        stage.WaitFor(dialog);
        stage.WaitSeconds(0.5f);
        stage.Tap(dialog, "Panel_use:" + button);
        stage.WaitUntilGone(dialog);
    }
    // Simulates a connection error: a request of this type has got no reply in time.
    static void ReportTimeout(int32_t messageId) {
        EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(
            messageId, EngineCore::NetworkStatus::TIMEOUT);
    }
};

TEST_F(Session, CreatesOneAccountIfThePlayerTapsRepeatedly) {
    stage.ReachLogin();
    auto playButton = ClientStage::CentreOf(*stage.Find(loginScreen, "btn_play"));
    stage.Tap(loginScreen, "btn_play");
    // Neither more taps nor pauses of the client may start another login.
    for (int i = 0; i < 40 && IsIn(ClientFSM::LOGIN); ++i) {
        stage.TapAt(playButton);
        stage.Minimise(true);
        stage.Minimise(false);
    }
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    auto player = GlobalInfo::MY_PLAYER_ID;
    EXPECT_GT(player, 0);
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    stage.ReachLogin();
    Play();
    EXPECT_EQ(GlobalInfo::MY_PLAYER_ID, player) << "the taps must have created only one account";
}

// A login on another device ends the session. A dialog tells the player so, and leads to the login screen.
TEST_F(Session, ReportsItsEndEvenIfAnotherDialogIsOpen) {
    stage.ReachLogin();
    Play();
    PopUpManager::OpenNormalOnePop(otherMessage);
    stage.WaitFor(dialog);
    ASSERT_TRUE(stage.server.LogInElsewhere());
    ASSERT_TRUE(stage.Until([&] { return DialogText() != otherMessage; }));
    Answer(onlyButton);
    EXPECT_TRUE(stage.Until([] { return IsIn(ClientFSM::LOGIN); }));
}

TEST_F(Session, ReportsItsEndAgainAfterTheNextLogin) {
    stage.ReachLogin();
    Play();
    ASSERT_TRUE(stage.server.LogInElsewhere());
    stage.WaitFor(dialog);
    // The player returns to the login without answering the dialog.
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    EngineCore::FrameMgr::Instance().HideAllFrames(/*excludes=*/{UIDefine::UI_GUEST_LOGIN});
    stage.WaitSeconds(1);
    Play();
    ASSERT_TRUE(stage.server.LogInElsewhere());
    Answer(onlyButton);
    EXPECT_TRUE(stage.Until([] { return IsIn(ClientFSM::LOGIN); }));
    stage.WaitSeconds(1);
}

// While windows close, they can still send requests for the session that has ended. The server replies to
// each with the same message.
TEST_F(Session, ReportsItsEndOnlyOnce) {
    stage.ReachLogin();
    Play();
    ASSERT_TRUE(stage.server.LogInElsewhere());
    Answer(onlyButton);
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::LOGIN); }));
    Receive(ExceptionRemoteLoginResponse());
    stage.WaitSeconds(2);
    EXPECT_FALSE(Shows(dialog));
}

TEST_F(Session, OffersANewAccountIfTheServerDoesNotKnowThePlayer) {
    const std::string unknown = "an identity that the server doesn't know";
    PlayerPrefTool::SetUsername(unknown, ENUM_LOGIN_TYPE::E_GUEST);
    stage.ReachLogin();
    stage.Tap(loginScreen, "btn_play");
    stage.WaitFor(dialog);
    EXPECT_EQ(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST), unknown)
        << "must be kept until the player agrees to a new account";
    Answer(newAccountButton);
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    EXPECT_NE(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST), unknown);
}

TEST_F(Session, KeepsTheStoredIdentityIfTheServerCreatesNoAccount) {
    Interceptor interceptor(stage.server.Address());
    interceptor.SetResponse<CSRegGuestRequest>(SCRegGuestResponse());
    ConnectTo(interceptor);
    PlayerPrefTool::SetUsername("the old identity", ENUM_LOGIN_TYPE::E_GUEST);
    stage.ReachLogin();
    LoginUtil::RequestRegisterGuest();
    stage.WaitFor(dialog);
    EXPECT_EQ(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST), "the old identity");
}

// The identity is encrypted with a key from another file, of which the player may have a backup.
TEST_F(Session, AsksBeforeItReplacesAnUnreadableIdentity) {
    PlayerPrefTool::SetUsername("the old identity", ENUM_LOGIN_TYPE::E_GUEST);
    auto& folder = Folders::Data();
    auto key = *folder.Read("secrets.key");
    folder.Delete("secrets.key");
    AllowErrorLines("secrets can't be decoded");
    stage.ReachLogin();
    stage.Tap(loginScreen, "btn_play");
    Answer(keepAccountButton);
    folder.Write("secrets.key", key);
    EXPECT_EQ(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST), "the old identity");
}

TEST_F(Session, ClosesTheNoticeBoardEvenIfItIsStillLoading) {
    stage.ReachLogin();
    stage.Tap(loginScreen, "btn_play");
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(UIDefine::UI_NOTIC);
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    stage.WaitSeconds(3);
    EXPECT_THAT(stage.Windows(), Not(Contains(noticeBoard)));
}

struct LevelUpListener : Platform::Object {
    int newLevel = 0;
    void OnLevelUp(const std::shared_ptr<const SCPlayerUpLevel>& notice) { newLevel = notice->newlevel(); }
};

TEST_F(Session, RetriesAfterAConnectionErrorAndDeliversPushMessages) {
    stage.ReachLogin();
    Play();
    stage.WaitSeconds(1);
    PopUpManager::OpenNormalOnePop(otherMessage);
    ExpectErrorLine("ping/ping");
    stage.server.Stop();
    ASSERT_TRUE(stage.Until([&] { return Shows(dialog) && DialogText() != otherMessage; }))
        << "the offline dialog must open in front of the other one";
    EXPECT_FALSE(SendsPings());
    stage.server.Start();

    // The player gains a level while the client still believes that it is offline. The notice is a push
    // message, which arrives with the response to the ping that the retry sends.
    auto listener = Platform::Make<LevelUpListener>();
    Listen<&LevelUpListener::OnLevelUp>(listener.Get());
    auto experience = std::make_shared<GmAddAttr>();  // a cheat command
    experience->set_type(static_cast<int32_t>(EUNM_BASE_REWARD::E_EXP));
    experience->set_count(110);  // enough for level 2
    GameEvents::NetWorkEvents::SendAsyncMsg(experience);
    stage.WaitSeconds(1);
    // Answer() would wait for the dialog to close, but it shows the other message next.
    stage.Tap(dialog, "Panel_use:" + std::string(retryButton));
    EXPECT_TRUE(stage.Until(SendsPings));
    EXPECT_EQ(listener->newLevel, 2);
    EXPECT_EQ(DialogText(), otherMessage) << "the first dialog must return after the offline dialog";
    EXPECT_TRUE(IsIn(ClientFSM::NORMAL));
    stage.WaitSeconds(1);
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->Level(), 2);
    stage.WaitSeconds(4);
    EXPECT_LT(Platform::Clock::UnscaledTime() - HttpPingModule::Instance()->LastPingTime(), 4)
        << "pings must continue at the usual rate, one in 4 s";
}

// The server excludes the reported outage from the time limit of the search or jigsaw.
TEST_F(Session, PausesTheGameDuringAnOutageAndReportsTheOutage) {
    stage.ReachLogin();
    Play();
    stage.WaitFor(dailyReward, 60);
    EngineCore::FrameMgr::Instance().HideAllFrames();
    stage.WaitSeconds(1);
    std::string events;  // including the types of requests, which are recorded instead of sent
    GameEvents::NetWorkEvents::SendMsg = Platform::Bind(
        [&](const GameEvents::NetWorkEvents::Request& request) { events += request->GetTypeName(); });
    GameEvents::UIEvents::UI_Jigsaw_Event::OnPause +=
        Platform::Bind([&](bool paused) { events += paused ? "jigsaw paused, " : ""; });
    GameEvents::MainGameEvents::SetSearchPaused +=
        Platform::Bind([&](PauseReason, bool paused) { events += paused ? "search paused, " : ""; });
    constexpr int64_t noScene = 0, search = 10141, jigsaw = 20001;
    struct {
        int64_t scene;
        const char* expectedEvents;  // after the player has chosen to retry
    } cases[] = {{noScene, "CSPingRequest"},
                 {search, "search paused, CSSceneReconnectRequest"},
                 {jigsaw, "jigsaw paused, CSJigsawReconnectRequest"}};
    for (auto& c : cases) {
        events.clear();
        LoadingManager::Instance().SCENE_ID = c.scene;  // as if this game were running
        ReportTimeout(/*messageId=*/1);
        Answer(retryButton);
        EXPECT_EQ(events, c.expectedEvents);
        EXPECT_FALSE(SendsPings()) << "must stay offline until the server replies";
    }
    Receive(SCJigsawReconnectResponse());
    EXPECT_TRUE(SendsPings());
}

TEST_F(Session, SendsOnePingAtATimeAlsoDuringAPause) {
    stage.ReachLogin();
    Play();
    ASSERT_TRUE(stage.Until(SendsPings));
    int pings = 0;  // They are counted instead of sent, so none gets a response.
    GameEvents::NetWorkEvents::SendAsyncMsg =
        Platform::Bind([&](const GameEvents::NetWorkEvents::Request& request) {
            pings += dynamic_cast<const CSPingRequest*>(request.get()) != nullptr;
        });
    EngineCore::TimeModule::Instance().Pause = true;
    stage.WaitSeconds(14);
    EXPECT_EQ(pings, 1) << "must not send another ping while one is pending";
    stage.WaitSeconds(8);
    EXPECT_EQ(pings, 2) << "must send the next ping after the first one has timed out, which takes 15 s";
}

// On a bad connection, a ping from before the connection error can succeed or fail long after it.
TEST_F(Session, IgnoresLateResultsOfOldPings) {
    namespace MessageDefine = EngineCore::MessageDefine;
    stage.ReachLogin();
    Play();
    ASSERT_TRUE(stage.Until(SendsPings));
    stage.WaitSeconds(5);
    ReportTimeout(MessageDefine::CSPlayerPropRequest);
    stage.WaitFor(dialog);
    Receive(SCPingResponse());  // An old ping succeeds.
    EXPECT_FALSE(SendsPings()) << "must stay offline until the player retries";
    EXPECT_TRUE(LoadingManager::Instance().IsOffline());
    Answer(retryButton);
    EXPECT_TRUE(stage.Until(SendsPings));
    ReportTimeout(MessageDefine::CSPingRequest);  // An old ping fails.
    stage.WaitSeconds(3);
    EXPECT_FALSE(Shows(dialog)) << "must stay online";
    EXPECT_FALSE(Shows(waitingOverlay));
}

constexpr const char* slowWindow = "UI_jigsaws_2.prefab";  // The test delays its loading.

// Opens the slow window when a reply arrives.
struct WindowOpener : Platform::Object {
    void OnReply(const std::shared_ptr<const SCEmailListResponse>&) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(slowWindow);
    }
};

// Loading can take seconds. Without the overlay, the player could start something else meanwhile.
TEST_F(Session, KeepsTheWaitingOverlayUntilTheWindowThatAReplyOpensHasLoaded) {
    using namespace EngineCore::EngineCoreEvents;
    stage.ReachLogin();
    Play();
    stage.WaitFor(mainScreen, 60);
    stage.WaitSeconds(5);
    auto getAsset = ResourceEvent::GetAssetEvent;
    std::function<void()> loadWindow;  // set when the window is requested
    ResourceEvent::GetAssetEvent =
        Platform::Bind([&](const std::string& name, const ResourceEvent::AssetCallback& callback,
                           EngineCore::LoadPriority priority) {
            auto load = [=] { getAsset(name, callback, priority); };
            if (name == slowWindow)
                loadWindow = load;
            else
                load();
        });
    auto opener = Platform::Make<WindowOpener>();
    Listen<&WindowOpener::OnReply>(opener.Get());
    GameEvents::NetWorkEvents::SendMsg(std::make_shared<CSEmailListRequest>());
    ASSERT_TRUE(stage.Until([&] { return bool(loadWindow); }));
    stage.WaitSeconds(3);
    EXPECT_TRUE(Shows(waitingOverlay));
    ResourceEvent::GetAssetEvent = getAsset;
    loadWindow();
    stage.WaitFor("UI_jigsaws_2");
    stage.WaitSeconds(1);
    EXPECT_FALSE(Shows(waitingOverlay));
}

TEST_F(Session, KeepsTheWaitingOverlayUntilAllRequestsHaveEnded) {
    using EngineCore::NetworkStatus;
    using namespace EngineCore::EngineCoreEvents::SystemEvents;
    stage.ReachLogin();
    Play();
    stage.WaitFor(mainScreen, 60);
    stage.WaitSeconds(5);
    constexpr int first = 1, second = 2;  // message ids of two requests
    for (int request : {first, second}) OnSendingSyncMsg(request);
    OnSendingSyncMsgCallback(second, NetworkStatus::SYNC_SUCCEED);
    stage.WaitSeconds(3);
    EXPECT_TRUE(Shows(waitingOverlay));
    OnSendingSyncMsgCallback(first, NetworkStatus::SYNC_SUCCEED);
    stage.WaitSeconds(1);
    EXPECT_FALSE(Shows(waitingOverlay));
}

TEST_F(Session, IgnoresLateRepliesOnTheLoginScreen) {
    stage.ReachLogin();
    Play();
    stage.WaitSeconds(1);
    ExpectErrorLine("ping/ping");
    stage.server.Stop();
    stage.WaitFor(dialog, 20);
    stage.server.Start();
    Answer(toLoginButton);
    Receive(SCPingResponse());
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::LOGIN); }, 2));
    // A pause must not start a login either. During a session, it makes the client request player data.
    stage.Minimise(true);
    stage.Minimise(false);
    stage.WaitSeconds(10);
    EXPECT_TRUE(IsIn(ClientFSM::LOGIN)) << "must not log in until the player taps a button";
    EXPECT_FALSE(SendsPings());
    EXPECT_THAT(stage.Windows(), Contains(loginScreen));
    EXPECT_THAT(stage.Windows(), Not(Contains(loadingScreen)));
    Play();
}

// A talk sends requests when it closes. While the server can't be reached, they fail.
TEST_F(Session, OpensNoOfflineDialogAfterReturningToLogin) {
    AllowConnectionErrors();
    stage.ReachLogin();
    Play();
    stage.WaitSeconds(3);
    constexpr int64_t anyTalk = 101;
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
        {.UIName = UIDefine::UI_SCENETALK, .Param = anyTalk});
    stage.WaitFor("UI_castchat_1");
    stage.server.Stop();
    stage.WaitFor(dialog, 20);
    Answer(toLoginButton);
    stage.WaitSeconds(8);
    EXPECT_THAT(stage.Windows(), Contains(loginScreen));
    EXPECT_THAT(stage.Windows(), Not(Contains(dialog)));
}

// Gives the client links to all packaged files but one. Delete a link before you write a file of its name:
// Folder::Write() would change the packaged file.
struct PackagedFilesWithout {
    explicit PackagedFilesWithout(const std::string& missing) {
        namespace fs = std::filesystem;
        auto copy = fs::path(Folders::Cache().Path()) / "incomplete";
        fs::create_directory(copy);
        for (auto& file : fs::directory_iterator(original))
            if (file.path().filename() != missing) fs::create_symlink(file, copy / file.path().filename());
        Use(copy);
    }
    void Repair() const { Use(original); }

private:
    static void Use(const std::string& packaged) {
        Folders::Set(packaged, Folders::Cache().Path(), Folders::Settings().Path(), Folders::Data().Path());
    }
    const std::string original = Folders::Packaged().Path();
};
constexpr const char* cityMap = "ChengShiDiTu_01.bundle";

TEST_F(Session, ReturnsToTheLoginIfTheCityIsMissing) {
    stage.ReachLogin();
    PackagedFilesWithout files(cityMap);
    ExpectErrorLine(cityMap);
    Play();
    Answer(onlyButton);
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::LOGIN); }));
    EXPECT_THAT(stage.Windows(), Not(Contains(loadingScreen)));

    files.Repair();
    stage.ReachLogin();
    Play();
    stage.WaitFor(mainScreen, 60);
}

TEST_F(Session, AsksForARestartIfTheGameWasUpdated) {
    stage.ReachLogin();
    PackagedFilesWithout files(cityMap);
    // An update has replaced the list of the packaged files, and some files are gone. Those of the dialog are
    // already in memory, so it must still open.
    for (auto* file : {"bundlemap.map.txt", "UI_popup_0.bundle", "shader.bundle"})
        Folders::Packaged().Delete(file);
    Folders::Packaged().Write("bundlemap.map.txt", "the list of another version");
    ExpectErrorLine(cityMap);
    Play();
    stage.WaitFor(dialog);
    EXPECT_THAT(DialogText(), HasSubstr("start it again"));
}

TEST_F(Session, ContinuesIfTheDailyRewardIsMissing) {
    stage.ReachLogin();
    PackagedFilesWithout files("UI_dailyattendance.bundle");
    ExpectErrorLine("UI_dailyattendance.bundle");
    Play();
    stage.WaitFor(mainScreen, 60);
    stage.WaitSeconds(5);
    EXPECT_FALSE(Shows(dialog));
}

// Without the dialog, the client can't report any error.
TEST_F(Session, QuitsIfTheDialogIsMissing) {
    PackagedFilesWithout files("UI_popup_0.bundle");
    for (auto* line : {"UI_popup_0.bundle", "missing bundle or asset: UI_popup_0.bundle"})
        ExpectErrorLine(line);
    EXPECT_TRUE(stage.Until([] { return Platform::FrameLoop::quitRequested; }));
}

// The game takes several frames to start. The test ends the session in each of the first ones.
TEST_F(Session, CanEndDuringItsStart) {
    stage.ReachLogin();
    for (int frames : {0, 1, 2, 3}) {
        Play();
        for (int i = 0; i < frames; ++i) stage.Frame();
        GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
        EngineCore::FrameMgr::Instance().HideAllFrames(/*excludes=*/{UIDefine::UI_GUEST_LOGIN});
        stage.WaitSeconds(8);
        EXPECT_TRUE(IsIn(ClientFSM::LOGIN));
        EXPECT_FALSE(SendsPings()) << frames;
        EXPECT_THAT(stage.Windows(), testing::ElementsAre(loginScreen)) << frames;
    }
}

// Records the replies of a login and delivers them again.
struct ReplyRepeater : Platform::Object {
    std::vector<std::pair<int32_t, MessageHandler::Reply>> replies;
    bool isRepeating = false;

    ReplyRepeater() {
        Listen<&ReplyRepeater::On<SCIdentifyCheckRepsonse>>(this);
        Listen<&ReplyRepeater::On<SCPlayerInfoResponse>>(this);
        Listen<&ReplyRepeater::On<SCPlayerGuildResponse>>(this);  // the player's progress in the tutorial
        Listen<&ReplyRepeater::On<SCPlayerPropResponse>>(this);
        Listen<&ReplyRepeater::On<SCNoticeListResponse>>(this);
    }
    template <class Message>
    void On(const std::shared_ptr<const Message>& message) {
        if (!isRepeating) replies.emplace_back(EngineCore::MessageDefine::GetMessageId(*message), message);
    }
    void Repeat() {
        isRepeating = true;
        for (auto& [id, message] : replies) MessageHandler::Call(id, message);
        isRepeating = false;
    }
};

TEST_F(Session, IgnoresUnexpectedAndDuplicateReplies) {
    stage.ReachLogin();  // No login is running yet, so the client must ignore these replies.
    SCPlayerInfoResponse otherPlayer;
    otherPlayer.set_playerid(999);
    Receive(otherPlayer);
    Receive(SCPlayerGuildResponse());
    Receive(SCPlayerPropResponse());
    Receive(SCNoticeListResponse());
    stage.WaitSeconds(2);
    EXPECT_TRUE(IsIn(ClientFSM::LOGIN));
    EXPECT_EQ(GlobalInfo::MY_PLAYER_ID, 0);

    int starts = 0;  // The game requests the officers when it starts.
    GameEvents::NetWorkEvents::SendAsyncMsg +=
        Platform::Bind([&](const GameEvents::NetWorkEvents::Request& request) {
            starts += dynamic_cast<const CSOfficerListRequest*>(request.get()) != nullptr;
        });
    auto repeater = Platform::Make<ReplyRepeater>();
    stage.Tap(loginScreen, "btn_play");
    ASSERT_TRUE(stage.Until([&] {
        repeater->Repeat();
        return IsIn(ClientFSM::NORMAL);
    }));
    for (int i = 0; i < 60; ++i) {
        repeater->Repeat();  // after the login
        stage.Frame();
    }
    stage.WaitSeconds(10);
    EXPECT_TRUE(IsIn(ClientFSM::NORMAL));
    EXPECT_EQ(starts, 1);
    EXPECT_FALSE(Shows(dialog));
}

// A social network whose Init() fails until the test sets `isInitialised`. Each login is cancelled.
struct FakeNetwork : Platform::SocialService {
    static inline bool isInitialised = false, isLoggedIn = false;
    void Init(std::function<void()> done, std::function<void(bool)>) override { done(); }
    bool IsAvailable() const override { return true; }
    bool IsInitialised() const override { return isInitialised; }
    bool IsLoggedIn() const override { return isLoggedIn; }
    void LogIn(const std::vector<std::string>&, std::function<void(const LoginResult&)> done) override {
        done({.error = "", .cancelled = true, .answer = "closed by the player"});
    }
    std::optional<Token> CurrentToken() const override {
        return isLoggedIn ? std::optional(Token{"token", "4711", 1'900'000'000'000}) : std::nullopt;
    }
};

TEST_F(Session, AllowsAnotherLoginAfterAFailure) {
    Platform::SocialService::Use(std::make_unique<FakeNetwork>());
    stage.ReachLogin();
    auto canLogIn = [&] {
        stage.WaitSeconds(1);
        return IsIn(ClientFSM::LOGIN) && !Shows(waitingOverlay);
    };
    stage.Tap(loginScreen, "btn_play");  // first initialises the social network, which fails here
    EXPECT_TRUE(canLogIn()) << "must be possible after the social network couldn't be initialised";
    FakeNetwork::isInitialised = true;
    const std::string facebookButton = "btn_2";
    stage.Tap(loginScreen, facebookButton);
    EXPECT_TRUE(canLogIn()) << "must be possible after the player has closed the network's window";

    CommonHelper::ShowLoading(true);  // The waiting overlay covers the screen until the reply arrives.
    SCFBBindResponse unknownStatus;
    unknownStatus.mutable_status()->set_code(5555);
    ExpectErrorLine("bind facebook error code = 5555");
    Receive(unknownStatus);
    EXPECT_TRUE(canLogIn()) << "must be possible after a reply with an unknown status";

    FakeNetwork::isLoggedIn = true;
    stage.Tap(loginScreen, facebookButton);
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    EXPECT_TRUE(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_THIRD)) << "must store the social account";
}

TEST_F(Session, AsksBeforeASocialAccountReplacesAGuest) {
    Platform::SocialService::Use(std::make_unique<FakeNetwork>());
    FakeNetwork::isInitialised = FakeNetwork::isLoggedIn = true;
    CSFBLoginRequest loginElsewhere;
    loginElsewhere.set_fbid(FakeNetwork().CurrentToken()->userId);
    TestClient(stage.server).Send<SCFBLoginResponse>(loginElsewhere);
    stage.ReachLogin();
    Play();
    auto guest = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST);
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    stage.ReachLogin();
    stage.Tap(loginScreen, "btn_2");  // logs in with the social account, which already has a player
    Answer(keepAccountButton);
    EXPECT_EQ(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST), guest);

    stage.Tap(loginScreen, "btn_2");
    Answer(newAccountButton);
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    EXPECT_TRUE(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_THIRD));
    EXPECT_FALSE(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST));
}

TEST_F(Session, ReportsAnErrorDuringTheLogin) {
    Interceptor interceptor(stage.server.Address());
    interceptor.SetResponse<CSPlayerInfoRequest>(ExceptionResponse());
    ConnectTo(interceptor);
    stage.ReachLogin();
    stage.Tap(loginScreen, "btn_play");
    Answer(onlyButton);
    stage.WaitSeconds(2);
    EXPECT_TRUE(IsIn(ClientFSM::LOGIN));
}

// Two replies of the server during the login, and what the client must do after them. The client has
// version 1, and only compares the first number.
struct LoginReplies {
    const char *version, *tutorialProgress;  // progress: 32-bit mask; 131071: complete; empty: new player
    // Both OpensStore and Refuses also show a message.
    enum { StartsGame, OpensStore, Refuses } result;
    int errorLines = 0;  // number of expected ones
};
void PrintTo(const LoginReplies& replies, std::ostream* out) {
    *out << "version " << replies.version << ", progress " << replies.tutorialProgress;
}
struct LoginCheck : Session, testing::WithParamInterface<LoginReplies> {
    static inline std::string openedAddress;
};
TEST_P(LoginCheck, RefusesOtherVersionsAndInvalidProgress) {
    Platform::webAddressHandler = [](const std::string& address) { openedAddress = address; };
    Interceptor interceptor(stage.server.Address());
    SCGetServiceConfigSingleResponse version;
    version.set_value(GetParam().version);
    interceptor.SetResponse<CSGetServiceConfigSingleRequest>(version);
    SCPlayerGuildResponse progress;
    progress.set_guild(GetParam().tutorialProgress);
    interceptor.SetResponse<CSPlayerGuildRequest>(progress);
    ConnectTo(interceptor);
    for (int i = 0; i < GetParam().errorLines; ++i) ExpectErrorLine("login: the server has sent the invalid");

    // The version is checked when the login window opens, and again when the player taps "Play".
    stage.WaitFor(noticeBoard);
    stage.WaitSeconds(1);
    bool hasShownMessage = Shows(dialog);
    if (hasShownMessage) Answer(onlyButton);
    stage.ReachLogin();
    stage.Tap(loginScreen, "btn_play");
    stage.WaitSeconds(3);
    hasShownMessage |= Shows(dialog);
    EXPECT_EQ(IsIn(ClientFSM::NORMAL), GetParam().result == LoginReplies::StartsGame);
    EXPECT_EQ(openedAddress.starts_with("market://details?id="),
              GetParam().result == LoginReplies::OpensStore);
    EXPECT_EQ(hasShownMessage, GetParam().result != LoginReplies::StartsGame);
    EXPECT_FALSE(Shows(waitingOverlay));
}
INSTANTIATE_TEST_SUITE_P(, LoginCheck,
                         testing::Values(LoginReplies{"1", "131071", LoginReplies::StartsGame},
                                         LoginReplies{"1.4.2", "", LoginReplies::StartsGame},
                                         LoginReplies{"2.0", "", LoginReplies::OpensStore},
                                         LoginReplies{"soon", "", LoginReplies::Refuses, 2},
                                         LoginReplies{"1.0", "all of it", LoginReplies::Refuses, 1},
                                         LoginReplies{"1.0", "99999999999", LoginReplies::Refuses, 1}));

TEST_F(Session, HidesTheButtonsOfTheSocialNetworkIfThereIsNone) {
    const std::string loginButton = "btn_2", settingsButton = "Image_right:Panel:Button_share_2";
    stage.ReachLogin();
    EXPECT_FALSE(stage.Find(loginScreen, loginButton)->IsActive());
    stage.Tap(loginScreen, "btn_set");
    EXPECT_FALSE(stage.Find(loginScreen, settingsButton)->IsActive());
    LoginUtil::OnFaceBookStart();  // only shows a message
    Answer(onlyButton);
    EXPECT_TRUE(IsIn(ClientFSM::LOGIN));
    EXPECT_FALSE(Shows(waitingOverlay));
}

TEST_F(Session, ChecksTheServerAgainWithEachTapOnPlay) {
    stage.server.Stop();
    ExpectErrorLine("login: the server doesn't respond");
    ExpectErrorLine("notice/list");
    Answer(closeButton);
    EXPECT_FALSE(Shows(noticeBoard)) << "must stay closed, because there are no notices without a server";
    ExpectErrorLine("login: the server doesn't respond");
    stage.Tap(loginScreen, "btn_play");
    Answer(otherCloseButton);
    EXPECT_FALSE(Shows(waitingOverlay));
    stage.server.Start();
    Play();
}

TEST_F(Session, TimesOutIfALoginStepGetsTheWrongReply) {
    Interceptor interceptor(stage.server.Address());
    interceptor.SetResponse<CSPlayerGuildRequest>(SCPlayerPropResponse());
    ConnectTo(interceptor);
    stage.ReachLogin();
    stage.Tap(loginScreen, "btn_play");
    Answer(closeButton);
    EXPECT_FALSE(Shows(waitingOverlay));
    EXPECT_EQ(LoginProcess::Instance().CurrentStep(), LoginProcess::Step::NONE);
}

// Without a stored identity, the next start would create another player.
TEST_F(Session, DoesNotStartIfTheIdentityCannotBeStored) {
    stage.ReachLogin();
    // Simulates a full disk: no file can grow beyond 10 bytes.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{}, full{10, RLIM_INFINITY};
    getrlimit(RLIMIT_FSIZE, &before);
    setrlimit(RLIMIT_FSIZE, &full);
    ExpectErrorLine("can't write");
    stage.Tap(loginScreen, "btn_play");
    stage.WaitFor(dialog);
    setrlimit(RLIMIT_FSIZE, &before);
    Answer(onlyButton);
    EXPECT_TRUE(IsIn(ClientFSM::LOGIN));
    EXPECT_FALSE(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST));
    Play();
    EXPECT_TRUE(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST));
}

TEST_F(Session, ReportsThatTheServersDiskIsFull) {
    stage.ReachLogin();
    Play();
    auto& props = ConfProp::Array();  // all kinds of items that players can have
    auto giftBox =
        std::find_if(props.begin(), props.end(), [](auto* row) { return row->type == GiftBoxProp; });
    stage.AddProp((*giftBox)->id, 1);
    stage.WaitSeconds(1);
    // Simulates a full disk: the server inherits this process's limit for the size of files.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit normalLimit{};
    getrlimit(RLIMIT_FSIZE, &normalLimit);
    rlimit smallLimit{2'000'000, normalLimit.rlim_max};
    stage.server.Stop();
    setrlimit(RLIMIT_FSIZE, &smallLimit);
    stage.server.Start();
    setrlimit(RLIMIT_FSIZE, &normalLimit);
    // Fills the database with long texts, and then the remaining bytes with short ones.
    TestClient otherClient(stage.server);
    for (size_t length : {7000, 1}) {
        CSPlayerFeedbackRequest feedback;
        feedback.set_content(std::string(length, '.'));
        int code = 0;
        for (int i = 0; code == 0 && i < 1000; ++i)
            code = otherClient.Send<SCPlayerFeedbackResponse>(feedback).status().code();
        ASSERT_EQ(code, MsgStatusCodeUtil::CANNOT_WRITE);
    }

    auto openGiftBox = std::make_shared<CSDropReq>();
    openGiftBox->set_propid((*giftBox)->id);
    openGiftBox->set_count(1);
    ExpectErrorLine("status 507");
    GameEvents::NetWorkEvents::SendMsg(openGiftBox);
    stage.WaitFor(dialog);
    EXPECT_EQ(DialogText(), LocalizeModule::GetString("line.no_room"));
    stage.server.Stop();
    stage.server.Start();  // The new process has no small limit: there is space on the disk again.
    Answer(retryButton);
    EXPECT_TRUE(stage.Until([] { return !LoadingManager::Instance().IsOffline(); }));
}

TEST_F(Session, KeepsThePlayerWhenTheSettingsAreDeleted) {
    stage.ReachLogin();
    Play();
    auto player = GlobalInfo::MY_PLAYER_ID;
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    std::filesystem::remove_all(Folders::Settings().Path());  // The identity is in another folder.
    std::filesystem::create_directory(Folders::Settings().Path());
    stage.ReachLogin();
    Play();
    EXPECT_EQ(GlobalInfo::MY_PLAYER_ID, player);
}

// With each request, the client sends its access token, which FetchUserIdentification() returns.
TEST_F(Session, KeepsItsTokenUntilTheNextLogin) {
    using EngineCore::EngineCoreEvents::SystemEvents::FetchUserIdentification;
    stage.ReachLogin();
    Play();
    auto firstToken = FetchUserIdentification();
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    stage.ReachLogin();
    std::string sent;  // the token that the client sends with its next login
    GameEvents::NetWorkEvents::SendAsyncMsg +=
        Platform::Bind([&](const GameEvents::NetWorkEvents::Request& request) {
            if (dynamic_cast<const CSIdentifyCheckRequest*>(request.get())) sent = FetchUserIdentification();
        });
    Play();
    EXPECT_EQ(sent, firstToken);
    EXPECT_NE(FetchUserIdentification(), firstToken);
}

TEST_F(Session, UsesTheGuestThatAnotherInstanceHasStored) {
    stage.ReachLogin();
    TestClient other(stage.server);  // a second instance of the game on the same computer
    other.LogIn();
    LoginUtil::RequestRegisterGuest();  // requests an account for a new guest
    PlayerPrefTool::SetUsername(other.identity, ENUM_LOGIN_TYPE::E_GUEST);  // before the reply arrives
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    EXPECT_EQ(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST), other.identity);
}

// The client requests these lists when the session starts. It must request them again if they get lost.
TEST_F(Session, RequestsAllListsAgainAfterAConnectionError) {
    const std::set<std::string> lists{"officer/list", "task/idList", "email/list", "chapter/list",
                                      "building/list"};
    std::mutex lock;
    std::set<std::string> lost;
    Interceptor interceptor(stage.server.Address());
    // The first response for each list gets lost.
    interceptor.losesResponse = [&](const std::string& path) {
        std::lock_guard guard(lock);
        return lists.contains(path) && lost.insert(path).second;
    };
    ConnectTo(interceptor);
    for (auto& list : lists) ExpectErrorLine(list);
    stage.ReachLogin();
    Play();
    ASSERT_TRUE(stage.Until([&] {
        std::lock_guard guard(lock);
        return lost == lists;
    }));
    Answer(retryButton);
    stage.WaitFor(dailyReward, 60);
    auto player = GlobalInfo::MY_PLAYER_INFO();
    EXPECT_FALSE(player->Officer_infos().empty());
    EXPECT_FALSE(TaskSystem::Mine()->CurrentTaskList().empty());
    EXPECT_TRUE(ChapterSystem::Mine()->CurrentChapterInfo());
    auto* mails = dynamic_cast<MailSystem*>(player->PlayerMailSystem().Get());
    EXPECT_FALSE(mails->SortMailList().empty());
}

TEST_F(Session, RequestsTheBagWhenThePlayerGainsProps) {
    stage.ReachLogin();
    Play();
    stage.WaitSeconds(1);
    EngineCore::FrameMgr::Instance().HideAllFrames();  // Some windows request the bag themselves.
    auto player = GlobalInfo::MY_PLAYER_INFO();
    auto count = [&](int64_t prop) {
        auto* held = player->GetBagInfosByID(prop);
        return held ? held->count : 0;
    };
    // The server adds both props, but the client only hears of the first one until it requests the bag.
    constexpr int64_t announcedProp = 1, otherProp = 2;
    int32_t before = count(announcedProp);
    stage.AddProp(announcedProp, 3);
    stage.AddProp(otherProp, 1);
    player->AddSingleBagInfo(announcedProp, 3);
    EXPECT_EQ(count(announcedProp), before + 3) << "must be counted before the bag arrives";
    stage.WaitSeconds(1);
    EXPECT_EQ(count(announcedProp), before + 3) << "must not be counted twice when the bag has arrived";
    EXPECT_GE(count(otherProp), 1) << "must be in the bag that has arrived";
}

TEST_F(Session, HasSettingsOnTheLoginScreen) {
    stage.ReachLogin();
    stage.Tap(loginScreen, "btn_set");
    stage.Tap(loginScreen, "Image_right:Image_music");
    EXPECT_FALSE(PlayerPrefTool::GetBool("E_ENABLE_MUSIC", true));
}

TEST_F(Session, PlaysMusicWhenItIsSwitchedOnAfterAStartWithoutIt) {
    PlayerPrefTool::SetBool("E_ENABLE_MUSIC", false);
    auto isMusicPlaying = [] {
        auto sources = Platform::Scenes::FindAll<Platform::AudioSource>();
        return std::any_of(sources.begin(), sources.end(),
                           [](auto& source) { return source->Loops() && source->IsPlaying(); });
    };
    stage.ReachLogin();
    EXPECT_FALSE(isMusicPlaying());
    stage.Tap(loginScreen, "btn_set");
    stage.Tap(loginScreen, "Image_right:Image_music");
    EXPECT_TRUE(stage.Until(isMusicPlaying, 5));
}

// Paths of the feedback panel on the login screen.
constexpr const char *openFeedback = "Image_right:Button_contactus",
                     *feedbackField = "Panel_contactus:Panel:InputField",
                     *sendFeedback = "Panel_contactus:Panel:Button";

TEST_F(Session, KeepsFeedbackThatCouldNotBeSent) {
    stage.ReachLogin();
    Play();  // creates an account, so that the server knows who sends the feedback
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    stage.ReachLogin();
    stage.Tap(loginScreen, "btn_set");
    stage.Tap(loginScreen, openFeedback);
    stage.Tap(loginScreen, feedbackField);
    EXPECT_FALSE(stage.Find(loginScreen, sendFeedback)->IsActive()) << "must be hidden without a text";
    stage.Type("Thank you!");
    stage.server.Stop();
    ExpectErrorLine("feedback/submit");
    stage.Tap(loginScreen, sendFeedback);
    Answer(closeButton);
    stage.server.Start();
    stage.Tap(loginScreen, sendFeedback);
    stage.WaitSeconds(0.5f);
    stage.Tap(loginScreen, "Panel_contactus_receipt:Panel:Button");
    EXPECT_FALSE(Shows(dialog));
}

TEST_F(Session, GivesANewGuestNothingOfTheOldOne) {
    stage.ReachLogin();
    Play();
    auto oldPlayer = GlobalInfo::MY_PLAYER_ID;
    PlayerPrefTool::SetIsThereNew(ENUM_PREF_KEY::E_NEW_ACHIEVEMENT, true);
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    stage.ReachLogin();
    stage.Tap(loginScreen, "btn_set");
    stage.Tap(loginScreen, openFeedback);
    stage.Tap(loginScreen, feedbackField);
    stage.Type("an unfinished text");
    stage.Tap(loginScreen, "Panel_contactus:Panel:Button_close");

    // Starts over as a new guest, and confirms that.
    stage.Tap(loginScreen, "Image_right:Panel:Button_share_4");
    stage.Tap(loginScreen, "Panel_creatID:Panel:Button (1)");
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    EXPECT_GT(GlobalInfo::MY_PLAYER_ID, oldPlayer);
    EXPECT_FALSE(PlayerPrefTool::GetIsThereNew(ENUM_PREF_KEY::E_NEW_ACHIEVEMENT));
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    stage.ReachLogin();
    stage.Tap(loginScreen, "btn_set");
    stage.Tap(loginScreen, openFeedback);
    EXPECT_FALSE(stage.Find(loginScreen, sendFeedback)->IsActive())
        << "must be hidden, because the form must be empty again";
}

// To run the script by hand, without the tutorial: ./play --guide 131071 --drive tests/client/outage.drive
TEST_F(Session, KeepsConfirmedPurchasesAfterAnOutage) {
    std::ifstream script(TESTS "/client/outage.drive");
    std::ostringstream answers;
    ExpectErrorLine("ping/ping");
    EXPECT_EQ(RunScript(script, answers, &stage.server), 0) << answers.str();
    // The script buys a café from 300 coins, and prints the others before and after the outage.
    const auto coins =
        "\n" + std::to_string(300 - ConfBuilding::Get(2)->coin) + "\n";  // a line of the output
    auto before = answers.str().find(coins);
    ASSERT_NE(before, std::string::npos) << answers.str();
    // The line break after the first number can also be the one before the second number.
    EXPECT_THAT(answers.str().substr(before + coins.size() - 1), HasSubstr(coins));
}

TEST_F(Session, HasNoLeaksAfterAnHour) {
    auto objectsAfter = [&](float seconds) {
        for (float t = 0; t < seconds; t += 0.25f) stage.Frame(0.25f);
        return Platform::Object::objectCount;
    };
    stage.ReachLogin();
    int atLogin = objectsAfter(60);
    EXPECT_EQ(objectsAfter(3600), atLogin);
    Play();
    stage.WaitFor(mainScreen, 60);
    int inCity = objectsAfter(60);
    EXPECT_EQ(objectsAfter(3600), inCity);
}

}  // namespace
