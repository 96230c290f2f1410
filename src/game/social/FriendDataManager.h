#pragma once
#include <cstdint>
#include <list>
#include <map>
#include <string>
#include <vector>

#include "engine/kernel/Singleton.h"
#include "msg.pb.h"
#include "platform/render/Texture.h"

namespace QuarinGame {

// A profile picture that was downloaded from the web.
struct FriendIcon {
    int64_t playerId;
    std::string Url;
    Platform::Ref<Platform::Texture> m_tex;
};

// The client's copy of the player's friends, friend requests and gifts. The client applies changes to it at
// once, before the server confirms them. The server's next list corrects it.
class FriendDataManager final : public EngineCore::Singleton<FriendDataManager> {
public:
    using Friends = std::map<int64_t /*player*/, PlayerFriendMsg>;
    using Gifts = std::map<int64_t /*gift*/, FriendGift>;
    template <class Record>
    using Records = google::protobuf::RepeatedPtrField<Record>;

    // The type selects a list of players. ADDED: friends. AGREEING: players who sent a friend request to this
    // player. ADDINFO: players who accepted a request of this player. SetDatas() replaces the list.
    void SetDatas(const Records<PlayerFriendMsg>& players, FriendReqType type);
    const PlayerFriendMsg* GetData(int64_t id, FriendReqType type) const;  // null if not in the list
    const Friends& GetDatas(FriendReqType type) const;
    void RemoveData(int64_t id, FriendReqType type) { m_datas_dict[type].erase(id); }
    void RemoveDatas(FriendReqType type) { m_datas_dict.erase(type); }

    // Gifts that the player has received, but not accepted yet.
    void SetGifts(const Records<FriendGift>& gifts);
    const Gifts& GetGifts() const { return m_gifts_dict; }
    std::vector<const FriendGift*> GiftsNewestFirst() const;
    void RemoveGift(int64_t gift_id) { m_gifts_dict.erase(gift_id); }
    void RemoveAllGifts() { m_gifts_dict.clear(); }
    // Removes gifts that the player has accepted all at once. If the daily limit allowed only some of them,
    // the player got the newest ones.
    void RemoveRecentGifts(int32_t count);

    // Call before sending a gift: subtracts it from the gifts that the player can still send today, and
    // disables another gift to this friend. Returns how many are left, or -1 if this gift can't be sent.
    int32_t SendGiftLeftNumReduceOne(int64_t friendId);
    void DiableSendGift();  // (sic) disables gifts to all friends for today
    // Call before accepting gifts: subtracts them from those that the player can still accept today. Returns
    // how many of them can be accepted, or -1 for none.
    int32_t ReceiveGiftLeftNumReduce(int32_t count);

    // Null if the player's picture from this address isn't cached.
    Platform::Ref<Platform::Texture> FindIcon(int64_t playerId, const std::string& url) const;
    void CacheIcon(FriendIcon icon);

    int32_t Max_friend_num = 0;
    int32_t Send_gift_left_num = 0;       // gifts that the player can still send today
    int32_t Receive_gift_max_num = 0;     // gifts that the player can accept per day
    int32_t Receive_gift_left_num = 0;    // gifts that the player can still accept today
    bool Last_apply = false;              // whether the ADDINFO list has entries that the player hasn't seen
    bool Is_receive_application = false;  // whether other players can send friend requests

private:
    std::map<FriendReqType, Friends> m_datas_dict;
    Gifts m_gifts_dict;
    std::list<FriendIcon> m_friend_icons;  // starts with the newest one
};

}  // namespace QuarinGame
