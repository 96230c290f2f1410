// In a search, the player looks for objects ("exhibits") in a scene ("room"). Furniture, other exhibits and
// the buttons of the HUD, the search's window, must not hide any of them for good.
#include <gmock/gmock.h>

#include <array>
#include <filesystem>
#include <map>
#include <numeric>
#include <set>

#include "config/data/PlayMode.h"
#include "config/data/SceneCameraParams.h"
#include "config/db/SQLiteLoad.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/GameObjectUtil.h"
#include "engine/kernel/ListUtil.h"
#include "engine/kernel/LoadPriority.h"
#include "engine/resources/ResourceModule.h"
#include "events/ResourceEvent.h"
#include "events/UIEvent.h"
#include "game/scenes/Entities.h"
#include "game/scenes/GameCamera.h"
#include "game/search/SearchNames.h"
#include "main/AutoPlayer.h"
#include "main/FindItem.h"
#include "pack/Tables.h"
#include "platform/render/Device.h"
#include "platform/render/Renderer.h"
#include "platform/system/Random.h"
#include "support/Shaders.h"
#include "support/Stage.h"
#include "ui/windows/UIDefine.h"

using namespace QuarinGame;
using namespace Platform;
using namespace EngineCore::EngineCoreEvents;
using EngineCore::LoadPriority;

namespace {

// A scene with every exhibit at all of its positions. Several searches, rows of ConfScene, can share a scene.
class Room {
public:
    // draws: whether frames are really drawn, which Stage::Picture() needs.
    explicit Room(const std::string& positionFile, bool draws = false) : stage(draws) {
        int loaded = 0;  // counts the calls of onLoaded
        auto onLoaded = Stage::CountCalls(loaded);
        SQLiteLoad::LoadSQLite(onLoaded);
        stage.Until([&] { return loaded == 1; });
        LoadShaders(stage);
        for (auto* row : ConfScene::Array())  // exhibitGroupId is the name of the scene's position file.
            if (row->exhibitGroupId == positionFile) searches.push_back(row);
        ResourceEvent::LoadAdditiveScene(searches.at(0)->sceneInfo, onLoaded);
        ResourceEvent::GetAssetEvent(positionFile, Bind([&](const std::string&, const Ref<Object>& asset) {
                                         text = dynamic_cast<TextAsset&>(*asset).text;
                                     }),
                                     LoadPriority::Default);
        stage.Until([&] { return loaded == 2 && !text.empty(); });
        auto file = SceneItemJson::Read(positionFile, text);
        Ref<Texture> light;
        ResourceEvent::GetAssetEvent(file.lightMapName,
                                     Bind([&](const std::string&, const Ref<Object>& asset) {
                                         light = dynamic_cast<Texture*>(asset.Get());
                                     }),
                                     LoadPriority::Default);
        stage.Until([&] { return bool(light); });
        auto& manager = EntityManager::Instance();
        for (auto& [id, item] : file.items)
            // Each entity takes a free position when it loads. So one for each position fills them all.
            for (size_t positions = item->itemPos.size(); positions > 0; --positions) {
                auto entity = manager.AllocEntity(EntityType::Scene_Object);
                entity->AssetName = Confexhibit::Get(id)->assetName;
                entity->EntityData = item;
                entity->LightTexture = light;
                entity->Load();
                exhibits.push_back(entity);
            }
        EXPECT_TRUE(stage.Until([&] {
            return std::all_of(exhibits.begin(), exhibits.end(),
                               [](auto& exhibit) { return exhibit->AssetLoadStatus() == ResStatus::OK; });
        }));
    }

    // Switches to the camera behind the door. False if the scene has no door.
    static bool GoThroughTheDoor() {
        auto door = Scenes::FindWithTag("sceneDoor");
        if (!door) return false;
        Camera::Main()->Owner()->SetActive(false);
        door->Get<SceneDoorCamera>()->m_camera->Owner()->SetActive(true);
        return true;
    }
    // The wall with the door is at z = 0, and the main camera in front of it.
    bool IsBehindTheDoor(const EntityBase& exhibit) const { return exhibit.EntityPosition().z > 0; }

