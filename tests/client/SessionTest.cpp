// Login, logout and connection errors, tested with the whole client and a game server.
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
#include "config/tables/PropTables.h"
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
#include "platform/system/Device.h"
#include "platform/system/Files.h"
#include "platform/system/Services.h"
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

struct Session : testing::Test {
    ClientStage stage;

    static bool IsIn(ClientFSM::ClientState state) {
        auto current = GameRoot::Instance()->GameFSM().CurrentState();
        return current && current->StateFlag == state;
    }
    void Play() {
        stage.Tap("UI_login_1", "btn_play");
        ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    }
    // Sets both addresses, because the client may have copied the first one already.
    static void PutBetween(const Interceptor& between) {
        GameConst::SetServerIP(between.Address());
        GlobalInfo::SERVER_ADDRESS = between.Address();
    }
    bool Shows(const std::string& window) {
        auto windows = stage.Windows();
        return std::find(windows.begin(), windows.end(), window) != windows.end();
    }
    void Answer(const std::string& button) {
        stage.WaitFor("UI_popup_0");
        stage.Run(0.5f);
        stage.Tap("UI_popup_0", "Panel_use:" + button);
        stage.WaitUntilGone("UI_popup_0");
    }
};

TEST_F(Session, CreatesOneAccountIfThePlayerTapsRepeatedly) {
    stage.ReachLogin();
    stage.Tap("UI_login_1", "btn_play");
    for (int i = 0; i < 40 && IsIn(ClientFSM::LOGIN); ++i) {
        stage.TapAt({568, 170});
        stage.Minimise(true);
        stage.Minimise(false);
    }
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    auto first = GlobalInfo::MY_PLAYER_ID;
    EXPECT_GT(first, 0);

    // The end of the session is reported even if another dialog is open.
    PopUpManager::OpenNormalOnePop("sure");
    stage.WaitFor("UI_popup_0");
    ASSERT_TRUE(stage.server.LogInElsewhere());
    ASSERT_TRUE(stage.Until([&] { return stage.Text("UI_popup_0", "Panel_use:content") != "sure"; }));
    Answer("one:btn0");
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::LOGIN); }));
    stage.ReachLogin();
    GlobalInfo::MY_PLAYER_ID = 0;
    Play();
    EXPECT_EQ(GlobalInfo::MY_PLAYER_ID, first);
}

TEST_F(Session, ReportsItsEndAgainAfterTheNextLogin) {
    stage.ReachLogin();
    Play();
    ASSERT_TRUE(stage.server.LogInElsewhere());
    stage.WaitFor("UI_popup_0");
    // The player returns to the login without answering the dialog.
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    EngineCore::FrameMgr::Instance().HideAllFrames({UIDefine::UI_GUEST_LOGIN});
    stage.Run(1);
    Play();
    ASSERT_TRUE(stage.server.LogInElsewhere());
    Answer("one:btn0");
    EXPECT_TRUE(stage.Until([] { return IsIn(ClientFSM::LOGIN); }));
    stage.Run(1);
}

// Windows can send requests with the invalid token while they close.
TEST_F(Session, ReportsItsEndOnlyOnce) {
    stage.ReachLogin();
    Play();
    ASSERT_TRUE(stage.server.LogInElsewhere());
    Answer("one:btn0");
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::LOGIN); }));
    Receive(ExceptionRemoteLoginResponse());
    stage.Run(2);
    EXPECT_FALSE(Shows("UI_popup_0"));
}

TEST_F(Session, OffersANewAccountIfTheServerDoesNotKnowThePlayer) {
    PlayerPrefTool::SetUsername("a forgotten badge", ENUM_LOGIN_TYPE::E_GUEST);
    stage.ReachLogin();
    stage.Tap("UI_login_1", "btn_play");
    stage.WaitFor("UI_popup_0");
    EXPECT_EQ(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST), "a forgotten badge");
    Answer("two:btn1");
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    EXPECT_NE(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST), "a forgotten badge");
}

// The player may have a backup of the file.
TEST_F(Session, AsksBeforeItReplacesAnUnreadableIdentity) {
    PlayerPrefTool::SetUsername("the old badge", ENUM_LOGIN_TYPE::E_GUEST);
    auto& folder = Folders::Data();
    auto key = *folder.Read("secrets.key");
    folder.Delete("secrets.key");
    AllowErrorLines("secrets can't be read");
    stage.ReachLogin();
    stage.Tap("UI_login_1", "btn_play");
    Answer("two:btn0");
    folder.Write("secrets.key", key);
    EXPECT_EQ(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST), "the old badge");
}

