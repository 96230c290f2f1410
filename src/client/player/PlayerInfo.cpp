#include "client/player/PlayerInfo.h"

#include <algorithm>

#include "client/GameHooks.h"
#include "client/services/CommonTools.h"
#include "config/local/PlayerPrefTool.h"
#include "config/tables/OfficerTables.h"
#include "config/tables/ServiceTables.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/GameSystemEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/ProfileEvents.h"

namespace QuarinGame {

using namespace GameEvents;
using namespace GameEvents::UIEvents;

void PlayerInfo::Apply(const SCPlayerInfoResponse& reply) {
    SetCash(reply.cash());
    SetCoin(reply.coin());
    SetExp(reply.exp());
    SetIcon(reply.playericon());
    SetLevel(reply.level());
    m_upgradeExp = reply.upgradeexp();  // experience that is still missing for the next level
    SetVit(reply.vit());                // energy
    // hasrenamed() is the number of names so far. The first is a default, which GetPlayerName() translates.
    m_hasRenamed = reply.hasrenamed() > 1;
    m_nickName = m_hasRenamed ? reply.playername() : CommonTools::GetPlayerName(reply.playername());
}

float PlayerInfo::LevelProgress() const {
    auto* levelRow = Confetl::OfLevel(m_level);  // null at the highest level
    if (!levelRow || levelRow->exp <= 0) return 1;
    return static_cast<float>(levelRow->exp - m_upgradeExp) / static_cast<float>(levelRow->exp);
}

void PlayerInfo::SetIcon(std::string icon) {
    m_playerIcon = std::move(icon);
    bool hasSocialAccount = PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_THIRD).has_value();
    // The icon is usually the picture from that account. The tutorial offers it as a portrait.
    if (hasSocialAccount) m_netWorkIcon = m_playerIcon;
}

int32_t PlayerInfo::AddCapped(int32_t balance, int32_t change) {
    return static_cast<int32_t>(std::min<int64_t>(int64_t{balance} + change, INT32_MAX));
}

// The setters raise events, which update the main screen and, for coins and cash, the achievements window.
// Events with the old and the new value are raised before the change.
void PlayerInfo::SetCoin(int32_t coin) {
    UI_GameEntry_Event::OnReflashCoin(m_coin, coin);
    UI_Achievement_Event::OnReflashAchievement();
    m_coin = coin;
}
void PlayerInfo::SetCash(int32_t cash) {
    UI_GameEntry_Event::OnReflashCash(m_cash, cash);
    UI_Achievement_Event::OnReflashAchievement();
    m_cash = cash;
}
void PlayerInfo::SetVit(int32_t vit) {
    UI_GameEntry_Event::OnReflashVit(m_vit, vit);
    m_vit = vit;
}
void PlayerInfo::SetLevel(int32_t level) {
    m_level = level;
    UI_GameEntry_Event::OnReflashLevel();
}
void PlayerInfo::SetExp(int32_t exp) {
    m_exp = exp;
    UI_GameEntry_Event::OnReflashLevel();
}

std::vector<PlayerInfo::Officer> PlayerInfo::Officer_infos() const {
    std::vector<Officer> officers;
    for (auto& [id, officer] : m_officer_dict) officers.push_back(officer);
    auto sortKey = [](const Officer& o) { return ConfOfficer::SortKey(o->officerid(), o->level()); };
    std::sort(officers.begin(), officers.end(), [&](auto& a, auto& b) { return sortKey(a) < sortKey(b); });
    return officers;
}

void PlayerInfo::SetOfficerInfos(std::vector<Officer> officers) {
    m_officer_dict.clear();
    for (auto& officer : officers) m_officer_dict[officer->officerid()] = std::move(officer);
}

// officerId is the row in the table of officers. playerOfficerId is the server's id for this player's copy.
PlayerInfo::Officer PlayerInfo::GetOfficerInfo(int64_t officerId) const {
    auto found = m_officer_dict.find(officerId);
    return found == m_officer_dict.end() ? nullptr : found->second;
}

PlayerInfo::Officer PlayerInfo::GetOfficerInfoByPlayId(int64_t playerOfficerId) const {
    for (auto& [id, officer] : m_officer_dict)
        if (officer->playerofficerid() == playerOfficerId) return officer;
    return nullptr;
}

const PlayerInfo::Prop* PlayerInfo::GetBagInfosByID(int64_t propId) const {
    auto found = m_bag_infos.find(propId);
    return found == m_bag_infos.end() ? nullptr : &found->second;
}

void PlayerInfo::SetBagInfos(const std::vector<Prop>& props) {
    m_bag_infos.clear();
    for (auto& prop : props) {
        auto [entry, isNew] = m_bag_infos.emplace(prop.propId, prop);
        if (!isNew) entry->second.count += prop.count;  // The server can list a prop more than once.
    }
}

void PlayerInfo::AddBagInfo(const std::map<int64_t, int32_t>& counts) {
    for (auto& [propId, count] : counts) {
        auto& prop = m_bag_infos[propId];
        prop.propId = propId;
        prop.count = AddCapped(prop.count, count);
    }
    System_Events::OnBagAddItems(counts);
}

void PlayerInfo::RemoveOneProp(int64_t propId) {
    auto prop = m_bag_infos.find(propId);
    if (prop != m_bag_infos.end() && prop->second.count > 0) --prop->second.count;
}

void PlayerInfo::SyncPlayerBag() { NetWorkEvents::SendAsyncMsg(std::make_shared<CSPlayerPropRequest>()); }

// The classes of these systems are in src/game, which files in src/client must not include. Hence the hooks.
void PlayerInfo::InitPlayerTaskSystem() {
    m_playerTaskSystem = GameHooks::PlayerSystems::CreateTasks(*this);
    // The two other systems request their data themselves when they are created.
    NetWorkEvents::SendAsyncMsg(std::make_shared<CSTaskIdListRequest>());
}
void PlayerInfo::InitPlayerMailSystem() { m_playerMailSystem = GameHooks::PlayerSystems::CreateMails(*this); }
void PlayerInfo::InitPlayerChapterSystem() {
    m_playerChapterSystem = GameHooks::PlayerSystems::CreateChapters(*this);
}

void PlayerInfo::Dispose() {
    // Some systems don't exist yet if the session ends during start-up.
    for (auto* system : {&m_playerChapterSystem, &m_playerMailSystem, &m_playerTaskSystem})
        if (*system) (*system)->Dispose();
}

}  // namespace QuarinGame
