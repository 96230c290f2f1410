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

// In a search, the player looks for exhibits: objects that are hidden in a scene. The handlers run in this
// order: PreviewTerms while the player chooses officers, Enter, Begin when the scene has loaded, and then
// ClaimReward when the player has found everything, or Quit. A Play is a search with its clock (see Plays.h).
// Props are things that the player owns and may use.

// The price and the time limit of a search, which depend on the chosen officers.
struct SearchTerms {
    int32_t energy = 0, seconds = 0;
};

// Each finished part of the tutorial sets a bit of tutorialmask, so its value grows. From fullTutorialMask
// on, the tutorial is finished, even if some of the lower bits are missing.
bool HasFinishedTutorial(const Player& player) {
    return Platform::ParseIntegerOrZero(player.state.tutorialmask()) >=
           Platform::ParseInteger(fullTutorialMask);
}

SearchTerms TermsFor(Player& player, const google::protobuf::RepeatedField<int64_t>& officers) {
    SearchTerms terms{0, ValueOf(ServiceSetting::SEARCH_SECONDS) + ExtraSearchSecondsFromTitle(player)};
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

// Prefers exhibits that the player's tasks ask for, and avoids those of the last search.
Exhibits ExhibitsFor(Player& player, const ConfScene& scene) {
    // In some scenes, the player has to find many copies of a few exhibits.
    bool repeatsExhibits =
        PlayMode(scene.playMode).ItemFindingMode == SceneItemFindingMode::OneItemMultipleTime;
    return ChooseExhibits(/*placementFile=*/scene.exhibitGroupId, /*countToFind=*/scene.exhibitTask,
                          /*totalCount=*/scene.exhibitTotal, repeatsExhibits,
                          ExhibitsWantedByTasks(player, scene.id),
                          /*ofLastSearch=*/player.state.search().exhibits());
}

void Enter(Player& player, const CSSceneEnterRequest& request, SCSceneEnterResponse& reply) {
    auto row = ConfScene::Get(request.sceneid());
    Demand(bool(row), SCENE_NO);
    Demand(CanEnter(player, row->id), SCENE_LOCKED);
    Demand(request.officerids_size() > 0, SCENE_NOT_SELECT_OFFICER);
    auto terms = TermsFor(player, request.officerids());
    auto& search = *player.state.mutable_search();  // until Prepare(), this is the last search
    auto exhibits = ExhibitsFor(player, *row);
    Demand(!exhibits.toFind.empty(), SCENE_NO);
    // If the last search was neither started nor won, its reply may have been lost: refund the energy.
    if (!search.isclockstarted() && !search.isover()) player.Gain({.energy = search.energy()});
    // A lack of energy must not block the tutorial or a task: there, one officer costs no more than is left.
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
    StartClock(*player.state.mutable_search());
}
void Pause(Player& player, const CSSceneSuspendRequest&, SCSceneSuspendResponse&) {
    PauseClock(*player.state.mutable_search());
}
void Unpause(Player& player, const CSSceneResumeRequest&, SCSceneResumeResponse&) {
    ResumeClock(*player.state.mutable_search());
}
void Reconnect(Player& player, const CSSceneReconnectRequest& request, SCSceneReconnectResponse&) {
    ExcludeReportedOutage(*player.state.mutable_search(), request.starttime(), request.endtime());
}
void Quit(Player& player, const CSSceneQuitRequest&, SCSceneQuitResponse&) { player.state.clear_search(); }

// Refunds a prop that the player used in the last second of the search, as it had no effect yet. An AutoPick
// prop finds exhibits by itself and may have ended the search, so it isn't refunded.
void RefundPropUsedTooLate(Player& player, const Play& search) {
    constexpr int64_t effectDelay = 1000;  // in milliseconds
    auto prop = ConfProp::Get(search.lastprop());
    auto skill = prop ? ConfSkill::Get(prop->skillId) : nullptr;
    if (skill && skill->type != ConfSkill::AutoPick && Now() - search.lastpropused() < effectDelay)
        player.Gain({.props = {{prop->id, 1}}});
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

    RefundPropUsedTooLate(player, search);
    GainSearchReward(player, goods);
    OnSceneFinished(player, search.scene());
    OnExhibitsFound(player, search.exhibits());
    AddProgress(player, AchievementGoal::SearchWon);
}

const Handlers registration{PreviewTerms, Enter, Begin, Pause, Unpause, Reconnect, Quit, ClaimReward};

}  // namespace

}  // namespace Server
