#include "game/social/FriendDataManager.h"

#include <algorithm>

namespace QuarinGame {

void FriendDataManager::SetDatas(const Records<PlayerFriendMsg>& datas, FriendReqType type) {
    auto& list = m_datas_dict[type];
    list.clear();
    for (auto& data : datas) list[data.playerid()] = data;
}
const FriendDataManager::Friends& FriendDataManager::GetDatas(FriendReqType type) const {
    static const Friends none;
    auto list = m_datas_dict.find(type);
    return list == m_datas_dict.end() ? none : list->second;
}
const PlayerFriendMsg* FriendDataManager::GetData(int64_t id, FriendReqType type) const {
    auto& list = GetDatas(type);
    auto found = list.find(id);
    return found == list.end() ? nullptr : &found->second;
}

void FriendDataManager::SetGifts(const Records<FriendGift>& datas) {
    RemoveAllGifts();
    for (auto& gift : datas) m_gifts_dict[gift.giftid()] = gift;
}
std::vector<const FriendGift*> FriendDataManager::RecentGifts() const {
    std::vector<const FriendGift*> gifts;
    for (auto& [id, gift] : m_gifts_dict) gifts.push_back(&gift);
    std::stable_sort(gifts.begin(), gifts.end(), [](auto* a, auto* b) {
        return a->playerfriends().statustime() > b->playerfriends().statustime();
    });
    return gifts;
}
void FriendDataManager::RemoveRecentGifts(int32_t count) {
    auto gifts = RecentGifts();
    gifts.resize(std::min<size_t>(gifts.size(), std::max(count, 0)));
    for (auto* gift : gifts) RemoveGift(gift->giftid());
}

int32_t FriendDataManager::SendGiftLeftNumReduceOne(int64_t to) {
    if (Send_gift_left_num < 1) return -1;
    auto& friends = m_datas_dict[ADDED];
    if (auto known = friends.find(to); known != friends.end()) known->second.set_gift(false);
    if (--Send_gift_left_num == 0) DiableSendGift();
    return Send_gift_left_num;
}
void FriendDataManager::DiableSendGift() {
    for (auto& [id, data] : m_datas_dict[ADDED]) data.set_gift(false);
}
int32_t FriendDataManager::ReceiveGiftLeftNumReduce(int32_t delta) {
    if (Receive_gift_left_num < 1) return -1;
    int32_t taken = std::min(delta, Receive_gift_left_num);
    Receive_gift_left_num -= taken;
    return taken;
}

Platform::Ref<Platform::Texture> FriendDataManager::Icon(int64_t player, const std::string& url) const {
    for (auto& icon : m_friend_icons)
        if (icon.player == player && icon.Url == url) return icon.m_tex;
    return {};
}
void FriendDataManager::KeepIcon(FriendIcon icon) {
    constexpr size_t maxIcons = 100;
    m_friend_icons.remove_if([&](auto& old) { return old.player == icon.player; });
    m_friend_icons.push_front(std::move(icon));
    if (m_friend_icons.size() > maxIcons) m_friend_icons.pop_back();
}

}  // namespace QuarinGame
