#include "main/TapBuilding.h"

#include <algorithm>
#include <stdexcept>

#include "config/tables/CityTables.h"
#include "main/AutoPlayer.h"
#include "platform/Scene.h"
#include "platform/pointer/PointerEvent.h"
#include "platform/render/BoxCollider.h"
#include "platform/render/Camera.h"

namespace QuarinGame {

using namespace Platform;

// Whether a tap at this point would hit the building.
static bool HitsBuilding(const Vec2& at, const SceneObject& building) {
    if (!AutoPlayer::IsOnScreen(at)) return false;
    bool isCoveredByWindow = !EventSystem::HitsAt(at).empty();
    if (isCoveredByWindow) return false;
    auto hit = CastRay(Camera::Main()->ScreenToRay(at)).object;
    return hit && hit->IsPartOf(&building);  // The hit object is the building or a part of it.
}

// For scripts and tests, whose AutoPlayer controls the game like a user. Drags the city map until the
// building is in view, then taps it.
void TapBuilding(AutoPlayer& player, int64_t buildingId) {
    auto* row = ConfBuilding::Get(buildingId);
    auto city = Scenes::FindWithTag("sceneRoot");
    // lockResource is the path of the object that receives the taps, even if the building isn't locked.
    auto building = row && city ? city->Find(row->lockResource) : Weak<SceneObject>();
    auto tapArea = building ? building->GetBelow<BoxCollider>() : Weak<BoxCollider>();
    if (!tapArea) throw std::runtime_error("there is no such building in this scene");
    // The game may be moving the camera to another building, or start this within the next second. So wait
    // until the camera has stood still for 1.5 s.
    auto camera = Camera::Main()->GetTransform();
    Matrix before;
    do {
        before = camera->LocalToWorld();
        player.WaitSeconds(1.5f);
    } while (camera->LocalToWorld() != before);
    const Vec2 uncoveredPoint = Camera::screenSize * Vec2(0.4f, 0.5f);  // between the main screen's windows
    constexpr float longestDrag = 250;  // in pixels, so that the finger stays on the screen
    for (int tries = 0; tries < 20; ++tries) {
        Vec2 at(Camera::Main()->WorldToScreen(tapArea->WorldBounds().Centre()));
        if (HitsBuilding(at, *building)) return player.TapAt(at);
        // The map moves along one axis at a time.
        Vec2 distance = uncoveredPoint - at;
        if (std::abs(distance.x) > std::abs(distance.y))
            distance.y = 0;
        else
            distance.x = 0;
        Vec2 drag = glm::clamp(distance, Vec2(-longestDrag), Vec2(longestDrag));
        player.Press(uncoveredPoint);
        player.Move(uncoveredPoint + drag, /*seconds=*/0.2f);
        player.Release();
        player.WaitSeconds(0.5f);
    }
    throw std::runtime_error("the building can't be brought into view");
}

}  // namespace QuarinGame
