#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>

#include <algorithm>
#include <cstddef>
#include <filesystem>
#include <fstream>
#include <set>
#include <thread>

#include "client/GameHooks.h"
#include "config/local/PlayerPrefTool.h"
#include "platform/system/Files.h"
#include "platform/system/Http.h"
#include "protocol/MessageCatalogue.h"
#include "protocol/StatusCodes.h"
#include "support/ErrorLines.h"
#include "support/TablesFile.h"
#include "support/TestClient.h"

using namespace QuarinGame::MsgStatusCodeUtil;
namespace MessageDefine = EngineCore::MessageDefine;

// The tests run the game server as a separate process with small tables, and send it requests like a client.
// A reply says in one of these ways whether the request was refused:
// - `result` is 0 after success, otherwise a status code.
// - `result` is `granted` or `denied`, only for daily rewards, portraits, officers and skills.
// - `status` or `responsestatus` is only present after a refusal. Without it, its code() is 0.
//
// In the protocol and the tables, "vit" is energy, "cash" diamonds, a "cartoon" a comic, "check-in" the daily
// reward, an "event" an incident to which officers are sent, and "guild" the bit mask of finished tutorial
// groups. Exhibits are the objects to find in a scene, props the items in the player's bag.

namespace {

constexpr int64_t marlowe = 100001;  // A built-in player: accepts friend requests and returns gifts at once.
constexpr int masterKey = 4;         // type of a GmAddAttr (a debug command) that unlocks all scenes
constexpr int fullEnergy = 120;
constexpr int granted = 1, denied = 0;
constexpr int claimedToday = 1, unclaimedToday = 0;  // status of today's reward in SCPlayerCheckInInfoResp
constexpr int lost = 0, passed = 1, perfect = 2;     // "valuation" of a whole incident

// Minimal tables: one or two rows for each part of the game.
struct World {
    // Props. The tool adds time to a search, and the finder finds an exhibit by itself.
    static constexpr int tool = 1, finder = 3, pizza = 11, picnic = 13, coffee = 14, badge = 70, parcel = 50;
    // Scenes. The kind of a scene depends on its id.
    static constexpr int scene = 10101, dark = 10102, jigsaw = 20001, jigsawWithTicket = 20002, comic = 30001;
    // Only the first incident costs energy. The names of the others say how many of their keywords the
    // first officer has.
    static constexpr int incident = 2, matchingIncident = 3, halfMatchingIncident = 4, hopelessIncident = 5;
    static constexpr int extraTimeSkill = 11, lightSkill = 12;  // of the first and the second officer
    // The achievement that counts new friends. Here, the id of an achievement is the same as its type.
    static constexpr int friendAchievement = static_cast<int>(QuarinGame::AchievementGoal::FriendMade);
    // When a task is given.
    static constexpr int byLevel = static_cast<int>(QuarinGame::TaskTriggerMode::TriggerByLevel),
                         afterTask = static_cast<int>(QuarinGame::TaskTriggerMode::TriggerByCompleteTask);

    TablesFile tables;
    std::string contentFolder = testing::TempDir() + "placement" + std::to_string(getpid());

    World() {
        using namespace QuarinGame;
        for (int level = 1; level < 10; ++level)
            tables.Add(Confetl{
                .id = level, .exp = 100 * level, .level = level, .rewardIds = {1}, .rewardNums = {2}});
        using enum ServiceSetting;
        for (auto [setting, value] : {std::pair(RENAME_PRICE, 1),
                                      {OPEN_CHAPTERS, 2},
                                      {WHEEL_COINS, 5},
                                      {WHEEL_CASH, 5},
                                      {BLACK_MARKET_CASH, 5},
                                      {BLACK_MARKET_REFRESHES, 5},
                                      {SEARCH_SECONDS, 80}})
            tables.Set(setting, value);
        for (int type : {static_cast<int>(AchievementGoal::SearchWon), friendAchievement})
            tables.Add(ConfAchievement{
                .id = type, .progress3 = 300, .progress2 = 200, .progress1 = 100, .type = type});

        tables.Add(ConfProp{.id = tool, .skillId = 1, .price = 20, .type = FunctionProp});
        tables.Add(ConfProp{.id = pizza, .skillId = 2, .price = 100, .type = EnergyProp});
        tables.Add(ConfProp{.id = badge, .price = 40, .type = PiecesProp});
        tables.Add(ConfProp{.id = parcel, .type = GiftBoxProp});
        // A parcel contains a pizza, and two draws of three badges each.
        tables.Add(ConfPropGiftItem0{.propGiftId = parcel, .count = 2, .rate = 1});
        tables.Add(ConfPropGiftItem1{.value = badge, .propGiftId = parcel, .count = 3, .rate = 1});
        tables.Add(ConfPropGiftItem2{.value = pizza, .propGiftId = parcel, .count = 1, .rate = 1});
        tables.Add(
            ConfSkill{.id = 1, .gain = 30, .type = ConfSkill::MoreSeconds, .phase = ConfSkill::OfAProp});
        tables.Add(
            ConfSkill{.id = 2, .gain = 20, .type = ConfSkill::MoreEnergy, .phase = ConfSkill::OfAMeal});
        tables.Add(ConfProp{.id = coffee, .skillId = 3, .price = 100, .type = EnergyProp});
        tables.Add(ConfSkill{
            .id = 3, .duration = 600, .type = ConfSkill::EndlessEnergy, .phase = ConfSkill::OfAMeal});
        tables.Add(ConfProp{.id = picnic, .skillId = 4, .type = EnergyProp});
        tables.Add(ConfSkill{.id = 4, .type = ConfSkill::FullEnergy, .phase = ConfSkill::OfAMeal});
        tables.Add(ConfProp{.id = finder, .skillId = 5, .type = FunctionProp});
        tables.Add(ConfSkill{.id = 5, .gain = 1, .type = ConfSkill::AutoPick, .phase = ConfSkill::OfAProp});
        // Prizes for the wheel of fortune, and offers for the market.
        for (int prop = 101; prop <= 114; ++prop)
            tables.Add(ConfProp{.id = prop, .price = prop, .type = PiecesProp});
        for (int officer : {1, 2})
            tables.Add(ConfOfficer{.id = officer,
                                   .up2Formula = 1,
                                   .skillId = officer == 1 ? extraTimeSkill : lightSkill,
                                   .secondGain = 20,
                                   .vitConsume = 8,
                                   .features = {officer, 5}});
        tables.Add(ConfSkill{.id = extraTimeSkill,
                             .duration = 50,
                             .gain = 10,
                             .type = ConfSkill::MoreSeconds,
                             .phase = ConfSkill::OfAnOfficer});
        tables.Add(ConfSkill{
            .id = lightSkill, .gain = 10, .type = ConfSkill::ClearSight, .phase = ConfSkill::OfAnOfficer});
        tables.Add(ConfCombineFormula{.id = 1, .specialPropId1 = badge, .special1Count = 2});

        tables.Add(ConfScene{.id = scene,
                             .exhibitTotal = 6,
                             .exhibitTask = 4,
                             .playMode = 1000,  // a normal search
                             .outputExp = 20,
                             .outputMoney = 100,
                             .exhibitGroupId = "room.json"});
        tables.Add(ConfScene{.id = dark,
                             .exhibitTotal = 6,
                             .exhibitTask = 4,
                             .playMode = 21000,  // in the dark
                             .exhibitGroupId = "room.json"});
        // Within percentN seconds, the reward is numN coins (type 0), experience (2) or energy (3).
        tables.Add(ConfJigsawScene{.id = jigsaw,
                                   .num4 = 1,
                                   .type4 = 3,
                                   .percent4 = 120,
                                   .num3 = 20,
                                   .type3 = 2,
                                   .percent3 = 90,
                                   .num2 = 50,
                                   .percent2 = 60,
                                   .num1 = 100,
                                   .percent1 = 30});
        tables.Add(ConfJigsawScene{
            .id = jigsawWithTicket, .percent4 = 120, .costPropIds = {badge}, .costPropNums = {1}});
        tables.Add(ConfCartoonScene{.id = comic, .rewardCoin = 60});
        // The player sends an officer to each phase of an incident. The officer's features should match the
        // keywords of the phase. The first officer has the features 1 and 5, the second one 2 and 5.
        tables.Add(ConfEvent{.id = incident,
                             .coinGain = 10,
                             .perfectMark = 100,
                             .passMark = 60,
                             .vitConsume = 10,
                             .phases = {1, 2}});
        for (int phase : {1, 2}) tables.Add(ConfEventPhase{.id = phase, .keyWords = {phase}});
        for (int event : {matchingIncident, halfMatchingIncident, hopelessIncident})
            tables.Add(ConfEvent{
                .id = event, .coinGain = 10, .perfectMark = 100, .passMark = 50, .phases = {event}});
        tables.Add(ConfEventPhase{.id = matchingIncident, .keyWords = {5, 7, 1}});
        tables.Add(ConfEventPhase{.id = halfMatchingIncident, .keyWords = {5, 7, 8}});
        tables.Add(ConfEventPhase{.id = hopelessIncident, .keyWords = {6, 7, 8}});

        tables.Add(ConfTask{.id = 1,
                            .conditionSceneId = scene,
                            .rewardCoin = 100,
                            .triggerKey = byLevel,
                            .triggerValue = "1"});
        tables.Add(ConfTask{.id = 2, .conditionDialogueId = 5, .triggerKey = afterTask, .triggerValue = "1"});
        tables.Add(ConfChapter{.id = 1, .nextChapterId = 2, .taskIds = {1, 2}});
        tables.Add(ConfTitle{.id = 1, .benefit = "{type:1,value:7},{type:2,value:50}"});
        tables.Add(ConfCheckIn{.id = 1, .reward1 = tool, .count1 = 1});
        tables.Add(ConfCharge{.id = 1, .cashCount = 60, .chargeSouceId = "purse"});
        tables.Add(ConfActivityBase{
            .id = 1, .activeId = 1, .endTime = "2030-01-01 00:00:00", .startTime = "2027-02-01 00:00:00"});
        // Collecting a tool and a coffee gives a badge. New players have tools; a search drops a coffee.
        tables.Add(ConfActiveDrop{.id = 1,
                                  .rewardid = badge,
                                  .sceneids = {scene},
                                  .propids = {tool, coffee},
                                  .rate = {0, 1000},
                                  .nums = {1, 1}});

        std::filesystem::create_directories(contentFolder);
        std::ofstream room(contentFolder + "/room.json");
        room << R"({"items":[)";
        for (int exhibit = 10001; exhibit < 10009; ++exhibit)
            room << (exhibit > 10001 ? "," : "") << R"({"itemID":)" << exhibit << R"(,"itemPos":[{}]})";
        room << "]}";
    }
    ~World() { std::filesystem::remove_all(contentFolder); }