TEST_F(Session, ClosesTheNoticeBoardEvenIfItIsStillLoading) {
    stage.ReachLogin();
    stage.Tap("UI_login_1", "btn_play");
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent(UIDefine::UI_NOTIC);
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    stage.Run(3);
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_activities_1")));
}

struct Promotion : Platform::Object {
    int level = 0;
    void OnUpLevel(const std::shared_ptr<const SCPlayerUpLevel>& news) { level = news->newlevel(); }
};

TEST_F(Session, RetriesAfterAConnectionErrorAndDeliversPushMessages) {
    stage.ReachLogin();
    Play();
    stage.Run(1);
    PopUpManager::OpenNormalOnePop("sure");
    ExpectErrorLine("ping/ping");
    stage.server.Stop();
    ASSERT_TRUE(stage.Until([&] {
        return Shows("UI_popup_0") && stage.Text("UI_popup_0", "Panel_use:content") != "sure";
    })) << "another dialog was open";
    EXPECT_FALSE(HttpPingModule::Instance()->Enable());
    stage.server.Start();

    // The reply that ends the outage contains the push messages.
    auto promotion = Platform::Make<Promotion>();
    Listen<&Promotion::OnUpLevel>(promotion.Get());
    auto experience = std::make_shared<GmAddAttr>();
    experience->set_type(2);
    experience->set_count(110);
    GameEvents::NetWorkEvents::SendAsyncMsg(experience);
    stage.Run(1);
    stage.Tap("UI_popup_0", "Panel_use:two:btn0");
    EXPECT_TRUE(stage.Until([] { return HttpPingModule::Instance()->Enable(); }));
    EXPECT_EQ(promotion->level, 2);
    EXPECT_EQ(stage.Text("UI_popup_0", "Panel_use:content"), "sure");
    EXPECT_TRUE(IsIn(ClientFSM::NORMAL));
    stage.Run(1);
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->Level(), 2);
    stage.Run(4);
    EXPECT_LT(Platform::Clock::UnscaledTime() - HttpPingModule::Instance()->LastPingTime(), 4)
        << "pings continue at the usual rate";
}

TEST_F(Session, PausesTheGameDuringAnOutageAndReportsItsLength) {
    stage.ReachLogin();
    Play();
    stage.WaitFor("UI_dailyattendance", 60);
    EngineCore::FrameMgr::Instance().HideAllFrames();
    stage.Run(1);
    std::string happened;
    GameEvents::NetWorkEvents::SendMsg = Platform::Bind(
        nullptr,
        [&](const GameEvents::NetWorkEvents::Request& request) { happened += request->GetTypeName(); });
    GameEvents::UIEvents::UI_Jigsaw_Event::OnPause +=
        Platform::Bind(nullptr, [&](bool paused) { happened += paused ? "jigsaw stops, " : ""; });
    GameEvents::MainGameEvents::SetSearchPaused +=
        Platform::Bind(nullptr, [&](PauseReason, bool rests) { happened += rests ? "search stops, " : ""; });
    struct {
        int64_t scene;
        const char* happens;
    } cases[] = {{0, "CSPingRequest"},
                 {10141, "search stops, CSSceneReconnectRequest"},
                 {20001, "jigsaw stops, CSJigsawReconnectRequest"}};
    for (auto& c : cases) {
        happened.clear();
        LoadingManager::Instance().SCENE_ID = c.scene;
        EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(
            1, EngineCore::NetworkStatus::TIMEOUT);
        Answer("two:btn0");
        EXPECT_EQ(happened, c.happens);
        EXPECT_FALSE(HttpPingModule::Instance()->Enable());
    }
    Receive(SCJigsawReconnectResponse());
    EXPECT_TRUE(HttpPingModule::Instance()->Enable());
}

TEST_F(Session, SendsOnePingAtATimeAlsoDuringAPause) {
    stage.ReachLogin();
    Play();
    ASSERT_TRUE(stage.Until([] { return HttpPingModule::Instance()->Enable(); }));
    int asked = 0;  // pings, which are never answered here
    GameEvents::NetWorkEvents::SendAsyncMsg =
        Platform::Bind(nullptr, [&](const GameEvents::NetWorkEvents::Request& request) {
            asked += dynamic_cast<const CSPingRequest*>(request.get()) != nullptr;
        });
    EngineCore::TimeModule::Instance().Pause = true;
    stage.Run(14);
    EXPECT_EQ(asked, 1);
    stage.Run(8);
    EXPECT_EQ(asked, 2) << "a request times out after 15 s";
}

