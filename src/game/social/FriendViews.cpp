#include "game/social/FriendViews.h"

#include "client/services/CommonHelper.h"
#include "client/services/CommonTools.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/AchievementTables.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/JsonUtil.h"
#include "engine/kernel/StringUtils.h"
#include "game/common/PlayerAchievementComponent.h"
#include "game/social/FriendHead.h"
#include "game/social/FriendUILogic.h"
#include "platform/system/Device.h"
#include "platform/system/Format.h"
#include "platform/system/Services.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

namespace {

FriendDataManager& FriendData() { return FriendDataManager::Instance(); }

const std::string defaultLargePicture = "image_player_size1_1.png";

// Name of the large version of a profile picture: "image_player_size1_3.png" for "image_player_size2_3.png".
std::string LargePicture(const std::string& icon) {
    auto parts = JsonUtil::StringToStringArray(icon, '_');
    if (parts.size() != 4) return icon.empty() ? defaultLargePicture : icon;
    auto size = parts[2].substr(0, 4) + "1";  // "size1" for "size2"
    return parts[0] + "_" + parts[1] + "_" + size + "_" + parts[3];
}

// Empty if the text isn't a number. Accepts surrounding blanks and the full-width digits of Chinese
// keyboards.
std::optional<int64_t> ParsePlayerId(const std::string& text) {
    auto characters = Platform::ToCodePoints(StringUtils::TrimFull(text));
    for (auto& character : characters)
        if (character >= U'０' && character <= U'９') character -= U'０' - U'0';
    return Platform::ParseInteger(Platform::ToUtf8(characters));
}

// A row in the list of gifts.
class GiftItemUI final : public GameUIComponent {
public:
    void Refresh(const FriendGift& gift) {
        m_gift_id = gift.giftid();
        auto& sender = gift.playerfriends();
        m_name_text->SetText(DisplayedName(sender));
        m_title_text->SetText(TitleOf(sender));
        m_head->Refresh(sender);
        m_receive_gift_btn->SetGrayAndUnClick(/*enabled=*/FriendData().Receive_gift_left_num > 0);
    }

private:
    void OnInit() override {
        m_receive_gift_btn->ClickSound = GameCustomAudioKey::friend_getgift;
        m_receive_gift_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            m_receive_gift_btn->SetGrayAndUnClick(/*enabled=*/false);
            // FriendUILogic handles this event: it accepts the gift.
            GameEvents::UIEvents::UI_Friend_Event::OnGiftChanged(m_gift_id, ENUM_GIFT_CONTROL::E_ONE);
        }));
    }

    int64_t m_gift_id = 0;
    Weak<GameLabel> m_name_text = Make<GameLabel>("Text_name"), m_title_text = Make<GameLabel>("Text_title");
    Weak<FriendHead> m_head = Make<FriendHead>("Icon_Root");
    Weak<GameButton> m_receive_gift_btn = Make<GameButton>("btn_1");
};

}  // namespace

void FriendDetailUI::Refresh(const PlayerFriendMsg& info,
                             const google::protobuf::RepeatedPtrField<AchievementFriendMsg>& achievements) {
    m_name_text->SetText(DisplayedName(info));
    m_rank_text->SetText(TitleOf(info));
    m_lvl_text->SetText(LocalizeModule::GetString("UI_start_1.lvl", {int64_t{info.level()}}));
    m_player_id_text->SetText(info.playerid());
    if (CommonTools::IsNeedDownloadIcon(info.icon()))
        ShowProfilePicture(m_head_tex, info, /*placeholder=*/defaultLargePicture);
    else
        m_head_tex->SetTextureName(LargePicture(info.icon()));

    // Show up to four achievements, each with the highest stage whose reward was claimed.
    constexpr size_t maxShown = 4;
    constexpr int firstStage = 2, secondStage = 4, thirdStage = 8;  // bits of submitstatus(): claimed rewards
    std::vector<const AchievementFriendMsg*> shown;
    for (auto& achievement : achievements)
        if (achievement.submitstatus() & (firstStage | secondStage | thirdStage) && shown.size() < maxShown &&
            ConfAchievement::Get(achievement.id()))
            shown.push_back(&achievement);
    m_noAchievements->SetActive(shown.empty());
    m_achievement_grid->EnsureSize<PlayerAchievementComponent>(static_cast<int>(shown.size()));
    for (size_t i = 0; i < shown.size(); ++i) {
        int claimed = shown[i]->submitstatus();
        int highestStage = claimed & thirdStage ? 2 : claimed & secondStage ? 1 : 0;  // counts from 0
        m_achievement_grid->GetChild<PlayerAchievementComponent>(static_cast<int>(i))
            ->SetData(*shown[i], highestStage);
    }
}