    Stage stage;
    std::vector<const ConfScene*> searches;  // all searches in this scene
    std::string text;                        // content of the file with the positions
    std::vector<Weak<EntityBase>> exhibits;  // a copy of each exhibit for each of its positions
};

testing::Message Describe(const EntityBase& exhibit) {
    return testing::Message() << exhibit.AssetName << " at " << exhibit.EntityPosition().x << ", "
                              << exhibit.EntityPosition().y;
}

// The position files of all scenes, from the column exhibitGroupId of the scene table.
std::vector<std::string> PositionFiles() {
    std::set<std::string> files;
    for (auto& named : Pack::AssetsNamedIn(std::filesystem::path(CONTENT) / "tables"))
        if (named.where.ends_with("exhibitGroupId")) files.insert(named.asset);
    return {files.begin(), files.end()};
}
class Rooms : public testing::TestWithParam<std::string> {};
INSTANTIATE_TEST_SUITE_P(Each, Rooms, testing::ValuesIn(PositionFiles()),
                         [](auto& info) { return info.param.substr(0, info.param.find('.')); });

TEST_P(Rooms, HaveEnoughPositionsAndNeedFewDrawCalls) {
    Room room(GetParam());
    for (auto* search : room.searches)
        EXPECT_GE(static_cast<int>(room.exhibits.size()), search->exhibitTotal) << search->id;
    for (float turn : {-8.0f, 0.0f, 8.0f}) {
        Camera::Main()->GetTransform()->SetEuler({0, turn, 0});
        room.stage.Frame();
        EXPECT_LE(Device::Get().frame.draws, 25);
    }
}

TEST_P(Rooms, HideNoExhibitCompletely) {
    Room room(GetParam(), /*draws=*/true);
    // Shows one exhibit at a time. The test LayNothingOverItemsToFind checks exhibits that cover each other.
    auto expectEachShown = [&](bool behindTheDoor) {
        for (auto& exhibit : room.exhibits) exhibit->SetVisible(false);
        auto empty = room.stage.Picture().bytes;
        for (auto& exhibit : room.exhibits) {
            if (room.IsBehindTheDoor(*exhibit) != behindTheDoor) continue;
            exhibit->SetVisible(true);
            auto picture = room.stage.Picture().bytes;
            exhibit->SetVisible(false);
            int changedPixels = 0;
            constexpr int tolerance = 8;  // of 255, for each colour
            for (size_t i = 0; i < picture.size(); i += 4)
                changedPixels += !std::equal(&picture[i], &picture[i] + 4, &empty[i],
                                             [](int a, int b) { return std::abs(a - b) <= tolerance; });
            EXPECT_GT(changedPixels, 100) << Describe(*exhibit);
        }
    };
    // A wide view, turned to the side as players do.
    auto camera = Camera::Main();
    camera->viewAngle = 70;
    camera->GetTransform()->SetEuler({0, 8, 0});
    expectEachShown(/*behindTheDoor=*/false);

    auto door = Scenes::FindWithTag("sceneDoor");
    if (!door) return;
    Vec3 start = camera->GetTransform()->Position();
    for (auto& exhibit : room.exhibits) {
        if (!room.IsBehindTheDoor(*exhibit)) continue;
        Ray ray{start, glm::normalize(exhibit->EntityPosition() - start)};
        EXPECT_EQ(CastRay(ray).object.Raw(), door.Raw()) << "the closed door must hide what is behind it";
    }
    room.GoThroughTheDoor();
    expectEachShown(/*behindTheDoor=*/true);
}

// Chooses random exhibits for one search, as the server does. The first ones are to be found, as many as
// exhibitTask says. The others only fill the room.
std::vector<std::shared_ptr<ItemInfoJson>> ChooseRandomExhibits(const ConfScene& search,
                                                                const SceneItemJson& file) {
    std::vector<std::shared_ptr<ItemInfoJson>> kinds, chosen;
    for (auto& [id, kind] : file.items) kinds.push_back(kind);
    EngineCore::ListUtil::Shuffle(kinds);
    if (PlayMode(search.playMode).ItemFindingMode == SceneItemFindingMode::OneItemMultipleTime) {
        // All items to find are copies of the exhibit with the most positions.
        auto most = std::max_element(kinds.begin(), kinds.end(),
                                     [](auto& a, auto& b) { return a->itemPos.size() < b->itemPos.size(); });
        std::iter_swap(kinds.begin(), most);
        // One copy less than needed, as `kinds` also contains one.
        chosen.assign(static_cast<size_t>(search.exhibitTask) - 1, kinds.front());
    }
    chosen.insert(chosen.end(), kinds.begin(), kinds.end());
    chosen.resize(std::min(chosen.size(), static_cast<size_t>(search.exhibitTotal)));
    return chosen;
}

// Draws each exhibit alone at each position, and then checks the overlaps in random searches.
TEST_P(Rooms, LayNothingOverItemsToFind) {
    Room room(GetParam(), /*draws=*/true);
    // The pixels of an exhibit at one position: all, and those that aren't behind furniture.
    struct PixelLists {
        std::vector<size_t> whole, visible;
    };
    auto key = [](const Vec3& position) { return std::array{position.x, position.y, position.z}; };
    std::map<std::array<float, 3>, PixelLists> pixels;
    // The pixels of the main view get the first indices, those of the view behind the door the next ones.
    size_t pixelCount = 0;
    auto collectPixels = [&](bool behindTheDoor) {
        for (bool hasFurniture : {true, false}) {
            // visibleLayers needn't be restored, because the view behind the door has another camera.
            if (!hasFurniture)
                for (auto& camera : Camera::AllEnabled())
                    camera->visibleLayers = {1u << LayerDefine::SceneTargetObjectLayer};
            for (auto& exhibit : room.exhibits) exhibit->SetVisible(false);
            auto empty = room.stage.Picture().bytes;
            for (auto& exhibit : room.exhibits) {
                if (room.IsBehindTheDoor(*exhibit) != behindTheDoor) continue;
                exhibit->SetVisible(true);
                auto picture = room.stage.Picture().bytes;
                exhibit->SetVisible(false);
                auto& lists = pixels[key(exhibit->EntityPosition())];
                auto& list = hasFurniture ? lists.visible : lists.whole;
                for (size_t i = 0; i < picture.size(); i += 4)
                    if (!std::equal(&picture[i], &picture[i] + 4, &empty[i]))
                        list.push_back(pixelCount + i / 4);
            }
        }
        pixelCount += room.stage.Picture().bytes.size() / 4;
    };
    Camera::Main()->viewAngle = 70;  // wide enough for almost the whole wall
    collectPixels(/*behindTheDoor=*/false);
    if (room.GoThroughTheDoor()) collectPixels(/*behindTheDoor=*/true);

    Random::Seed(1);
    for (auto* search : room.searches) {
        std::vector<std::string> covered;  // exhibits of which less than half is visible
        for (int round = 0; round < 200; ++round) {
            auto file = SceneItemJson::Read(GetParam(), room.text);
            std::vector<std::pair<std::string, Vec3>> placed;
            for (auto& kind : ChooseRandomExhibits(*search, file)) {
                bool isToFind = placed.size() < static_cast<size_t>(search->exhibitTask);
                // PickPlace() avoids overlaps. A removed place isn't given to another copy of the exhibit.
                placed.emplace_back(kind->itemName, kind->PickPlace(/*removePlace=*/isToFind)->pos);
            }
            // Paint from back to front. frontMost has the index of the exhibit that is visible at each pixel.
            size_t none = placed.size();
            std::vector<size_t> order(placed.size()), frontMost(pixelCount, none);
            std::iota(order.begin(), order.end(), 0);
            std::sort(order.begin(), order.end(),
                      [&](size_t a, size_t b) { return placed[a].second.z > placed[b].second.z; });
            for (size_t i : order)
                for (size_t pixel : pixels.at(key(placed[i].second)).visible) frontMost[pixel] = i;
            for (size_t i = 0; i < static_cast<size_t>(search->exhibitTask); ++i) {
                auto& [name, position] = placed[i];
                auto& [whole, visible] = pixels.at(key(position));
                auto uncovered = std::count_if(visible.begin(), visible.end(),
                                               [&](size_t pixel) { return frontMost[pixel] == i; });
                if (static_cast<float>(uncovered) <= 0.5f * static_cast<float>(whole.size()))
                    covered.push_back(Join(name, " at ", position.x, ", ", position.y));
            }
        }
        // In about one of 4000 searches, all places of an exhibit are close to others.
        EXPECT_LE(covered.size(), 2u) << "search " << search->id << ": " << testing::PrintToString(covered);
    }
}

// How the camera turns first on its way to a corner. The final view depends on it.
enum class FirstTurn { Sideways, UpOrDown };
// Turns the camera from its initial direction until it shows the scene's edges in the given direction. x is
// -1 for left, 1 for right, y is -1 for down, 1 for up, and 0 doesn't turn.
void LookToTheEdge(const Vec2& direction, FirstTurn first = FirstTurn::Sideways) {
    auto camera = Camera::Main();
    auto& transform = *camera->GetTransform();
    auto& edges = *camera->Get<SceneCameraParams>();
    transform.SetRotation(edges.CameraOriginRotation);
    constexpr float step = 0.1f;
    Vec3 angles = transform.Euler();
    auto turnUntil = [&](const Vec3& turn, const Box& edge) {
        while (turn != Vec3(0) && !camera->Sees(edge)) transform.SetEuler(angles += turn * step);
    };
    auto sideways = [&] {
        turnUntil({0, direction.x, 0}, direction.x > 0 ? edges.SceneRightBounds() : edges.SceneLeftBounds());
    };
    if (first == FirstTurn::Sideways) sideways();
    turnUntil({-direction.y, 0, 0}, direction.y > 0 ? edges.SceneUpBounds() : edges.SceneDownBounds());
    if (first == FirstTurn::UpOrDown) sideways();
}

// Height of the item list at the HUD's bottom, in pixels. When the search starts, exhibits may lie behind it.
constexpr float itemListHeight = 112;

void OpenHud(Room& room) {
    UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_GAME_MAIN, .Param = room.searches[0]->id});
    room.stage.WaitFor(hud);                                // hud: the name of the HUD's window
    room.stage.Find(hud, "Button_pause")->SetActive(true);  // hidden until the player has won a search
}

