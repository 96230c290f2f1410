#include "game/guide/GuidNewMaskSystem.h"

#include <algorithm>

#include "events/game/GuidEvents.h"
#include "platform/Log.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace Platform;
using namespace GuidNewTools;
namespace Guid = GameEvents::UI_Guid_Event;  // "Guid" in names means the tutorial.

// The tutorial's mask darkens the screen except for holes ("Empty" in names) over what the player should tap
// or read. Behind the first hole can be a target: the button with the name m_eventName. Then only a tap or
// long press in this hole removes the mask, and is passed on to the button. Without a target, any tap removes
// the mask. The holes open in an animation. After that, effects show a glowing frame around them.

static constexpr float openingTime = 0.4f, fadeTime = 0.2f;  // seconds
static constexpr float darkness = 0.72f;                     // opacity of the mask

static Vec2 WorldOf(const Vec2& screen) {
    return GuidTools::ScreenToWorldPos(*KXGUI::KXGUITools::UICamera, screen);
}

void GuidNewMaskSystem::OnInit() {
    m_maskMat = Platform::Make<Material>(Shader::Find("UI/GuideMask"));
    GetSprite()->SetMaterial(m_maskMat);
    // Other classes raise this event to remove the mask. RemoveHoles() raises it only to hide the frames:
    // then m_holes is already empty, and there is nothing to do here.
    Guid::OnClearMaskEffect += Bind(this, [this] {
        if (!m_holes.empty()) ClearMask();
    });
}

void GuidNewMaskSystem::AddMutliEmpty(const std::vector<Corners>& holes,
                                      const std::vector<MaskEmptyType>& shapes, MaskAnimType animation,
                                      const std::string& eventName) {
    if (holes.size() != shapes.size()) DebugUtil::LogError("mask error");  // Each hole needs a shape.
    RemoveHoles();
    for (size_t i = 0; i < std::min(holes.size(), shapes.size()); ++i)
        if (holes[i].size() == 4) m_holes.push_back(MakeHole(holes[i], shapes[i], animation));
    m_eventName = eventName;
    FadeIn();
    if (m_holes.empty()) return Guid::OnMaskTickComplete();  // There is no opening animation to wait for.
    m_opening = ValueTween::Number(0, 1, openingTime, Bind<&GuidNewMaskSystem::DrawHoles>(this))
                    .OnComplete(Bind(this, [this] {
                        ShowFrames();
                        Guid::OnMaskTickComplete();
                    }));
}

static Corners EnlargeForFinger(const Corners& corners) {
    constexpr float minSize = 64;  // world units
    Vec2 centre = (corners[0] + corners[2]) / 2.0f, size = corners[2] - corners[0], half(minSize / 2);
    if (std::max(size.x, size.y) >= minSize) return corners;
    return {centre - half, centre + Vec2(-half.x, half.y), centre + half, centre + Vec2(half.x, -half.y)};
}

GuidNewMaskSystem::Hole GuidNewMaskSystem::MakeHole(const Corners& corners, MaskEmptyType shape,
                                                    MaskAnimType animation) const {
    auto world = EnlargeForFinger(corners);
    auto local = *GetEmptyPos(world, *Widget());  // the same rectangle in the mask's local space
    bool shrinks = animation == MaskAnimType::ToInner;
    auto mask = Widget()->Rect();
    Hole hole{shape, world, {}, {}};
    // `from` and `to` are centre and radius of a circle, or left, bottom, right and top of a rectangle.
    if (shape == MaskEmptyType::Circle) {
        hole.from = {local.centre, shrinks ? mask.width / 2 : 0, 0};
        hole.to = {local.centre, std::min(local.size.x, local.size.y) / 2, 0};
    } else {
        hole.from =
            shrinks ? Vec4(mask.x, mask.y, mask.Right(), mask.Top()) : Vec4(local.centre, local.centre);
        hole.to = Vec4(local.centre - local.size / 2.0f, local.centre + local.size / 2.0f);
    }
    return hole;
}

