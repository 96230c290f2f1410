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

// Cached profile picture that was downloaded from the web.
struct FriendIcon {
    int64_t player;
    std::string Url;
    Platform::Ref<Platform::Texture> m_tex;
};

// Local copy of the player's friends, friend requests and gifts. It is updated before a request is sent; the
// next reply corrects it.
class FriendDataManager final : public EngineCore::Singleton<FriendDataManager> {
public:
    using Friends = std::map<int64_t /*player*/, PlayerFriendMsg>;
    using Gifts = std::map<int64_t /*gift*/, FriendGift>;
    template <class Record>
    using Records = google::protobuf::RepeatedPtrField<Record>;

    void SetDatas(const Records<PlayerFriendMsg>& datas, FriendReqType type);
    const PlayerFriendMsg* GetData(int64_t id, FriendReqType type) const;
    const Friends& GetDatas(FriendReqType type) const;
    void RemoveData(int64_t id, FriendReqType type) { m_datas_dict[type].erase(id); }
    void RemoveDatas(FriendReqType type) { m_datas_dict.erase(type); }

    void SetGifts(const Records<FriendGift>& datas);
    const Gifts& GetGifts() const { return m_gifts_dict; }
    std::vector<const FriendGift*> RecentGifts() const;  // newest first
    void RemoveGift(int64_t gift_id) { m_gifts_dict.erase(gift_id); }
    void RemoveAllGifts() { m_gifts_dict.clear(); }
    void RemoveRecentGifts(int32_t count);

    // Uses one of today's gifts for this friend. Returns the number left, or -1 if there was none.
    int32_t SendGiftLeftNumReduceOne(int64_t to);
    void DiableSendGift();  // for all friends
    // Accepts up to delta gifts. Returns how many were within today's limit, or -1 if it was already reached.
    int32_t ReceiveGiftLeftNumReduce(int32_t delta);

    // Null if the cached picture has another address.
    Platform::Ref<Platform::Texture> Icon(int64_t player, const std::string& url) const;
    void KeepIcon(FriendIcon icon);

    int32_t Max_friend_num = 0, Send_gift_left_num = 0, Receive_gift_max_num = 0, Receive_gift_left_num = 0;
    bool Last_apply = false;  // a friend request was accepted, and the player hasn't seen it
    bool Is_receive_application = false;

private:
    std::map<FriendReqType, Friends> m_datas_dict;
    Gifts m_gifts_dict;
    std::list<FriendIcon> m_friend_icons;  // newest first
};

}  // namespace QuarinGame