// If data gets lost, a ping can succeed or fail long after the offline dialog has opened.
TEST_F(Session, StaysOfflineUntilThePlayerRetries) {
    namespace MessageDefine = EngineCore::MessageDefine;
    stage.ReachLogin();
    Play();
    ASSERT_TRUE(stage.Until([] { return HttpPingModule::Instance()->Enable(); }));
    stage.Run(5);
    auto lose = [](int32_t request) {
        EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(
            request, EngineCore::NetworkStatus::TIMEOUT);
    };
    lose(MessageDefine::CSPlayerPropRequest);
    stage.WaitFor("UI_popup_0");
    Receive(SCPingResponse());
    EXPECT_FALSE(HttpPingModule::Instance()->Enable());
    EXPECT_TRUE(LoadingManager::Instance().IsOffline());
    Answer("two:btn0");
    EXPECT_TRUE(stage.Until([] { return HttpPingModule::Instance()->Enable(); }));
    lose(MessageDefine::CSPingRequest);
    stage.Run(3);
    EXPECT_FALSE(Shows("UI_popup_0"));
    EXPECT_FALSE(Shows("UI_Loading_Sync"));
}

struct WindowOpener : Platform::Object {
    void OnAnswer(const std::shared_ptr<const SCEmailListResponse>&) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_jigsaws_2.prefab");
    }
};

// Loading can take seconds, and the player has already paid.
TEST_F(Session, KeepsTheWaitingOverlayWhileAReplysWindowLoads) {
    using namespace EngineCore::EngineCoreEvents;
    stage.ReachLogin();
    Play();
    stage.WaitFor("UI_mainpanel_1", 60);
    stage.Run(5);
    auto load = ResourceEvent::GetAssetEvent;
    std::function<void()> arrive;
    ResourceEvent::GetAssetEvent =
        Platform::Bind(nullptr, [&](const std::string& name, const ResourceEvent::AssetCallback& done,
                                    EngineCore::LoadPriority priority) {
            auto come = [=] { load(name, done, priority); };
            if (name == "UI_jigsaws_2.prefab")
                arrive = come;
            else
                come();
        });
    auto opener = Platform::Make<WindowOpener>();
    Listen<&WindowOpener::OnAnswer>(opener.Get());
    GameEvents::NetWorkEvents::SendMsg(std::make_shared<CSEmailListRequest>());
    ASSERT_TRUE(stage.Until([&] { return bool(arrive); }));
    stage.Run(3);
    EXPECT_TRUE(Shows("UI_Loading_Sync"));
    ResourceEvent::GetAssetEvent = load;
    arrive();
    stage.WaitFor("UI_jigsaws_2");
    stage.Run(1);
    EXPECT_FALSE(Shows("UI_Loading_Sync"));
}

TEST_F(Session, KeepsTheWaitingOverlayUntilAllRequestsHaveEnded) {
    using EngineCore::NetworkStatus;
    using namespace EngineCore::EngineCoreEvents::SystemEvents;
    stage.ReachLogin();
    Play();
    stage.WaitFor("UI_mainpanel_1", 60);
    stage.Run(5);
    constexpr int way = 1, record = 2;
    for (int request : {way, record}) OnSendingSyncMsg(request);
    OnSendingSyncMsgCallback(record, NetworkStatus::SYNC_SUCCEED);
    stage.Run(3);
    EXPECT_TRUE(Shows("UI_Loading_Sync"));
    OnSendingSyncMsgCallback(way, NetworkStatus::SYNC_SUCCEED);
    stage.Run(1);
    EXPECT_FALSE(Shows("UI_Loading_Sync"));
}

TEST_F(Session, IgnoresLateRepliesOnTheLoginScreen) {
    stage.ReachLogin();
    Play();
    stage.Run(1);
    ExpectErrorLine("ping/ping");
    stage.server.Stop();
    stage.WaitFor("UI_popup_0", 20);
    stage.server.Start();
    Answer("two:btn1");
    Receive(SCPingResponse());  // was still under way
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::LOGIN); }, 2));
    stage.Minimise(true);
    stage.Minimise(false);
    stage.Run(10);
    EXPECT_TRUE(IsIn(ClientFSM::LOGIN)) << "no button was pressed";
    EXPECT_FALSE(HttpPingModule::Instance()->Enable());
    EXPECT_THAT(stage.Windows(), Contains("UI_login_1"));
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_Loading_1")));
    Play();
}