// Screen points in the middle of an exhibit and around it.
std::vector<Vec2> MiddleAndRim(const EntityBase& exhibit) {
    std::vector<Vec2> points{Vec2(Camera::Main()->WorldToScreen(exhibit.EntityPosition()))};
    constexpr float radiusOfPicture = 0.42f;  // at scale 1
    float radius = radiusOfPicture * exhibit.EntityObject()->GetTransform()->LocalScale().x;
    for (float angle = 0; angle < glm::two_pi<float>(); angle += 0.4f) {
        Vec3 direction(std::cos(angle), std::sin(angle), 0);
        points.emplace_back(Camera::Main()->WorldToScreen(exhibit.EntityPosition() + radius * direction));
    }
    return points;
}

TEST_P(Rooms, StartWithoutExhibitsUnderButtons) {
    Room room(GetParam());
    OpenHud(room);
    room.stage.Frame();
    for (auto& exhibit : room.exhibits) {
        if (room.IsBehindTheDoor(*exhibit)) continue;
        auto points = MiddleAndRim(*exhibit);
        auto covered = std::count_if(points.begin(), points.end(), [](auto& at) {
            return at.y > itemListHeight && !EventSystem::HitsAt(at).empty();
        });
        EXPECT_EQ(covered, 0) << Describe(*exhibit);
    }
}