    std::vector<std::string> Arguments(const std::string& players = ":memory:") const {
        return {"--players", players, "--tables", tables.Path(), "--content", contentFolder};
    }
};

std::vector<std::string> InTestMode(std::vector<std::string> arguments) {
    arguments.push_back("--test");
    return arguments;
}

class Server : public testing::Test {
protected:
    World m_world;
    GameServer m_server{InTestMode(m_world.Arguments())};
    // Send<Reply>(request) returns the reply, and Send(request) only its message id, or 0 if there is none.
    // Each request contains the time, which only PassTime changes, for all clients. Each test starts in
    // January 2027, as CTest runs it in a process of its own.
    TestClient m_player{m_server};

    void SetUp() override { m_player.LogIn(); }

    auto Info(TestClient& player) { return player.Send<SCPlayerInfoResponse>(CSPlayerInfoRequest()); }
    int PropCount(int64_t prop) {
        auto bag = m_player.Send<SCPlayerPropResponse>(CSPlayerPropRequest());
        for (auto& entry : bag.playerprops())
            if (entry.propid() == prop) return entry.count();
        return 0;
    }

    // Polls every 4 s, as the client does. A gap of more than 10 s doesn't count as playing time.
    void PassTimeOnline(int seconds) {
        for (; seconds > 0; seconds -= 4) {
            m_player.PassTime(std::min(seconds, 4));
            m_player.Send(CSPingRequest());
        }
    }

    // Enters and starts a search with the first officer. ClaimSearch wins it. startArrives is false if the
    // client's start request gets lost.
    SCSceneEnterResponse Search(bool startArrives = true) {
        CSSceneEnterRequest enter;
        enter.set_sceneid(World::scene);
        auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest());
        enter.add_officerids(officers.officers(0).playerofficerid());
        auto scene = m_player.Send<SCSceneEnterResponse>(enter);
        if (startArrives) m_player.Send(CSSceneStartRequest());
        return scene;
    }
    void Give(int64_t prop, int count) {
        GmAddProp command;
        command.set_propid(prop);
        command.set_count(count);
        m_player.Send(command);
    }
    auto ClaimSearch() {
        CSSceneRewardRequest request;
        request.set_sceneid(World::scene);
        return m_player.Send<SCSceneRewardResponse>(request);
    }
    void UnlockAllScenes() { AddAttribute(masterKey, 1); }
    void AddAttribute(int type, int count) {  // type: an EUNM_BASE_REWARD or masterKey
        GmAddAttr command;
        command.set_type(type);
        command.set_count(count);
        m_player.Send(command);
    }
    // Fetches the pending notifications, which the server delivers only once. Returns their message ids.
    std::vector<int> FetchPushes() {
        std::vector<int> ids;
        auto ping = m_player.Send<SCPingResponse>(CSPingRequest());
        for (auto& push : ping.content()) ids.push_back(push.msgid());
        return ids;
    }
};

}  // namespace

TEST_F(Server, IdentifiesPlayersByAccessTokenOnly) {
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

TEST_F(Server, EndsASessionWhenTheAccountLogsInElsewhere) {
    TestClient elsewhere(m_server);
    elsewhere.LogIn(m_player.identity);
    EXPECT_EQ(m_player.Send(CSPingRequest()), MessageDefine::ExceptionRemoteLoginResponse);
    EXPECT_EQ(m_player.Send(CSNoticeListRequest()), MessageDefine::SCNoticeListResponse)
        << "must still work, as it needs no login";
    EXPECT_EQ(elsewhere.Send(CSPingRequest()), MessageDefine::SCPingResponse);
}

TEST_F(Server, RefusesUnknownTokensAndIdentities) {
    TestClient unknown(m_server);
    unknown.token = "invalid";
    EXPECT_EQ(unknown.Send(CSPingRequest()), MessageDefine::ExceptionResponse);
    CSIdentifyCheckRequest request;
    request.set_identify("invalid");
    EXPECT_EQ(unknown.Send<SCIdentifyCheckRepsonse>(request).status().code(), NO_USER);
}

// Only these requests work without a login. The feedback form is also on the login screen.
TEST_F(Server, RefusesAllButAFewRequestsWithoutLogin) {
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

TEST_F(Server, RewardsEachSearchOnce) {
    auto before = Info(m_player);
    Search(/*startArrives=*/false);  // never started, as if the reply to its entry was lost
    auto scene = Search();
    EXPECT_FALSE(scene.has_responsestatus());
    EXPECT_EQ(scene.taskexhibits_size(), 4);
    EXPECT_GT(scene.seconds(), 0);
    EXPECT_EQ(Info(m_player).vit(), before.vit() - scene.vitconsume());

    auto reward = ClaimSearch();
    EXPECT_EQ(reward.sceneid(), World::scene);
    auto after = Info(m_player);
    EXPECT_EQ(after.coin(), before.coin() + reward.outputcoin());
    EXPECT_EQ(ClaimSearch().SerializeAsString(), reward.SerializeAsString());
    EXPECT_EQ(Info(m_player).coin(), after.coin());
}

TEST_F(Server, ChoosesOtherExhibitsForTheNextSearch) {
    auto first = Search().taskexhibits(), second = Search().taskexhibits();
    for (int64_t exhibit : first) EXPECT_EQ(std::count(second.begin(), second.end(), exhibit), 0) << exhibit;
}

// The next entry refunds a search or incident that never began, as the first reply may have been lost.
TEST_F(Server, RefundsTheEnergyOfASearchOrIncidentThatNeverBegan) {
    UnlockAllScenes();
    auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest()).officers();
    int energy = Info(m_player).vit();
    // Returns how much energy was paid for all searches so far, less the refunds.
    auto search = [&](int64_t scene, int officerCount) {
        CSSceneEnterRequest enter;
        enter.set_sceneid(scene);
        for (int i = 0; i < officerCount; ++i) enter.add_officerids(officers[i].playerofficerid());
        EXPECT_EQ(m_player.Send<SCSceneEnterResponse>(enter).vitconsume(), 8 * officerCount);
        return energy - Info(m_player).vit();
    };
    EXPECT_EQ(search(World::scene, 1), 8);
    EXPECT_EQ(search(World::scene, 2), 16);
    EXPECT_EQ(search(World::dark, 1), 8);
    m_player.Send(CSSceneStartRequest());
    EXPECT_EQ(search(World::dark, 2), 8 + 16) << "a search that has begun must not be refunded";

    energy = Info(m_player).vit();
    for (auto [event, paidInTotal] :
         {std::pair(World::incident, 10), {World::incident, 10}, {World::matchingIncident, 0}}) {
        CSEventEnterRequest enter;
        enter.set_eventid(event);
        EXPECT_EQ(m_player.Send<SCEventEnterResponse>(enter).result(), 0);
        EXPECT_EQ(energy - Info(m_player).vit(), paidInTotal);
    }
}

TEST_F(Server, RefundsOnlyTheEnergyThatWasPaidForAnIncident) {
    UnlockAllScenes();
    while (Info(m_player).vit() >= 10) Search();  // until there is too little for the incident
    int energy = Info(m_player).vit();
    CSEventEnterRequest enter;
    enter.set_eventid(World::incident);
    for (int entry = 0; entry < 3; ++entry) {
        EXPECT_EQ(m_player.Send<SCEventEnterResponse>(enter).result(), 0);
        EXPECT_EQ(Info(m_player).vit(), 0);  // The player can enter all the same, and pays what is left.
    }
    enter.set_eventid(World::matchingIncident);  // costs no energy
    m_player.Send(enter);
    EXPECT_EQ(Info(m_player).vit(), energy) << "must refund what the player paid, not the full price";
}

TEST_F(Server, GivesEachTeamTheTimeOfItsOfficersRegardlessOfEarlierResults) {
    UnlockAllScenes();
    CSSearchSceneSelectOfficerReq team;
    auto seconds = [&] { return m_player.Send<SCSearchSceneSelectOfficerResp>(team).costseconds(); };
    constexpr int baseSeconds = 80, secondsPerOfficer = 20;
    EXPECT_EQ(seconds(), baseSeconds);
    auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest()).officers();
    for (auto& entry : officers) team.add_officerids(entry.playerofficerid());
    EXPECT_EQ(seconds(), baseSeconds + 2 * secondsPerOfficer);

    for (bool isWon : {true, false, true}) {
        EXPECT_EQ(Search().seconds(), baseSeconds + secondsPerOfficer);
        if (isWon) {
            EXPECT_GT(ClaimSearch().sceneid(), 0);
        }
    }

    CSSceneEnterRequest withoutOfficers;
    withoutOfficers.set_sceneid(World::scene);
    EXPECT_EQ(m_player.Send<SCSceneEnterResponse>(withoutOfficers).responsestatus().code(),
              SCENE_NOT_SELECT_OFFICER);
}

