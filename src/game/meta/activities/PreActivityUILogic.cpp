#include "client/services/LocalizeModule.h"
#include "game/meta/activities/Activity.h"
#include "net/Replies.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;

namespace {

// Announces an activity that hasn't started yet.
class PreActivityUILogic final : public UILogicBase {
    void OnInit() override {
        StaysOpenAfterOutage = false;
        SetCloseBtnID("Button_close");
    }
    void OnShow(const Value& param) override {
        auto activity = param.Shared<ActivityBaseInfo>();
        if (!activity) return;
        Replies::ListenWhileShown<&PreActivityUILogic::OnDetails>(this);
        m_lbActivityTime->SetText(TimeSpanText(*activity));
        RequestDetails(*activity);
    }
    void OnDetails(const std::shared_ptr<const SCActivityDropResponse>& details) {
        m_lbActivityName->SetText(LocalizeModule::GetString(details->name()));
        m_imgActivity->SetTextureName(details->backgroundsource());
    }

    Weak<GameTexture> m_imgActivity = Make<GameTexture>("RawImage");
    Weak<GameLabel> m_lbActivityName = Make<GameLabel>("Text_title"),
                    m_lbActivityTime = Make<GameLabel>("Text_time");
};
REGISTER_WINDOW(PreActivityUILogic, "UI_activities_common_2.prefab")

}  // namespace
}  // namespace QuarinGame
