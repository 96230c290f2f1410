#include "Titles.h"

#include <algorithm>

#include "Handlers.h"
#include "Mails.h"
#include "config/data/NumberTexts.h"
#include "config/tables/AchievementTables.h"

namespace Server {

namespace {

// Players earn titles and wear one of them, which gives them its benefits, such as more coins for searches.
// The protocol calls the worn title active.

// Titles without a deadline never expire.
bool IsValid(const TitleMsg& title) { return title.deadline() <= 0 || title.deadline() > Now(); }

void List(Player& player, const CSTitleRequest&, SCTitleResponse& reply) {
    *reply.mutable_titles() = player.state.titles();
}

void Wear(Player& player, const CSTitleActiveRequest& request, SCTitleActiveResponse& reply) {
    auto& titles = *player.state.mutable_titles();
    auto chosen = std::find_if(titles.begin(), titles.end(),
                               [&](auto& title) { return title.titleid() == request.titleid(); });
    // If the player doesn't have the title, refuse the request with this error code.
    Demand(chosen != titles.end() && IsValid(*chosen), TITLE_NONE);
    for (auto& title : titles) title.set_active(title.titleid() == request.titleid());
    *reply.mutable_title() = *chosen;
}

void GetWorn(Player& player, const CSTitleGetRequest&, SCTitleGetResponse& reply) {
    if (auto* title = WornTitle(player)) *reply.mutable_title() = *title;
}

const Handlers registration{List, Wear, GetWorn};

}  // namespace

bool GiveTitle(Player& player, int64_t titleId) {
    auto row = ConfTitle::Get(titleId);
    if (!row) return false;
    auto& titles = *player.state.mutable_titles();
    auto owned =
        std::find_if(titles.begin(), titles.end(), [&](auto& title) { return title.titleid() == titleId; });
    bool isNew = owned == titles.end() || !IsValid(*owned);
    auto& title = owned == titles.end() ? *titles.Add() : *owned;
    title.set_titleid(titleId);
    if (isNew) title.set_gettime(Now());
    if (row->expire > 0) title.set_deadline(Now() + row->expire * dayMillis);
    return isNew;
}

void GiveTitleWithMail(Player& player, int64_t titleId) {
    bool isFirstEarned = player.state.titles_size() <= 1;  // Each player has one from the beginning.
    if (GiveTitle(player, titleId))
        SendMail({.title = ConfTitle::Get(titleId)->name,
                  .text = isFirstEarned ? "mail_title_text" : "mail_title_again"},
                 player);
}

const TitleMsg* WornTitle(const Player& player) {
    for (auto& title : player.state.titles())
        if (title.active() && IsValid(title)) return &title;
    return nullptr;
}

// The worn title's value for this kind of benefit, or 0.
static int32_t Benefit(const Player& player, ConfTitle::Benefit type) {
    auto* title = WornTitle(player);
    auto* row = title ? ConfTitle::Get(title->titleid()) : nullptr;
    if (!row) return 0;
    // Despite its name, GetRandData() isn't random: it parses the text that lists the benefits.
    for (auto& benefit : PlayerTitleHelper::GetRandData(row->benefit))
        if (benefit.type == type) return benefit.value;
    return 0;
}

int32_t ExtraSearchSecondsFromTitle(const Player& player) { return Benefit(player, ConfTitle::Seconds); }

Goods WithTitleBonus(const Player& player, Goods goods) {
    goods.coin += goods.coin * Benefit(player, ConfTitle::CoinPerCent) / 100;
    goods.exp += goods.exp * Benefit(player, ConfTitle::ExperiencePerCent) / 100;
    return goods;
}

}  // namespace Server