// With too little energy, a scene that a task requires is open to one officer, but not to more.
TEST_F(Server, LetsOneOfficerEnterATasksSceneWithoutEnergy) {
    CSPlayerGuildUpdateRequest finishTutorial;
    finishTutorial.set_guild("206079");  // the mask after playing the whole tutorial
    m_player.Send(finishTutorial);  // During the tutorial, one officer can enter any scene without energy.
    CSSceneEnterRequest enter;
    enter.set_sceneid(World::scene);
    auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest()).officers();
    auto enterWith = [&](int officerCount) {
        enter.clear_officerids();
        for (int i = 0; i < officerCount; ++i) enter.add_officerids(officers[i].playerofficerid());
        auto scene = m_player.Send<SCSceneEnterResponse>(enter);
        m_player.Send(CSSceneStartRequest());
        return scene.responsestatus().code();
    };
    while (Info(m_player).vit() >= 2 * 8) ASSERT_EQ(enterWith(2), 0);  // Each officer costs 8.
    EXPECT_EQ(enterWith(2), VIT_OUT);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(enterWith(1), 0);
    EXPECT_EQ(Info(m_player).vit(), 0);
    EXPECT_GT(ClaimSearch().sceneid(), 0);
    EXPECT_EQ(enterWith(1), VIT_OUT) << "must cost the full energy once no task requires the scene";
}

TEST_F(Server, RewardsEachComicOnce) {
    UnlockAllScenes();
    int before = Info(m_player).coin();
    for (int coins : {60, 0}) {  // for the first and the second visit
        CSCartoonEnterRequest enter;
        enter.set_sceneid(World::comic);
        m_player.Send(enter);
        for (int claim = 0; claim < 2; ++claim)  // as if the first reply was lost
            EXPECT_EQ(m_player.Send<SCCartoonRewardReqsponse>(CSCartoonRewardRequest()).coin(), coins);
        EXPECT_EQ(Info(m_player).coin(), before + 60);
    }
}

TEST_F(Server, ExcludesPausesAndOutagesFromPlayTime) {
    // After reconnecting, the client reports the start and the end of the outage, in seconds since midnight.
    // These outages begin one second before midnight.
    auto loseConnection = [&](int seconds) {
        m_player.PassTime(seconds);
        CSSceneReconnectRequest outage;
        outage.set_starttime(24 * 3600 - 1);
        outage.set_endtime(seconds - 1);
        EXPECT_FALSE(m_player.Send<SCSceneReconnectResponse>(outage).has_responsestatus());
    };
    // The server allows some seconds more than the time limit.
    struct {
        const char* what;
        std::function<void(int timeLimit)> play;
        bool isWon, startArrives = true;
    } cases[] = {
        {"in time", [&](int timeLimit) { PassTimeOnline(timeLimit - 5); }, true},
        {"too late", [&](int timeLimit) { PassTimeOnline(timeLimit + 20); }, false},
        {"the start request was lost", [&](int timeLimit) { PassTimeOnline(timeLimit - 5); }, true, false},
        {"the start request was lost, and too late", [&](int timeLimit) { PassTimeOnline(timeLimit + 20); },
         false, false},
        {"in time, but the claim arrives late",
         [&](int timeLimit) {
             PassTimeOnline(timeLimit - 30);
             m_player.PassTime(80);
         },
         true},
        {"the computer was suspended",
         [&](int timeLimit) {
             PassTimeOnline(timeLimit / 2);
             m_player.PassTime(24 * 3600);
             PassTimeOnline(timeLimit / 2);
         },
         true},
        {"many short outages",
         [&](int timeLimit) {
             for (int i = 0; i < 10; ++i) loseConnection(9);
             PassTimeOnline(timeLimit - 5);
         },
         true},
        {"a long outage, which must be excluded only once",
         [&](int timeLimit) {
             PassTimeOnline(timeLimit / 2);
             loseConnection(60);
             PassTimeOnline(timeLimit / 2 + 20);
         },
         false},
        {"many pauses, whose ends the server confirms two seconds late",
         [&](int timeLimit) {
             PassTimeOnline(timeLimit - 5);
             for (int i = 0; i < 30; ++i) {
                 m_player.Send(CSSceneSuspendRequest());
                 PassTimeOnline(20);
                 m_player.Send(CSSceneResumeRequest());
                 PassTimeOnline(2);  // The client's clock stands still until the reply arrives.
             }
         },
         true},
        {"an outage during a pause",
         [&](int timeLimit) {
             PassTimeOnline(timeLimit - 5);
             EXPECT_EQ(m_player.Send<SCSceneSuspendResponse>(CSSceneSuspendRequest()).result(), 0);
             loseConnection(60);
             PassTimeOnline(600);
             EXPECT_EQ(m_player.Send<SCSceneResumeResponse>(CSSceneResumeRequest()).result(), 0);
             PassTimeOnline(4);
         },
         true},
    };
    for (auto& c : cases) {
        c.play(Search(c.startArrives).seconds());
        EXPECT_EQ(ClaimSearch().responsestatus().code(), c.isWon ? SUCCESS : SCENE_TIMTOUT) << c.what;
        m_player.PassTime(3600);  // restores the energy
    }
}

TEST_F(Server, GivesTheNextTaskWhenAnotherIsRewarded) {
    auto ids = m_player.Send<SCTaskIdListResponse>(CSTaskIdListRequest());
    ASSERT_EQ(ids.taskidinfos_size(), 1);
    auto task = ids.taskidinfos(0);
    EXPECT_NE(task.playertaskid(), task.taskid())
        << "must differ, so that tests notice a client that confuses them";
    FetchPushes();  // discards them

    CSTaskCommitRequest commit;
    commit.set_playertaskid(task.playertaskid());
    EXPECT_NE(m_player.Send<SCTaskCommitResponse>(commit).result(), 0);
    Search();
    ClaimSearch();
    EXPECT_THAT(FetchPushes(), testing::Contains(MessageDefine::SCTaskStatusChangeNotice));

    auto before = Info(m_player).coin();
    auto done = m_player.Send<SCTaskCommitResponse>(commit);
    EXPECT_EQ(done.result(), 0);
    EXPECT_EQ(done.taskid(), task.playertaskid());  // This reply's taskid is a player task id.
    EXPECT_EQ(Info(m_player).coin(), before + done.coin());
    EXPECT_THAT(FetchPushes(), testing::IsSupersetOf({MessageDefine::SCTaskStatusChangeNotice,
                                                      MessageDefine::SCAcceptTaskNotice}));
    EXPECT_NE(m_player.Send<SCTaskCommitResponse>(commit).result(), 0);
    EXPECT_EQ(m_player.Send<SCGetAllRewardedTasksResponse>(CSGetAllRewardedTasksRequest()).tasks(0),
              task.taskid());
}

TEST_F(Server, RecoversEnergyOverTime) {
    auto scene = Search();
    auto before = Info(m_player);
    constexpr int secondsPerPoint = 300;
    m_player.PassTime(2 * secondsPerPoint + 100);
    auto after = Info(m_player);
    EXPECT_EQ(after.vit(), before.vit() + 2);
    EXPECT_EQ(after.lastaddvittime(), 100) << "must be the seconds since the last point";
    m_player.PassTime(24 * 3600);
    EXPECT_EQ(Info(m_player).vit(), fullEnergy);
}

TEST_F(Server, GivesTheDailyRewardOnce) {
    for (int day = 1; day <= 8; ++day) {
        auto today = m_player.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq());
        EXPECT_EQ(today.day(), (day - 1) % 7 + 1);  // The rewards repeat after seven days.
        EXPECT_EQ(today.status(), unclaimedToday);
        EXPECT_EQ(m_player.Send<SCPlayerCheckInResp>(CSPlayerCheckInReq()).result(), granted);
        EXPECT_EQ(m_player.Send<SCPlayerCheckInResp>(CSPlayerCheckInReq()).result(), denied);
        today = m_player.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq());
        EXPECT_EQ(today.day(), (day - 1) % 7 + 1);
        EXPECT_EQ(today.status(), claimedToday);
        m_player.PassTime(24 * 3600);
    }
}

TEST_F(Server, KeepsLimitsAndCooldownsWhenTheClockIsSetBack) {
    auto useOfficerSkill = [&] {
        return m_player.Send<SCSkillTimerEmitResp>(CSSkillTimerEmitReq()).result();
    };
    for (int jump : {0, 30, 24 * 3600, 365 * 24 * 3600}) {  // seconds by which the clock is set back
        SCOPED_TRACE(jump);
        m_player.PassTime(3 * 24 * 3600);
        EXPECT_EQ(m_player.Send<SCPlayerCheckInResp>(CSPlayerCheckInReq()).result(), granted);
        constexpr int timeLimit = 80 + 20;  // with the 20 s of the officer
        EXPECT_EQ(Search().seconds(), timeLimit);
        Give(World::tool, 1);
        int tools = PropCount(World::tool);
        CSSkillEmitRequest tool;
        tool.set_propid(World::tool);
        tool.set_count(1);
        tool.set_inoroutscene(IN_SCENE);
        EXPECT_EQ(m_player.Send<SCSkillEmitResponse>(tool).result(), granted);
        EXPECT_EQ(useOfficerSkill(), granted);
        PassTimeOnline(30);
        m_player.PassTime(-jump);
        EXPECT_EQ(useOfficerSkill(), denied) << "the cooldown must go on";
        PassTimeOnline(30);
        EXPECT_EQ(useOfficerSkill(), granted);
        PassTimeOnline(timeLimit - 70);  // With the 60 s before, this ends in time.
        EXPECT_FALSE(ClaimSearch().has_responsestatus());
        EXPECT_EQ(PropCount(World::tool), tools - 1) << "must not refund a tool that had its effect";
        int energy = Info(m_player).vit();
        m_player.PassTime(600);
        EXPECT_EQ(Info(m_player).vit(), energy + 2);
        auto today = m_player.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq());
        EXPECT_EQ(today.status(), jump > 24 * 3600 ? unclaimedToday : claimedToday)
            << "must stay claimed if the clock is set back by a day, but not if it is set back by a year";
    }
}