TEST_P(Rooms, ShowEachExhibitBesideTheButtonsWhenTurnedToTheLeftOrRight) {
    Room room(GetParam());
    OpenHud(room);
    std::set<const EntityBase*> covered, open;
    for (float x : {-1, 0, 1}) {
        LookToTheEdge({x, 0});
        room.stage.Frame();
        for (auto& exhibit : room.exhibits) {
            Vec2 at(Camera::Main()->WorldToScreen(exhibit->EntityPosition()));
            if (room.IsBehindTheDoor(*exhibit) || !AutoPlayer::IsOnScreen(at) || at.y < itemListHeight)
                continue;
            (EventSystem::HitsAt(at).empty() ? open : covered).insert(exhibit.Get());
        }
    }
    for (auto* exhibit : covered) EXPECT_TRUE(open.contains(exhibit)) << Describe(*exhibit);
}

// Also shows the skill icons of the player's officers, which take taps like buttons.
void OpenHudWithAllButtons(Room& room) {
    OpenHud(room);
    for (auto* number : {"1", "2", "3", "4"})
        room.stage.Find(hud, std::string("Panel_1:Image_bufficon_") + number)->SetActive(true);
}

// The share of each exhibit, 0 to 1, that no button covers in the best of several views. These look to the
// left, ahead and to the right at each height, from -1 at the bottom edge to 1 at the top edge.
std::map<EntityBase*, float> UncoveredShares(Room& room, std::initializer_list<FirstTurn> firstTurns,
                                             std::initializer_list<float> heights) {
    std::map<EntityBase*, float> shares;
    for (FirstTurn first : firstTurns)
        for (float y : heights)
            for (float x : {-1, 0, 1}) {
                LookToTheEdge({x, y}, first);
                // LookToTheEdge() turns all the way up or down. For heights in between, reduce this angle.
                auto& transform = *Camera::Main()->GetTransform();
                transform.SetEuler(transform.Euler() * Vec3(std::abs(y), 1, 1));
                room.stage.Frame();
                for (auto& exhibit : room.exhibits) {
                    if (room.IsBehindTheDoor(*exhibit)) continue;
                    auto points = MiddleAndRim(*exhibit);
                    auto uncovered = std::ranges::count_if(points, [](auto& at) {
                        return AutoPlayer::IsOnScreen(at) && EventSystem::HitsAt(at).empty();
                    });
                    float share = static_cast<float>(uncovered) / static_cast<float>(points.size());
                    shares[exhibit.Get()] = std::max(shares[exhibit.Get()], share);
                }
            }
    return shares;
}