// The packaged files without one of them.
struct MissingFile {
    explicit MissingFile(const std::string& missing) {
        namespace fs = std::filesystem;
        auto files = fs::path(Folders::Persistent().Path()) / "ruins";
        fs::create_directory(files);
        for (auto& file : fs::directory_iterator(whole))
            if (file.path().filename() != missing) fs::create_symlink(file, files / file.path().filename());
        Use(files);
    }
    void Repair() const { Use(whole); }

private:
    static void Use(const std::string& packaged) {
        Folders::Set(packaged, Folders::Persistent().Path(), Folders::Settings().Path(),
                     Folders::Data().Path());
    }
    const std::string whole = Folders::Packaged().Path();
};

TEST_F(Session, ReturnsToTheLoginIfTheCityIsMissing) {
    stage.ReachLogin();
    MissingFile files("ChengShiDiTu_01.bundle");
    ExpectErrorLine("ChengShiDiTu_01.bundle");
    Play();
    Answer("one:btn0");
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::LOGIN); }));
    EXPECT_THAT(stage.Windows(), Not(Contains("UI_Loading_1")));

    files.Repair();
    stage.ReachLogin();
    Play();
    stage.WaitFor("UI_mainpanel_1", 60);
}

TEST_F(Session, AsksForARestartIfTheGameWasUpdated) {
    stage.ReachLogin();
    MissingFile files("ChengShiDiTu_01.bundle");
    Folders::Packaged().Write("bundlemap.map.txt", "that of another version");
    // The dialog's files are already in memory.
    for (auto* bundle : {"UI_popup_0.bundle", "shader.bundle"}) Folders::Packaged().Delete(bundle);
    ExpectErrorLine("ChengShiDiTu_01.bundle");
    Play();
    stage.WaitFor("UI_popup_0");
    EXPECT_THAT(stage.Text("UI_popup_0", "Panel_use:content"), HasSubstr("start it again"));
}

TEST_F(Session, ContinuesIfTheDailyPresentIsMissing) {
    stage.ReachLogin();
    MissingFile files("UI_dailyattendance.bundle");
    ExpectErrorLine("UI_dailyattendance.bundle");
    Play();
    stage.WaitFor("UI_mainpanel_1", 60);
    stage.Run(5);
    EXPECT_FALSE(Shows("UI_popup_0"));
}

TEST_F(Session, ExitsIfTheDialogIsMissing) {
    MissingFile files("UI_popup_0.bundle");
    for (auto* line : {"UI_popup_0.bundle", "no bundle holds UI_popup_0.bundle"}) ExpectErrorLine(line);
    EXPECT_TRUE(stage.Until([] { return Platform::FrameLoop::quitRequested; }));
}

TEST_F(Session, CanEndDuringItsStart) {
    stage.ReachLogin();
    for (int frames : {0, 1, 2, 3}) {
        Play();
        for (int i = 0; i < frames; ++i) stage.Frame();
        GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
        EngineCore::FrameMgr::Instance().HideAllFrames({"UI_login_1.prefab"});
        stage.Run(8);
        EXPECT_TRUE(IsIn(ClientFSM::LOGIN));
        EXPECT_FALSE(HttpPingModule::Instance()->Enable()) << frames;
        EXPECT_THAT(stage.Windows(), testing::ElementsAre("UI_login_1")) << frames;
    }
}

// Records the replies of a login and delivers them again.
struct ReplyRepeater : Platform::Object {
    std::vector<std::pair<int32_t, MessageHandler::Reply>> heard;
    bool isRepeating = false;

    ReplyRepeater() {
        Listen<&ReplyRepeater::On<SCIdentifyCheckRepsonse>>(this);
        Listen<&ReplyRepeater::On<SCPlayerInfoResponse>>(this);
        Listen<&ReplyRepeater::On<SCPlayerGuildResponse>>(this);
        Listen<&ReplyRepeater::On<SCPlayerPropResponse>>(this);
        Listen<&ReplyRepeater::On<SCNoticeListResponse>>(this);
    }
    template <class Message>
    void On(const std::shared_ptr<const Message>& message) {
        if (!isRepeating) heard.emplace_back(EngineCore::MessageDefine::GetMessageId(*message), message);
    }
    void Repeat() {
        isRepeating = true;
        for (auto& [id, message] : heard) MessageHandler::Call(id, message);
        isRepeating = false;
    }
};

