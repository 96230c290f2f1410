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

constexpr float rest = 0.25f;  // seconds until a drag, or a turn of the wheel, has had its effect

void Zoom(AutoPlayer& player, float notches) {
    player.Pinch(Camera::screenSize * 0.5f, notches);
    player.Run(rest);
}

// By one drag towards where the thing shows at that point of the screen, first along its longer way. Where
// the picture ends on both, one sees more from nearby.
void LookTowards(AutoPlayer& player, const Vec3& thing, const Vec2& wanted) {
    auto eye = Camera::Main()->GetTransform();
    Vec3 before = eye->Forward();
    auto degrees = [&](const Vec3& way) {
        Vec3 seen = glm::inverse(eye->Rotation()) * way;
        return glm::degrees(glm::atan(Vec2(seen), Vec2(seen.z)));
    };
    Vec2 turn = degrees(thing - eye->Position()) - degrees(Camera::Main()->ScreenToRay(wanted).direction);
    constexpr float pixelsPerDegree = 10, shortest = 15, longest = 70;
    Vec2 middle = Camera::screenSize * 0.5f;
    bool isWide = std::abs(turn.x) > std::abs(turn.y);
    for (int axis : {isWide ? 0 : 1, isWide ? 1 : 0}) {
        float pixels = -turn[axis] * pixelsPerDegree;
        Vec2 to = middle;
        to[axis] += std::copysign(std::clamp(std::abs(pixels), shortest, longest), pixels);
        player.Press(middle);
        player.Move(to, 0.1f);
        player.Release();
        player.Run(rest);
        if (!Near(eye->Forward(), before)) return;
    }
    Zoom(player, 1);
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
    // Who loses his way steps back, and then wants the thing elsewhere on the screen: a button may lie over
    // it.
    constexpr Vec2 places[]{{0.5f, 0.5f}, {0.1f, 0.9f}, {0.9f, 0.9f}, {0.1f, 0.1f}, {0.9f, 0.1f}};
    constexpr size_t looksForEach = 10;
    for (size_t looks = 0; looks < looksForEach * std::size(places); ++looks) {
        if (looks % looksForEach == 0 && looks > 0) Zoom(player, -10);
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
            LookTowards(player, next, Camera::screenSize * places[looks / looksForEach]);
    }
    throw std::runtime_error("it is nowhere to be seen");
}

}  // namespace QuarinGame