TEST_F(Server, RespondsToEveryRequestWithoutEndingTheSession) {
    auto* schema = ResponseStatus::descriptor()->file();
    for (int i = 0; i < schema->message_type_count(); ++i) {
        auto& options = schema->message_type(i)->options();
        if (!options.HasExtension(serverTarget)) continue;
        auto id = options.GetExtension(messageId);
        auto request = EngineCore::MessageParser::New(id);
        auto reply = EngineCore::MessageParser::New(id + 1);  // null or another request if there is no reply
        bool hasReply = reply && EngineCore::MessageTargetDefine::GetServerUrl(*reply).empty();
        EXPECT_EQ(m_player.Send(*request), hasReply ? id + 1 : 0) << request->GetTypeName();
    }
}

TEST_F(Server, SurvivesInvalidRequests) {
    using Platform::Http::Post;
    auto& address = m_server.Address();
    std::string oversized(3 << 20, '\xFF');  // The server accepts 1 MiB.
    EXPECT_EQ(Post(address + "/player/info/info", {{"accessToken", m_player.token}}, "\xFF\xFF").status, 400);
    Post(address + "/player/info/info", {{"accessToken", m_player.token}}, oversized);
    Post(address + "/no/such/path", {}, "");
    Post(address + "/../../etc/passwd", {}, "");
    Post(address + "/player/info/info", {{"accessToken", std::string(5000, 'x')}, {"x-clock", "never"}}, "");

    PlayerPropSellRequest sale;
    auto* sold = sale.add_playerprops();
    sold->set_propid(World::tool);
    int before = Info(m_player).coin(), tools = PropCount(World::tool);
    for (int count : {-1, 0, 1000, INT32_MAX, INT32_MIN}) {
        sold->set_count(count);
        EXPECT_TRUE(m_player.Send<PlayerPropSellResposne>(sale).has_reponsestatus()) << count;
    }
    EXPECT_EQ(Info(m_player).coin(), before);
    EXPECT_EQ(PropCount(World::tool), tools);
}

TEST_F(Server, RewardsConcurrentClaimsOnce) {
    Search();
    int before = Info(m_player).coin();
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i) threads.emplace_back([this] { ClaimSearch(); });
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(Info(m_player).coin(), before + ClaimSearch().outputcoin());
}

TEST_F(Server, OpensOnlyGiftBoxesThatThePlayerHas) {
    CSDropReq open;
    open.set_propid(World::parcel);
    open.set_count(2);
    EXPECT_EQ(m_player.Send<SCDropResp>(open).dropinfos_size(), 0);
    Give(World::parcel, 2);
    int pizzas = PropCount(World::pizza);
    EXPECT_EQ(m_player.Send<SCDropResp>(open).dropinfos_size(), 2);
    EXPECT_EQ(PropCount(World::pizza), pizzas + 2);
    EXPECT_EQ(PropCount(World::badge), 2 * 2 * 3);  // two parcels, with two draws of three badges each
    EXPECT_EQ(PropCount(World::parcel), 0);
}

TEST_F(Server, MakesFriendsAndLetsThemSendOneGiftADay) {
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

    CSFriendGiftSendRequest gift;
    gift.set_friendid(them);
    EXPECT_FALSE(m_player.Send<SCFriendGiftSendResponse>(gift).has_status());
    EXPECT_EQ(m_player.Send<SCFriendGiftSendResponse>(gift).status().code(), FRIEND_GIFT_SENDED);
    auto gifts = other.Send<SCFriendGiftResponse>(CSFriendGiftRequest());
    EXPECT_EQ(gifts.friendgiftlists(0).playerfriends().playerid(), me);
    CSFriendGiftDrawRequest draw;
    EXPECT_EQ(other.Send<SCFriendGiftDrawResponse>(draw).playerpropmsg_size(), 1);
    EXPECT_EQ(other.Send<SCFriendGiftDrawResponse>(draw).status().code(), FRIEND_GIFT_NO);
}

TEST_F(Server, HandlesMutualFriendRequests) {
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

TEST_F(Server, LimitsFriendsAndTheGiftsOfADay) {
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
    }
    CSFriendGiftSendRequest gift;
    for (int i = 1; i <= maxGifts + 1; ++i) {
        gift.set_friendid(friends[i]);
        EXPECT_EQ(m_player.Send<SCFriendGiftSendResponse>(gift).status().code(),
                  i <= maxGifts ? SUCCESS : FRIEND_GIFT_LIMIT)
            << i;
    }
}

// Other players' clients load the picture, so it must not be an address that a player has chosen.
TEST_F(Server, AcceptsOnlyTheHeadPicturesThatTheGameOffers) {
    for (auto& [picture, result] : {std::pair("image_player_size1_4.png", granted),
                                    {"http://127.0.0.1:19999/reboot", denied},
                                    {"", denied}}) {
        CSPlayerRenewIconReq renew;
        renew.set_newicon(picture);
        EXPECT_EQ(m_player.Send<SCPlayerRenewIconResp>(renew).result(), result) << picture;
    }
    EXPECT_EQ(Info(m_player).playericon(), "image_player_size1_4.png");
}

TEST_F(Server, KeepsTheNewestGiftsWhileThePlayerIsAway) {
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

TEST_F(Server, KeepsUnclaimedGiftsWhenTheClockWasWrong) {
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

TEST_F(Server, RewardsAJigsawByItsTime) {
    UnlockAllScenes();
    struct {
        int seconds, pauses;
        int replyDelay;     // seconds until the reply to a resume request restarts the client's clock
        int reward, coins;  // The reward is in coins, but in the last case in energy.
        const char* what;
    } cases[] = {{20, 0, 0, 100, 100, "within the first time limit"},
                 {45, 0, 0, 50, 50, "within the second time limit"},
                 {45, 9, 0, 50, 50, "pauses must not improve the reward"},
                 {115, 30, 2, 1, 0, "slow replies must not cause a time-out"}};
    for (auto& c : cases) {
        CSEnterRequest enter;
        enter.set_sceneid(World::jigsaw);
        EXPECT_EQ(m_player.Send<SCEnterResponse>(enter).result(), 0);
        m_player.Send(CSStartRequest());
        PassTimeOnline(c.seconds);
        for (int i = 0; i < c.pauses; ++i) {
            m_player.Send(CSSuspendRequest());
            PassTimeOnline(20);
            m_player.Send(CSResumeRequest());
            PassTimeOnline(c.replyDelay);
        }
        int before = Info(m_player).coin();
        CSFinishRequest finish;
        finish.set_sceneid(World::jigsaw);
        finish.set_result(1);
        for (int claim = 0; claim < 2; ++claim)
            EXPECT_EQ(m_player.Send<SCFinishResponse>(finish).rewards(0).num(), c.reward) << c.what;
        EXPECT_EQ(Info(m_player).coin(), before + c.coins) << c.what;
    }
}

TEST_F(Server, RefundsTheTicketOfAnInterruptedJigsaw) {
    UnlockAllScenes();
    CSEnterRequest enter;
    enter.set_sceneid(World::jigsawWithTicket);
    CSStartRequest start;
    CSSuspendRequest pause;
    CSQuitRequest quit;
    CSFinishRequest finish;
    finish.set_sceneid(World::jigsawWithTicket);
    finish.set_result(1);
    struct {
        const char* when;
        std::vector<const google::protobuf::Message*> requests;
        int seconds, paid;  // paid: the number of tickets
    } cases[] = {{"before it started", {}, 0, 0},
                 {"in the middle", {&start}, 60, 0},
                 {"in a long pause", {&start, &pause}, 600, 0},
                 {"after the player quit", {&start, &quit}, 0, 1},
                 {"just after its time limit of 120 s", {&start}, 124, 1},
                 {"long after its time limit", {&start}, 600, 1},
                 {"when it was finished", {&start, &finish}, 0, 1},
                 {"when it was finished, and its start request arrived last", {&finish, &start}, 0, 1}};
    for (auto& c : cases) {
        Give(World::badge, 2);  // Badges are the tickets of this jigsaw.
        int before = PropCount(World::badge);
        EXPECT_EQ(m_player.Send<SCEnterResponse>(enter).result(), 0);
        for (auto* request : c.requests) m_player.Send(*request);
        PassTimeOnline(c.seconds);
        m_player.PassTime(3600);
        for (int logins = 0; logins < 2; ++logins) {
            m_player.LogIn(m_player.identity);
            EXPECT_EQ(PropCount(World::badge), before - c.paid) << c.when;
        }
        EXPECT_TRUE(m_player.Send<SCFinishResponse>(finish).result() != 0 || PropCount(World::badge) < before)
            << c.when << ": must not be finished without a ticket";
    }
}

TEST_F(Server, ScoresAnIncidentByTheOfficersKeywords) {
    CSEventEnterRequest enter;
    enter.set_eventid(World::incident);
    EXPECT_EQ(m_player.Send<SCEventEnterResponse>(enter).result(), SCENE_LOCKED)
        << "must be locked, as no task requires this incident";
    UnlockAllScenes();
    int energy = Info(m_player).vit();
    for (int attempt = 0; attempt < 2; ++attempt)  // as if the first reply was lost
        EXPECT_EQ(m_player.Send<SCEventEnterResponse>(enter).result(), 0);
    EXPECT_EQ(Info(m_player).vit(), energy - 10);
    auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest());
    CSEventPhaseFeedbackRequest phase;
    phase.set_eventid(World::incident);
    phase.set_phaseid(1);
    phase.set_playerofficerid(officers.officers(0).playerofficerid());
    constexpr int perfectPhase = 1;                // A phase is either perfect or not.
    for (int attempt = 0; attempt < 2; ++attempt)  // as if the first reply was lost
        EXPECT_EQ(m_player.Send<SCEventPhaseFeedbackResponse>(phase).valuation(), perfectPhase);
    phase.set_phaseid(2);
    EXPECT_NE(m_player.Send<SCEventPhaseFeedbackResponse>(phase).result(), 0)
        << "must not send the same officer to two phases";
    phase.set_playerofficerid(officers.officers(1).playerofficerid());
    EXPECT_EQ(m_player.Send<SCEventPhaseFeedbackResponse>(phase).score(), 100);

    CSEventRewardRequest claim;
    claim.set_eventid(World::incident);
    int before = Info(m_player).coin();
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_EQ(m_player.Send<SCEventRewardResponse>(claim).valuation(), perfect);
    EXPECT_EQ(Info(m_player).coin(), before + 10);
}

TEST_F(Server, RewardsAnIncidentByTheNumberOfMatchingKeywords) {
    UnlockAllScenes();
    auto officer = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest()).officers(0);
    struct {
        int event, outcome, coins;
    } cases[] = {{World::matchingIncident, perfect, 10},
                 {World::halfMatchingIncident, passed, 10},
                 {World::hopelessIncident, lost, 0}};
    for (auto& c : cases) {
        int before = Info(m_player).coin();
        CSEventEnterRequest enter;
        enter.set_eventid(c.event);
        m_player.Send(enter);
        CSEventPhaseFeedbackRequest phase;
        phase.set_eventid(c.event);
        phase.set_phaseid(c.event);  // These incidents have one phase, with the same id.
        phase.set_playerofficerid(officer.playerofficerid());
        m_player.Send(phase);
        CSEventRewardRequest claim;
        claim.set_eventid(c.event);
        EXPECT_EQ(m_player.Send<SCEventRewardResponse>(claim).valuation(), c.outcome) << c.event;
        EXPECT_EQ(Info(m_player).coin(), before + c.coins) << c.event;
    }
}

