#include "Player.h"

#include <algorithm>

#include "Deeds.h"
#include "Mails.h"
#include "Officers.h"
#include "Settings.h"
#include "Tables.h"
#include "platform/system/Digest.h"
#include "protocol/MessageCatalogue.h"

namespace Server {

namespace {

constexpr int32_t experienceProp = 7;

constexpr int64_t firstTitle = 1;
constexpr size_t firstOfficers = 2;
constexpr int64_t sceneTools = 6;
constexpr int64_t firstToHire = 4;  // the tutorial introduces her

int32_t Sum(int32_t a, int64_t b) { return static_cast<int32_t>(std::min<int64_t>(a + b, INT32_MAX)); }

int32_t Product(int64_t a, int32_t times) {
    Demand(times >= 0 && a * times <= INT32_MAX, Code::NotNow);
    return static_cast<int32_t>(a * times);
}

}  // namespace

Goods& Goods::operator+=(const Goods& more) {
    coin = Sum(coin, more.coin);
    cash = Sum(cash, more.cash);
    energy = Sum(energy, more.energy);
    exp = Sum(exp, more.exp);
    for (auto [prop, count] : more.props) props[prop] = Sum(props[prop], count);
    return *this;
}

Goods Goods::operator*(int32_t times) const {
    Goods all{Product(coin, times), Product(cash, times), Product(energy, times), Product(exp, times), props};
    for (auto& [prop, count] : all.props) count = Product(count, times);
    return all;
}

Player::Player(int64_t id, std::string bytes) : id(id), stored(std::move(bytes)) {
    if (!state.ParseFromString(stored))
        throw std::runtime_error("player " + std::to_string(id) + " is damaged");
    RecoverEnergy();
}

void Player::BeginTheGame() {
    state.set_name("Detective" + std::to_string(id));
    state.set_level(1);
    state.set_energy(fullEnergy);
    state.set_guide(guideOfNewPlayers);
    state.set_coin(2000);
    state.set_cash(100);
    GiveTitle(*this, firstTitle);
    auto& officers = ConfOfficer::Array();
    for (size_t i = 0; i < officers.size() && i < firstOfficers; ++i) GiveOfficer(*this, officers[i]->id);
    for (int64_t tool = 1; tool <= sceneTools; ++tool)
        if (ConfProp::Get(tool)) (*state.mutable_bag())[tool] = 3;
    auto hired = ConfOfficer::Get(firstToHire);
    if (auto row = hired ? ConfCombineFormula::Get(hired->FormulaTo(1)) : nullptr) {
        auto& bag = *state.mutable_bag();
        for (int64_t tool : {row->propId1, row->propId2, row->propId3, row->propId4, row->propId5})
            bag[tool] = 1;
        bag[row->specialPropId1] = row->special1Count;
    }
    SendMail(*this, "mail_welcome_title", "mail_welcome_text", {.props = {{FriendGiftProp(), 2}}});
    Review(*this);
}

void Player::RecoverEnergy() {
    state.set_energysince(std::min(state.energysince(), now));  // somebody may have set the clock back
    while (state.energy() < fullEnergy && now - state.energysince() >= recoveryMillis) {
        state.set_energy(state.energy() + 1);
        state.set_energysince(state.energysince() + recoveryMillis);
    }
}

void Player::Gain(const Goods& goods) {
    state.set_coin(Sum(state.coin(), goods.coin));
    state.set_cash(Sum(state.cash(), goods.cash));
    state.set_energy(Sum(state.energy(), goods.energy));
    state.set_exp(Sum(state.exp(), goods.exp));
    for (auto [prop, count] : goods.props) {
        if (count <= 0) continue;
        auto& recent = (*state.mutable_recentprops())[prop];
        recent = Sum(recent, count);
        auto row = ConfProp::Get(prop);
        if (row && row->type == experienceProp) {
            state.set_exp(Sum(state.exp(), int64_t{row->value} * count));
        } else {
            auto& held = (*state.mutable_bag())[prop];
            held = Sum(held, count);
        }
    }
    Rise();
}

void Player::Rise() {
    while (auto row = LevelRow(state.level())) {
        if (state.exp() < row->exp) return;
        state.set_exp(state.exp() - row->exp);
        state.set_level(state.level() + 1);
        SCPlayerUpLevel news;
        news.set_oldlevel(state.level() - 1);
        news.set_newlevel(state.level());
        news.set_unlockbuildid(row->building);
        state.set_energy(std::max(state.energy(), fullEnergy));
        Goods reward;
        for (size_t i = 0; i < row->rewardIds.size() && i < row->rewardNums.size(); ++i) {
            reward.props[row->rewardIds[i]] += row->rewardNums[i];
            auto* item = news.add_rewards();
            item->set_propid(row->rewardIds[i]);
            item->set_num(row->rewardNums[i]);
        }
        Push(news);
        Gain(reward);
    }
}

void Player::Pay(const Goods& price) {
    Demand(state.coin() >= price.coin, Code::TooFewCoins);
    Demand(state.cash() >= price.cash, Code::TooLittleCash);
    Demand(state.energy() >= price.energy, Code::TooLittleEnergy);
    for (auto [prop, count] : price.props) Demand(count >= 0 && Has(prop) >= count, Code::TooFewProps);

    state.set_coin(state.coin() - price.coin);
    state.set_cash(state.cash() - price.cash);
    if (state.energy() >= fullEnergy) state.set_energysince(now);
    state.set_energy(state.energy() - price.energy);
    for (auto [prop, count] : price.props) {
        auto& bag = *state.mutable_bag();
        if ((bag[prop] -= count) == 0) bag.erase(prop);
    }
}

int32_t Player::Has(int64_t prop) const {
    auto found = state.bag().find(prop);
    return found == state.bag().end() ? 0 : found->second;
}

void Player::Push(const google::protobuf::Message& message) {
    auto* push = state.add_pushes();
    push->set_msgid(EngineCore::MessageDefine::GetMessageId(message));
    push->set_data(Platform::ToBase64(message.SerializeAsString()));
}

}  // namespace Server
