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

// A part of the player's session that belongs to a feature: the tasks, the chapters, the mails.
class PlayerSystem : public Platform::Object {
public:
    virtual void Dispose() = 0;  // stops listening to the server
};

// This client's copy of what the server knows of a player. Features change it as they expect the server to;
// the next reply puts it right.
class PlayerInfo final : public Platform::Object {
public:
    struct Prop {
        int64_t propId = 0;
        int32_t count = 0;
        int64_t expireTime = 0;
    };
    using Officer = std::shared_ptr<const OfficerInfo>;

    explicit PlayerInfo(int64_t playerId) : m_player_id(playerId) {}

    int64_t Player_id() const { return m_player_id; }
    const std::string& PlayerNickName() const { return m_nickName; }
    const std::string& PlayerIcon() const { return m_playerIcon; }    // a sprite's name, or a web address
    const std::string& NetWorkIcon() const { return m_netWorkIcon; }  // the one of the social network
    int32_t Coin() const { return m_coin; }
    int32_t Cash() const { return m_cash; }
    int32_t Vit() const { return m_vit; }  // energy
    int32_t Level() const { return m_level; }
    int32_t Exp() const { return m_exp; }
    int32_t UpgradeExp() const { return m_upgradeExp; }  // still missing to the next level
    float ExpShare() const;                              // of the way to the next level; 1 at the last one
    bool HasRenamed() const { return m_hasRenamed; }     // so the next new name costs something

    void Apply(const SCPlayerInfoResponse& reply);
    void SetPlayerNickName(std::string name) { m_nickName = std::move(name); }
    void SetIcon(std::string icon);

    // Whoever listens hears the old and the new value while the record still holds the old one.
    void SetCoin(int32_t coin);
    void SetCash(int32_t cash);
    void SetVit(int32_t vit);
    void ChangeCoin(int32_t by) { SetCoin(Sum(m_coin, by)); }
    void ChangeCash(int32_t by) { SetCash(Sum(m_cash, by)); }
    void ChangeVit(int32_t by) { SetVit(Sum(m_vit, by)); }
    // Here the record holds the new one already.
    void SetLevel(int32_t level);
    void SetExp(int32_t exp);

    // The best first: employed before not employed, then by quality, level and id.
    std::vector<Officer> Officer_infos() const;
    void SetOfficerInfos(std::vector<Officer> officers);
    Officer GetOfficerInfo(int64_t officerId) const;
    Officer GetOfficerInfoByPlayId(int64_t playerOfficerId) const;

    const std::map<int64_t, Prop>& Bag_infos() const { return m_bag_infos; }
    const Prop* GetBagInfosByID(int64_t propId) const;
    void SetBagInfos(const std::vector<Prop>& props);
    // Whoever gains props says so here: they can be used at once, and whoever watches the bag hears of them.
    // The server's own list follows by itself.
    void AddBagInfo(const std::map<int64_t, int32_t>& counts);
    void AddSingleBagInfo(int64_t propId, int32_t count) { AddBagInfo({{propId, count}}); }
    void UseProp(int64_t propId);  // there is one less, if there was any
    void SyncPlayerBag();          // asks the server for it: something changed that nobody named

    void InitPlayerTaskSystem();
    void InitPlayerMailSystem();
    void InitPlayerChapterSystem();
    Platform::Weak<PlayerSystem> PlayerTaskSystem() const { return m_playerTaskSystem; }
    Platform::Weak<PlayerSystem> PlayerMailSystem() const { return m_playerMailSystem; }
    Platform::Weak<PlayerSystem> PlayerChapterSystem() const { return m_playerChapterSystem; }
    void Dispose();

private:
    static int32_t Sum(int32_t balance, int32_t more);  // at most what a balance can hold, as on the server

    int64_t m_player_id;
    std::string m_nickName, m_playerIcon, m_netWorkIcon;
    int32_t m_coin = 0, m_cash = 0, m_vit = 0, m_level = 0, m_exp = 0, m_upgradeExp = 0;
    bool m_hasRenamed = false;
    std::map<int64_t, Officer> m_officer_dict;
    std::map<int64_t, Prop> m_bag_infos;
    Platform::Ref<PlayerSystem> m_playerTaskSystem, m_playerMailSystem, m_playerChapterSystem;
};

}  // namespace QuarinGame
