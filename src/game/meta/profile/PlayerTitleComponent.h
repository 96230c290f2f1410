#pragma once
#include "config/tables/AchievementTables.h"
#include "game/meta/profile/PlayerInfoPanels.h"

namespace QuarinGame {

// An entry in the list of honorary titles. Shows a title's benefits if the player has it, or else how to earn
// it. The player only gets the benefits of the current title, which they choose in this list.
class TitleComponent final : public EngineCore::GameUIComponent {
public:
    SafeAction<int64_t /*title id*/> OnToggle;  // The player has chosen this as the current title.

    // `record` tells since when the player has the title, and until when; null if they don't have it.
    void SetData(const ConfTitle& title, const TitleMsg* record);
    void SetCurrent(bool isCurrent) { m_require_img->SetVisible(isCurrent); }  // shows or hides a mark
    int64_t TitleId() const { return m_titleId; }

private:
    void OnInit() override;
    void ShowExpiry(int64_t deadlineMillis);  // in milliseconds since 1970; 0: the title never expires

    int64_t m_titleId = 0;
    // m_addition_lab: the benefits. m_desc_lab: how to earn the title. m_Expired_lab: "expired". m_TimeLab:
    // the time until it expires.
    Weak<EngineCore::GameLabel> m_Name_lab = Make<EngineCore::GameLabel>("Text_name"),
                                m_addition_lab[2] = {Make<EngineCore::GameLabel>("Text_2_1"),
                                                     Make<EngineCore::GameLabel>("Text_2_2")},
                                m_desc_lab = Make<EngineCore::GameLabel>("Text_3_acquisition"),
                                m_Expired_lab = Make<EngineCore::GameLabel>("Text_1"),
                                m_TimeLab = Make<EngineCore::GameLabel>("time");
    // The whole entry is a button, m_choose_btn, with the picture m_bg_img. If the player doesn't have the
    // title, m_lock_img and m_mask_img cover it. m_require_img marks the current title.
    Weak<EngineCore::GameImage> m_lock_img = Make<EngineCore::GameImage>("Image_unlock_2"),
                                m_mask_img = Make<EngineCore::GameImage>("Image_unlock_1"),
                                m_bg_img = Make<EngineCore::GameImage>("Button"),
                                m_icon_img = Make<EngineCore::GameImage>("RawImage"),
                                m_require_img = Make<EngineCore::GameImage>("Image_require");
    Weak<EngineCore::GameButton> m_choose_btn = Make<EngineCore::GameButton>("Button");
};

// The dialog in which the player chooses their title. Lists the titles that they have, the newest first, and
// then the others.
class PlayerTitleComponent final : public ProfileDialog {
public:
    void SetChooseTitle(int64_t titleId) { m_chooseID = titleId; }  // the current title; 0 if there is none

private:
    void OnShow(const Platform::Value&) override;
    void OnRespone(const std::shared_ptr<const SCTitleResponse>& reply);
    // A title, and the player's record of it; null if they don't have it.
    using Entry = std::pair<const ConfTitle*, const TitleMsg*>;
    static std::vector<Entry> CompareTitle(const SCTitleResponse& reply);  // all titles in display order
    void RequestTitle(int64_t titleId);  // asks the server to make it the current title
    void OnTitleChanged(const std::shared_ptr<const SCTitleActiveResponse>& reply);

    Weak<EngineCore::GameUIContainer> m_grid_con = Make<EngineCore::GameUIContainer>("Scroll View:Viewport");
    int64_t m_chooseID = 0;          // the current title
    int64_t m_requestedTitleId = 0;  // becomes the current title when the server has confirmed it
};

}  // namespace QuarinGame
