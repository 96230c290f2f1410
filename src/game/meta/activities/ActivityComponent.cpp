#include "game/meta/activities/ActivityComponent.h"

#include "client/services/LocalizeModule.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/game/ActivityEvents.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace GameEvents::UIEvents::UI_Activity_Event;
using Platform::Bind;

// This component is the card of one activity in the window that lists them all. The cards move one after the
// other: when a card raises OnTweenFinish, the window starts the one at index NextIndex().
void ActivityComponent::OnInit() {
    AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
        EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
        OnClick(m_Index);
    }));
    m_tweenAlpha->AddOnFinished(Bind(this, [this] {  // The card has faded out.
        SetVisible(false);
        OnChooseFinish(m_Index);
    }));
}

void ActivityComponent::SetData(const ActivityBaseInfo& activity, int index) {
    m_Index = index;
    m_icon_img->SetTextureName(activity.icon());
    m_desc_lab->SetText(LocalizeModule::GetString(activity.descs()));
    // The type only decides which tag the card has: 1 and 2 have one each, all others none.
    m_tips_img->SetVisible(activity.type() == 1 || activity.type() == 2);
    m_tips_img->SetSprite(activity.type() == 1 ? "lable_type5_2.png" : "lable_type5_1.png");
    m_tweenScale->ResetToBeginning();
    m_tweenAlpha->ResetToBeginning();
    SetVisible(true);
}

void ActivityComponent::SetTarget(float x, float duration, int next) {
    // Cancel the timer of the last animation. Otherwise it could start the card `next` too early.
    TimeModule::Instance().RemoveTimeaction(Bind<&ActivityComponent::RaiseTweenFinish>(this));
    m_target = x;
    m_duration = duration;
    m_nextIndex = next;
}
// Moves the card, and after the given time lets the next one start.
void ActivityComponent::PlayTween(float secondsUntilEvent) {
    m_tween->duration = m_duration;
    m_tween->from = m_tween->CurrentValue();
    m_tween->to = {m_target, m_tween->from.y, m_tween->from.z};
    m_tween->ResetAndPlayForward();
    TimeModule::Instance().SetTimeout(Bind<&ActivityComponent::RaiseTweenFinish>(this), secondsUntilEvent);
}
// Despite the event's name, this card can still be moving.
void ActivityComponent::RaiseTweenFinish() { OnTweenFinish(m_Index); }
void ActivityComponent::FadeOut() {  // called for the card that the player has chosen
    m_tweenScale->ResetAndPlayForward();
    m_tweenAlpha->ResetAndPlayForward();
}

}  // namespace QuarinGame