TEST_P(Rooms, ShowEachExhibitBesideTheButtonsWhenTurnedToTheCorners) {
    Room room(GetParam());
    OpenHudWithAllButtons(room);
    for (FirstTurn first : {FirstTurn::Sideways, FirstTurn::UpOrDown})
        for (auto& [exhibit, share] : UncoveredShares(room, {first}, {-1, 1}))
            // Furniture may hide half of an exhibit, and buttons a quarter. So a quarter stays visible.
            EXPECT_GE(share, 0.75f) << Describe(*exhibit)
                                    << (first == FirstTurn::Sideways ? ", sideways first"
                                                                     : ", up or down first");
}

TEST_P(Rooms, ShowEachExhibitBesideTheButtonsWhenZoomedIn) {
    Room room(GetParam());
    OpenHudWithAllButtons(room);
    float zoomedIn = Camera::Main()->Get<SceneCameraParams>()->ZNear;
    Camera::Main()->GetTransform()->SetPosition({0, 0, zoomedIn});
    for (auto& [exhibit, share] :
         UncoveredShares(room, {FirstTurn::Sideways, FirstTurn::UpOrDown}, {-1, -0.5f, 0, 0.5f, 1}))
        EXPECT_GE(share, 0.5f) << Describe(*exhibit);  // The player can zoom out to see the rest.
}