// The first officer adds time and then has a cooldown, the second one lights dark scenes.
TEST_F(Server, UsesOnlySkillsThatAreReadyAndUseful) {
    UnlockAllScenes();
    auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest()).officers();
    for (int64_t scene : {World::scene, World::dark}) {
        CSSceneEnterRequest enter;
        enter.set_sceneid(scene);
        for (auto& officer : officers) enter.add_officerids(officer.playerofficerid());
        m_player.Send(enter);
        m_player.Send(CSSceneStartRequest());
        std::map<int64_t, int> skillUses;  // by skill id; 0 if no officer could help
        if (scene == World::dark) {
            EXPECT_EQ(m_player.Send<SCSkillTimerEmitResp>(CSSkillTimerEmitReq()).skillid(), World::lightSkill)
                << "must be preferred in the dark";
            PassTimeOnline(10);
        }
        for (int i = 0; i < 10; ++i) {
            ++skillUses[m_player.Send<SCSkillTimerEmitResp>(CSSkillTimerEmitReq()).skillid()];
            PassTimeOnline(10);
        }
        if (scene == World::scene)
            // In 100 s, a skill with a cooldown of 50 s can be used twice.
            EXPECT_THAT(skillUses,
                        testing::ElementsAre(testing::Pair(0, 8), testing::Pair(World::extraTimeSkill, 2)));
        else
            EXPECT_GE(skillUses[World::lightSkill], 8);
    }
}

TEST_F(Server, LimitsPurchasesInTheMarket) {
    using enum QuarinGame::EUNM_BASE_REWARD;
    for (auto money : {E_COIN, E_CASH}) AddAttribute(static_cast<int>(money), 2000);
    MarketRequest list;
    list.set_category(BLACK);
    auto offer = m_player.Send<MarketResponse>(list).marketitems(0);
    CSMarketItemRequest request;  // for the cheapest offer of a prop
    request.set_propid(offer.sellid());
    auto cheapest = m_player.Send<SCMarketItemResponse>(request).marketitems();
    EXPECT_EQ(cheapest.id(), offer.id());
    EXPECT_FALSE(cheapest.discountinfo().discounticon().empty());
    MarkeBuyRequest buy;
    EXPECT_GT(offer.id(), INT32_MAX)
        << "must exceed 32 bits, so that tests notice a client that truncates ids";
    buy.set_marketitemid(offer.id());
    buy.set_count(offer.buylimit() + 1);
    EXPECT_EQ(m_player.Send<MarkeBuyResponse>(buy).responsestatus().code(), MARKET_BUY_LIMIT);
    buy.set_count(1);
    auto before = Info(m_player);
    int countBefore = PropCount(offer.sellid());
    EXPECT_FALSE(m_player.Send<MarkeBuyResponse>(buy).has_responsestatus());
    auto after = Info(m_player);
    EXPECT_EQ(before.coin() + before.cash() - after.coin() - after.cash(),
              offer.discountinfo().discountcost());
    EXPECT_EQ(PropCount(offer.sellid()), countBefore + offer.sellcount());
    EXPECT_EQ(m_player.Send<MarketResponse>(list).marketitems(0).buylimit(), offer.buylimit() - 1);
}

TEST_F(Server, RenewsTheBlackMarketWhenTheClockIsSetBack) {
    constexpr int year = 365 * 24 * 3600;  // in seconds
    MarketRequest list;
    list.set_category(BLACK);
    m_player.PassTime(year);
    m_player.Send(list);
    m_player.PassTime(-year);
    auto next = m_player.Send<MarketResponse>(list).marketblack().nextupdatetime();
    constexpr int64_t updateMillis = 6 * 3600 * 1000;
    EXPECT_LE(next - TestClient::now, updateMillis);
}

TEST_F(Server, DrawsPrizesFromTheCurrentWheel) {
    LottoRequest request;
    request.set_costtype(COST_COIN);
    auto wheel = m_player.Send<LottoResponse>(request);
    EXPECT_EQ(wheel.items_size(), 14);
    LottoBuyRequest spin;
    spin.set_lottoid(wheel.lottoid());
    auto won = m_player.Send<LottoBuyResponse>(spin);
    EXPECT_FALSE(won.has_responsestatus());
    EXPECT_EQ(wheel.items(static_cast<int>(won.id()) - 1).propid(), won.props(0).propid());
    spin.set_lottoid(wheel.lottoid() + 1);
    EXPECT_TRUE(m_player.Send<LottoBuyResponse>(spin).has_responsestatus());
}

TEST_F(Server, RefillsTheWheelDailyAndAfterItsSpecialPrize) {
    LottoRequest request;
    request.set_costtype(COST_COIN);
    auto wheel = m_player.Send<LottoResponse>(request);
    auto fetchedNewWheel = [&] {
        auto old = std::exchange(wheel, m_player.Send<LottoResponse>(request));
        return old.lottoid() != wheel.lottoid();
    };
    EXPECT_FALSE(fetchedNewWheel());
    m_player.PassTime(24 * 3600);
    EXPECT_TRUE(fetchedNewWheel());

    LottoBuyRequest spin;
    spin.set_lottoid(wheel.lottoid());
    for (bool isSpecial = false; !isSpecial;) {
        EXPECT_FALSE(fetchedNewWheel());
        auto won = m_player.Send<LottoBuyResponse>(spin);
        ASSERT_FALSE(won.has_responsestatus());
        isSpecial = wheel.items(static_cast<int>(won.id()) - 1).special();
    }
    EXPECT_FALSE(m_player.Send<LottoBuyResponse>(spin).has_responsestatus())
        << "must still accept the old wheel, which the player sees until the next LottoRequest";
    EXPECT_TRUE(fetchedNewWheel());
}

TEST_F(Server, MakesSearchesFreeForALimitedTime) {
    CSSkillEmitRequest use;
    use.set_propid(World::coffee);
    use.set_count(1);
    auto refused = m_player.Send<SCSkillEmitResponse>(use);
    EXPECT_EQ(refused.result(), denied);
    EXPECT_EQ(refused.propid(), World::coffee) << "must be set, as the client matches refusals by this id";
    Give(World::coffee, 1);
    EXPECT_EQ(m_player.Send<SCSkillEmitResponse>(use).result(), granted);
    int before = Info(m_player).vit();
    EXPECT_EQ(Search().vitconsume(), 0);
    EXPECT_EQ(Info(m_player).vit(), before);
    m_player.PassTime(601);
    CSSearchSceneSelectOfficerReq choice;
    auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest());
    choice.add_officerids(officers.officers(0).playerofficerid());
    EXPECT_EQ(m_player.Send<SCSearchSceneSelectOfficerResp>(choice).vitconsume(), 8);
    EXPECT_EQ(Search().vitconsume(), 8);
}

TEST_F(Server, UsesOnlyOnePropToFillTheEnergy) {
    Search();
    Give(World::picnic, 3);
    CSSkillEmitRequest use;
    use.set_propid(World::picnic);
    use.set_count(3);
    EXPECT_EQ(m_player.Send<SCSkillEmitResponse>(use).result(), granted);
    EXPECT_EQ(Info(m_player).vit(), fullEnergy);
    EXPECT_EQ(PropCount(World::picnic), 2);
}