TEST_F(Session, IgnoresDuplicateReplies) {
    stage.ReachLogin();
    SCPlayerInfoResponse stranger;
    stranger.set_playerid(999);
    Receive(stranger);
    Receive(SCPlayerGuildResponse());
    Receive(SCPlayerPropResponse());
    Receive(SCNoticeListResponse());
    stage.Run(2);
    EXPECT_TRUE(IsIn(ClientFSM::LOGIN));
    EXPECT_EQ(GlobalInfo::MY_PLAYER_ID, 0);

    int begun = 0;
    GameEvents::NetWorkEvents::SendAsyncMsg +=
        Platform::Bind(nullptr, [&](const GameEvents::NetWorkEvents::Request& request) {
            begun += dynamic_cast<const CSOfficerListRequest*>(request.get()) != nullptr;
        });
    auto repeater = Platform::Make<ReplyRepeater>();
    stage.Tap("UI_login_1", "btn_play");
    ASSERT_TRUE(stage.Until([&] {
        repeater->Repeat();
        return IsIn(ClientFSM::NORMAL);
    }));
    for (int i = 0; i < 60; ++i) {
        repeater->Repeat();  // the login window is closed
        stage.Frame();
    }
    stage.Run(10);
    EXPECT_TRUE(IsIn(ClientFSM::NORMAL));
    EXPECT_EQ(begun, 1);
    EXPECT_FALSE(Shows("UI_popup_0"));
}

struct FakeNetwork : Platform::SocialService {
    static inline bool isThere = false, isLoggedIn = false;
    void Init(std::function<void()> done, std::function<void(bool)>) override { done(); }
    bool IsAvailable() const override { return true; }
    bool IsInitialised() const override { return isThere; }
    bool IsLoggedIn() const override { return isLoggedIn; }
    void LogIn(const std::vector<std::string>&, std::function<void(const Login&)> done) override {
        done({"", true, "closed by the player"});
    }
    std::optional<Token> CurrentToken() const override {
        return isLoggedIn ? std::optional(Token{"token", "4711", 1'900'000'000'000}) : std::nullopt;
    }
};

TEST_F(Session, AllowsAnotherLoginAfterAFailure) {
    Platform::SocialService::Use(std::make_unique<FakeNetwork>());
    stage.ReachLogin();
    auto isFree = [&] {
        stage.Run(1);
        return IsIn(ClientFSM::LOGIN) && !Shows("UI_Loading_Sync");
    };
    stage.Tap("UI_login_1", "btn_play");
    EXPECT_TRUE(isFree()) << "the social network isn't initialised";
    FakeNetwork::isThere = true;
    stage.Tap("UI_login_1", "btn_2");
    EXPECT_TRUE(isFree()) << "the player has closed the network's window";

    CommonHelper::ShowLoading(true);
    SCFBBindResponse odd;
    odd.mutable_status()->set_code(5555);
    ExpectErrorLine("bind facebook error code = 5555");
    Receive(odd);
    EXPECT_TRUE(isFree()) << "the account is linked, but the reply has an error";

    FakeNetwork::isLoggedIn = true;
    stage.Tap("UI_login_1", "btn_2");
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    EXPECT_TRUE(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_THIRD));
}

TEST_F(Session, ReportsAnErrorDuringTheLogin) {
    Interceptor between(stage.server.Address());
    between.SetResponse<CSPlayerInfoRequest>(ExceptionResponse());
    PutBetween(between);
    stage.ReachLogin();
    stage.Tap("UI_login_1", "btn_play");
    Answer("one:btn0");
    stage.Run(2);
    EXPECT_TRUE(IsIn(ClientFSM::LOGIN));
}