// The shader can draw one circle and three rectangles. Further holes stay invisible.
void GuidNewMaskSystem::DrawHoles(float progress) {
    Vec4 circle(0), rectangles[]{Vec4(0), Vec4(0), Vec4(0)};
    size_t count = 0;
    for (auto& hole : m_holes) {
        Vec4 now = glm::mix(hole.from, hole.to, progress);
        if (hole.shape != MaskEmptyType::Circle) {
            if (count < std::size(rectangles)) rectangles[count++] = now;
        } else if (circle.z == 0) {  // no circle yet, as its radius is 0
            circle = now;
        }
    }
    for (size_t i = 0; i < std::size(rectangles); ++i)
        m_maskMat->SetVector("_rectInfo" + std::to_string(i), rectangles[i]);
    m_maskMat->SetVector("_circleInfo", circle);
}

// Frame effects for rectangular holes. The first one that fits the hole's width and height is used.
struct FrameKind {
    bool (*fits)(float width, float height);
    const char* prefab;      // last part of its name
    Vec2 size;               // width and height on the screen at scale 1
    int64_t idOffset;        // Each kind has its own effect ids, as an id always shows its first prefab.
    bool isRotated = false;  // The prefab's content is rotated by 90 degrees, so its x scale sets the height.
};
static const FrameKind frameKinds[] = {
    {[](float w, float h) { return w < 300 && h < 50 && w / h > 3; }, "05", {128, 24}, 400},
    {[](float w, float h) { return w > 250 && h > 250; }, "04", {365, 357}, 300},
    {[](float w, float h) { return w / h >= 8; }, "03", {791, 38}, 200},
    {[](float w, float h) { return w / h >= 2; }, "02", {197, 96}, 100},
    {[](float w, float h) { return h / w >= 2; }, "06", {97, 215}, 450, true},
    {[](float, float) { return true; }, "01", {96, 95}, 0},
};

void GuidNewMaskSystem::ShowFrames() {
    constexpr int64_t firstRectangleId = 10000, circleId = 15000;
    constexpr float circleDiameter = 65;  // of the effect at scale 1
    int64_t id = firstRectangleId;
    for (auto& hole : TappableHoles()) {  // the hole over the target; all holes if there is none
        if (hole.shape == MaskEmptyType::Circle) {
            float radius = hole.to.z;
            Guid::OnLoadEffect(circleId, "UI_xinshouyindao_yuan.prefab", Vec2(hole.to),
                               Vec2(radius / circleDiameter * 2), /*rotation=*/0);
            continue;
        }
        Vec2 min(hole.to), max(hole.to.z, hole.to.w), size = max - min;
        auto kind = std::find_if(std::begin(frameKinds), std::end(frameKinds),
                                 [&](auto& k) { return k.fits(size.x, size.y); });
        Vec2 scale = size / kind->size;
        if (kind->isRotated) std::swap(scale.x, scale.y);
        Guid::OnLoadEffect(id++ + kind->idOffset,
                           "UI_xinshouyindao_fang" + std::string(kind->prefab) + ".prefab",
                           (min + max) / 2.0f, scale, /*rotation=*/0);
    }
}

void GuidNewMaskSystem::RemoveHoles() {
    m_opening.Kill();
    m_holes.clear();
    m_press.reset();
    DrawHoles(0);
    Guid::OnClearMaskEffect(/*destroy=*/false);  // hides the frames without destroying them
}
void GuidNewMaskSystem::ClearMask() {
    m_eventName.clear();
    ClearMaskNotEventName();
}
void GuidNewMaskSystem::ClearMaskNotEventName() {
    bool wasOpening = m_opening.IsRunning();
    RemoveHoles();
    FadeOut();
    // The tutorial's window blocks touches until this event, which the stopped animation can't raise now.
    if (wasOpening) Guid::OnMaskTickComplete();
}
void GuidNewMaskSystem::FadeIn() {
    SetEnableClick(true);
    SetVisible(true);
    auto nothing = SafeAction<>();  // replaces `hide` of a FadeOut() that is still running
    KXGUI::TweenAlpha::Begin(gameObject(), fadeTime, darkness)->SetOnFinished(nothing);
}
void GuidNewMaskSystem::FadeOut() {
    SetEnableClick(false);
    auto hide = Bind(this, [this] { SetVisible(false); });
    KXGUI::TweenAlpha::Begin(gameObject(), fadeTime, 0)->SetOnFinished(hide);
}

