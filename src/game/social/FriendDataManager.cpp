#include "game/social/FriendDataManager.h"

#include <algorithm>

namespace QuarinGame {

// The type selects a list of players. ADDED: friends. AGREEING: players who sent a friend request to this
// player. ADDINFO: players who accepted a request of this player.
void FriendDataManager::SetDatas(const Records<PlayerFriendMsg>& players, FriendReqType type) {
    auto& playersById = m_datas_dict[type];
    playersById.clear();
    for (auto& player : players) playersById[player.playerid()] = player;
}
const FriendDataManager::Friends& FriendDataManager::GetDatas(FriendReqType type) const {
    static const Friends noPlayers;
    auto entry = m_datas_dict.find(type);
    return entry == m_datas_dict.end() ? noPlayers : entry->second;
}
const PlayerFriendMsg* FriendDataManager::GetData(int64_t id, FriendReqType type) const {
    auto& playersById = GetDatas(type);
    auto entry = playersById.find(id);
    return entry == playersById.end() ? nullptr : &entry->second;
}

void FriendDataManager::SetGifts(const Records<FriendGift>& gifts) {
    RemoveAllGifts();
    for (auto& gift : gifts) m_gifts_dict[gift.giftid()] = gift;
}
std::vector<const FriendGift*> FriendDataManager::GiftsNewestFirst() const {
    std::vector<const FriendGift*> gifts;
    for (auto& [id, gift] : m_gifts_dict) gifts.push_back(&gift);
    // playerfriends() is the sender, and its statustime() the time when the gift was sent.
    std::stable_sort(gifts.begin(), gifts.end(), [](auto* a, auto* b) {
        return a->playerfriends().statustime() > b->playerfriends().statustime();
    });
    return gifts;
}
// Removes gifts that the player has just accepted: the newest `count`, since today's limit may not allow all.
void FriendDataManager::RemoveRecentGifts(int32_t count) {
    auto gifts = GiftsNewestFirst();
    gifts.resize(std::min<size_t>(gifts.size(), std::max(count, 0)));
    for (auto* gift : gifts) RemoveGift(gift->giftid());
}

// Counts a gift to this friend. Returns how many more can be sent today, or -1 if this one can't be sent.
int32_t FriendDataManager::SendGiftLeftNumReduceOne(int64_t friendId) {
    if (Send_gift_left_num < 1) return -1;  // Today's limit was reached before.
    auto& friends = m_datas_dict[ADDED];
    if (auto entry = friends.find(friendId); entry != friends.end())
        entry->second.set_gift(false);  // The player can't send this friend another gift today.
    if (--Send_gift_left_num == 0) DiableSendGift();
    return Send_gift_left_num;
}
void FriendDataManager::DiableSendGift() {
    for (auto& [id, data] : m_datas_dict[ADDED]) data.set_gift(false);
}
// Counts accepted gifts. Returns how many of these `count` gifts today's limit allows, or -1 for none.
int32_t FriendDataManager::ReceiveGiftLeftNumReduce(int32_t count) {
    if (Receive_gift_left_num < 1) return -1;  // Today's limit was reached before.
    int32_t acceptedCount = std::min(count, Receive_gift_left_num);
    Receive_gift_left_num -= acceptedCount;
    return acceptedCount;
}

Platform::Ref<Platform::Texture> FriendDataManager::FindIcon(int64_t playerId, const std::string& url) const {
    for (auto& icon : m_friend_icons)
        if (icon.playerId == playerId && icon.Url == url) return icon.m_tex;
    return {};
}
void FriendDataManager::CacheIcon(FriendIcon icon) {
    constexpr size_t maxIcons = 100;
    m_friend_icons.remove_if([&](auto& old) { return old.playerId == icon.playerId; });
    m_friend_icons.push_front(std::move(icon));
    if (m_friend_icons.size() > maxIcons) m_friend_icons.pop_back();
}

}  // namespace QuarinGame
