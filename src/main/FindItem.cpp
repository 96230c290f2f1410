#include "main/FindItem.h"

#include <algorithm>
#include <stdexcept>

#include "config/data/SceneCameraParams.h"
#include "events/game/MainGameEvents.h"
#include "game/scenes/Entities.h"
#include "game/scenes/GameCamera.h"
#include "main/AutoPlayer.h"
#include "platform/pointer/PointerEvent.h"

namespace QuarinGame {

using namespace Platform;
using namespace GameEvents::MainGameEvents;

// In a search, the player taps hidden items in a 3D scene. A list on the screen shows which to find next.
// Doors lead to other rooms. There the camera can't be moved, and a back button leads out again.

namespace {

Vec2 OnScreen(const Vec3& point) { return Vec2(Camera::Main()->WorldToScreen(point)); }

// The scene object that a tap would hit. Null if there is none, or if a window covers the point.
Weak<SceneObject> SceneObjectAt(const Vec2& at) {
    if (!AutoPlayer::IsOnScreen(at) || !EventSystem::HitsAt(at).empty()) return {};
    auto camera = Camera::Main();
    return CastRay(camera->ScreenToRay(at), camera->visibleLayers).object;
}

constexpr const char* searchWindow = "UI_sence_1";
constexpr float cameraDelay = 0.25f;  // seconds until the camera has followed a drag or the mouse wheel
constexpr int maxTries = 30;          // how often to change the view, or to wait, before giving up

// Waits while a window covers the scene or an animation controls the camera. Returns true if the scene was
// blocked before and is free now.
bool WaitIfSceneIsBlocked(AutoPlayer& player) {
    auto isFree = [] {
        auto camera = Camera::Main()->Get<GameCamera>();
        return EventSystem::HitsAt(Camera::screenSize * 0.5f).empty() && (!camera || camera->IsEnabled());
    };
    return !isFree() && player.Until(isFree, 10);
}

// Drags the view once so that the item comes nearer to the middle of the screen: along the axis on which it
// is further away, or else along the other one. False if the view can't move in either direction.
bool DragToCentre(AutoPlayer& player, const Vec3& itemPosition) {
    auto camera = Camera::Main()->GetTransform();
    Vec3 before = camera->Forward();
    Vec3 inCameraSpace = glm::inverse(camera->Rotation()) * (itemPosition - camera->Position());
    Vec2 degrees = glm::degrees(glm::atan(Vec2(inCameraSpace), Vec2(inCameraSpace.z)));
    constexpr float pixelsPerDegree = 10, shortest = 15, longest = 70;
    Vec2 middle = Camera::screenSize * 0.5f;
    bool horizontalFirst = std::abs(degrees.x) > std::abs(degrees.y);
    for (int axis : {horizontalFirst ? 0 : 1, horizontalFirst ? 1 : 0}) {
        // The scene moves with the finger: an item on the right needs a drag to the left.
        float pixels = -degrees[axis] * pixelsPerDegree;
        if (std::abs(pixels) < shortest) continue;
        Vec2 to = middle;
        to[axis] += std::clamp(pixels, -longest, longest);
        player.Press(middle);
        player.Move(to, 0.1f);
        player.Release();
        player.WaitSeconds(cameraDelay);
        if (!Near(camera->Forward(), before)) return true;
    }
    return false;
}

// Returns false if the view is already zoomed out completely.
bool ZoomOut(AutoPlayer& player) {
    auto camera = Camera::Main()->GetTransform();
    Vec3 before = camera->Position();
    player.Zoom(Camera::screenSize * 0.5f, /*notches=*/-3);
    player.WaitSeconds(cameraDelay);
    return !Near(camera->Position(), before);
}

// Takes one step to bring an item into sight. Returns false if none is possible.
bool ChangeView(AutoPlayer& player, const Vec3& itemPosition) {
    if (WaitIfSceneIsBlocked(player)) return true;  // The item may be in sight now.
    auto inFront = SceneObjectAt(OnScreen(itemPosition));
    if (inFront && inFront->Get<SceneDoorCamera>())
        player.TapAt(OnScreen(itemPosition));
    else if (player.Find(searchWindow, "btnback")->IsActive())
        player.Tap(searchWindow, "btnback");  // The camera shows this whole room: the item isn't here.
    else
        return DragToCentre(player, itemPosition) || ZoomOut(player);
    return true;
}

}  // namespace

std::optional<Vec2> FindTapPoint(const SceneItemEntity& item) {
    auto object = item.EntityObject() ? item.EntityObject()->Owner() : Weak<SceneObject>();
    auto box = object ? object->GetBelow<BoxCollider>() : Weak<BoxCollider>();
    if (!box) return {};
    Box bounds = box->WorldBounds();
    // Try the centre of the item first, then points further out: distance 0 is the centre, and 1 the edge.
    for (float distance : {0.0f, 0.3f, 0.6f, 0.9f})
        for (Vec2 direction : {Vec2(1, 0), Vec2(-1, 0), Vec2(0, 1), Vec2(0, -1)}) {
            Vec2 at = OnScreen(bounds.Centre() + bounds.Size() * 0.5f * distance * Vec3(direction, 0));
            if (auto hit = SceneObjectAt(at); hit && hit->IsPartOf(object.Get())) return at;
        }
    return {};
}

std::optional<Vec2> BringIntoView(AutoPlayer& player, const SceneItemEntity& item) {
    for (int tries = 0; tries < maxTries; ++tries) {
        if (auto at = FindTapPoint(item)) return at;
        if (!ChangeView(player, item.EntityPosition())) break;
    }
    return {};
}

// Finds any one of the listed items. Also returns if an officer, who helps in the search, finds one first.
void FindItem(AutoPlayer& player) {
    auto countFound = [] { return GetFoundTaskItemEntityList().size(); };
    auto areAllFound = [&] {
        return countFound() > 0 && countFound() == GetSceneTaskItemEntityList().size();
    };
    size_t before = countFound();
    // GetCurrentFindingEntities() is the list on the screen. It is empty at first, and shortly after a find.
    if (!player.Until([&] { return areAllFound() || !GetCurrentFindingEntities().empty(); }, 15))
        throw std::runtime_error("the list has no items");
    std::string lastMissing;
    for (int tries = 0; tries < maxTries; ++tries) {
        if (countFound() > before || areAllFound()) return;
        auto listed = GetCurrentFindingEntities();
        if (listed.empty()) {  // An officer has just found the last listed item. Wait for the next ones.
            player.WaitSeconds(0.25f);
            continue;
        }
        for (auto& item : listed) {
            auto at = FindTapPoint(*item);
            if (!at) continue;
            player.TapAt(*at);
            if (countFound() > before) return;
        }
        lastMissing = listed.front()->AssetName;
        if (!ChangeView(player, listed.front()->EntityPosition())) break;
    }
    throw std::runtime_error("can't find " + lastMissing);
}

}  // namespace QuarinGame
