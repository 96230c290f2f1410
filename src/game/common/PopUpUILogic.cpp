#include "client/services/LocalizeModule.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/game/PopUpData.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

// The dialog that all features share.
class PopUpUILogic final : public UILogicBase {
    Weak<GameLabel> m_title = Make<GameLabel>("Panel_use:title");
    Weak<GameLabel> m_content = Make<GameLabel>("Panel_use:content");
    Weak<GameUIComponent> m_one = Make<GameUIComponent>("Panel_use:one");
    Weak<GameButton> m_oneButton = Make<GameButton>("Panel_use:one:btn0");
    Weak<GameUIComponent> m_two = Make<GameUIComponent>("Panel_use:two");
    Weak<GameButton> m_twoFirst = Make<GameButton>("Panel_use:two:btn0");
    Weak<GameButton> m_twoSecond = Make<GameButton>("Panel_use:two:btn1");
    Weak<GameButton> m_close = Make<GameButton>("Button_close");

    void OnInit() override {
        Answers(m_oneButton, EngineCommonAudioKey::Button_Click_Common, &PopUpData::oneAction);
        Answers(m_twoFirst, EngineCommonAudioKey::Close_Window, &PopUpData::oneAction);
        Answers(m_twoSecond, EngineCommonAudioKey::Button_Click_Common, &PopUpData::twoAction);
        SetCloseBtnID("Button_close");
    }

    void OnShow(const Value& param) override {
        if (auto data = param.Shared<PopUpData>()) m_data = data;
        if (!m_data) return;
        auto text = [](const std::string& key) { return key.empty() ? "" : LocalizeModule::GetString(key); };
        auto& data = *m_data;
        m_close->SetVisible(data.isClose);
        m_one->SetVisible(data.isOneBtn);
        m_two->SetVisible(!data.isOneBtn);
        m_title->SetVisible(!data.title.empty());
        m_title->SetText(text(data.title));
        if (!data.IsMultipleLanguage)
            m_content->SetText(data.content);
        else if (data.content_param0.empty())
            m_content->SetText(text(data.content));
        else
            m_content->SetText(LocalizeModule::GetString(data.content, {data.content_param0}));
        bool ownsText = data.IsMultipleLanguage && !data.OneButtonText.empty();
        m_oneButton->SetText(text(ownsText ? data.OneButtonText : PopUpData().OneButtonText));
        m_twoFirst->SetText(text(data.OneButtonText));
        m_twoSecond->SetText(text(data.twoStr));
        Canvas()->SetSortingOrder(data.order_in_layer > 0 ? data.order_in_layer : m_usualOrder);
    }

    void Answers(const Weak<GameButton>& button, const std::string& sound, SafeAction<> PopUpData::*action) {
        button->AddClickCallBack(Bind(this, [this, sound, action] {
            EngineCoreEvents::AudioEvents::PlayEffectAudio(sound, {});
            // It goes first, so that the action can open it anew.
            CloseFrame();
            if (m_data) (std::shared_ptr(m_data).get()->*action)();
        }));
    }

    std::shared_ptr<const PopUpData> m_data;
    const int m_usualOrder = Canvas()->sortingOrder;
};
REGISTER_WINDOW(PopUpUILogic, UIDefine::UI_POPUP, [] {
    return Value(
        std::make_shared<PopUpData>(PopUpData{.isOneBtn = false, .content = "UI.OK", .isClose = true}));
})

}  // namespace QuarinGame
