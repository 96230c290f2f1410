#include "platform/ValueTween.h"

#include <algorithm>
#include <cmath>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Transform.h"
#include "platform/pointer/Controls.h"

namespace Platform {

// When a tween first advances, `begin` reads the start value from the target and returns `setProgress`. Each
// frame then calls `setProgress` with the progress, from 0 to 1, to set the target's new value.
struct ValueTween::State {
    AnyWeak target;                   // the tween ends when it is destroyed; IsNone() if there is no target
    float duration = 0, elapsed = 0;  // in seconds
    Ease ease = Ease::QuadOut;
    std::function<SetProgress()> begin;
    SetProgress setProgress;  // null until the tween first advances
    Callback<void()> onStep, onComplete;
    std::shared_ptr<State> next;
    bool isWaiting = false;  // for the tween before it to complete, see Then()
    bool ended = false;
    uint64_t lastFrame = 0;  // number of the last frame in which it advanced

    // Also true if the target is about to be destroyed (IsRetired).
    bool IsTargetGone() const { return !target.IsNone() && (!target || target.Raw()->IsRetired()); }
    void Advance(float delta);
};

void ValueTween::State::Advance(float delta) {
    lastFrame = Clock::FrameCount();
    if (IsTargetGone()) {
        ended = true;
        return;
    }
    if (!setProgress) setProgress = begin();
    elapsed += delta;
    float t = duration > 0 ? std::min(elapsed / duration, 1.0f) : 1;
    setProgress(ease == Ease::QuadOut ? t * (2 - t) : ease == Ease::QuadIn ? t * t : t);
    if (!ended) onStep();
    if (ended || t < 1) return;
    ended = true;
    onComplete();
    if (!next || next->ended) return;
    next->isWaiting = false;
    next->Advance(elapsed - duration);  // with the rest of this frame's time
}

static const FrameStep stepTweens(FramePhase::Tweens, ValueTween::StepAll);

std::vector<std::shared_ptr<ValueTween::State>>& ValueTween::Unfinished() {
    static std::vector<std::shared_ptr<State>> tweens;
    return tweens;
}

void ValueTween::StepAll() {
    auto& tweens = Unfinished();
    // Callbacks can start new tweens. These advance from the next frame on.
    for (size_t i = 0, count = tweens.size(); i < count; ++i) {
        auto state = tweens[i];
        // If the tween before it has just completed, this one has already advanced in this frame.
        bool hasAdvanced = state->lastFrame == Clock::FrameCount();
        if (state->ended || state->isWaiting || hasAdvanced) continue;
        bool hasThrown = !Guarded("tween", [&] { state->Advance(Clock::Delta()); });
        if (hasThrown) state->ended = true;
    }
    std::erase_if(tweens, [](auto& state) { return state->ended; });
}

ValueTween ValueTween::Start(Object* target, float seconds, std::function<SetProgress()> begin) {
    ValueTween tween;
    tween.m_state = std::make_shared<State>();
    tween.m_state->target = target;
    tween.m_state->duration = seconds;
    tween.m_state->begin = std::move(begin);
    Unfinished().push_back(tween.m_state);
    return tween;
}

ValueTween& ValueTween::SetEase(Ease ease) {
    if (m_state) m_state->ease = ease;
    return *this;
}
ValueTween& ValueTween::OnStep(Callback<void()> step) {
    if (m_state) m_state->onStep += step;
    return *this;
}
ValueTween& ValueTween::OnComplete(Callback<void()> done) {
    if (m_state) m_state->onComplete += done;
    return *this;
}
ValueTween ValueTween::Then(ValueTween next) {
    if (m_state && next.m_state) {
        m_state->next = next.m_state;
        next.m_state->isWaiting = true;
    }
    return next;
}
void ValueTween::Kill() {
    // Also ends the tweens that were added by Then(): they would wait for ever.
    for (auto* state = m_state.get(); state; state = state->next.get()) state->ended = true;
}
bool ValueTween::IsRunning() const { return m_state && !m_state->ended; }

ValueTween ValueTween::Number(float from, float to, float seconds, Callback<void(float)> step) {
    auto target = step.Receiver();  // If this object is destroyed, the tween ends.
    return Start(target.Raw(), seconds,
                 [=] { return [=](float progress) { step(from + (to - from) * progress); }; });
}
ValueTween ValueTween::Value(Slider* slider, float to, float seconds) {
    return Start(slider, seconds, [=] {
        float from = slider->GetValue();
        return [=](float progress) { slider->SetValue(from + (to - from) * progress); };
    });
}
ValueTween ValueTween::MoveLocalX(Transform* target, float to, float seconds) {
    return Start(target, seconds, [=] {
        float from = target->LocalPosition().x;
        return [=](float progress) {
            Vec3 position = target->LocalPosition();
            position.x = from + (to - from) * progress;
            target->SetLocalPosition(position);
        };
    });
}
ValueTween ValueTween::Move(Transform* target, const Vec3& to, float seconds) {
    return Start(target, seconds, [=] {
        Vec3 from = target->Position();
        return [=](float progress) { target->SetPosition(glm::mix(from, to, progress)); };
    });
}
ValueTween ValueTween::MoveAnchored(RectTransform* target, const Vec2& to, float seconds) {
    return Start(target, seconds, [=] {
        Vec2 from = target->AnchoredPosition();
        return [=](float progress) { target->SetAnchoredPosition(glm::mix(from, to, progress)); };
    });
}
ValueTween ValueTween::Scale(Transform* target, const Vec3& to, float seconds) {
    return Start(target, seconds, [=] {
        Vec3 from = target->LocalScale();
        return [=](float progress) { target->SetLocalScale(glm::mix(from, to, progress)); };
    });
}
ValueTween ValueTween::Turn(Transform* target, const Vec3& toEuler, float seconds) {
    return Start(target, seconds, [=] {
        Vec3 from = target->Euler(), difference;  // in degrees, by the shorter way round
        for (int i = 0; i < 3; ++i) difference[i] = std::remainder(toEuler[i] - from[i], 360.0f);
        return [=](float progress) { target->SetEuler(from + difference * progress); };
    });
}
ValueTween ValueTween::Turn(Transform* target, const Quaternion& to, float seconds) {
    return Start(target, seconds, [=] {
        Quaternion from = target->Rotation();
        return [=](float progress) { target->SetRotation(glm::slerp(from, to, progress)); };
    });
}
ValueTween ValueTween::Jump(RectTransform* target, const Vec2& to, float height, float seconds) {
    return Start(target, seconds, [=] {
        Vec2 from = target->AnchoredPosition();
        return [=](float progress) {
            target->SetAnchoredPosition(glm::mix(from, to, progress) +
                                        Vec2(0, 4 * height * progress * (1 - progress)));
        };
    });
}

// Samples a Catmull-Rom curve through the points.
static std::vector<Vec3> SmoothPath(const std::vector<Vec3>& points) {
    constexpr int samplesPerSegment = 10;
    if (points.size() < 3) return points;
    std::vector<Vec3> path{points.front()};
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        // The segment from b to c also depends on the points before and after it, a and d. At the ends of the
        // path these are extrapolated.
        Vec3 b = points[i], c = points[i + 1];
        Vec3 a = i ? points[i - 1] : b * 2.0f - c;
        Vec3 d = i + 2 < points.size() ? points[i + 2] : c * 2.0f - b;
        for (int sample = 1; sample <= samplesPerSegment; ++sample) {
            float t = static_cast<float>(sample) / samplesPerSegment;
            path.push_back(0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t +
                                   (3.0f * b - a - 3.0f * c + d) * t * t * t));
        }
    }
    return path;
}

ValueTween ValueTween::Path(Transform* target, const std::vector<Vec3>& points, float seconds) {
    auto path = SmoothPath(points);
    std::vector<float> lengths{0};  // of the path up to each of its points
    for (size_t i = 1; i < path.size(); ++i)
        lengths.push_back(lengths.back() + glm::distance(path[i - 1], path[i]));
    return Start(target, seconds, [=] {
        return [=](float progress) {
            if (path.empty()) return;
            float distance = lengths.back() * progress;
            size_t next = std::upper_bound(lengths.begin(), lengths.end(), distance) - lengths.begin();
            if (next >= path.size()) return target->SetPosition(path.back());
            float fraction = (distance - lengths[next - 1]) / (lengths[next] - lengths[next - 1]);
            target->SetPosition(glm::mix(path[next - 1], path[next], fraction));
        };
    });
}

}  // namespace Platform
