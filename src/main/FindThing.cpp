#include "main/FindThing.h"

#include <algorithm>
#include <stdexcept>

#include "config/data/SceneCameraParams.h"
#include "events/game/MainGameEvents.h"
#include "game/search/Entities.h"
#include "main/AutoPlayer.h"
#include "platform/pointer/PointerEvent.h"

namespace QuarinGame {

using namespace Platform;
using namespace GameEvents::MainGameEvents;

namespace {

Vec2 OnScreen(const Vec3& point) { return Vec2(Camera::Main()->WorldToScreen(point)); }

// What a tap there hits in the room; nothing when a window catches it.
Weak<SceneObject> HitAt(const Vec2& at) {
    bool isInside = at.x > 0 && at.y > 0 && at.x < Camera::screenSize.x && at.y < Camera::screenSize.y;
    if (!isInside || !EventSystem::HitsAt(at).empty()) return {};
    auto camera = Camera::Main();
    return CastRay(camera->ScreenToRay(at), camera->mask).object;
}

// Towards where the thing must be, by one drag, first along its longer way. Where the picture ends on both,
// one sees more from nearby.
void LookTowards(AutoPlayer& player, const Vec3& thing) {
    auto eye = Camera::Main()->GetTransform();
    Vec3 seen = glm::inverse(eye->Rotation()) * (thing - eye->Position()), before = eye->Forward();
    Vec2 degrees = glm::degrees(glm::atan(Vec2(seen), Vec2(seen.z))), middle = Camera::screenSize * 0.5f;
    constexpr float pixelsPerDegree = 10, shortest = 15, longest = 70;
    constexpr float rest = 0.25f;  // seconds until a drag, or a turn of the wheel, has had its effect
    bool isWide = std::abs(degrees.x) > std::abs(degrees.y);
    for (int axis : {isWide ? 0 : 1, isWide ? 1 : 0}) {
        float pixels = -degrees[axis] * pixelsPerDegree;
        Vec2 to = middle;
        to[axis] += std::copysign(std::clamp(std::abs(pixels), shortest, longest), pixels);
        player.Press(middle);
        player.Move(to, 0.1f);
        player.Release();
        player.Run(rest);
        if (!Near(eye->Forward(), before)) return;
    }
    player.Pinch(middle, 1);
    player.Run(rest);
}

}  // namespace

std::optional<Vec2> PlaceToTap(const SceneItemEntity& thing) {
    auto object = thing.EntityObject();
    auto box = object ? object->GetBelow<BoxCollider>() : Weak<BoxCollider>();
    if (!box) return {};
    Box bounds = box->WorldBounds();
    // Its middle, or else a point further out.
    for (float out : {0.0f, 0.3f, 0.6f, 0.9f})
        for (Vec2 way : {Vec2(1, 0), Vec2(-1, 0), Vec2(0, 1), Vec2(0, -1)}) {
            Vec2 at = OnScreen(bounds.Centre() + bounds.Size() * 0.5f * out * Vec3(way, 0));
            if (auto hit = HitAt(at); hit && hit->IsBelow(object.Get())) return at;
        }
    return {};
}

void FindThing(AutoPlayer& player) {
    // The room opens, and somebody counts down. Whatever was found leaves its place on the list to the next
    // thing two seconds later.
    if (!player.Until([] { return !GetCurrentFindingEntities().empty(); }, 15))
        throw std::runtime_error("nothing is to be found");
    for (int looks = 0; looks < 40; ++looks) {
        auto listed = GetCurrentFindingEntities();
        for (auto& thing : listed) {
            auto at = PlaceToTap(*thing);
            if (!at) continue;
            player.TapAt(*at);
            if (IsSceneItemFound(thing->EntityId)) return;
        }
        Vec3 next = listed.front()->EntityPosition();
        auto before = HitAt(OnScreen(next));
        if (before && before->Get<SceneDoorCamera>())
            player.TapAt(OnScreen(next));
        else if (player.Find("UI_sence_1", "btnback")->IsActive())
            player.Tap("UI_sence_1", "btnback");
        else
            LookTowards(player, next);
    }
    throw std::runtime_error("it is nowhere to be seen");
}

}  // namespace QuarinGame
