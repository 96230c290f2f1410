#include "game/guide/GuidTools.h"

#include <algorithm>
#include <limits>

#include "events/game/GuidEvents.h"
#include "game/common/GameEntryCommonManager.h"
#include "game/common/GuidNewNodeManager.h"
#include "platform/pointer/Controls.h"
#include "ui/toolkit/EventTriggerListener.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/GameUIComponent.h"
#include "ui/windows/UIDefine.h"

// The tutorial ("guide", or "Guid" in names) has a window of its own in front of the screen that it explains.
// This window shows hints and a dark mask with a hole over the object that the player should tap. GuidTools
// examines what is behind this window. GuidNewTools handles the holes, and touches in them.
namespace QuarinGame {

using namespace Platform;
using EngineCore::FrameMgr;

// Corners are always in this order: bottom left, top left, top right, bottom right.
Corners GuidTools::getCornPos(const RectTransform& rect, float inset) {
    auto corners = rect.WorldCorners();
    const Vec2 inwards[] = {{1, 1}, {1, -1}, {-1, -1}, {-1, 1}};
    Corners moved;
    for (size_t i = 0; i < corners.size(); ++i) moved.push_back(Vec2(corners[i]) + inwards[i] * inset);
    return moved;
}

Vec2 GuidTools::ScreenToWorldPos(const Camera& camera, const Vec2& screen) {
    return Vec2(camera.ScreenToWorld({screen, 0}));
}

// The sorting order of a window. Windows with a higher order are in front.
static int OrderOf(const std::string& window, int orderIfClosed) {
    auto frame = FrameMgr::Instance().GetFrame(window);
    return frame && frame->Root() ? frame->Root()->Get<Canvas>()->sortingOrder : orderIfClosed;
}
// While the guide's window is closed, all other windows count as behind it.
static int OrderOfGuide() { return OrderOf(UIDefine::UI_GUID, std::numeric_limits<int>::max()); }

bool GuidTools::IsBehindGuide(const Canvas& canvas) { return canvas.sortingOrder < OrderOfGuide(); }
std::optional<Canvas::ShownGraphic> GuidTools::GraphicBehindGuide(const Vec2& screen) {
    for (auto& hit : Canvas::HitsAt(screen))
        if (IsBehindGuide(*hit.canvas)) return hit;
    return {};
}

bool GuidTools::IsTappable(const SceneObject& object) {
    auto control = object.Get<Control>();
    auto listener = object.Get<KXGUI::EventTriggerListener>();
    bool acceptsTaps = object.IsActive() && !(control && !control->IsInteractable()) &&
                       !(listener && listener->IgnoresTaps());
    if (!acceptsTaps) return false;
    auto corners = object.GetRect()->WorldCorners();
    Vec2 middle(KXGUI::KXGUITools::UICamera->WorldToScreen((corners[0] + corners[2]) / 2.0f));
    if (!Rectangle{0, 0, Camera::screenSize.x, Camera::screenSize.y}.Contains(middle)) return false;
    auto hit = GraphicBehindGuide(middle);
    return hit && hit->graphic->Owner()->IsPartOf(&object);  // hits the object or one of its descendants
}

Weak<SceneObject> GuidTools::FindOpenTaskReward() {
    auto mainScreen = FrameMgr::Instance().GetFrame(UIDefine::UI_GAMEENTRY);
    if (!mainScreen || !mainScreen->Visible()) return {};
    auto taskReward = EngineCore::KXEGuiExtensions::GetUIObjectByID(mainScreen->Root(), "Panel_TaskReward");
    return taskReward && taskReward->IsActive() ? taskReward : Weak<SceneObject>();
}

// The guided screen is the one that the tutorial explains: the main screen (UI_GAMEENTRY) or, while the
// player searches a scene as a part of the tutorial, the window of that search (UI_GAME_MAIN).
bool GuidTools::IsGuidedScreenUncovered() {
    if (FindOpenTaskReward()) return false;  // This panel fills the main screen.
    bool isSearching = bool(GuidNewNodeManager::Instance().guidedSearch);
    int guidedScreenOrder = OrderOf(isSearching ? UIDefine::UI_GAME_MAIN : UIDefine::UI_GAMEENTRY, 0);
    auto windows = FrameMgr::VisibleFrames();
    return std::none_of(windows.begin(), windows.end(), [&](auto& window) {
        bool belongsToMainScreen =
            window == UIDefine::UI_BANNER || GameEntryCommonManager::Instance().IsTab(window);
        int order = OrderOf(window, 0);
        // A window in front of the guide doesn't count: it covers the hints as well as the screen.
        return order > guidedScreenOrder && order < OrderOfGuide() && !belongsToMainScreen;
    });
}

bool GuidTools::IsMainScreenShown() {
    auto mainScreen = FrameMgr::Instance().GetFrame(UIDefine::UI_GAMEENTRY);
    return mainScreen && mainScreen->Visible() && !GuidNewNodeManager::Instance().guidedSearch;
}

bool GuidTools::IsMainScreenFree() {
    return IsMainScreenShown() && IsGuidedScreenUncovered() && !FrameMgr::Instance().IsAnyLoading();
}

namespace GuidNewTools {

Vec2 WordToLocalPos(const Transform& parent, const Vec2& world) { return Vec2(parent.ToLocal({world, 0})); }

static Place CentreAndSizeOf(const Corners& c) {
    return {{(c[0].x + c[3].x) / 2, (c[0].y + c[1].y) / 2}, {c[3].x - c[0].x, c[1].y - c[0].y}};
}

// Converts a rectangle, such as a hole ("Empty" in names), to the local space of `parent`.
std::optional<Place> GetEmptyPos(const Corners& corners, const Transform& parent) {
    if (corners.size() != 4) return {};
    Corners local;
    for (auto& corner : corners) local.push_back(WordToLocalPos(parent, corner));
    return CentreAndSizeOf(local);
}

// A circle around the centre of a rectangle: x, y and the radius.
Vec3 GetWorldCirclePos(const Corners& corners) {
    auto [centre, size] = CentreAndSizeOf(corners);
    return {centre, std::max(size.x, size.y) / 2};
}

bool isInnerRect(const Corners& corners, const Vec2& world) {
    return corners[0].x <= world.x && world.x <= corners[2].x && corners[0].y <= world.y &&
           world.y <= corners[2].y;
}
bool isInnerCircle(const Vec3& circle, const Vec2& world) {
    return glm::distance(Vec2(circle), world) <= circle.z;
}

// The guide's window catches the player's touches. This passes a touch in a hole on to the object behind it.
void PassEvent(const std::string& objectName, const Vec2& screen, Touch touch) {
    auto event = std::make_shared<PointerState>();
    event->position = event->pressPosition = screen;
    for (auto& hit : EventSystem::HitsAt(screen)) {
        if (!hit.object || hit.object->Name() != objectName) continue;
        auto listener = hit.object->GetAbove<KXGUI::EventTriggerListener>();  // its own or an ancestor's
        auto control = hit.object->Get<Control>();
        switch (touch) {
            case Touch::Click:
                if (listener) listener->OnClick();
                if (auto toggle = hit.object->Get<Toggle>()) toggle->OnPointerClick(event);
                return;  // A click goes only to the front-most of these objects, a long press to all.
            case Touch::LongPressBegin:
                if (control) control->OnPointerDown(event);
                if (listener) listener->OnPointerDown(event);
                if (listener) listener->OnLongPressBegin();
                break;
            case Touch::LongPressEnd:
                if (listener) listener->OnMyLongPressEnd();
                if (listener) listener->OnPointerUp(event);
                if (control) control->OnPointerUp(event);
                break;
        }
    }
}

// Steps wait for OnMaskClick, which also reports touches in a hole, and long presses when they end.
void PassEventAndRaiseMaskClick(const std::string& objectName, const Vec2& screen, Touch touch) {
    auto handlers = GameEvents::UI_Guid_Event::OnMaskClick;  // a copy, as the touch may start more steps
    PassEvent(objectName, screen, touch);
    handlers(GuidTools::ScreenToWorldPos(*KXGUI::KXGUITools::UICamera, screen), /*isInHole=*/true);
}

}  // namespace GuidNewTools
}  // namespace QuarinGame