// The server's version and the stored tutorial progress, and the expected result.
struct Gate {
    const char *version, *guide;
    enum { Open, Store, Told } outcome;
};
void PrintTo(const Gate& gate, std::ostream* out) { *out << gate.version << " and " << gate.guide; }
struct GateTest : Session, testing::WithParamInterface<Gate> {
    static inline std::string opened;
};
TEST_P(GateTest, ChecksTheVersionAndTheProgress) {
    Platform::webAddressHandler = [](const std::string& address) { opened = address; };
    Interceptor between(stage.server.Address());
    SCGetServiceConfigSingleResponse version;
    version.set_value(GetParam().version);
    between.SetResponse<CSGetServiceConfigSingleRequest>(version);
    SCPlayerGuildResponse guide;
    guide.set_guild(GetParam().guide);
    between.SetResponse<CSPlayerGuildRequest>(guide);
    PutBetween(between);
    if (GetParam().outcome == Gate::Told) ExpectErrorLine("login: the ");
    if (GetParam().version == std::string("soon")) ExpectErrorLine("login: the ");  // with the press, again

    stage.WaitFor("UI_activities_1");
    stage.Run(1);
    bool isTold = Shows("UI_popup_0");
    if (isTold) Answer("one:btn0");
    stage.ReachLogin();
    stage.Tap("UI_login_1", "btn_play");
    stage.Run(3);
    isTold |= Shows("UI_popup_0");
    EXPECT_EQ(IsIn(ClientFSM::NORMAL), GetParam().outcome == Gate::Open);
    EXPECT_EQ(opened.starts_with("market://details?id="), GetParam().outcome == Gate::Store);
    EXPECT_EQ(isTold, GetParam().outcome != Gate::Open);
    EXPECT_FALSE(Shows("UI_Loading_Sync"));
}
INSTANTIATE_TEST_SUITE_P(Says, GateTest,
                         testing::Values(Gate{"1", "131071", Gate::Open}, Gate{"1.4.2", "", Gate::Open},
                                         Gate{"2.0", "", Gate::Store}, Gate{"soon", "", Gate::Told},
                                         Gate{"1.0", "all of it", Gate::Told},
                                         Gate{"1.0", "99999999999", Gate::Told}));

TEST_F(Session, HidesTheSocialNetworkIfThereIsNone) {
    stage.ReachLogin();
    EXPECT_FALSE(stage.Find("UI_login_1", "btn_2")->IsActive()) << "there is no social network";
    stage.Tap("UI_login_1", "btn_set");
    EXPECT_FALSE(stage.Find("UI_login_1", "Image_right:Panel:Button_share_2")->IsActive());
    LoginUtil::OnFaceBookStart();
    Answer("one:btn0");
    EXPECT_TRUE(IsIn(ClientFSM::LOGIN));
    EXPECT_FALSE(Shows("UI_Loading_Sync"));
}

TEST_F(Session, ChecksTheServerAgainWithEachTapOnPlay) {
    stage.server.Stop();
    ExpectErrorLine("login: no server answers");
    ExpectErrorLine("notice/list");
    Answer("two:btn0");
    EXPECT_FALSE(Shows("UI_activities_1")) << "it has no notices without a server";
    ExpectErrorLine("login: no server answers");
    stage.Tap("UI_login_1", "btn_play");
    Answer("two:btn1");
    EXPECT_FALSE(Shows("UI_Loading_Sync"));
    stage.server.Start();
    Play();
}

TEST_F(Session, TimesOutIfALoginStepIsNotAnswered) {
    Interceptor between(stage.server.Address());
    between.SetResponse<CSPlayerGuildRequest>(SCPlayerPropResponse());
    PutBetween(between);
    stage.ReachLogin();
    stage.Tap("UI_login_1", "btn_play");
    Answer("two:btn0");
    EXPECT_FALSE(Shows("UI_Loading_Sync"));
    EXPECT_EQ(LoginProcess::Instance().Awaited(), LoginProcess::Answer::NONE);
}

// Otherwise the next start would create another player.
TEST_F(Session, DoesNotStartIfTheIdentityCannotBeStored) {
    stage.ReachLogin();
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{}, full{10, RLIM_INFINITY};
    getrlimit(RLIMIT_FSIZE, &before);
    setrlimit(RLIMIT_FSIZE, &full);
    ExpectErrorLine("can't write");
    stage.Tap("UI_login_1", "btn_play");
    stage.WaitFor("UI_popup_0");
    setrlimit(RLIMIT_FSIZE, &before);
    Answer("one:btn0");
    EXPECT_TRUE(IsIn(ClientFSM::LOGIN));
    EXPECT_FALSE(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST));
    Play();
    EXPECT_TRUE(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST));
}

