#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/BaseViewComponet.h"
#include "client/services/CommonHelper.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "config/tables/PropTables.h"
#include "engine/kernel/TimeModule.h"
#include "game/city/BigWorldManager.h"
#include "game/common/DropItemIcon.h"
#include "game/meta/mainscreen/GameEntry.h"
#include "game/search/SceneModule.h"
#include "ui/windows/ControlWidgets.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/GameUIEffect.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

namespace {

class LevelUpUILogic;

// The contents of the level-up window. They appear in three steps: the title, then the level and an energy
// bar that fills up (a new level restores all energy), and then the rewards.
class LevelUpView final : public BaseViewComponet<LevelUpUILogic> {
    void OnInit() override {
        m_title_effect->SetEffectPrefabName("UI_dengjishengji_01.prefab");
        m_lvl_effect->SetEffectPrefabName("UI_dengjishengji_02.prefab");
        m_lvl_bar_effect->SetEffectPrefabName("UI_tili_zengjia.prefab");  // at the end of the energy bar
        m_ok_btn->AddClickCallBack(Bind<&LevelUpView::Confirm>(this));
    }
    void OnShow(const Value& param) override {
        m_data = param.Shared<LevelUpData>();
        if (!m_data) return;
        auto player = GlobalInfo::MY_PLAYER_INFO();
        m_from_lvl_txt->SetText(LocalizeModule::GetString("levelup_level", {m_data->msg->oldlevel()}));
        m_to_lvl_txt->SetText(LocalizeModule::GetString("levelup_level", {m_data->msg->newlevel()}));
        m_cur_vit_txt->SetText(player ? player->Vit() : 0);
        m_max_vit_txt->SetText("/" + std::to_string(static_cast<int>(CommonData::MAXVIT)));
        std::vector<OutPutData> rewards;
        for (auto& reward : m_data->msg->rewards()) rewards.push_back({reward.propid(), reward.num()});
        ShowDrops(m_grid, rewards);
        SetPartsVisible(/*level=*/false, /*rewards=*/false);
        constexpr float titleTime = 1.5f;  // seconds until the level follows the title
        TimeModule::Instance().SetTimeout(Bind<&LevelUpView::ShowLevel>(this), titleTime);
    }
    void OnHide() override {
        TimeModule::Instance().RemoveTimeaction(Bind<&LevelUpView::ShowLevel>(this));
        TimeModule::Instance().RemoveTimeaction(Bind<&LevelUpView::ShowRewards>(this));
    }

    void SetPartsVisible(bool level, bool rewards) {
        m_lvl_root->SetVisible(level);
        m_grid->SetVisible(rewards);
        m_ok_btn->SetVisible(rewards);
    }
    void ShowLevel() {
        SetPartsVisible(/*level=*/true, /*rewards=*/false);
        constexpr float barTime = 0.5f;  // seconds in which the energy bar (m_lvl_slider) and its number rise
        KXGUI::TweenProgressBarValue::Begin(m_lvl_slider->gameObject(), barTime, 0, 1);
        CommonHelper::UpdateEffectPosByProgressbar(m_lvl_slider, m_lvl_bar_effect, /*interval=*/0.01f,
                                                   barTime);
        KXGUI::TweenText::Begin(m_cur_vit_txt->gameObject(), barTime, /*delay=*/0, /*from=*/0,
                                CommonData::MAXVIT);
        TimeModule::Instance().SetTimeout(Bind<&LevelUpView::ShowRewards>(this), barTime);
    }
    void ShowRewards() { SetPartsVisible(/*level=*/true, /*rewards=*/true); }

    void Confirm(const Weak<SceneObject>&);

    Weak<GameUIEffect> m_title_effect = Make<GameUIEffect>("Image:UI_dengjishengji_01"),
                       m_lvl_effect = Make<GameUIEffect>("Lvl_Root:Panel:UI_dengjishengji_02"),
                       m_lvl_bar_effect = Make<GameUIEffect>("Lvl_Root:Image_energy:UI_tili_zengjia");
    Weak<GameUIComponent> m_lvl_root = Make<GameUIComponent>("Lvl_Root");
    Weak<GameLabel> m_from_lvl_txt = Make<GameLabel>("Lvl_Root:Panel:Text (1)"),
                    m_to_lvl_txt = Make<GameLabel>("Lvl_Root:Panel:Text (2)"),
                    m_cur_vit_txt = Make<GameLabel>("Lvl_Root:Image_energy:Text_number"),
                    m_max_vit_txt = Make<GameLabel>("Lvl_Root:Image_energy:Text_number_max");
    Weak<GameProgressBar> m_lvl_slider = Make<GameProgressBar>("Lvl_Root:Image_energy:Slider");
    Weak<GameUIContainer> m_grid = Make<GameUIContainer>("Scroll View:Viewport");
    Weak<GameButton> m_ok_btn = Make<GameButton>("btnSure");
    std::shared_ptr<const LevelUpData> m_data;
};

// The window that opens when the player has reached a new level. If they have reached several, it opens once
// for each. Its parameter has two callbacks. m_onClosed() is called for each level. m_click_act() continues
// what the player was doing: it is called after the last level, unless one of them unlocks a building.
class LevelUpUILogic final : public BaseViewComponetLogic {
public:
    void CloseAndContinue(const std::shared_ptr<const LevelUpData>& data) {
        CloseFrame();
        if (!data) return;
        data->m_onClosed();
        // If the level unlocks a building, the city shows it instead of calling m_click_act().
        auto building = data->msg->unlockbuildid();
        SafeAction<> next = building == 0 ? data->m_click_act : Bind([building] { ShowInCity(building); });
        // If the player has reached another level, the window opens again first.
        if (!PlayerInfoManager::Instance().DoShowLevelUp(next)) next();
    }

private:
    static void ShowInCity(int64_t building) {
        ReturnToCity();  // closes the windows and chooses the city tab
        // Closes the scene after a search, which m_click_act() would have done.
        SceneModule::Instance()->EndSearchOrTalk();
        // Moves the camera to the building. After a search, this also loads the city map again.
        BigWorldManager::Instance().LoadBigWorld(/*openUIName=*/"", /*needShowMainUI=*/true, building);
    }

    Weak<LevelUpView> m_view = Make<LevelUpView>("UI_levelup");
};
void LevelUpView::Confirm(const Weak<SceneObject>&) { CurViewLogic()->CloseAndContinue(m_data); }

REGISTER_WINDOW(LevelUpUILogic, "UI_levelup.prefab")

}  // namespace
}  // namespace QuarinGame
