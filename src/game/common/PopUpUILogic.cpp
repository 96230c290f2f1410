#include "client/services/LocalizeModule.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/game/PopUpData.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

// The dialog that all features share for messages and questions. If another question is asked while it is
// open, it shows the new one at once, and returns to the earlier one after the answer.
class PopUpUILogic final : public UILogicBase {
    using Question = std::shared_ptr<const PopUpData>;  // or a message with a single button

    Weak<GameUIComponent> m_panel = Make<GameUIComponent>("Panel_use");
    Weak<GameLabel> m_title_lab = Make<GameLabel>("Panel_use:title");
    Weak<GameLabel> m_content_lab = Make<GameLabel>("Panel_use:content");
    Weak<GameUIComponent> m_one_root = Make<GameUIComponent>("Panel_use:one");
    Weak<GameButton> m_one_btn = Make<GameButton>("Panel_use:one:btn0");
    Weak<GameUIComponent> m_two_root = Make<GameUIComponent>("Panel_use:two");
    Weak<GameButton> m_twoFirst_btn = Make<GameButton>("Panel_use:two:btn0");
    Weak<GameButton> m_twoSecond_btn = Make<GameButton>("Panel_use:two:btn1");
    Weak<GameButton> m_close_btn = Make<GameButton>("Button_close");

    void OnInit() override {
        NeedUpdateByFrame = true;
        WireButton(m_one_btn, EngineCommonAudioKey::Button_Click_Common, &PopUpData::oneAction);
        // PopUpData has the same fields for a single button and for the first of two.
        WireButton(m_twoFirst_btn, EngineCommonAudioKey::Close_Window, &PopUpData::oneAction);
        WireButton(m_twoSecond_btn, EngineCommonAudioKey::Button_Click_Common, &PopUpData::twoAction);
        WireButton(m_close_btn, EngineCommonAudioKey::Button_Click_Common, nullptr);
    }

    void OnShow(const Value& param) override {
        if (auto data = param.Shared<PopUpData>()) m_data = data;
        if (m_data) Fill(*m_data);
    }
    // Called when another question is asked while the dialog is open.
    void OnOpenedWhileOpen(const Value& param) override {
        auto data = param.Shared<PopUpData>();
        if (!data || !m_data) return OnShow(param);
        // Several failed requests can ask the same question. The last one replaces the earlier ones.
        auto isSame = [&](const Question& other) {
            return other->title == data->title && other->content == data->content &&
                   other->content_param0 == data->content_param0;
        };
        std::erase_if(m_earlier, isSame);
        if (isSame(m_data)) return OnShow(param);
        m_earlier.push_back(m_data);
        SwitchTo(data);
    }
    void OnHide() override { m_earlier.clear(); }

    void Update() override {
        // A question is cancelled when the window that asked it closes.
        std::erase_if(m_earlier, [](const Question& question) { return question->isCancelled; });
        if (m_data && m_data->isCancelled && IsShown()) ShowEarlierOrClose();
    }
    void ShowEarlierOrClose() {
        if (m_earlier.empty()) return CloseFrame();
        auto earlier = m_earlier.back();
        m_earlier.pop_back();
        SwitchTo(earlier);
    }
    void SwitchTo(const Question& data) {
        m_data = data;
        // The buttons ignore taps right after the switch, which were meant for the previous question.
        constexpr double ignoreTapsFor = 0.3;  // in seconds
        KXGUI::EventTriggerListener::ResetForReuse(*Root(), ignoreTapsFor);
        Fill(*data);
        m_panel->SetVisible(true);  // replays the opening animation
    }

    void Fill(const PopUpData& data) {
        auto text = [](const std::string& key) { return key.empty() ? "" : LocalizeModule::GetString(key); };
        m_close_btn->SetVisible(data.isClose);
        m_one_root->SetVisible(data.isOneBtn);
        m_two_root->SetVisible(!data.isOneBtn);
        m_title_lab->SetVisible(!data.title.empty());
        m_title_lab->SetText(text(data.title));
        if (!data.IsMultipleLanguage)  // The content is the text itself, not a key of the language table.
            m_content_lab->SetText(data.content);
        else if (data.content_param0.empty())
            m_content_lab->SetText(text(data.content));
        else
            m_content_lab->SetText(LocalizeModule::GetString(data.content, {data.content_param0}));
        // With IsMultipleLanguage = false, a single button keeps its default text.
        bool hasCustomText = data.IsMultipleLanguage && !data.OneButtonText.empty();
        const auto defaultText = PopUpData().OneButtonText;
        m_one_btn->SetText(text(hasCustomText ? data.OneButtonText : defaultText));
        m_twoFirst_btn->SetText(text(data.OneButtonText));
        m_twoSecond_btn->SetText(text(data.twoStr));
        Canvas()->SetSortingOrder(data.order_in_layer > 0 ? data.order_in_layer : m_ori_order_in_layer);
    }

    // action: the member of PopUpData that a click calls. If it is null, the button only closes the question.
    void WireButton(const Weak<GameButton>& button, const std::string& sound,
                    SafeAction<> PopUpData::*action) {
        button->ClickSound = sound;
        button->AddClickCallBack(Bind(this, [this, action] {
            auto answered = m_data;
            ShowEarlierOrClose();  // before the action, which may open the dialog again
            if (answered && action) (answered.get()->*action)();
        }));
    }

    Question m_data;                                          // the question that is shown
    std::vector<Question> m_earlier;                          // still without an answer; the last one is next
    const int m_ori_order_in_layer = Canvas()->sortingOrder;  // from the prefab
};
// The last argument creates a sample parameter, for the test that opens every window.
REGISTER_WINDOW(PopUpUILogic, UIDefine::UI_POPUP, [] {
    return Value(
        std::make_shared<PopUpData>(PopUpData{.isOneBtn = false, .content = "UI.OK", .isClose = true}));
})

}  // namespace QuarinGame
