// From each camera position, swipes and taps are enough to find every item.
#include "config/tables/SceneTables.h"
#include "engine/kernel/LoadPriority.h"
#include "events/ResourceEvent.h"
#include "events/game/MainGameEvents.h"
#include "main/FindItem.h"
#include "platform/render/Camera.h"
#include "support/SearchStage.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;

namespace {

// Starts with the view turned to one corner of the scene.
class Corner : public testing::TestWithParam<Vec2> {
protected:
    void Drag(const Vec2& way) {
        Vec2 middle = Camera::screenSize * 0.5f;
        stage.Press(middle);
        stage.Move(middle + way, 0.1f);
        stage.Release();
        stage.Run(0.25f);
    }
    void GoThere() {
        auto eye = Camera::Main()->GetTransform();
        Vec3 before;
        do {
            before = eye->Forward();
            Drag({-70 * GetParam().x, 0});
            Drag({0, -70 * GetParam().y});
            ExpectNoBlackStrip();
        } while (!Near(eye->Forward(), before));
    }
    static void ExpectNoBlackStrip() {
        constexpr Vec2 picture(10, 7.5f);  // half of its size
        for (Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {
            Ray ray = Camera::Main()->ScreenToRay(corner * Camera::screenSize);
            Vec3 seen = ray.At(-ray.origin.z / ray.direction.z);
            EXPECT_TRUE(std::abs(seen.x) < picture.x && std::abs(seen.y) < picture.y)
                << seen.x << ", " << seen.y;
        }
    }
    static SceneItemJson Places(const ConfScene& scene) {
        SceneItemJson file;
        auto read = [&](const std::string& name, const Ref<Object>& asset) {
            file = SceneItemJson::Read(name, dynamic_cast<TextAsset&>(*asset).text);
        };
        EngineCore::EngineCoreEvents::ResourceEvent::GetAssetEvent(scene.exhibitGroupId, Bind(nullptr, read),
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

TEST_P(Corner, LeadsToEveryItemOfEachScene) {
    for (auto* scene : ConfScene::Array()) {
        SCOPED_TRACE(scene->id);
        stage.Enter(scene->id);
        MainGameEvents::AddGameTime(true, 1e6f);
        for (auto& thing : MainGameEvents::GetSceneTaskItemEntityList())
            static_cast<SceneItemEntity&>(*thing).SetCanBePicked(false);
        auto thing = MainGameEvents::GetCurrentFindingEntities().front();
        thing->SetCanBePicked(true);

        GoThere();
        auto& eye = *Camera::Main()->GetTransform();
        auto corner = eye.Rotation();
        for (auto& [id, item] : Places(*scene).items)
            for (auto& place : item->itemPos) {
                thing->SetEntityPosition(place.pos);
                thing->SetEntityScale(place.scale);
                thing->SetEntityEulerRotation(place.rotate);
                EXPECT_TRUE(LookFor(stage, *thing))
                    << item->itemName << " at " << place.pos.x << ", " << place.pos.y;
                if (stage.Find("UI_sence_1", "btnback")->IsActive()) stage.Tap("UI_sence_1", "btnback");
                eye.SetRotation(corner);
            }

        // Zoomed in, the picture's edges must stay hidden, too.
        stage.Pinch(Camera::screenSize * 0.5f, 20);
        stage.Run(0.5f);
        GoThere();
        stage.Leave();
    }
}

}  // namespace
