#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/Object.h"

class OfficerInfo;
class PlayerPropMsg;
class SCPlayerInfoResponse;

namespace QuarinGame {

// Base class of the objects that hold the player's tasks, mails and story chapters during a session.
class PlayerSystem : public Platform::Object {
public:
    virtual void Dispose() = 0;  // stops listening to the server
};

// The client's copy of the server's data about a player. Features of the game change it at once, before the
// server has confirmed the change; the server's next reply corrects it.
class PlayerInfo final : public Platform::Object {
public:
    // A kind of item in the player's bag, such as a tool or a gift box.
    struct Prop {
        int64_t propId = 0;  // row in the table of props
        int32_t count = 0;
        int64_t expireTime = 0;  // as the server sends it; the client doesn't use it
    };
    using Officer = std::shared_ptr<const OfficerInfo>;

    explicit PlayerInfo(int64_t playerId) : m_player_id(playerId) {}

    int64_t Player_id() const { return m_player_id; }
    const std::string& PlayerNickName() const { return m_nickName; }
    const std::string& PlayerIcon() const { return m_playerIcon; }  // sprite name or web address
    // PlayerIcon() if the player has a social account, whose picture it usually is. Otherwise empty.
    const std::string& NetWorkIcon() const { return m_netWorkIcon; }
    int32_t Coin() const { return m_coin; }
    int32_t Cash() const { return m_cash; }  // diamonds
    int32_t Vit() const { return m_vit; }    // energy
    int32_t Level() const { return m_level; }
    int32_t Exp() const { return m_exp; }                // since the last level-up
    int32_t UpgradeExp() const { return m_upgradeExp; }  // what Exp() still lacks for the next level
    float LevelProgress() const;                         // from 0 to 1; 1 at the highest level
    bool HasRenamed() const { return m_hasRenamed; }     // Only the first new name is free.

    void Apply(const SCPlayerInfoResponse& reply);
    void SetPlayerNickName(std::string name) { m_nickName = std::move(name); }
    void SetIcon(std::string icon);

    // These raise an event with the old and the new value, before they store the new one.
    void SetCoin(int32_t coin);
    void SetCash(int32_t cash);
    void SetVit(int32_t vit);
    void ChangeCoin(int32_t by) { SetCoin(AddCapped(m_coin, by)); }
    void ChangeCash(int32_t by) { SetCash(AddCapped(m_cash, by)); }
    void ChangeVit(int32_t by) { SetVit(AddCapped(m_vit, by)); }
    // These raise an event after they have stored the new value.
    void SetLevel(int32_t level);
    void SetExp(int32_t exp);

    // The officers whom the player has employed to help in searches, best first: by quality, level, id.
    std::vector<Officer> Officer_infos() const;
    void SetOfficerInfos(std::vector<Officer> officers);
    // Null if the player hasn't employed the officer. officerId is the row in the table of officers;
    // playerOfficerId is the server's id for this player's copy of the officer.
    Officer GetOfficerInfo(int64_t officerId) const;
    Officer GetOfficerInfoByPlayId(int64_t playerOfficerId) const;

    const std::map<int64_t, Prop>& Bag_infos() const { return m_bag_infos; }
    const Prop* GetBagInfosByID(int64_t propId) const;  // null if the bag has no entry for it
    void SetBagInfos(const std::vector<Prop>& props);
    // Call when the player gains props, so that they can be used at once. Raises OnBagAddItems, whose
    // listeners request the bag from the server.
    void AddBagInfo(const std::map<int64_t, int32_t>& counts);
    void AddSingleBagInfo(int64_t propId, int32_t count) { AddBagInfo({{propId, count}}); }
    void RemoveOneProp(int64_t propId);  // subtracts 1 from its count, if that isn't 0
    void SyncPlayerBag();                // requests the whole bag from the server

    // Call these when the session starts, and Dispose() when it ends.
    void InitPlayerTaskSystem();
    void InitPlayerMailSystem();
    void InitPlayerChapterSystem();
    Platform::Weak<PlayerSystem> PlayerTaskSystem() const { return m_playerTaskSystem; }
    Platform::Weak<PlayerSystem> PlayerMailSystem() const { return m_playerMailSystem; }
    Platform::Weak<PlayerSystem> PlayerChapterSystem() const { return m_playerChapterSystem; }
    void Dispose();

private:
    // Limits the sum to the highest int32_t, as the server does.
    static int32_t AddCapped(int32_t balance, int32_t change);

    int64_t m_player_id;
    std::string m_nickName, m_playerIcon, m_netWorkIcon;
    int32_t m_coin = 0, m_cash = 0, m_vit = 0, m_level = 0, m_exp = 0, m_upgradeExp = 0;
    bool m_hasRenamed = false;
    std::map<int64_t, Officer> m_officer_dict;  // by officerId
    std::map<int64_t, Prop> m_bag_infos;        // by propId
    Platform::Ref<PlayerSystem> m_playerTaskSystem, m_playerMailSystem, m_playerChapterSystem;
};

}  // namespace QuarinGame