// A prop has no effect if the search ends within a second of its use.
TEST_F(Server, RefundsAPropThatHadNoEffect) {
    Give(World::tool, 9);
    Give(World::finder, 9);
    auto use = [&](int64_t prop) {
        CSSkillEmitRequest request;
        request.set_propid(prop);
        request.set_count(1);
        request.set_inoroutscene(IN_SCENE);
        return m_player.Send<SCSkillEmitResponse>(request).result() == granted;
    };
    struct {
        const char* what;
        int64_t prop;
        int seconds;  // from the use of the prop to the last find
        int used;     // how many props are gone afterwards
    } cases[]{{"used just before the last find", World::tool, 0, 0},
              {"used long before the last find", World::tool, 5, 1},
              {"may itself have made the last find", World::finder, 0, 1}};
    for (auto& [what, prop, seconds, used] : cases) {
        Search();
        int before = PropCount(prop);
        EXPECT_TRUE(use(prop)) << what;
        m_player.PassTime(seconds);
        ClaimSearch();
        EXPECT_EQ(PropCount(prop), before - used) << what;
        EXPECT_FALSE(use(prop)) << "must be refused after the search";
        EXPECT_EQ(PropCount(prop), before - used) << what;
    }
}

TEST_F(Server, ChargesForEachNewNameButTheFirst) {
    for (auto [name, price] : {std::pair("Holmes", 0), {"Holmes", 0}, {"Watson", 1}, {"Watson", 0}}) {
        int before = Info(m_player).cash();
        CSRenameRequest rename;
        rename.set_newname(name);
        EXPECT_EQ(m_player.Send<SCRenameResponse>(rename).result(), 0);
        EXPECT_EQ(before - Info(m_player).cash(), price) << name;
    }
}

// The client doesn't wait for a reply before its next request, so they can arrive out of order.
TEST_F(Server, KeepsTutorialProgressWhenRequestsArriveOutOfOrder) {
    for (auto* mask : {"7", "3"}) {
        CSPlayerGuildUpdateRequest update;
        update.set_guild(mask);
        m_player.Send(update);
    }
    EXPECT_EQ(m_player.Send<SCPlayerGuildResponse>(CSPlayerGuildRequest()).guild(), "7");
}

// A name can have 20 UTF-16 units. An emoji has two, and a Chinese character counts as two.
TEST_F(Server, MeasuresNamesAsTheClientDoes) {
    std::string twenty = "Inspector Marmaladee";
    for (auto& [name, code] : {std::pair<std::string, int>{twenty, 0},
                               {twenty + "e", PLAER_NAME_TOO_LONG},
                               {"ééééééééééééééé", 0},
                               {"盐灯湾的海港侦探社长", 0},
                               {"盐灯湾的海港侦探社长们", PLAER_NAME_TOO_LONG},
                               {"🕵🕵🕵🕵🕵🕵🕵🕵🕵🕵", 0},
                               {"🕵🕵🕵🕵🕵🕵🕵🕵🕵🕵🕵", PLAER_NAME_TOO_LONG},
                               {" \u3000", PLAER_NAME_NULL}}) {
        TestClient player(m_server);
        player.LogIn();
        CSRenameRequest rename;
        rename.set_newname(name);
        EXPECT_EQ(player.Send<SCRenameResponse>(rename).result(), code) << name;
    }
}

TEST_F(Server, CreditsEachReceiptOnce) {
    CSGooglePayChargeRequest purchase;
    purchase.set_jsondata(R"({"orderId":"4711","productId":"purse"})");
    int before = Info(m_player).cash();
    for (int claim = 0; claim < 2; ++claim) {
        auto reply = m_player.Send<SCGooglePayChargeResponse>(purchase);
        EXPECT_FALSE(reply.has_responsestatus());
        EXPECT_EQ(reply.productid(), "purse");
        EXPECT_EQ(Info(m_player).cash(), before + 60);
    }
    TestClient other(m_server);
    other.LogIn();
    EXPECT_EQ(other.Send<SCGooglePayChargeResponse>(purchase).responsestatus().code(), GOOGLE_CHARGE_REPEAT);
    for (auto* forged :
         {"", "[]", R"({"orderId":7,"productId":"purse"})", R"({"orderId":"8","productId":"moon"})"}) {
        purchase.set_jsondata(forged);
        EXPECT_EQ(m_player.Send<SCGooglePayChargeResponse>(purchase).responsestatus().code(),
                  GOOGLE_CHARGE_TOKEN)
            << forged;
    }
}

TEST_F(Server, AnnouncesAnActivityAndItsRewardOnce) {
    EXPECT_THAT(FetchPushes(), testing::Not(testing::Contains(MessageDefine::SCActivityNewResponse)));
    m_player.PassTime(30 * 24 * 3600);  // until after the activity's start in February
    m_player.Send(CSPingRequest());     // The next ping delivers the notification.
    EXPECT_THAT(FetchPushes(), testing::Contains(MessageDefine::SCActivityNewResponse));
    EXPECT_THAT(FetchPushes(), testing::Not(testing::Contains(MessageDefine::SCActivityNewResponse)));

    auto list = [&] { return m_player.Send<SCActivityBaseListResponse>(CSActivityBaseListRequest()); };
    ASSERT_EQ(list().baseinfos_size(), 1);
    EXPECT_EQ(list().baseinfos(0).endtime() - list().baseinfos(0).starttime(),
              int64_t{1065} * 24 * 3600 * 1000)
        << "must be the days from February 2027 to the end of 2029";
    CSActivityRewardRequest claim;
    claim.set_id(1);
    EXPECT_TRUE(m_player.Send<SCActivityRewardResponse>(claim).has_responsestatus())
        << "must be refused while the collection is incomplete";
    for (bool completesCollection : {true, false}) {  // The first search drops the missing coffee.
        Search();
        EXPECT_THAT(FetchPushes(), testing::Not(testing::Contains(MessageDefine::SCActivityNewResponse)))
            << "must wait until the search is won";
        ClaimSearch();
        auto pushes = FetchPushes();
        EXPECT_EQ(std::count(pushes.begin(), pushes.end(), MessageDefine::SCActivityNewResponse),
                  completesCollection)
            << "must be sent once, when the collection becomes complete";
    }
    EXPECT_FALSE(m_player.Send<SCActivityRewardResponse>(claim).has_responsestatus());
    EXPECT_EQ(list().baseinfos_size(), 0) << "must be hidden after its reward was claimed";
    EXPECT_EQ(m_player.Send<SCActivityRewardResponse>(claim).responsestatus().code(), ACHIEVEMENT_SUBMITTED);
    constexpr double year = 365 * 24 * 3600;
    m_player.PassTime(3 * year);
    ASSERT_EQ(list().baseinfos_size(), 1) << "must be repeated after its end";
    EXPECT_GT(list().baseinfos(0).endtime(), m_player.now);
}

// The client hides its red dot for new rewards when the player opens the list of activities. So if another
// reward is waiting after a claim, the server must notify the client again.
TEST(ServerActivities, AnnounceTheNextRewardAfterAClaim) {
    using namespace QuarinGame;
    World world;
    world.tables.Add(ConfActivityBase{
        .id = 2, .activeId = 2, .endTime = "2030-01-01 00:00:00", .startTime = "2027-02-01 00:00:00"});
    world.tables.Add(
        ConfActiveDrop{.id = 2, .rewardid = World::badge, .propids = {World::pizza}, .nums = {1}});
    GameServer server(InTestMode(world.Arguments()));
    TestClient player(server);
    player.LogIn();
    player.PassTime(30 * 24 * 3600);
    for (int prop : {World::tool, World::coffee, World::pizza}) {
        GmAddProp add;
        add.set_propid(prop);
        add.set_count(1);
        player.Send(add);
    }
    // Discards the notification of the new activities. A ping only delivers what earlier requests caused.
    player.Send(CSPingRequest());
    player.Send(CSPingRequest());
    for (int activity : {1, 2}) {
        CSActivityRewardRequest claim;
        claim.set_id(activity);
        EXPECT_FALSE(player.Send<SCActivityRewardResponse>(claim).has_responsestatus());
        auto ping = player.Send<SCPingResponse>(CSPingRequest());
        EXPECT_EQ(ping.content_size(), activity == 1) << "must notify only while another reward is waiting";
    }
}

