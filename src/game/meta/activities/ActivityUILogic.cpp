#include <algorithm>
#include <cmath>

#include "client/services/Analytics.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/GridValue.h"
#include "engine/kernel/StringUtils.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/game/ActivityEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/meta/activities/ActivityComponent.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents::UIEvents::UI_Activity_Event;
using Platform::Bind;

namespace {

void Sound(const std::string& key) { AudioEvents::PlayEffectAudio(key, {}); }

// What the server offers for a while: a strip of cards, each of which leads to a window of its own.
class ActivityUILogic final : public UILogicBase {
    void OnInit() override {
        m_effect->SetEffectPrefabName("UI_huodong_rukou.prefab");
        auto close = Make<GameButton>("Button_close");
        close->ClickSound = GameCustomAudioKey::activity_open;
        close->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { Leave(); }));
        auto strip = Make<GameUIComponent>("Panel");
        strip->AddDragStartCallBack(Bind(this, [this] { m_dragged = 0; }));
        strip->AddDragCallBack(Bind<&ActivityUILogic::OnDragged>(this));
    }
    void OnShow(const Value&) override {
        LogEvent(UBSEventKeyName::activity_in, 1.f);
        WhileShown(OnClick, Bind<&ActivityUILogic::Choose>(this));
        WhileShown(OnChooseFinish, Bind<&ActivityUILogic::OpenTarget>(this));
        Replies::ListenWhileShown<&ActivityUILogic::OnList>(this);
        m_grid_con->Clear();
        m_isLeaving = false;
        GameEvents::NetWorkEvents::SendMsg(std::make_shared<CSActivityBaseListRequest>());
    }

    void OnDragged(const Weak<SceneObject>&, const Platform::Vec2& by, const Platform::Vec2&) {
        constexpr float nudge = 75;  // so far it moves without a sound
        bool wasNudged = std::abs(m_dragged) <= nudge;
        m_dragged += by.x;
        if (wasNudged && std::abs(m_dragged) > nudge) Sound(GameCustomAudioKey::activity_change);
    }

    // The cards come in from the right, one after the other. Those that nobody sees yet stand there.
    void OnList(const std::shared_ptr<const SCActivityBaseListResponse>& list) {
        Sound(GameCustomAudioKey::activity_open);
        m_list = list;
        int count = list->baseinfos_size();
        float cards = static_cast<float>(count) * (ActivityComponent::width + m_gridValue->m_spacing) -
                      m_gridValue->m_spacing;
        m_firstSlot = std::max(m_gridValue->m_paddingLeft, (ScreenWidth() - cards) / 2);
        m_nothing->SetVisible(count == 0);
        auto rect = m_grid_con->Widget();
        rect->SetSizeDelta({count ? SlotOf(count) - m_gridValue->m_spacing + m_gridValue->m_paddingRight : 0,
                            rect->SizeDelta().y});
        m_grid_con->SetX(0);
        m_grid_con->Clear();
        for (int i = 0; i < count; ++i) {
            auto card = m_grid_con->AddChild<ActivityComponent>();
            card->SetData(list->baseinfos(i), i);
            card->SetX(SlotOf(i));
            if (!IsInView(i)) continue;
            card->SetX(Right());
            card->MoveTo(SlotOf(i), static_cast<float>(i) * m_gridValue->m_delayTime, arrival);
        }
    }
    float SlotOf(int card) const {
        return static_cast<float>(card) * (ActivityComponent::width + m_gridValue->m_spacing) + m_firstSlot;
    }

    // Places in the strip, wherever it was drawn to.
    float ScreenWidth() const { return m_leftPoint->X() * 2; }
    float Right() const { return ScreenWidth() + 10 - m_grid_con->X(); }
    float Left() const { return -ActivityComponent::width - 20 - m_grid_con->X(); }
    bool IsInView(int card) const {
        float x = SlotOf(card) + m_grid_con->X();
        return x + ActivityComponent::width > 0 && x < ScreenWidth();
    }

    // The others leave to both sides, and the chosen one comes to the middle.
    void Choose(int32_t chosen) {
        if (std::exchange(m_isLeaving, true)) return;
        int left = 0, right = 0;
        for (int i = 0; i < m_grid_con->ChildCount(); ++i) {
            if (i == chosen || !IsInView(i)) continue;
            float delay = static_cast<float>(i < chosen ? left++ : right++) * m_gridValue->m_delayTime;
            Card(i)->MoveTo(i < chosen ? Left() : Right(), delay, m_gridValue->m_normalQuitTime);
        }
        float middle = (Left() + Right() + ActivityComponent::width) / 2;
        Card(chosen)->MoveTo(middle, 0, m_gridValue->m_chooseQuitTime);
        TimeModule::Instance().SetTimeout(Bind(Card(chosen).Get(), [card = Card(chosen)] { card->Choose(); }),
                                          m_gridValue->m_chooseQuitTime);
    }
    Weak<ActivityComponent> Card(int index) const { return m_grid_con->GetChild<ActivityComponent>(index); }

    void OpenTarget(int32_t chosen) {
        CloseFrame();
        auto& activity = m_list->baseinfos(chosen);
        if (activity.targettype() != 0) return;
        // The first one announces it.
        auto names = StringUtils::StringToStringArray(activity.targetprefab(), ',');
        auto& name = activity.stage() == 1 ? names.back() : names.front();
        if (!UILogicMapper::AllWindows().contains(name))
            return Platform::Log::Error("activity ", activity.id(), ": no window ", name);
        UIEvent::ShowUIEventWithParam(
            {.UIName = name, .Param = std::shared_ptr<const ActivityBaseInfo>(m_list, &activity)});
    }

    void Leave() {
        m_isLeaving = true;
        int gone = 0;
        for (int i = 0; i < m_grid_con->ChildCount(); ++i)
            if (IsInView(i))
                Card(i)->MoveTo(Left(), static_cast<float>(gone++) * m_gridValue->m_delayTime, arrival);
        TimeModule::Instance().SetTimeout(Bind<&UILogicBase::CloseFrame>(this),
                                          static_cast<float>(gone) * m_gridValue->m_delayTime);
    }

    static constexpr float arrival = 0.35f;  // seconds
    Weak<GameUIContainer> m_grid_con = Make<GameUIContainer>("Panel:grid");
    Weak<GridValue> m_gridValue = m_grid_con->gameObject()->Get<GridValue>();
    Weak<GameUIComponent> m_leftPoint = Make<GameUIComponent>("leftPoint"),
                          m_nothing = Make<GameUIComponent>("nothing");
    Weak<GameUIEffect> m_effect = Make<GameUIEffect>("UI_huodong_rukou");
    std::shared_ptr<const SCActivityBaseListResponse> m_list;
    bool m_isLeaving = false;
    float m_firstSlot = 0;  // a few cards stand in the middle
    float m_dragged = 0;    // to the right, since the finger lies there
};
REGISTER_WINDOW(ActivityUILogic, "UI_activities_3.prefab")

}  // namespace
}  // namespace QuarinGame
