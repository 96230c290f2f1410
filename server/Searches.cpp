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

// In a search, the player looks for exhibits: objects that are hidden in a scene.

// The price and the time limit of a search, which depend on the officers whom the player has chosen.
struct SearchTerms {
    int32_t energy = 0, seconds = 0;
};

// tutorialmask has a bit for each finished group of steps. After the tutorial, it lacks some of the bits of
// fullTutorialMask, but has a higher one for the last group. So compare the values, as the client does.
bool HasFinishedTutorial(const Player& player) {
    return Platform::ParseIntegerOrZero(player.state.tutorialmask()) >=
           Platform::ParseInteger(fullTutorialMask);
}

SearchTerms TermsFor(Player& player, const google::protobuf::RepeatedField<int64_t>& officers) {
    SearchTerms terms{0, ValueOf(ServiceSetting::SEARCH_SECONDS) + SearchSecondsFromTitle(player)};
    for (int i = 0; i < officers.size(); ++i) {
        // Each officer can be chosen only once.
        Demand(std::find(officers.begin(), officers.begin() + i, officers[i]) == officers.begin() + i,
               OFFICE_NO);
        auto& officer = OfficerOf(player, officers[i]);
        terms.energy += officer.vitconsume();
        terms.seconds += officer.secondgain();
    }
    if (Now() < player.state.freesearchesuntil()) terms.energy = 0;
    return terms;
}

void PreviewTerms(Player& player, const CSSearchSceneSelectOfficerReq& request,
                  SCSearchSceneSelectOfficerResp& reply) {
    auto terms = TermsFor(player, request.officerids());
    reply.set_vitconsume(terms.energy);
    reply.set_costseconds(terms.seconds);
}

void Enter(Player& player, const CSSceneEnterRequest& request, SCSceneEnterResponse& reply) {
    auto row = ConfScene::Get(request.sceneid());
    Demand(bool(row), SCENE_NO);
    Demand(CanEnter(player, row->id), SCENE_LOCKED);
    Demand(request.officerids_size() > 0, SCENE_NOT_SELECT_OFFICER);
    auto terms = TermsFor(player, request.officerids());
    bool repeatsExhibits =
        PlayMode(row->playMode).ItemFindingMode == SceneItemFindingMode::OneItemMultipleTime;
    auto& search = *player.state.mutable_search();
    auto exhibits = ChooseExhibits(/*placementFile=*/row->exhibitGroupId, row->exhibitTask, row->exhibitTotal,
                                   repeatsExhibits, ExhibitsWantedByTasks(player, row->id),
                                   /*ofLastSearch=*/search.exhibits());
    Demand(!exhibits.toFind.empty(), SCENE_NO);
    // If the last search never started, the reply to Enter may have been lost: refund the energy.
    if (!search.hasstarted() && !search.isover()) player.Gain({.energy = search.energy()});
    // Too little energy must not block the tutorial or a task: there, one officer costs only what is left.
    if (request.officerids_size() == 1 &&
        (HasOpenTaskForScene(player, row->id) || !HasFinishedTutorial(player)))
        terms.energy = std::min(terms.energy, player.state.energy());
    player.Pay({.energy = terms.energy});
    Prepare(search, row->id, terms.seconds);
    search.set_energy(terms.energy);
    *search.mutable_officers() = request.officerids();
    search.mutable_exhibits()->Add(exhibits.toFind.begin(), exhibits.toFind.end());
    auto drops = DropTableOf(row->dropId).Roll();
    drops += ActivityDrops(player, row->id);
    for (auto [prop, count] : drops.props) (*search.mutable_drops())[prop] = count;

    reply.mutable_taskexhibits()->CopyFrom(search.exhibits());
    reply.mutable_sceneexhibits()->Add(exhibits.decoration.begin(), exhibits.decoration.end());
    reply.set_vitconsume(terms.energy);
    reply.set_seconds(search.seconds());
    *reply.mutable_officerids() = request.officerids();
    reply.set_isdropscene(!search.drops().empty());
    Write(search.drops(), *reply.mutable_dropitems());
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
    ExcludeReportedOutage(*player.state.mutable_search(), request.starttime(), request.endtime());
}
void Quit(Player& player, const CSSceneQuitRequest&, SCSceneQuitResponse&) { player.state.clear_search(); }

// The client claims the reward right after the last find. Refunds a prop that was used less than a second
// earlier, as it had no effect yet. A prop that finds exhibits by itself may have made that find: no refund.
void RefundProp(Player& player, const Play& search) {
    constexpr int64_t effectDelay = 1000;  // in milliseconds
    auto tool = ConfProp::Get(search.lastprop());
    auto skill = tool ? ConfSkill::Get(tool->skillId) : nullptr;
    if (skill && skill->type != ConfSkill::AutoPick && Now() - search.lastpropused() < effectDelay)
        player.Gain({.props = {{tool->id, 1}}});
}

void ClaimReward(Player& player, const CSSceneRewardRequest& request, SCSceneRewardResponse& reply) {
    auto& search = *player.state.mutable_search();
    Demand(search.scene() && search.scene() == request.sceneid(), SCENE_NO);
    if (search.isover()) {  // already claimed, but the reply may have been lost
        reply.ParseFromString(search.reward());
        return;
    }
    Demand(IsInTime(search), SCENE_TIMTOUT);

    auto row = ConfScene::Get(search.scene());
    Demand(bool(row), SCENE_NO);
    auto goods = WithTitleBonus(
        player,
        {.coin = row->outputMoney, .cash = row->outputCash, .energy = row->outputVit, .exp = row->outputExp});
    goods.props.insert(search.drops().begin(), search.drops().end());
    Write(goods.props, *reply.mutable_giftitems());
    reply.set_sceneid(search.scene());
    reply.set_outputcoin(goods.coin);
    reply.set_outputcash(goods.cash);
    reply.set_outputvit(goods.energy);
    reply.set_outputexp(goods.exp);
    search.set_isover(true);
    search.set_reward(reply.SerializeAsString());

    RefundProp(player, search);
    GainSearchReward(player, goods);
    OnScenePlayed(player, search.scene());
    OnExhibitsFound(player, search.exhibits());
    AddProgress(player, AchievementGoal::SearchWon);
}

const Handlers registration{PreviewTerms, Enter, Begin, Pause, Unpause, Reconnect, Quit, ClaimReward};

}  // namespace

}  // namespace Server