TEST_F(Server, HasBuiltInPlayersWhoAcceptEveryFriendRequest) {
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

TEST_F(Server, HasBuiltInPlayersWhoReturnEveryGiftWithAMail) {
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

TEST_F(Server, AppliesTheBenefitsOfTheWornTitle) {
    int seconds = Search().seconds(), coins = ClaimSearch().outputcoin();
    CSTitleActiveRequest wear;
    wear.set_titleid(1);  // New players have this title.
    EXPECT_FALSE(m_player.Send<SCTitleActiveResponse>(wear).has_status());
    EXPECT_EQ(m_player.Send<SCTitleGetResponse>(CSTitleGetRequest()).title().titleid(), 1);
    EXPECT_EQ(Search().seconds(), seconds + 7);
    EXPECT_EQ(ClaimSearch().outputcoin(), coins * 3 / 2);  // 50 % more
    wear.set_titleid(2);
    EXPECT_TRUE(m_player.Send<SCTitleActiveResponse>(wear).has_status());
}

// The player may be away for years, and the clock may be wrong.
TEST_F(Server, KeepsAnExpiredMailUntilItsRewardIsClaimed) {
    constexpr int year = 365 * 24 * 3600;
    auto mails = [&] { return m_player.Send<SCEmailListResponse>(CSEmailListRequest()).emails(); };
    constexpr int week = 7 * 24 * 3600;
    int64_t deadline = mails()[0].deadline();
    m_player.PassTime(week);
    EXPECT_EQ(mails()[0].deadline(), deadline) << "must only be extended when the mail is about to expire";
    for (int seconds : {year, -2 * year, 2 * year}) {
        m_player.PassTime(seconds);
        ASSERT_EQ(mails().size(), 1);
        EXPECT_GT(mails()[0].deadline(), m_player.now + week * 1000ll)
            << "must stay visible during a session of several days";
    }
    CSEmailRewardRequest claim;
    claim.set_id(mails()[0].id());
    EXPECT_EQ(m_player.Send<SCEmailRewardResponse>(claim).result(), 0);
    EXPECT_EQ(mails().size(), 0);
}

TEST_F(Server, RewardsEachMailOnce) {
    auto mail = m_player.Send<SCEmailListResponse>(CSEmailListRequest()).emails(0);
    int64_t prop = mail.rewards(0).propid();
    int countBefore = PropCount(prop);
    CSEmailRewardRequest claim;
    claim.set_id(mail.id());
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_EQ(m_player.Send<SCEmailRewardResponse>(claim).id(), mail.id());
    EXPECT_EQ(PropCount(prop), countBefore + mail.rewards(0).count());
    CSEmailReadRequest read;
    read.set_id(mail.id());
    EXPECT_EQ(m_player.Send(read), 0);
    constexpr int claimed = 2;
    EXPECT_EQ(m_player.Send<SCEmailListResponse>(CSEmailListRequest()).emails(0).status(), claimed);
}

TEST(ServerFile, KeepsPlayersAcrossARestart) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    auto address = server.Address();
    TestClient player(server);
    player.LogIn();
    player.Send(CSPlayerCheckInReq());

    server.Stop();
    EXPECT_FALSE(Platform::Http::Post(address + "/ping/ping", {}, "").Succeeded());
    server.Start();
    EXPECT_EQ(server.Address(), address);
    EXPECT_EQ(player.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq()).status(), claimedToday);
}

TEST(ServerFile, IsWrittenOnlyWhenSomethingChanged) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    TestClient player(server);
    player.LogIn();
    for (int i = 0; i < 3; ++i) player.Send(CSPingRequest());
    // SQLite appends each change to this log.
    auto size = [&] { return std::filesystem::file_size(file + "-wal"); };
    auto before = size();
    for (int i = 0; i < 20; ++i) {
        player.PassTime(4);
        player.Send(CSPingRequest());
        player.Send(CSPlayerInfoRequest());
    }
    EXPECT_EQ(size(), before);
}

// Players back up their progress by copying this one file, without SQLite's log.
TEST(ServerFile, IsCompleteAfterTheServerHasExited) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    TestClient player(server);
    player.LogIn();
    server.Stop();
    for (auto* suffix : {"-wal", "-shm"}) std::filesystem::remove(file + suffix);
    server.Start();
    player.LogIn(player.identity);
    EXPECT_NE(player.token, "");
}

TEST(ServerFile, WaitsForTheLockOfAnotherServer) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    QuarinGame::SqliteDatabase other(file);
    other.Open();
    other.ExecuteScript("BEGIN IMMEDIATE;");
    GameServer server(InTestMode(world.Arguments(file)));
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    other.ExecuteScript("COMMIT;");
    TestClient player(server);
    player.LogIn();
    EXPECT_NE(player.token, "");
}

// Simulates a file system without shared mappings, for this process and its children: a system call filter
// lets mmap fail if its flags (argument 3) contain MAP_SHARED and its file descriptor (argument 4) isn't -1.
static void ForbidSharedFileMappings() {
    auto argument = [](int number) {
        return static_cast<uint32_t>(offsetof(seccomp_data, args) + 8 * static_cast<size_t>(number));
    };
    sock_filter steps[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                           BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_mmap, 0, 5),
                           BPF_STMT(BPF_LD | BPF_W | BPF_ABS, argument(3)),
                           BPF_JUMP(BPF_JMP | BPF_JSET | BPF_K, MAP_SHARED, 0, 3),
                           BPF_STMT(BPF_LD | BPF_W | BPF_ABS, argument(4)),
                           BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, 0xffffffff, 1, 0),  // memory without a file
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | ENODEV),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)};
    sock_fprog filter{std::size(steps), steps};
    ASSERT_EQ(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0), 0);
    ASSERT_EQ(prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &filter), 0);
}

TEST(ServerFile, WorksWithoutSharedMemoryMappings) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    TestClient player(server);
    player.LogIn();
    player.Send(CSPlayerCheckInReq());
    server.Crash();
    server.Stop();  // Start() needs this even after a crash.
    ASSERT_GT(std::filesystem::file_size(file + "-wal"), 0)
        << "the progress must still be in the log, which needs shared memory";

    ForbidSharedFileMappings();
    server.Start();
    GameServer otherServer(InTestMode(world.Arguments(file)));
    TestClient otherPlayer(otherServer);
    otherPlayer.LogIn();
    EXPECT_EQ(player.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq()).status(), claimedToday);
    server.Crash();
    server.Stop();
    server.Start();
    player.LogIn(otherPlayer.identity);
    EXPECT_NE(player.token, "") << "must find the account that the other server has created";
}

TEST(ServerFile, IsUpgradedFromTheFirstVersion) {
    World world;
    std::string file = world.contentFolder + "/players.db", latest = world.contentFolder + "/latest.db";
    TestClient player = [&] {
        GameServer server(InTestMode(world.Arguments(latest)));
        TestClient player(server);
        player.LogIn();
        player.Send(CSPlayerCheckInReq());
        return player;
    }();
    QuarinGame::SqliteDatabase players(file);
    players.Open();
    players.ExecuteScript(
        "CREATE TABLE player (id INTEGER PRIMARY KEY, identity BLOB UNIQUE, social BLOB, state BLOB);"
        "CREATE INDEX bySocial ON player (social);"
        "CREATE TABLE session (token BLOB PRIMARY KEY, player INTEGER, ended INTEGER);"
        "CREATE TABLE feedback (player INTEGER, time INTEGER, text BLOB);"
        "CREATE TABLE receipt (number BLOB PRIMARY KEY, player INTEGER);"
        "ATTACH '" +
        latest +
        "' AS latest;"
        "INSERT INTO player SELECT id, identity, social, state FROM latest.player;");
    players.Close();

    GameServer server(InTestMode(world.Arguments(file)));
    TestClient reconnected(server);
    reconnected.LogIn(player.identity);
    EXPECT_EQ(reconnected.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq()).status(), claimedToday);
}

// The server is running during the upgrade, and exits at the next request.
TEST(ServerFile, IsRefusedAfterAnUpgradeByANewerVersion) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    server.UseForClient();  // makes RestartIfCrashed() below refer to this server
    QuarinGame::SqliteDatabase players(file);
    players.Open();
    players.ExecuteScript("PRAGMA user_version = 1000;");
    players.Close();
    EXPECT_FALSE(Platform::Http::Post(server.Address() + "/ping/ping", {}, "").Succeeded());
    std::string reason;
    for (int attempt = 0; attempt < 500 && reason.empty(); ++attempt) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));  // until the process is gone
        reason = QuarinGame::GameHooks::LocalServer::RestartIfCrashed();
    }
    EXPECT_EQ(reason, "login.newer_progress");  // the key of the text that the client shows
    auto bytes = [&] { return Platform::Folder(world.contentFolder).Read("players.db"); };
    auto before = bytes();
    EXPECT_EQ(QuarinGame::GameHooks::LocalServer::RestartIfCrashed(), "login.newer_progress");
    EXPECT_EQ(bytes(), before) << "must not change the newer file";
}

// A limit for the size of files simulates the full disk: writing fails, but reading still works.
TEST(ServerFile, SurvivesAFullDisk) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    rlimit normal, full;
    getrlimit(RLIMIT_FSIZE, &normal);
    full = {400'000, normal.rlim_max};  // in bytes
    signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    GameServer server(InTestMode(world.Arguments(file)));
    setrlimit(RLIMIT_FSIZE, &normal);  // The server has inherited the limit, and keeps it until its restart.

    TestClient player(server);
    player.LogIn();
    GmAddAttr unlockScenes;
    unlockScenes.set_type(masterKey);
    unlockScenes.set_count(1);
    player.Send(unlockScenes);
    GmAddAttr diamonds;  // Renaming costs one each time.
    diamonds.set_type(static_cast<int>(QuarinGame::EUNM_BASE_REWARD::E_CASH));
    diamonds.set_count(1000);
    player.Send(diamonds);
    GmAddProp parcel;
    parcel.set_propid(World::parcel);
    parcel.set_count(1);
    player.Send(parcel);
    CSCartoonEnterRequest comic;
    comic.set_sceneid(World::comic);
    player.Send(comic);

    CSRenameRequest rename;
    std::string confirmed;
    int code = 0;
    for (int i = 0; code == 0 && i < 1000; ++i) {
        rename.set_newname("Number " + std::to_string(i));
        code = player.Send<SCRenameResponse>(rename).result();
        if (code == 0) confirmed = rename.newname();
    }
    EXPECT_EQ(code, CANNOT_WRITE);
    auto name = [&] { return player.Send<SCPlayerInfoResponse>(CSPlayerInfoRequest()).playername(); };
    EXPECT_EQ(name(), confirmed);
    EXPECT_EQ(player.Send(CSPingRequest()), MessageDefine::SCPingResponse);

    // These replies have no status code. The client gets an HTTP error instead, and tries again.
    CSDropReq open;
    open.set_propid(World::parcel);
    open.set_count(1);
    CSCartoonRewardRequest comicReward;
    CSPlayerCheckInReq dailyReward;
    CSPlayerRenewIconReq picture;
    picture.set_newicon("image_player_size1_1.png");
    for (const google::protobuf::Message* claim : std::initializer_list<const google::protobuf::Message*>{
             &open, &comicReward, &dailyReward, &picture}) {
        auto path = "/" + EngineCore::MessageTargetDefine::GetServerUrl(*claim);
        auto reply = Platform::Http::Post(server.Address() + path, {{"accessToken", player.token}},
                                          claim->SerializeAsString());
        EXPECT_EQ(reply.status, 507) << path;
        EXPECT_EQ(reply.body, "") << path;
    }
    server.Stop();
    server.Start();
    EXPECT_EQ(name(), confirmed);
    EXPECT_GT(player.Send<SCDropResp>(open).dropinfos_size(), 0);
    EXPECT_EQ(player.Send<SCCartoonRewardReqsponse>(comicReward).coin(), 60);
}