std::string GuidNewMaskSystem::TargetAt(const Vec2& screen) const {
    return HasTarget() && InnerEmpty(WorldOf(screen)) ? m_eventName : "";
}

Vec2 GuidNewMaskSystem::FirstHoleCentreOnScreen() const {
    auto& corners = m_holes[0].world;
    return Vec2(KXGUI::KXGUITools::UICamera->WorldToScreen({(corners[0] + corners[2]) / 2.0f, 0}));
}

// A hole can be larger than its target. For a touch that misses the target, returns the centre of the hole.
Vec2 GuidNewMaskSystem::PointOnTarget(const Vec2& touched) const {
    auto hits = EventSystem::HitsAt(touched);
    bool hitsTarget = std::any_of(hits.begin(), hits.end(),
                                  [this](auto& hit) { return hit.object->Name() == m_eventName; });
    return hitsTarget ? touched : FirstHoleCentreOnScreen();
}

// Null if there is no target, or no such button behind the first hole. False if something covers the button.
std::optional<bool> GuidNewMaskSystem::IsTargetInFront() const {
    if (!HasTarget()) return {};
    Weak<Canvas> front;  // frontmost window behind the tutorial's own
    // While the main screen shows the panel with a task's reward, the player must take the reward first. So
    // each target outside this panel counts as covered, even if its window is in front.
    auto taskReward = GuidTools::FindOpenTaskReward();
    for (auto& hit : Canvas::HitsAt(FirstHoleCentreOnScreen())) {
        bool isBehindTutorial = hit.canvas->sortingOrder < LogicHandler()->Canvas()->sortingOrder;
        if (!isBehindTutorial) continue;
        if (!front) front = hit.canvas;
        if (hit.graphic->Owner()->Name() != m_eventName) continue;
        bool isBlockedByReward = taskReward && !hit.graphic->Owner()->IsPartOf(taskReward.Get());
        return hit.canvas == front && !isBlockedByReward;
    }
    return {};
}

std::vector<Rectangle> GuidNewMaskSystem::TappableAreas() const {
    std::vector<Rectangle> areas;
    for (auto& hole : TappableHoles()) {
        auto [centre, size] = *GetEmptyPos(hole.world, *Widget());
        areas.push_back({centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y});
    }
    return areas;
}

bool GuidNewMaskSystem::InnerEmpty(const Vec2& world) const {
    auto holes = TappableHoles();
    return std::any_of(holes.begin(), holes.end(), [&](auto& hole) {
        return hole.shape == MaskEmptyType::Circle ? isInnerCircle(GetWorldCirclePos(hole.world), world)
                                                   : isInnerRect(hole.world, world);
    });
}

void GuidNewMaskSystem::OnMaskClick(const Vec2& screen) {
    auto name = TargetAt(screen);
    if (name.empty()) {
        if (!HasTarget()) ClearMask();
        return Guid::OnMaskClick(WorldOf(screen), /*isOnTarget=*/false);
    }
    auto at = PointOnTarget(screen);
    ClearMask();
    PassEventAndRaiseMaskClick(name, at, Touch::Click);
}

// Only called for masks with a target. The mask disappears when the long press begins. m_eventName and
// m_press keep the button and the position for the end of the press. A new mask resets m_press: the end is
// ignored.
void GuidNewMaskSystem::OnMaskPressDown(const Vec2& screen) {
    if (!InnerEmpty(WorldOf(screen))) return;
    auto name = m_eventName;  // a copy, as m_eventName may change during PassEvent()
    auto at = PointOnTarget(screen);
    ClearMaskNotEventName();
    m_press = at;
    Guid::OnMaskTalkVisible(/*visible=*/false);  // hides the tutorial's speech bubble
    PassEvent(name, at, Touch::LongPressBegin);
}
void GuidNewMaskSystem::OnMaskPressUp() {
    if (auto at = std::exchange(m_press, {}))
        PassEventAndRaiseMaskClick(std::exchange(m_eventName, {}), *at, Touch::LongPressEnd);
}

}  // namespace QuarinGame
