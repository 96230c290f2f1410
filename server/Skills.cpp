#include <algorithm>

#include "Handlers.h"
#include "Officers.h"
#include "Plays.h"
#include "config/data/PlayMode.h"
#include "config/tables/OfficerTables.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "platform/system/Random.h"

namespace Server {

namespace {

using enum ConfSkill::Effect;

// A skill is an effect that helps in a search or gives energy. Players trigger skills by using props, the
// items in their bag. The officers of a search use their own skills.

// Applies the effects that change the server's state. `times` only matters for energy: the client uses other
// props one at a time.
void Apply(Player& player, const ConfSkill& skill, int32_t times) {
    auto& search = *player.state.mutable_search();         // created empty if there is none
    switch (static_cast<ConfSkill::Effect>(skill.type)) {  // no default: the compiler reports missing cases
        case MoreSeconds:
            search.set_seconds(search.seconds() + skill.gain);
            break;
        case MorePerCent:
            // gain: per cent of the time that is left, which is in milliseconds.
            search.set_seconds(
                search.seconds() +
                static_cast<int32_t>(std::max<int64_t>(0, MillisLeft(search)) * skill.gain / 100'000));
            break;
        case MoreEnergy:
            player.Gain(Goods{.energy = skill.gain} * times);
            break;
        case FullEnergy:
            player.Gain({.energy = std::max(0, fullEnergy - player.state.energy())});
            break;
        case EndlessEnergy:
            player.state.set_freesearchesuntil(std::max(player.state.freesearchesuntil(), Now()) +
                                               int64_t{skill.duration} * 1000 * times);
            break;
        // The client applies these alone.
        case Hint:
        case AutoPick:
        case ClearSight:  // removes fog and darkness
        case PlainNames:  // shows the names of objects normally instead of reversed
            break;
    }
}

// How many of these props have an effect. The others of the request stay in the bag.
int32_t UsefulCount(const Player& player, const ConfSkill& skill, int32_t count) {
    if (skill.type == FullEnergy) return 1;
    if (skill.type != EndlessEnergy || skill.duration <= 0) return count;
    // Player's constructor limits the time of free searches to a day.
    int64_t millisLeft = Now() + dayMillis - std::max(player.state.freesearchesuntil(), Now());
    int64_t millisPerProp = int64_t{skill.duration} * 1000;
    return static_cast<int32_t>(
        std::clamp<int64_t>((millisLeft + millisPerProp - 1) / millisPerProp, 1, count));
}

void UseProp(Player& player, const CSSkillEmitRequest& request, SCSkillEmitResponse& reply) {
    reply.set_propid(request.propid());  // Also for refusals: the client matches replies by this id.
    auto prop = ConfProp::Get(request.propid());
    auto skill = prop ? ConfSkill::Get(prop->skillId) : nullptr;
    Demand(skill && request.count() > 0, NotAllowed);
    bool isForSearch = request.inoroutscene() == IN_SCENE && player.state.has_search() &&
                       ConfSkill::UseOf(skill->type) == ConfSkill::Use::HelpsASearch;
    Demand(!isForSearch || !player.state.search().isover(), NotAllowed);
    int32_t count = UsefulCount(player, *skill, request.count());
    player.Pay({.props = {{request.propid(), count}}});
    if (isForSearch) {  // ClaimReward() in Searches.cpp refunds a prop that was used too late to help.
        player.state.mutable_search()->set_lastprop(prop->id);
        player.state.mutable_search()->set_lastpropused(Now());
    }
    Apply(player, *skill, count);
    reply.set_skillid(skill->id);
}

bool HelpsIn(const PlayMode& mode, const ConfSkill& skill) {
    if (skill.type == ClearSight) return mode.scene == SceneMode::FOGGY || mode.scene == SceneMode::DARKER;
    return skill.type != PlainNames || mode.nameStyle == FindingMode::REVERSE_NAME;
}

// The client sends this at intervals during a search. A random officer of the team uses their skill, which
// then has a cooldown.
void UseOfficerSkill(Player& player, const CSSkillTimerEmitReq&, SCSkillTimerEmitResp& reply) {
    auto& search = *player.state.mutable_search();
    auto scene = ConfScene::Get(search.scene());
    Demand(bool(scene), NotAllowed);
    std::vector<std::pair<int64_t, const ConfSkill*>> candidates;  // officers with their skills
    for (int64_t id : search.officers()) {
        auto skill = ConfSkill::Get(SkillOf(OfficerOf(player, id)));
        auto cooldownEnd = search.cooldowns().find(id);  // in playing time, which excludes pauses
        bool isReady = cooldownEnd == search.cooldowns().end() || cooldownEnd->second <= MillisPlayed(search);
        bool isOfficerSkill = skill && skill->phase == ConfSkill::OfAnOfficer;
        if (isOfficerSkill && isReady && HelpsIn(PlayMode(scene->playMode), *skill))
            candidates.emplace_back(id, skill);
    }
    Demand(!candidates.empty(), NotAllowed);
    // If there are skills against a handicap of this scene, choose only among them.
    auto others = std::partition(candidates.begin(), candidates.end(), [](auto& candidate) {
        return candidate.second->type == ClearSight || candidate.second->type == PlainNames;
    });
    if (others != candidates.begin()) candidates.erase(others, candidates.end());
    int chosen = Platform::Random::Integer(0, /*below=*/static_cast<int>(candidates.size()));
    auto [officer, skill] = candidates[static_cast<size_t>(chosen)];
    Apply(player, *skill, 1);
    // For officers' skills, duration is the cooldown in seconds.
    (*search.mutable_cooldowns())[officer] = MillisPlayed(search) + skill->duration * 1000ll;
    reply.set_skillid(skill->id);
    reply.set_playerofficerid(officer);
}

const Handlers registration{UseProp, UseOfficerSkill};

}  // namespace

}  // namespace Server