TEST_F(Session, ReportsThatTheServersDiskIsFull) {
    stage.ReachLogin();
    Play();
    auto& props = ConfProp::Array();
    auto box = std::find_if(props.begin(), props.end(), [](auto* row) { return row->type == GiftBoxProp; });
    stage.GetProp((*box)->id, 1);
    stage.Run(1);
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    rlimit full{2'000'000, usual.rlim_max};
    stage.server.Stop();
    setrlimit(RLIMIT_FSIZE, &full);
    stage.server.Start();
    setrlimit(RLIMIT_FSIZE, &usual);
    TestClient writer(stage.server);
    for (size_t length : {7000, 1}) {
        CSPlayerFeedbackRequest letter;
        letter.set_content(std::string(length, '.'));
        int code = 0;
        for (int i = 0; code == 0 && i < 1000; ++i)
            code = writer.Send<SCPlayerFeedbackResponse>(letter).status().code();
        ASSERT_EQ(code, 98);
    }

    auto open = std::make_shared<CSDropReq>();
    open->set_propid((*box)->id);
    open->set_count(1);
    ExpectErrorLine("status 507");
    GameEvents::NetWorkEvents::SendMsg(open);
    stage.WaitFor("UI_popup_0");
    EXPECT_EQ(stage.Text("UI_popup_0", "Panel_use:content"), LocalizeModule::GetString("line.no_room"));
    stage.server.Stop();
    stage.server.Start();
    Answer("two:btn0");
    EXPECT_TRUE(stage.Until([] { return !LoadingManager::Instance().IsOffline(); }));
}

TEST_F(Session, KeepsThePlayerWhenTheSettingsAreDeleted) {
    stage.ReachLogin();
    Play();
    auto player = GlobalInfo::MY_PLAYER_ID;
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    std::filesystem::remove_all(Folders::Settings().Path());
    std::filesystem::create_directory(Folders::Settings().Path());
    stage.ReachLogin();
    Play();
    EXPECT_EQ(GlobalInfo::MY_PLAYER_ID, player);
}

TEST_F(Session, KeepsItsTokenUntilTheNextLogin) {
    using EngineCore::EngineCoreEvents::SystemEvents::FetchUserIdentification;
    stage.ReachLogin();
    Play();
    auto first = FetchUserIdentification();
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    stage.ReachLogin();
    std::string sent;
    GameEvents::NetWorkEvents::SendAsyncMsg +=
        Platform::Bind(nullptr, [&](const GameEvents::NetWorkEvents::Request& request) {
            if (dynamic_cast<const CSIdentifyCheckRequest*>(request.get())) sent = FetchUserIdentification();
        });
    Play();
    EXPECT_EQ(sent, first);
    EXPECT_NE(FetchUserIdentification(), first);
}

TEST_F(Session, UsesTheGuestThatAnotherInstanceHasStored) {
    stage.ReachLogin();
    TestClient other(stage.server);
    other.LogIn();
    LoginUtil::RequestRegisterGuest();
    PlayerPrefTool::SetUsername(other.identity, ENUM_LOGIN_TYPE::E_GUEST);  // the other window is quicker
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    EXPECT_EQ(PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_GUEST), other.identity);
}

// All lists of the session are requested once, at its start.
TEST_F(Session, RequestsAllListsAgainAfterAConnectionError) {
    const std::set<std::string> lists{"officer/list", "task/idList", "email/list", "chapter/list",
                                      "building/list"};
    std::mutex lock;
    std::set<std::string> lost;
    Interceptor between(stage.server.Address());
    between.losesResponse = [&](const std::string& path) {
        std::lock_guard guard(lock);
        return lists.contains(path) && lost.insert(path).second;
    };
    PutBetween(between);
    for (auto& list : lists) ExpectErrorLine(list);
    stage.ReachLogin();
    Play();
    ASSERT_TRUE(stage.Until([&] {
        std::lock_guard guard(lock);
        return lost == lists;
    }));
    Answer("two:btn0");
    stage.WaitFor("UI_dailyattendance", 60);
    auto player = GlobalInfo::MY_PLAYER_INFO();
    EXPECT_FALSE(player->Officer_infos().empty());
    EXPECT_FALSE(TaskSystem::Mine()->CurrentTaskList().empty());
    EXPECT_TRUE(ChapterSystem::Mine()->CurrentChapterInfo());
    auto* mails = dynamic_cast<MailSystem*>(player->PlayerMailSystem().Get());
    EXPECT_FALSE(mails->SortMailList().empty());
}

