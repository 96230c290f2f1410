#include <algorithm>

#include "Achievements.h"
#include "Activities.h"
#include "Chapters.h"
#include "Drops.h"
#include "Handlers.h"
#include "Officers.h"
#include "Placement.h"
#include "Plays.h"
#include "Settings.h"
#include "Tasks.h"
#include "Titles.h"
#include "config/data/PlayMode.h"
#include "config/tables/OfficerTables.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "config/tables/ServiceTables.h"
#include "platform/system/Format.h"
#include "platform/system/Random.h"

namespace Server {

namespace {

// The officers whom the player has chosen for a search.
struct Team {
    int32_t energy = 0;   // what the search costs with them
    int32_t seconds = 0;  // its time limit
};

// After the tutorial was played, its mask lacks some bits of fullTutorialMask, but has a higher one for the
// last group. So compare the values, as the client does.
bool HasFinishedTutorial(const Player& player) {
    return Platform::ParseIntegerOrZero(player.state.tutorialmask()) >=
           Platform::ParseInteger(fullTutorialMask);
}

Team TeamOf(Player& player, const google::protobuf::RepeatedField<int64_t>& officers) {
    Team team{0, ValueOf(ServiceSetting::SEARCH_SECONDS) + TitleSeconds(player)};
    for (int i = 0; i < officers.size(); ++i) {
        // Each officer can be chosen only once.
        Demand(std::find(officers.begin(), officers.begin() + i, officers[i]) == officers.begin() + i,
               OFFICE_NO);
        auto& officer = OfficerOf(player, officers[i]);
        team.energy += officer.vitconsume();
        team.seconds += officer.secondgain();
    }
    if (Now() < player.state.freesearchesuntil()) team.energy = 0;
    return team;
}

void PreviewTeam(Player& player, const CSSearchSceneSelectOfficerReq& request,
                 SCSearchSceneSelectOfficerResp& reply) {
    auto team = TeamOf(player, request.officerids());
    reply.set_vitconsume(team.energy);
    reply.set_costseconds(team.seconds);
}

void Enter(Player& player, const CSSceneEnterRequest& request, SCSceneEnterResponse& reply) {
    auto row = ConfScene::Get(request.sceneid());
    Demand(bool(row), SCENE_NO);
    Demand(CanEnter(player, row->id), SCENE_LOCKED);
    Demand(request.officerids_size() > 0, SCENE_NOT_SELECT_OFFICER);
    auto team = TeamOf(player, request.officerids());
    bool repeatsExhibits =
        PlayMode(row->playMode).ItemFindingMode == SceneItemFindingMode::OneItemMultipleTime;
    auto& play = *player.state.mutable_search();
    auto exhibits =
        ChooseExhibits(/*placementFile=*/row->exhibitGroupId, row->exhibitTask, row->exhibitTotal,
                       repeatsExhibits, ExhibitsWantedFrom(player, row->id), /*recent=*/play.exhibits());
    Demand(!exhibits.toFind.empty(), SCENE_NO);
    // If the last search never started, the reply to Enter may have been lost: refund the energy.
    if (!play.hasstarted() && !play.isover()) player.Gain({.energy = play.energy()});
    // Too little energy must not block the tutorial or a task: there, a single officer takes what is left.
    if (request.officerids_size() == 1 &&
        (HasOpenTaskForScene(player, row->id) || !HasFinishedTutorial(player)))
        team.energy = std::min(team.energy, player.state.energy());
    player.Pay({.energy = team.energy});
    Prepare(play, row->id, team.seconds);
    play.set_energy(team.energy);
    *play.mutable_officers() = request.officerids();
    play.mutable_exhibits()->Add(exhibits.toFind.begin(), exhibits.toFind.end());
    auto drops = DropTableOf(row->dropId).Roll();
    drops += ActivityDrops(player, row->id);
    for (auto [prop, count] : drops.props) (*play.mutable_drops())[prop] = count;

    reply.mutable_taskexhibits()->CopyFrom(play.exhibits());
    reply.mutable_sceneexhibits()->Add(exhibits.decoration.begin(), exhibits.decoration.end());
    reply.set_vitconsume(team.energy);
    reply.set_seconds(play.seconds());
    *reply.mutable_officerids() = request.officerids();
    reply.set_isdropscene(!play.drops().empty());
    Write(play.drops(), *reply.mutable_dropitems());
}

void Begin(Player& player, const CSSceneStartRequest&, SCSceneStartResponse&) {
    Start(*player.state.mutable_search());
}
void Pause(Player& player, const CSSceneSuspendRequest&, SCSceneSuspendResponse&) {
    Suspend(*player.state.mutable_search());
}
void Unpause(Player& player, const CSSceneResumeRequest&, SCSceneResumeResponse&) {
    Resume(*player.state.mutable_search());
}
void Reconnect(Player& player, const CSSceneReconnectRequest& request, SCSceneReconnectResponse&) {
    ExcludeReportedGap(*player.state.mutable_search(), request.starttime(), request.endtime());
}
void Quit(Player& player, const CSSceneQuitRequest&, SCSceneQuitResponse&) { player.state.clear_search(); }

// Refunds a prop that was used less than a second before the last find, as it had no effect yet. Props that
// find exhibits by themselves may have made that find, and aren't refunded.
void RefundProp(Player& player, const Play& play) {
    constexpr int64_t effectDelay = 1000;  // in milliseconds
    auto tool = ConfProp::Get(play.lastprop());
    auto skill = tool ? ConfSkill::Get(tool->skillId) : nullptr;
    if (skill && skill->type != ConfSkill::AutoPick && Now() - play.lastpropused() < effectDelay)
        player.Gain({.props = {{tool->id, 1}}});
}

void ClaimReward(Player& player, const CSSceneRewardRequest& request, SCSceneRewardResponse& reply) {
    auto& play = *player.state.mutable_search();
    Demand(play.scene() && play.scene() == request.sceneid(), SCENE_NO);
    if (play.isover()) {  // already claimed, but the reply may have been lost
        reply.ParseFromString(play.reward());
        return;
    }
    Demand(IsInTime(play), SCENE_TIMTOUT);

    auto row = ConfScene::Get(play.scene());
    Demand(bool(row), SCENE_NO);
    auto goods = WithTitleBonus(
        player,
        {.coin = row->outputMoney, .cash = row->outputCash, .energy = row->outputVit, .exp = row->outputExp});
    goods.props.insert(play.drops().begin(), play.drops().end());
    Write(goods.props, *reply.mutable_giftitems());
    reply.set_sceneid(play.scene());
    reply.set_outputcoin(goods.coin);
    reply.set_outputcash(goods.cash);
    reply.set_outputvit(goods.energy);
    reply.set_outputexp(goods.exp);
    play.set_isover(true);
    play.set_reward(reply.SerializeAsString());

    RefundProp(player, play);
    GainSearchReward(player, goods);
    OnScenePlayed(player, play.scene());
    OnExhibitsFound(player, play.exhibits());
    AddProgress(player, AchievementGoal::SearchWon);
}

const Handlers registration{PreviewTeam, Enter, Begin, Pause, Unpause, Reconnect, Quit, ClaimReward};

}  // namespace

}  // namespace Server
