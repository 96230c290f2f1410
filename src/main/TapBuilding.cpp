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
    if (!AutoPlayer::IsOnScreen(at) || !EventSystem::HitsAt(at).empty()) return false;
    auto hit = CastRay(Camera::Main()->ScreenToRay(at)).object;
    return hit && hit->IsBelow(&building);
}

void TapBuilding(AutoPlayer& player, int64_t building) {
    auto* row = ConfBuilding::Get(building);
    auto city = Scenes::FindWithTag("sceneRoot");
    // lockResource is the path of the object that receives the taps, even if the building isn't locked.
    auto object = row && city ? city->Find(row->lockResource) : Weak<SceneObject>();
    auto box = object ? object->GetBelow<BoxCollider>() : Weak<BoxCollider>();
    if (!box) throw std::runtime_error("there is no such building in this scene");
    // Buildings ignore taps while the camera moves. Wait until it has stood still for 1.5 s, because it can
    // start up to a second after the event that moves it.
    auto camera = Camera::Main()->GetTransform();
    Matrix before;
    do {
        before = camera->LocalToWorld();
        player.WaitSeconds(1.5f);
    } while (camera->LocalToWorld() != before);
    const Vec2 uncoveredPoint = Camera::screenSize * Vec2(0.4f, 0.5f);  // between the main screen's windows
    for (int tries = 0; tries < 20; ++tries) {
        Vec2 at(Camera::Main()->WorldToScreen(box->WorldBounds().Centre()));
        if (HitsBuilding(at, *object)) return player.TapAt(at);
        // The map moves along one axis at a time.
        Vec2 distance = uncoveredPoint - at;
        if (std::abs(distance.x) > std::abs(distance.y))
            distance.y = 0;
        else
            distance.x = 0;
        player.Press(uncoveredPoint);
        player.Move(uncoveredPoint + glm::clamp(distance, Vec2(-250), Vec2(250)), 0.2f);
        player.Release();
        player.WaitSeconds(0.5f);
    }
    throw std::runtime_error("the building can't be brought into view");
}

}  // namespace QuarinGame
