#include "client/services/CommonHelper.h"
#include "client/services/LocalizeModule.h"
#include "config/tables/SceneTables.h"
#include "platform/Log.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

namespace {

// Lists the search scenes for demonstrations of the game. Nothing opens this window.
class UIDemoScene final : public UILogicBase {
    class DemoSceneItemComponent final : public GameUIComponent {
    public:
        SafeAction<> OnEntered;  // called when the player has chosen this search

        void SetSceneID(int64_t id) {
            auto* scene = ConfScene::Get(id);
            if (!scene) return DebugUtil::LogWarning("no scene ", id);
            m_sceneConfig = scene;
            m_imgSceneIcon->SetTextureName(scene->thumbnail);
            m_lbSceneName->SetText(LocalizeModule::GetString(scene->name));
        }

    private:
        void OnInit() override {
            m_btnEnterScene->ClickSound = "";
            m_btnEnterScene->AddClickCallBack(Bind(this, [this] {
                if (!m_sceneConfig) return;
                CommonHelper::OpenEnterGameSceneUI(m_sceneConfig->id, {});
                OnEntered();
            }));
        }

        Weak<GameTexture> m_imgSceneIcon = Make<GameTexture>("Icon_Root:RawImage_icon");
        Weak<GameButton> m_btnEnterScene = Make<GameButton>("Buttongift");
        Weak<GameLabel> m_lbSceneName = Make<GameLabel>("Text_name");
        const ConfScene* m_sceneConfig = nullptr;
    };

    void OnInit() override { SetCloseBtnID("Panel_down:imgClose"); }
    void OnShow(const Value&) override {
        auto& scenes = ConfDemoScene::Array();
        m_demoSceneItemContainer->EnsureSize<DemoSceneItemComponent>(static_cast<int>(scenes.size()));
        for (size_t i = 0; i < scenes.size(); ++i) {
            auto entry = m_demoSceneItemContainer->GetChild<DemoSceneItemComponent>(static_cast<int>(i));
            entry->OnEntered = Bind<&UIDemoScene::CloseFrame>(this);
            entry->SetSceneID(scenes[i]->demoSceneID);
            entry->SetVisible(true);
        }
    }

    Weak<GameUIContainer> m_demoSceneItemContainer =
        Make<GameUIContainer>("Panel_down:Panel_application:Content");
};
REGISTER_WINDOW(UIDemoScene, "UI_TempChapter.prefab")

}  // namespace
}  // namespace QuarinGame
