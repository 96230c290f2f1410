#include "server/ServerFixture.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

World::World() {
    using namespace QuarinGame;
    for (int level = 1; level < 10; ++level)
        tables.Add(
            Confetl{.id = level, .exp = 100 * level, .level = level, .rewardIds = {1}, .rewardNums = {2}});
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
        tables.Add(
            ConfAchievement{.id = type, .progress3 = 300, .progress2 = 200, .progress1 = 100, .type = type});

    tables.Add(ConfProp{.id = tool, .skillId = 1, .price = 20, .type = FunctionProp});
    tables.Add(ConfProp{.id = pizza, .skillId = 2, .price = 100, .type = EnergyProp});
    tables.Add(ConfProp{.id = badge, .price = 40, .type = PiecesProp});
    tables.Add(ConfProp{.id = parcel, .type = GiftBoxProp});
    // A parcel contains a pizza, and two draws of three badges each.
    tables.Add(ConfPropGiftItem0{.propGiftId = parcel, .count = 2, .rate = 1});
    tables.Add(ConfPropGiftItem1{.value = badge, .propGiftId = parcel, .count = 3, .rate = 1});
    tables.Add(ConfPropGiftItem2{.value = pizza, .propGiftId = parcel, .count = 1, .rate = 1});
    tables.Add(ConfSkill{.id = 1, .gain = 30, .type = ConfSkill::MoreSeconds, .phase = ConfSkill::OfAProp});
    tables.Add(ConfSkill{.id = 2, .gain = 20, .type = ConfSkill::MoreEnergy, .phase = ConfSkill::OfAMeal});
    tables.Add(ConfProp{.id = coffee, .skillId = 3, .price = 100, .type = EnergyProp});
    tables.Add(
        ConfSkill{.id = 3, .duration = 600, .type = ConfSkill::EndlessEnergy, .phase = ConfSkill::OfAMeal});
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
        tables.Add(
            ConfEvent{.id = event, .coinGain = 10, .perfectMark = 100, .passMark = 50, .phases = {event}});
    tables.Add(ConfEventPhase{.id = matchingIncident, .keyWords = {5, 7, 1}});
    tables.Add(ConfEventPhase{.id = halfMatchingIncident, .keyWords = {5, 7, 8}});
    tables.Add(ConfEventPhase{.id = hopelessIncident, .keyWords = {6, 7, 8}});

    tables.Add(ConfTask{
        .id = 1, .conditionSceneId = scene, .rewardCoin = 100, .triggerKey = byLevel, .triggerValue = "1"});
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

World::~World() { std::filesystem::remove_all(contentFolder); }

std::vector<std::string> World::Arguments(const std::string& players) const {
    return {"--players", players, "--tables", tables.Path(), "--content", contentFolder};
}

std::vector<std::string> InTestMode(std::vector<std::string> arguments) {
    arguments.push_back("--test");
    return arguments;
}

SCPlayerInfoResponse Info(TestClient& player) {
    return player.Send<SCPlayerInfoResponse>(CSPlayerInfoRequest());
}

int PropCount(TestClient& player, int64_t prop) {
    auto bag = player.Send<SCPlayerPropResponse>(CSPlayerPropRequest());
    for (auto& entry : bag.playerprops())
        if (entry.propid() == prop) return entry.count();
    return 0;
}

void AddAttribute(TestClient& player, int type, int count) {
    GmAddAttr command;
    command.set_type(type);
    command.set_count(count);
    player.Send(command);
}

void ServerFixture::Give(int64_t prop, int count) {
    GmAddProp command;
    command.set_propid(prop);
    command.set_count(count);
    m_player.Send(command);
}

void ServerFixture::PassTimeOnline(int seconds) {
    for (; seconds > 0; seconds -= 4) {
        m_player.PassTime(std::min(seconds, 4));
        m_player.Send(CSPingRequest());
    }
}

SCSceneEnterResponse ServerFixture::Search(bool startArrives) {
    CSSceneEnterRequest enter;
    enter.set_sceneid(World::scene);
    auto officers = m_player.Send<SCOfficerListResponse>(CSOfficerListRequest());
    enter.add_officerids(officers.officers(0).playerofficerid());
    auto scene = m_player.Send<SCSceneEnterResponse>(enter);
    if (startArrives) m_player.Send(CSSceneStartRequest());
    return scene;
}

SCSceneRewardResponse ServerFixture::ClaimSearch() {
    CSSceneRewardRequest request;
    request.set_sceneid(World::scene);
    return m_player.Send<SCSceneRewardResponse>(request);
}

std::vector<int> ServerFixture::FetchPushes() {
    std::vector<int> ids;
    auto ping = m_player.Send<SCPingResponse>(CSPingRequest());
    for (auto& push : ping.content()) ids.push_back(push.msgid());
    return ids;
}
