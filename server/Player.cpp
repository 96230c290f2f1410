#include "Player.h"

#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>

#include <algorithm>

#include "Database.h"
#include "Mails.h"
#include "Officers.h"
#include "Settings.h"
#include "Tables.h"
#include "Tasks.h"
#include "Titles.h"
#include "config/local/GameConst.h"
#include "config/tables/OfficerTables.h"
#include "config/tables/PropTables.h"
#include "config/tables/ServiceTables.h"
#include "platform/system/Digest.h"
#include "protocol/MessageCatalogue.h"

namespace Server {

namespace {

constexpr int64_t initialTitleId = 1;
constexpr size_t initialOfficerCount = 2;
constexpr int64_t initialProps[] = {1, 2, 3, 4, 5, 6};  // Props are items for the player's bag.

// In the tutorial, the player employs an officer. Adds the props that this requires.
void AddPropsForTutorial(PlayerState& state) {
    constexpr int64_t tutorialOfficer = 4;
    auto officer = ConfOfficer::Get(tutorialOfficer);
    if (auto row = officer ? ConfCombineFormula::Get(officer->unlockFormula) : nullptr)
        for (auto [prop, count, isUsedUp] : row->Ingredients())
            if (count > 0) (*state.mutable_bag())[prop] = count;
}

}  // namespace

Player::Player(int64_t id, const std::string& stored) : id(id) {
    if (!state.ParseFromString(stored))
        throw Database::Failure("the saved state of player " + std::to_string(id) + " is damaged");
    // If the clock was more than a day ahead at the last visit, it doesn't tell how long the player was away:
    // assume that all energy has recovered.
    if (state.energysince() > Now() + dayMillis) state.set_energysince(0);
    RecoverEnergy();
    for (auto& officer : *state.mutable_officers()) SetAttributes(officer);  // The tables may have changed.
    m_initialState = Serialize();
    // When the next point of energy began to recover, and when the newest activity began. Both can lie in the
    // future if the clock was set back. Corrected after m_initialState, so that the change is saved.
    state.set_energysince(std::min(state.energysince(), Now()));
    state.set_lastactivity(std::min(state.lastactivity(), Now()));
    // Some meals make searches free for minutes. This allows at most a day, in case the clock was set back.
    state.set_freesearchesuntil(std::min(state.freesearchesuntil(), Now() + dayMillis));
}

// Writes maps in the order of their keys, so that equal states have equal bytes.
std::string Player::Serialize() const {
    std::string bytes;
    {
        google::protobuf::io::StringOutputStream stream(&bytes);
        google::protobuf::io::CodedOutputStream out(&stream);
        out.SetSerializationDeterministic(true);
        state.SerializeToCodedStream(&out);
    }
    return bytes;
}

std::optional<std::string> Player::StateIfChanged() const {
    auto bytes = Serialize();
    return bytes == m_initialState ? std::nullopt : std::optional(bytes);
}

void Player::InitializeNewPlayer() {
    state.set_name(GameConst::UNNAMED_PLAYER + std::to_string(id));
    state.set_level(1);
    state.set_energy(fullEnergy);
    state.set_tutorialmask(initialTutorialMask);
    state.set_coin(300);
    state.set_cash(30);
    GiveTitle(*this, initialTitleId);
    auto& officers = ConfOfficer::Array();
    for (size_t i = 0; i < officers.size() && i < initialOfficerCount; ++i)
        GiveOfficer(*this, officers[i]->id);
    for (int64_t prop : initialProps)
        if (ConfProp::Get(prop)) (*state.mutable_bag())[prop] = 3;
    // The mask has a bit for each finished part of the tutorial. With a full mask, new players skip it.
    if (initialTutorialMask != fullTutorialMask) AddPropsForTutorial(state);
    int64_t food = FriendGiftProp();  // the same that friends send each other
    SendMail({.title = "mail_welcome_title", .text = "mail_welcome_text", .props = {{food, 2}}}, *this);
    UpdateProgress(*this);  // gives the player the first tasks
}

void Player::RecoverEnergy() {
    while (state.energy() < fullEnergy && Now() - state.energysince() >= recoveryMillis) {
        state.set_energy(state.energy() + 1);
        state.set_energysince(state.energysince() + recoveryMillis);
    }
}

void Player::Gain(const Goods& goods) {
    state.set_coin(SaturatingAdd(state.coin(), goods.coin));
    state.set_cash(SaturatingAdd(state.cash(), goods.cash));
    state.set_energy(SaturatingAdd(state.energy(), goods.energy));
    state.set_exp(SaturatingAdd(state.exp(), goods.exp));
    for (auto [prop, count] : goods.props) {
        if (count <= 0) continue;
        auto& recent = (*state.mutable_recentprops())[prop];  // since the player last opened the bag
        recent = SaturatingAdd(recent, count);
        auto row = ConfProp::Get(prop);
        if (row && row->type == ExperienceProp) {  // used up at once
            state.set_exp(SaturatingAdd(state.exp(), int64_t{row->value} * count));
        } else {
            auto& owned = (*state.mutable_bag())[prop];
            owned = SaturatingAdd(owned, count);
        }
    }
    LevelUp();
}

void Player::LevelUp() {
    while (auto row = Confetl::OfLevel(state.level())) {  // The highest level has no row.
        if (state.exp() < row->exp) return;
        state.set_exp(state.exp() - row->exp);
        state.set_level(state.level() + 1);
        SCPlayerUpLevel notice;
        notice.set_oldlevel(state.level() - 1);
        notice.set_newlevel(state.level());
        notice.set_unlockbuildid(row->building);
        state.set_energy(std::max(state.energy(), fullEnergy));
        Goods reward;
        for (auto [prop, count] : row->Rewards()) reward.props[prop] += count;
        Write(reward.props, *notice.mutable_rewards());
        Push(notice);
        Gain(reward);
    }
}

void Player::Pay(const Goods& price) {
    Demand(state.coin() >= price.coin, COIN_ERROR);
    Demand(state.cash() >= price.cash, CASH_ERROR);
    Demand(state.energy() >= price.energy, VIT_OUT);
    for (auto [prop, count] : price.props) Demand(count >= 0 && PropCount(prop) >= count, PROP_FREW);

    state.set_coin(state.coin() - price.coin);
    state.set_cash(state.cash() - price.cash);
    if (state.energy() >= fullEnergy) state.set_energysince(Now());  // Recovery only starts now.
    state.set_energy(state.energy() - price.energy);
    for (auto [prop, count] : price.props) {
        auto& bag = *state.mutable_bag();
        if ((bag[prop] -= count) == 0) bag.erase(prop);
    }
}

int32_t Player::PropCount(int64_t prop) const {
    auto found = state.bag().find(prop);
    return found == state.bag().end() ? 0 : found->second;
}

void Player::Push(const google::protobuf::Message& message) {
    CancelPush(message);              // so that the queue contains it only once
    auto* push = state.add_pushes();  // sent with the reply to the client's next ping
    push->set_msgid(EngineCore::MessageDefine::GetMessageId(message));
    push->set_data(Platform::ToBase64(message.SerializeAsString()));
}

void Player::CancelPush(const google::protobuf::Message& message) {
    auto id = EngineCore::MessageDefine::GetMessageId(message);
    auto data = Platform::ToBase64(message.SerializeAsString());
    auto& pushes = *state.mutable_pushes();
    pushes.erase(std::remove_if(pushes.begin(), pushes.end(),
                                [&](auto& push) { return push.msgid() == id && push.data() == data; }),
                 pushes.end());
}

}  // namespace Server
