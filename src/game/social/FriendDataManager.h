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
    // player. ADDINFO: players who accepted a request of this player.
    void SetDatas(const Records<PlayerFriendMsg>& players, FriendReqType type);
    const PlayerFriendMsg* GetData(int64_t id, FriendReqType type) const;
    const Friends& GetDatas(FriendReqType type) const;
    void RemoveData(int64_t id, FriendReqType type) { m_datas_dict[type].erase(id); }
    void RemoveDatas(FriendReqType type) { m_datas_dict.erase(type); }

    // Gifts that the player has received, but not accepted yet.
    void SetGifts(const Records<FriendGift>& gifts);
    const Gifts& GetGifts() const { return m_gifts_dict; }
    std::vector<const FriendGift*> GiftsNewestFirst() const;
    void RemoveGift(int64_t gift_id) { m_gifts_dict.erase(gift_id); }
    void RemoveAllGifts() { m_gifts_dict.clear(); }
    // Call when the player accepts all gifts: up to the daily limit, the server accepts the newest ones.
    void RemoveNewestGifts(int32_t count);

    // There are daily limits for sending and for accepting gifts.

    // Call before sending a gift. Returns how many more the player can send today, or -1 if the limit was
    // reached before, so that this gift can't be sent.
    int32_t SendGiftLeftNumReduceOne(int64_t friendId);
    void DiableSendGift();  // disables gifts to all friends for today
    // Call before accepting gifts. Returns how many of them the limit allows, or -1 if it was reached before.
    int32_t ReceiveGiftLeftNumReduce(int32_t count);

    // Null if the player's picture from this address isn't cached.
    Platform::Ref<Platform::Texture> FindIcon(int64_t playerId, const std::string& url) const;
    void CacheIcon(FriendIcon icon);

    int32_t Max_friend_num = 0;
    // How many gifts the player can still send today, can accept each day, and can still accept today.
    int32_t Send_gift_left_num = 0, Receive_gift_max_num = 0, Receive_gift_left_num = 0;
    bool Last_apply = false;  // whether a request was accepted since the player last opened the ADDINFO list
    bool Is_receive_application = false;  // whether other players can send friend requests

private:
    std::map<FriendReqType, Friends> m_datas_dict;
    Gifts m_gifts_dict;
    std::list<FriendIcon> m_friend_icons;  // starts with the newest one
};

}  // namespace QuarinGame
