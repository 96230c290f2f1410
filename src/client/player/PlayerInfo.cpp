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
namespace Banner = UIEvents::UI_GameEntry_Event;

void PlayerInfo::Apply(const SCPlayerInfoResponse& reply) {
    SetCash(reply.cash());
    SetCoin(reply.coin());
    SetExp(reply.exp());
    SetIcon(reply.playericon());
    SetLevel(reply.level());
    m_upgradeExp = reply.upgradeexp();
    SetVit(reply.vit());
    // Number of names so far, including the first one.
    m_hasRenamed = reply.hasrenamed() > 1;
    m_nickName = m_hasRenamed ? reply.playername() : CommonTools::GetPlayerName(reply.playername());
}

float PlayerInfo::ExpShare() const {
    auto* row = Confetl::OfLevel(m_level);
    if (!row || row->exp <= 0) return 1;
    return static_cast<float>(row->exp - m_upgradeExp) / static_cast<float>(row->exp);
}

void PlayerInfo::SetIcon(std::string icon) {
    m_playerIcon = std::move(icon);
    if (PlayerPrefTool::GetUsername(ENUM_LOGIN_TYPE::E_THIRD)) m_netWorkIcon = m_playerIcon;
}

int32_t PlayerInfo::Sum(int32_t balance, int32_t more) {
    return static_cast<int32_t>(std::min<int64_t>(int64_t{balance} + more, INT32_MAX));
}
void PlayerInfo::SetCoin(int32_t coin) {
    Banner::OnReflashCoin(m_coin, coin);
    UIEvents::UI_Achievement_Event::OnReflashAchievement();
    m_coin = coin;
}
void PlayerInfo::SetCash(int32_t cash) {
    Banner::OnReflashCash(m_cash, cash);
    UIEvents::UI_Achievement_Event::OnReflashAchievement();
    m_cash = cash;
}
void PlayerInfo::SetVit(int32_t vit) {
    Banner::OnReflashVit(m_vit, vit);
    m_vit = vit;
}
void PlayerInfo::SetLevel(int32_t level) {
    m_level = level;
    Banner::OnReflashLevel();
}
void PlayerInfo::SetExp(int32_t exp) {
    m_exp = exp;
    Banner::OnReflashLevel();
}

std::vector<PlayerInfo::Officer> PlayerInfo::Officer_infos() const {
    std::vector<Officer> officers;
    for (auto& [id, officer] : m_officer_dict) officers.push_back(officer);
    auto place = [](const Officer& o) { return ConfOfficer::SortKey(o->officerid(), o->level()); };
    std::sort(officers.begin(), officers.end(), [&](auto& a, auto& b) { return place(a) < place(b); });
    return officers;
}

void PlayerInfo::SetOfficerInfos(std::vector<Officer> officers) {
    m_officer_dict.clear();
    for (auto& officer : officers) m_officer_dict[officer->officerid()] = std::move(officer);
}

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
        auto [held, added] = m_bag_infos.emplace(prop.propId, prop);
        if (!added) held->second.count += prop.count;
    }
}

void PlayerInfo::AddBagInfo(const std::map<int64_t, int32_t>& counts) {
    for (auto& [propId, count] : counts) {
        auto& prop = m_bag_infos[propId];
        prop.propId = propId;
        prop.count = Sum(prop.count, count);
    }
    System_Events::OnBagAddItems(counts);
}

void PlayerInfo::UseProp(int64_t propId) {
    auto prop = m_bag_infos.find(propId);
    if (prop != m_bag_infos.end() && prop->second.count > 0) --prop->second.count;
}

void PlayerInfo::SyncPlayerBag() { NetWorkEvents::SendAsyncMsg(std::make_shared<CSPlayerPropRequest>()); }

void PlayerInfo::InitPlayerTaskSystem() {
    m_playerTaskSystem = GameHooks::Story::MakeTasks(*this);
    NetWorkEvents::SendAsyncMsg(std::make_shared<CSTaskIdListRequest>());
}
void PlayerInfo::InitPlayerMailSystem() { m_playerMailSystem = GameHooks::Story::MakeMails(*this); }
void PlayerInfo::InitPlayerChapterSystem() { m_playerChapterSystem = GameHooks::Story::MakeChapters(*this); }

void PlayerInfo::Dispose() {
    // Some don't exist yet if the session ends during start-up.
    for (auto* system : {&m_playerChapterSystem, &m_playerMailSystem, &m_playerTaskSystem})
        if (*system) (*system)->Dispose();
}

}  // namespace QuarinGame