TEST(ServerFile, CausesAnHttpErrorWhenItIsDamaged) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    TestClient player(server);
    player.LogIn();
    QuarinGame::SqliteDatabase damaged(file);
    damaged.Open();
    damaged.ExecuteScript("DROP TABLE player");
    auto reply =
        Platform::Http::Post(server.Address() + "/player/info/info", {{"accessToken", player.token}}, "");
    EXPECT_EQ(reply.status, 507);
}

// The server must not replace a damaged state by a new one: some of its data might still be recovered.
TEST(ServerFile, RejectsPlayersWhoseStateIsDamaged) {
    World world;
    std::string file = world.contentFolder + "/players.db";
    GameServer server(InTestMode(world.Arguments(file)));
    TestClient player(server);
    player.LogIn();
    server.Stop();
    QuarinGame::SqliteDatabase damaged(file);
    damaged.Open();
    damaged.ExecuteScript("UPDATE player SET state = x'ff' WHERE id = (SELECT max(id) FROM player)");
    server.Start();
    EXPECT_EQ(player.Send(CSPlayerInfoRequest()), MessageDefine::ExceptionResponse);
}

// Here the player finishes all chapters before the next one is published.
TEST(ServerWithNewTables, UnlocksAChapterThatIsPublishedLater) {
    using namespace QuarinGame;
    World world;
    world.tables.Add(ConfChapter{.id = 2, .taskIds = {3}});
    world.tables.Add(
        ConfTask{.id = 3, .conditionDialogueId = 6, .triggerKey = World::afterTask, .triggerValue = "2"});
    GameServer server(InTestMode(world.Arguments(world.contentFolder + "/players.db")));
    TestClient player(server);
    auto publishChapters = [&](int32_t count) {
        server.Stop();
        world.tables.Set(ServiceSetting::OPEN_CHAPTERS, count);
        server.Start();
    };
    auto tasks = [&] { return player.Send<SCTaskIdListResponse>(CSTaskIdListRequest()).taskidinfos(); };
    auto states = [&] {
        std::vector<int> states;
        auto list = player.Send<SCChapterListResponse>(CSChapterListRequest());
        for (auto& chapter : list.chapters()) states.push_back(chapter.status());
        return states;
    };
    constexpr int open = 1, done = 2;
    publishChapters(1);
    player.LogIn();
    for (int task : {1, 2}) {
        GmFinishTask finish;
        finish.set_taskid(task);
        player.Send(finish);
        CSTaskCommitRequest commit;
        commit.set_playertaskid(tasks().at(0).playertaskid());
        EXPECT_EQ(player.Send<SCTaskCommitResponse>(commit).result(), 0);
    }
    EXPECT_THAT(states(), testing::ElementsAre(done));
    EXPECT_EQ(tasks().size(), 0) << "must not give tasks of a chapter that isn't published";

    publishChapters(2);
    player.Send(CSPingRequest());
    EXPECT_THAT(states(), testing::ElementsAre(done, open));
    EXPECT_EQ(tasks().size(), 1);
}

TEST(ServerWithNewTables, OffersARewardAgainWhenItsActivityGetsNewDates) {
    using namespace QuarinGame;
    World world;
    auto setDates = [&](const char* start, const char* end) {
        world.tables.RemoveAll<ConfActivityBase>();
        world.tables.Add(ConfActivityBase{.id = 1, .activeId = 1, .endTime = end, .startTime = start});
    };
    setDates("2026-12-01 00:00:00", "2027-02-01 00:00:00");
    GameServer server(InTestMode(world.Arguments(world.contentFolder + "/players.db")));
    TestClient player(server);
    player.LogIn();
    for (int prop : {World::tool, World::coffee}) {
        GmAddProp add;
        add.set_propid(prop);
        add.set_count(1);
        player.Send(add);
    }
    CSActivityRewardRequest claim;
    claim.set_id(1);
    EXPECT_FALSE(player.Send<SCActivityRewardResponse>(claim).has_responsestatus());
    constexpr double day = 24 * 3600;
    player.PassTime(60 * day);
    EXPECT_EQ(player.Send<SCActivityRewardResponse>(claim).responsestatus().code(), MARKET_OUT_TIME)
        << "must be refused after the activity's end";
    server.Stop();
    setDates("2027-12-01 00:00:00", "2028-02-01 00:00:00");
    server.Start();
    player.PassTime(305 * day);  // until January 2028
    EXPECT_EQ(player.Send<SCActivityBaseListResponse>(CSActivityBaseListRequest()).baseinfos_size(), 1);
}

TEST(ServerWithNewTables, FinishesAchievementsWhoseGoalIsLowered) {
    using namespace QuarinGame;
    World world;
    world.tables.Add(ConfTitle{.id = 2, .name = "regular"});
    constexpr int type = static_cast<int>(AchievementGoal::SignIn);  // counts claimed daily rewards
    // For the second and the third stage. The third one sets `finishtime` and gives the title in `nobility`.
    auto setGoal = [&](int32_t count) {
        world.tables.RemoveAll<ConfAchievement>();
        world.tables.Add(ConfAchievement{
            .id = 8, .progress3 = count, .progress2 = count, .progress1 = 1, .type = type, .nobility = "2"});
    };
    setGoal(2);
    GameServer server(InTestMode(world.Arguments(world.contentFolder + "/players.db")));
    TestClient player(server);
    player.LogIn();
    player.Send(CSPlayerCheckInReq());
    auto achievement = [&] {
        return player.Send<SCAchievementResponse>(CSAchievementRequest()).achievements(0);
    };
    auto titles = [&] { return player.Send<SCTitleResponse>(CSTitleRequest()).titles_size(); };
    auto firstStageTime = TestClient::now;
    EXPECT_EQ(achievement().finishtime1(), firstStageTime);
    EXPECT_EQ(achievement().finishtime(), 0);
    EXPECT_EQ(titles(), 1);  // the one that new players have

    server.Stop();
    setGoal(1);
    server.Start();
    player.PassTime(60);
    player.Send(CSPingRequest());
    auto changeTime = TestClient::now;
    player.PassTime(60);
    EXPECT_EQ(achievement().finishtime1(), firstStageTime);
    EXPECT_EQ(achievement().finishtime2(), changeTime);
    EXPECT_EQ(achievement().finishtime(), changeTime);
    EXPECT_EQ(titles(), 2);
}

TEST(ServerClock, BeginsTheDayAtLocalMidnight) {
    setenv("TZ", "ABC-10", 1);  // ten hours ahead: the test starts at 18:00, or 8:00 universal time
    World world;
    GameServer server(InTestMode(world.Arguments()));
    TestClient player(server);
    player.LogIn();
    auto status = [&] { return player.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq()).status(); };
    player.Send(CSPlayerCheckInReq());
    player.PassTime(6 * 3600 - 60);
    EXPECT_EQ(status(), claimedToday);
    player.PassTime(120);
    EXPECT_EQ(status(), unclaimedToday);
}

TEST(GameServer, SimulatesALoginFromAnotherDevice) {
    World world;
    Platform::Folders::Set("", world.contentFolder + "/working", world.contentFolder + "/settings",
                           world.contentFolder + "/data");
    GameServer server(InTestMode(world.Arguments()));
    EXPECT_FALSE(server.LogInElsewhere()) << "must fail while no account is stored";
    TestClient player(server);
    player.LogIn();
    QuarinGame::PlayerPrefTool::SetUsername(player.identity, QuarinGame::ENUM_LOGIN_TYPE::E_GUEST);
    EXPECT_TRUE(server.LogInElsewhere());
    EXPECT_EQ(player.Send(CSPingRequest()), MessageDefine::ExceptionRemoteLoginResponse);
}

TEST(ServerOutsideTestMode, RefusesRequestsThatItCannotVerify) {
    World world;
    GameServer server(world.Arguments());
    TestClient player(server);
    player.LogIn();
    auto before = player.Send<SCPlayerInfoResponse>(CSPlayerInfoRequest());
    GmAddAttr command;  // type 0: coins
    command.set_count(1000);
    player.Send(command);
    CSGooglePayChargeRequest purchase;
    purchase.set_jsondata(R"({"orderId":"1","productId":"purse"})");
    EXPECT_TRUE(player.Send<SCGooglePayChargeResponse>(purchase).has_responsestatus());
    CSFBLoginRequest login;
    login.set_fbid("1234");
    EXPECT_TRUE(player.Send<SCFBLoginResponse>(login).has_status());
    auto after = player.Send<SCPlayerInfoResponse>(CSPlayerInfoRequest());
    EXPECT_EQ(after.coin(), before.coin());
    EXPECT_EQ(after.cash(), before.cash());
}