void AddFriendUI::OnInit() {
    SetCloseBtnID("Button_close");
    m_input->AddChangeCallBack(Bind<&AddFriendUI::OnInputChange>(this));
    m_add_btn->ClickSound = "";  // FriendUILogic plays a sound when the server has accepted the request.
    m_add_btn->AddClickCallBack(Bind<&AddFriendUI::OnAddClick>(this));
    m_facebook_invite_btn->ClickSound = "";
    m_facebook_invite_btn->AddClickCallBack(Bind(this, [](const Weak<SceneObject>&) {
        auto onFailure = Bind([] { PopUpManager::OpenNormalOnePop("friend_no_share"); });
        CommonHelper::FBShareLink(Platform::StorePage(), onFailure);
    }));
    bool canShare = Platform::SocialService::Get().IsAvailable();
    m_facebook_invite_btn->SetVisible(canShare);
    // Instead of the invitation, explain where players find their id.
    if (!canShare) m_invite_text->SetText(LocalizeModule::GetString("friend_where_ID"));
}
void AddFriendUI::OnShow(const Platform::Value&) {
    m_player_id_text->SetText(LocalizeModule::GetString("friend_self_ID", {GlobalInfo::MY_PLAYER_ID}));
    OnInputChange();  // The field has kept what was typed earlier.
}
void AddFriendUI::OnInputChange() { m_add_btn->SetGrayAndUnClick(/*enabled=*/!m_input->Text().empty()); }
void AddFriendUI::OnAddClick() {
    auto id = ParsePlayerId(m_input->Text());
    if (!id) return;
    if (*id == GlobalInfo::MY_PLAYER_ID) return PopUpManager::OpenNormalOnePop("friend_number_self_ID");
    CurViewLogic()->RequestAddFriend(*id);
}

void GiftListUI::OnInit() {
    SetCloseBtnID("Button_close");
    m_receive_all_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
        m_gift_grid->Clear();  // The reply fills the list again, if the daily limit didn't allow all gifts.
        GameEvents::UIEvents::UI_Friend_Event::OnGiftChanged(/*gift=*/0, ENUM_GIFT_CONTROL::E_ALL);
    }));
}
void GiftListUI::OnShow(const Platform::Value&) {
    m_gift_grid->Clear();
    m_noGifts->SetActive(false);  // The reply with the gifts hasn't arrived yet.
}
void GiftListUI::Refresh() {
    auto& friendData = FriendData();
    auto gifts = friendData.GiftsNewestFirst();
    m_receive_all_btn->SetGrayAndUnClick(/*enabled=*/friendData.Receive_gift_left_num >= 1 && !gifts.empty());
    m_noGifts->SetActive(gifts.empty());
    // Accepted today / daily limit.
    m_gift_num_text->SetText(
        std::to_string(friendData.Receive_gift_max_num - friendData.Receive_gift_left_num) + "/" +
        std::to_string(friendData.Receive_gift_max_num));
    m_gift_grid->EnsureSize<GiftItemUI>(static_cast<int>(gifts.size()));
    for (size_t i = 0; i < gifts.size(); ++i)
        m_gift_grid->GetChild<GiftItemUI>(static_cast<int>(i))->Refresh(*gifts[i]);
}

}  // namespace QuarinGame