TEST_F(Session, UpdatesTheBagAfterAGain) {
    stage.ReachLogin();
    Play();
    stage.Run(1);
    EngineCore::FrameMgr::Instance().HideAllFrames();  // also where no window looks after the bag
    auto player = GlobalInfo::MY_PLAYER_INFO();
    auto count = [&](int64_t prop) {
        auto* held = player->GetBagInfosByID(prop);
        return held ? held->count : 0;
    };
    int32_t before = count(1);
    stage.GetProp(1, 3);
    stage.GetProp(2, 1);
    player->AddSingleBagInfo(1, 3);
    EXPECT_EQ(count(1), before + 3);
    stage.Run(1);
    EXPECT_EQ(count(1), before + 3);
    EXPECT_GE(count(2), 1) << "it was in the same reply";
}

TEST_F(Session, StartsWithANewGuestFromTheSettings) {
    stage.ReachLogin();
    Play();
    auto first = GlobalInfo::MY_PLAYER_ID;
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    stage.ReachLogin();

    stage.Tap("UI_login_1", "btn_set");
    stage.Tap("UI_login_1", "Image_right:Image_music");
    EXPECT_FALSE(PlayerPrefTool::GetBool("E_ENABLE_MUSIC", true));
    stage.Tap("UI_login_1", "Image_right:Button_contactus");
    stage.Tap("UI_login_1", "Panel_contactus:Panel:InputField");
    EXPECT_FALSE(stage.Find("UI_login_1", "Panel_contactus:Panel:Button")->IsActive());
    stage.Type("more boats");
    stage.server.Stop();
    ExpectErrorLine("feedback/submit");
    stage.Tap("UI_login_1", "Panel_contactus:Panel:Button");
    Answer("two:btn0");
    stage.server.Start();
    stage.Tap("UI_login_1", "Panel_contactus:Panel:Button");  // the text has been kept
    stage.Run(0.5f);
    stage.Tap("UI_login_1", "Panel_contactus_receipt:Panel:Button");
    EXPECT_FALSE(Shows("UI_popup_0"));

    stage.Tap("UI_login_1", "Image_right:Button_contactus");
    stage.Tap("UI_login_1", "Panel_contactus:Panel:InputField");
    stage.Type("and fewer gulls");
    stage.Tap("UI_login_1", "Panel_contactus:Panel:Button_close");

    PlayerPrefTool::SetIsThereNew(ENUM_PREF_KEY::E_NEW_ACHIEVEMENT, true);
    stage.Tap("UI_login_1", "Image_right:Panel:Button_share_4");
    stage.Tap("UI_login_1", "Panel_creatID:Panel:Button (1)");
    ASSERT_TRUE(stage.Until([] { return IsIn(ClientFSM::NORMAL); }));
    EXPECT_GT(GlobalInfo::MY_PLAYER_ID, first);
    EXPECT_FALSE(PlayerPrefTool::GetIsThereNew(ENUM_PREF_KEY::E_NEW_ACHIEVEMENT))
        << "it belonged to the other player";
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    stage.ReachLogin();
    stage.Tap("UI_login_1", "btn_set");
    stage.Tap("UI_login_1", "Image_right:Button_contactus");
    EXPECT_FALSE(stage.Find("UI_login_1", "Panel_contactus:Panel:Button")->IsActive())
        << "the text belonged to the other player";
}

// The same script shows it: ./play --guide 131071 --drive tests/client/outage.drive
TEST_F(Session, KeepsConfirmedPurchasesAfterAnOutage) {
    std::ifstream script(TESTS "/client/outage.drive");
    std::ostringstream answers;
    ExpectErrorLine("ping/ping");
    EXPECT_EQ(RunScript(script, answers, &stage.server), 0) << answers.str();
    EXPECT_THAT(answers.str(), HasSubstr("\n200\n")) << "the café costs 100 of 300";
    auto afterwards = answers.str().substr(answers.str().find("\n200\n") + 4);
    EXPECT_THAT(afterwards, HasSubstr("\n200\n"));
}

TEST_F(Session, HasNoLeaksAfterAnHour) {
    auto live = [&](float seconds) {
        for (float t = 0; t < seconds; t += 0.25f) stage.Frame(0.25f);
        return Platform::Object::objectCount;
    };
    stage.ReachLogin();
    int atLogin = live(60);
    EXPECT_EQ(live(3600), atLogin);
    Play();
    stage.WaitFor("UI_mainpanel_1", 60);
    int inCity = live(60);
    EXPECT_EQ(live(3600), inCity);
}

}  // namespace
