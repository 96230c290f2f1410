// The whole tutorial, by somebody who does what it says: from the ferry until everything is open.
#include <gmock/gmock.h>

#include "client/player/GuidNewManager.h"
#include "events/game/GuidEvents.h"
#include "game/search/GameSceneBase.h"
#include "game/search/SceneModule.h"
#include "main/FindThing.h"
#include "platform/Clock.h"
#include "support/ClientStage.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/UILogicBase.h"

using namespace QuarinGame;
using namespace Platform;
namespace Guid = GameEvents::UI_Guid_Event;

namespace {

class Newcomer {
public:
    Newcomer() {
        Guid::OnShowMask +=
            Bind(nullptr, [this](const std::vector<std::vector<Vec2>>& holes,
                                 const std::vector<MaskEmptyType>&, MaskAnimType, const std::string&,
                                 bool) { m_hole = (holes[0][0] + holes[0][2]) / 2.0f; });
    }

    // Something comes between after each thing that he did.
    void Finish(const std::function<void()>& trouble = {}) {
        constexpr double tooLong = 3600;
        while (!GuidNewManager::Instance().IsFinish()) {
            ASSERT_LT(Clock::UnscaledTime(), tooLong)
                << "nothing leads on from " << testing::PrintToString(stage.Windows());
            bool did = PutAwayNotices() || ReadComic() || FollowTheGuide() || Play() || CloseWindow();
            if (did && trouble)
                trouble();
            else
                stage.Run(0.5f);
        }
    }

    ClientStage stage{"0"};

private:
    bool Shows(const std::string& window) {
        auto windows = stage.Windows();
        return std::find(windows.begin(), windows.end(), window) != windows.end();
    }
    bool Shows(const std::string& window, const std::string& id) {
        if (!Shows(window)) return false;
        auto frame = EngineCore::FrameMgr::Instance().GetFrame(window + ".prefab");
        auto object = EngineCore::GetUIObjectByID(frame->Root(), id);
        return object && object->IsActive();
    }
    bool TapIfThere(const std::string& window, const std::string& id) {
        if (!Shows(window, id)) return false;
        auto object = stage.Find(window, id);
        stage.TapAt(stage.CentreOf(*object));
        stage.Run(1);
        return true;
    }

    bool PutAwayNotices() {
        return TapIfThere("UI_popup_0", "Panel_use:one:btn0") || TapIfThere("UI_levelup", "btnSure") ||
               TapIfThere("UI_activities_1", "Button_close") || TapIfThere("UI_login_1", "btn_play");
    }
    bool ReadComic() {
        const std::string comic = "UI_comics_newhand_new";
        if (!Shows(comic)) return false;
        if (TapIfThere(comic, "Panel_8:Panel (1):RawImage:InputField")) stage.Type("A");
        if (!TapIfThere(comic, "Panel_3:Panel:grid:Template(Clone):sure")) stage.Run(1);
        stage.TapAt({20, 20});
        stage.Run(1);
        return true;
    }
    bool FollowTheGuide() {
        if (Shows("UI_Guid", "guid:mask"))
            stage.TapAt(Vec2(KXGUI::KXGUITools::UICamera->WorldToScreen({m_hole, 0})));
        else if (Shows("UI_Guid", "maskBG"))
            stage.TapAt({300, 400});
        else
            return false;
        stage.Run(0.6f);
        return true;
    }
    bool Play() {
        for (auto& [window, button] :
             std::vector<std::pair<const char*, const char*>>{{"UI_sence_pause", "Button_continue"},
                                                              {"UI_sence_win", "Panel_win:Button_continue"},
                                                              {"UI_sence_win", "Panel_fail:Button_continue"},
                                                              {"UI_select_police2", "Button_send"},
                                                              {"UI_start_1", "Panel_role_1:RawImage_1"},
                                                              {"UI_start_1", "Button_action"}})
            if (TapIfThere(window, button)) return true;
        auto scenes = SceneModule::Instance();
        auto search = scenes ? scenes->CurrentSearch() : Weak<GameSceneBase>();
        if (!search || search->CurGameStatus() != GameStatus::GAMING) return false;
        FindThing(stage);
        stage.Run(1);
        return true;
    }
    // One that he opened by himself.
    bool CloseWindow() {
        auto windows = stage.Windows();
        return std::any_of(windows.rbegin(), windows.rend(),
                           [this](auto& window) { return TapIfThere(window, "Button_close"); });
    }

    Vec2 m_hole{0};
};

TEST(Tutorial, LeadsANewPlayerUntilEverythingIsOpen) {
    Newcomer newcomer;
    newcomer.Finish();
    EXPECT_LT(Clock::UnscaledTime(), 600) << "nobody wants to be shown around for so long";
}

}  // namespace
