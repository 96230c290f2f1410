#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;

namespace {

// Explains how to play, before each jigsaw. The parameter is a callback that is called when the window
// closes.
class JigsawStudyUILogic final : public UILogicBase {
    void OnInit() override {
        m_ui_effect->SetEffectPrefabName("UI_shouzhijiantou.prefab");
        SetCloseBtnID("Button_continue");
    }
    void OnShow(const Value& param) override {
        m_close_act = param.AsCallback();
        m_ui_effect->SetVisible(true);
    }
    void OnHide() override {
        m_ui_effect->SetVisible(false);
        std::exchange(m_close_act, {})();
    }

    Weak<GameUIEffect> m_ui_effect = Make<GameUIEffect>("UI_shouzhijiantou");
    SafeAction<> m_close_act;
};
REGISTER_WINDOW(JigsawStudyUILogic, "UI_jigsaws_2.prefab")

}  // namespace
}  // namespace QuarinGame
