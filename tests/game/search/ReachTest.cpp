// The player can find every item by swipes and taps, even if the view is turned to a corner of the scene.
#include "config/tables/SceneTables.h"
#include "engine/kernel/LoadPriority.h"
#include "events/ResourceEvent.h"
#include "events/game/MainGameEvents.h"
#include "game/search/SearchNames.h"
#include "main/FindItem.h"
#include "platform/render/Camera.h"
#include "support/SearchStage.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;

namespace {

// In each scene, the player faces one wall of a room. The parameter is the corner of this wall to which the
// view is turned: x is -1 for left or 1 for right, y is -1 for down or 1 for up.
class Corner : public testing::TestWithParam<Vec2> {
protected:
    void Drag(const Vec2& pixels) {
        Vec2 middle = Camera::screenSize * 0.5f;
        stage.Press(middle);
        stage.Move(middle + pixels, 0.1f);
        stage.Release();
        stage.WaitSeconds(0.25f);
    }
    // Drags until the view turns no further.
    void TurnToCorner() {
        auto camera = Camera::Main()->GetTransform();
        Vec3 before;
        do {
            before = camera->Forward();
            Drag({-70 * GetParam().x, 0});
            Drag({0, -70 * GetParam().y});
            ExpectOnlyWallIsVisible();
        } while (!Near(camera->Forward(), before));
    }
    // Beyond the edges of the wall the screen would be black.
    static void ExpectOnlyWallIsVisible() {
        constexpr Vec2 wall(10, 7.5f);  // half of its size; it is at z = 0
        for (Vec2 screenCorner : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {
            Ray ray = Camera::Main()->ScreenToRay(screenCorner * Camera::screenSize);
            Vec3 hit = ray.At(-ray.origin.z / ray.direction.z);
            EXPECT_TRUE(std::abs(hit.x) < wall.x && std::abs(hit.y) < wall.y) << hit.x << ", " << hit.y;
        }
    }
    // Reads the possible positions of all items in a scene.
    static SceneItemJson ReadPositions(const ConfScene& scene) {
        SceneItemJson file;
        auto read = [&](const std::string& name, const Ref<Object>& asset) {
            file = SceneItemJson::Read(name, dynamic_cast<TextAsset&>(*asset).text);
        };
        EngineCore::EngineCoreEvents::ResourceEvent::GetAssetEvent(scene.exhibitGroupId, Bind(read),
                                                                   EngineCore::LoadPriority::Default);
        return file;
    }

    SearchStage stage;
};
INSTANTIATE_TEST_SUITE_P(Each, Corner, testing::Values(Vec2(-1, -1), Vec2(1, -1), Vec2(-1, 1), Vec2(1, 1)),
                         [](auto& corner) {
                             return std::string(corner.param.y > 0 ? "Upper" : "Lower") +
                                    (corner.param.x > 0 ? "Right" : "Left");
                         });

TEST_P(Corner, EveryItemOfEachSceneCanBeFoundFromTheCorner) {
    for (auto* scene : ConfScene::Array()) {
        SCOPED_TRACE(scene->id);
        stage.Enter(scene->id);
        // The search must not end during the test. isTime: the time is in seconds, not in per cent.
        MainGameEvents::AddGameTime(/*isTime=*/true, 1e6f);
        // One item is moved to the positions of all items in turn. The others must not take its taps.
        for (auto& item : MainGameEvents::GetSceneTaskItemEntityList())
            static_cast<SceneItemEntity&>(*item).SetCanBePicked(false);
        auto movedItem = MainGameEvents::GetCurrentFindingEntities().front();
        movedItem->SetCanBePicked(true);

        TurnToCorner();
        auto& camera = *Camera::Main()->GetTransform();
        auto rotation = camera.Rotation();
        for (auto& [id, item] : ReadPositions(*scene).items)
            for (auto& position : item->itemPos) {
                movedItem->SetEntityPosition(position.pos);
                movedItem->SetEntityScale(position.scale);
                movedItem->SetEntityEulerRotation(position.rotate);
                // Turns the view and opens doors until a tap would hit the item.
                EXPECT_TRUE(BringIntoView(stage, *movedItem))
                    << item->itemName << " at " << position.pos.x << ", " << position.pos.y;
                // Some items are in a second room, behind a door. This button leads back.
                if (stage.Find(hud, "btnback")->IsActive()) stage.Tap(hud, "btnback");
                camera.SetRotation(rotation);
            }

        // The edges of the wall must stay hidden when the view is zoomed in, too.
        stage.Zoom(Camera::screenSize * 0.5f, /*notches=*/20);
        stage.WaitSeconds(0.5f);
        TurnToCorner();
        stage.Leave();
    }
}

}  // namespace