TEST_P(Rooms, ShowEachExhibitCompletelyInSomeView) {
    Room room(GetParam());
    OpenHudWithAllButtons(room);
    std::set<const EntityBase*> tappable;
    // Adds the exhibits that are completely uncovered in the current view and take a tap.
    auto addTappable = [&] {
        room.stage.Frame();
        for (auto& exhibit : room.exhibits) {
            auto& item = dynamic_cast<SceneItemEntity&>(*exhibit);
            item.SetCanBePicked(true);  // only this one, so that no other exhibit takes its tap
            auto points = MiddleAndRim(item);
            bool isOpen = std::all_of(points.begin(), points.end(), [](auto& at) {
                return AutoPlayer::IsOnScreen(at) && EventSystem::HitsAt(at).empty();
            });
            if (isOpen && FindTapPoint(item)) tappable.insert(&item);
            item.SetCanBePicked(false);
        }
    };
    addTappable();
    // In fog and darkness swipes don't turn the camera.
    bool hasFixedCamera = std::any_of(room.searches.begin(), room.searches.end(), [](auto* search) {
        return PlayMode(search->playMode).scene != SceneMode::NORMALGAME;
    });
    for (float x : {-1, 0, 1})
        for (float y : {-1, 0, 1})
            if (!hasFixedCamera) {
                LookToTheEdge({x, y});
                addTappable();
            }
    auto controller = EngineCore::GameObjectUtil::GetOrAddComponent<GameCamera>(Camera::Main()->Owner());
    for (auto& exhibit : room.exhibits)
        if (!hasFixedCamera && !tappable.contains(exhibit.Get()) && !room.IsBehindTheDoor(*exhibit)) {
            controller->LookAt(exhibit->EntityPosition());
            room.stage.WaitSeconds(0.5f);  // until the camera has turned
            addTappable();
        }
    if (auto door = Scenes::FindWithTag("sceneDoor")) {
        auto cameraBehindDoor = door->Get<SceneDoorCamera>()->m_camera->Owner();
        // addTappable() uses Camera::Main(), which is the camera with the tag "MainCamera".
        Camera::Main()->Owner()->SetTag("Untagged");
        cameraBehindDoor->SetTag("MainCamera");
        cameraBehindDoor->SetActive(true);
        addTappable();
    }
    for (auto& exhibit : room.exhibits) EXPECT_TRUE(tappable.contains(exhibit.Get())) << Describe(*exhibit);
}

TEST_P(Rooms, ShowEachExhibitAfterTurningToIt) {
    Room room(GetParam());
    OpenHud(room);
    room.stage.Frame();
    auto controller = EngineCore::GameObjectUtil::GetOrAddComponent<GameCamera>(Camera::Main()->Owner());
    for (auto& exhibit : room.exhibits) {
        if (room.IsBehindTheDoor(*exhibit)) continue;
        controller->LookAt(exhibit->EntityPosition());
        room.stage.WaitSeconds(0.5f);  // until the camera has turned
        Vec2 at(Camera::Main()->WorldToScreen(exhibit->EntityPosition()));
        EXPECT_TRUE(AutoPlayer::IsOnScreen(at) && EventSystem::HitsAt(at).empty()) << Describe(*exhibit);
    }
}

// The wall is at z = 0 and 20 x 15 units large. Beyond it the screen would be black.
TEST(Room, TheCameraStopsBeforeTheEdgeOfTheWall) {
    Room room("EvidenceRoom_items.json");
    auto camera = Camera::Main();
    auto limits = camera->Get<SceneCameraParams>();
    auto& transform = *camera->GetTransform();
    struct {
        Vec3 step;  // turns the camera towards the edge, in degrees
        Box edge;
    } sides[]{{{0, -0.1f, 0}, limits->SceneLeftBounds()},
              {{0, 0.1f, 0}, limits->SceneRightBounds()},
              {{-0.1f, 0, 0}, limits->SceneUpBounds()},
              {{0.1f, 0, 0}, limits->SceneDownBounds()}};
    auto expectOnlyTheWall = [&] {
        for (Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {
            Ray ray = camera->ScreenToRay(corner * Camera::screenSize);
            Vec3 seen = ray.At(-ray.origin.z / ray.direction.z);
            EXPECT_LT(std::abs(seen.x), 10);
            EXPECT_LT(std::abs(seen.y), 7.5f);
        }
    };
    for (float z : {limits->ZFar(), limits->ZNear})  // the camera's positions when zoomed out and in
        for (auto& side : sides) {
            transform.SetPosition({0, 0, z});
            Vec3 angles(0);
            transform.SetEuler(angles);
            EXPECT_FALSE(camera->Sees(side.edge));
            while (!camera->Sees(side.edge) && glm::length(angles) < 60)
                transform.SetEuler(angles += side.step);
            EXPECT_GT(glm::length(angles), 5) << "the player must be able to look around";
            expectOnlyTheWall();
        }
    for (float z : {limits->ZFar(), limits->ZNear})
        for (FirstTurn first : {FirstTurn::Sideways, FirstTurn::UpOrDown})
            for (Vec2 direction : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, -1), Vec2(1, 1)}) {
                transform.SetPosition({0, 0, z});
                LookToTheEdge(direction, first);
                expectOnlyTheWall();
            }
}

}  // namespace
