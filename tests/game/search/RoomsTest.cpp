// Checks the search scenes and the positions of their exhibits.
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

// A search scene with every exhibit at all of its positions at once.
class Room {
public:
    explicit Room(const std::string& placements, bool draws = false) : stage(draws) {
        int waits = 0;
        auto done = Stage::Count(waits);
        SQLiteLoad::LoadSQLite(done);
        stage.Until([&] { return waits == 1; });
        LoadShaders(stage);
        for (auto* row : ConfScene::Array())
            if (row->exhibitGroupId == placements) searches.push_back(row);
        ResourceEvent::LoadAdditiveScene(searches.at(0)->sceneInfo, done);
        ResourceEvent::GetAssetEvent(
            placements,
            Bind(nullptr, [&](const std::string&,
                              const Ref<Object>& asset) { text = dynamic_cast<TextAsset&>(*asset).text; }),
            LoadPriority::Default);
        stage.Until([&] { return waits == 2 && !text.empty(); });
        auto file = SceneItemJson::Read(placements, text);
        Ref<Texture> light;
        ResourceEvent::GetAssetEvent(
            file.lightMapName,
            Bind(nullptr, [&](const std::string&,
                              const Ref<Object>& asset) { light = dynamic_cast<Texture*>(asset.Get()); }),
            LoadPriority::Default);
        stage.Until([&] { return bool(light); });
        auto& manager = EntityManager::Instance();
        for (auto& [id, item] : file.items)
            for (size_t places = item->itemPos.size(); places > 0; --places) {
                auto entity = manager.AllocEntity(EntityType::Scene_Object);
                entity->AssetName = Confexhibit::Get(id)->assetName;
                entity->EntityData = item;
                entity->LightTexture = light;
                entity->Load();
                things.push_back(entity);
            }
        EXPECT_TRUE(stage.Until([&] {
            return std::all_of(things.begin(), things.end(),
                               [](auto& thing) { return thing->AssetLoadStatus() == ResStatus::OK; });
        }));
    }

    // False if the scene has no door.
    static bool GoThroughTheDoor() {
        auto door = Scenes::FindWithTag("sceneDoor");
        if (!door) return false;
        Camera::Main()->Owner()->SetActive(false);
        door->Get<SceneDoorCamera>()->m_camera->Owner()->SetActive(true);
        return true;
    }
    bool IsBehindTheDoor(const EntityBase& thing) const { return thing.EntityPosition().z > 0; }

    Stage stage;
    std::vector<const ConfScene*> searches;  // rows of this scene
    std::string text;                        // the placement file
    std::vector<Weak<EntityBase>> things;
};

std::vector<std::string> PlacementFiles() {
    std::set<std::string> files;
    for (auto& named : Pack::AssetsNamedIn(std::filesystem::path(CONTENT) / "tables"))
        if (named.where.ends_with("exhibitGroupId")) files.insert(named.asset);
    return {files.begin(), files.end()};
}
class Rooms : public testing::TestWithParam<std::string> {};
INSTANTIATE_TEST_SUITE_P(Each, Rooms, testing::ValuesIn(PlacementFiles()),
                         [](auto& info) { return info.param.substr(0, info.param.find('.')); });

TEST_P(Rooms, NeedFewDrawCalls) {
    Room room(GetParam());
    for (auto* search : room.searches)
        EXPECT_GE(static_cast<int>(room.things.size()), search->exhibitTotal) << search->id;
    for (float turn : {-8.0f, 0.0f, 8.0f}) {
        Camera::Main()->GetTransform()->SetEuler({0, turn, 0});
        room.stage.Frame();
        EXPECT_LE(Device::Get().frame.draws, 25);
    }
}

TEST_P(Rooms, HideNoExhibitCompletely) {
    Room room(GetParam(), true);
    // Shows one exhibit at a time. LayNothingOverItemsToFind checks exhibits that cover each other.
    auto expectAllShown = [&](bool behindTheDoor) {
        for (auto& thing : room.things) thing->SetVisible(false);
        auto empty = room.stage.Picture().bytes;
        for (auto& thing : room.things) {
            if (room.IsBehindTheDoor(*thing) != behindTheDoor) continue;
            thing->SetVisible(true);
            auto picture = room.stage.Picture().bytes;
            thing->SetVisible(false);
            int shown = 0;
            for (size_t i = 0; i < picture.size(); i += 4)
                shown += !std::equal(&picture[i], &picture[i + 4], &empty[i],
                                     [](int a, int b) { return std::abs(a - b) <= 8; });
            EXPECT_GT(shown, 100) << thing->AssetName << " at " << thing->EntityPosition().x << ", "
                                  << thing->EntityPosition().y;
        }
    };
    // From the side.
    auto camera = Camera::Main();
    camera->viewAngle = 70;
    camera->GetTransform()->SetEuler({0, 8, 0});
    expectAllShown(false);

    auto door = Scenes::FindWithTag("sceneDoor");
    if (!door) return;
    Vec3 eye = camera->GetTransform()->Position();
    for (auto& thing : room.things) {
        if (!room.IsBehindTheDoor(*thing)) continue;
        Ray ray{eye, glm::normalize(thing->EntityPosition() - eye)};
        EXPECT_EQ(CastRay(ray).object.Raw(), door.Raw())
            << "from the start the door covers what is behind it";
    }
    room.GoThroughTheDoor();
    expectAllShown(true);
}

// Random exhibits of one search. Those to find come first.
std::vector<std::shared_ptr<ItemInfoJson>> DrawThings(const ConfScene& search, const SceneItemJson& file) {
    std::vector<std::shared_ptr<ItemInfoJson>> kinds, things;
    for (auto& [id, kind] : file.items) kinds.push_back(kind);
    EngineCore::ListUtil::Shuffle(kinds);
    if (PlayMode(search.playMode).ItemFindingMode == SceneItemFindingMode::OneItemMultipleTime) {
        auto most = std::max_element(kinds.begin(), kinds.end(),
                                     [](auto& a, auto& b) { return a->itemPos.size() < b->itemPos.size(); });
        std::iter_swap(kinds.begin(), most);
        things.assign(static_cast<size_t>(search.exhibitTask) - 1, kinds.front());
    }
    things.insert(things.end(), kinds.begin(), kinds.end());
    things.resize(std::min(things.size(), static_cast<size_t>(search.exhibitTotal)));
    return things;
}

TEST_P(Rooms, LayNothingOverItemsToFind) {
    Room room(GetParam(), true);
    // The pixels of an exhibit at one position: all of them, and those that the scene's furniture doesn't
    // cover.
    struct Seen {
        std::vector<size_t> whole, open;
    };
    auto key = [](const Vec3& place) { return std::array{place.x, place.y, place.z}; };
    std::map<std::array<float, 3>, Seen> pixels;
    size_t screen = 0;
    auto look = [&](bool behindTheDoor) {
        for (bool hasRoom : {true, false}) {
            if (!hasRoom)
                for (auto& camera : Camera::AllEnabled())
                    camera->mask = {1u << LayerDefine::SceneTargetObjectLayer};
            for (auto& thing : room.things) thing->SetVisible(false);
            auto empty = room.stage.Picture().bytes;
            for (auto& thing : room.things) {
                if (room.IsBehindTheDoor(*thing) != behindTheDoor) continue;
                thing->SetVisible(true);
                auto picture = room.stage.Picture().bytes;
                thing->SetVisible(false);
                auto& seen = pixels[key(thing->EntityPosition())];
                auto& own = hasRoom ? seen.open : seen.whole;
                for (size_t i = 0; i < picture.size(); i += 4)
                    if (!std::equal(&picture[i], &picture[i + 4], &empty[i])) own.push_back(screen + i / 4);
            }
        }
        screen += room.stage.Picture().bytes.size() / 4;
    };
    Camera::Main()->viewAngle = 70;
    look(false);
    if (room.GoThroughTheDoor()) look(true);

    Random::Seed(1);
    for (auto* search : room.searches)
        for (int draw = 0; draw < 200; ++draw) {
            auto file = SceneItemJson::Read(GetParam(), room.text);
            std::vector<std::pair<std::string, Vec3>> placed;
            for (auto& kind : DrawThings(*search, file)) {
                bool isSought = placed.size() < static_cast<size_t>(search->exhibitTask);
                placed.emplace_back(kind->itemName, kind->PickPlace(isSought)->pos);
            }
            std::vector<size_t> order(placed.size()), top(screen, placed.size());
            std::iota(order.begin(), order.end(), 0);
            std::sort(order.begin(), order.end(),
                      [&](size_t a, size_t b) { return placed[a].second.z > placed[b].second.z; });
            for (size_t i : order)
                for (size_t pixel : pixels.at(key(placed[i].second)).open) top[pixel] = i;
            for (size_t i = 0; i < static_cast<size_t>(search->exhibitTask); ++i) {
                auto& [name, place] = placed[i];
                auto& [whole, open] = pixels.at(key(place));
                auto left =
                    std::count_if(open.begin(), open.end(), [&](size_t pixel) { return top[pixel] == i; });
                EXPECT_GT(static_cast<float>(left), 0.5f * static_cast<float>(whole.size()))
                    << name << " at " << place.x << ", " << place.y;
            }
        }
}

// Turns the camera until it shows the edges in this direction, x and y from -1 to 1.
enum class First { Sideways, UpOrDown };
void LookToTheEdge(const Vec2& way, First first = First::Sideways) {
    auto camera = Camera::Main();
    auto& eye = *camera->GetTransform();
    auto& edges = *camera->Get<SceneCameraParams>();
    eye.SetRotation(edges.CameraOriginRotation);
    constexpr float step = 0.1f;
    Vec3 turn = eye.Euler();
    auto turnUntil = [&](const Vec3& towards, const Box& edge) {
        while (towards != Vec3(0) && !camera->Sees(edge)) eye.SetEuler(turn += towards * step);
    };
    auto sideways = [&] {
        turnUntil({0, way.x, 0}, way.x > 0 ? edges.SceneRightBounds() : edges.SceneLeftBounds());
    };
    if (first == First::Sideways) sideways();
    turnUntil({-way.y, 0, 0}, way.y > 0 ? edges.SceneUpBounds() : edges.SceneDownBounds());
    if (first == First::UpOrDown) sideways();
}

constexpr float listHeight = 112;  // of the list of items at the bottom, in pixels

void OpenHud(Room& room) {
    UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_GAME_MAIN, .Param = room.searches[0]->id});
    room.stage.WaitFor("UI_sence_1");
}

// Screen points of an exhibit.
std::vector<Vec2> MiddleAndRim(const EntityBase& thing) {
    std::vector<Vec2> rim{Vec2(Camera::Main()->WorldToScreen(thing.EntityPosition()))};
    float radius = 0.42f * thing.EntityObject()->GetTransform()->LocalScale().x;
    for (float angle = 0; angle < glm::two_pi<float>(); angle += 0.4f) {
        Vec3 way(std::cos(angle), std::sin(angle), 0);
        rim.emplace_back(Camera::Main()->WorldToScreen(thing.EntityPosition() + radius * way));
    }
    return rim;
}

TEST_P(Rooms, StartWithoutExhibitsUnderButtons) {
    Room room(GetParam());
    OpenHud(room);
    room.stage.Find("UI_sence_1", "Button_pause")->SetActive(true);
    room.stage.Frame();
    for (auto& thing : room.things) {
        if (room.IsBehindTheDoor(*thing)) continue;
        Vec3 middle = thing->EntityPosition();
        auto rim = MiddleAndRim(*thing);
        auto covered = std::count_if(rim.begin(), rim.end(), [](auto& at) {
            return at.y > listHeight && !EventSystem::HitsAt(at).empty();
        });
        EXPECT_EQ(covered, 0) << thing->AssetName << " at " << middle.x << ", " << middle.y;
    }
}

TEST_P(Rooms, ShowEachExhibitBesideTheButtonsWhenTurnedToTheLeftOrRight) {
    Room room(GetParam());
    OpenHud(room);
    room.stage.Find("UI_sence_1", "Button_pause")->SetActive(true);
    std::set<const EntityBase*> covered, open;
    for (float x : {-1, 0, 1}) {
        LookToTheEdge({x, 0});
        room.stage.Frame();
        for (auto& thing : room.things) {
            Vec2 at(Camera::Main()->WorldToScreen(thing->EntityPosition()));
            if (room.IsBehindTheDoor(*thing) || !AutoPlayer::IsOnScreen(at) || at.y < listHeight) continue;
            (EventSystem::HitsAt(at).empty() ? open : covered).insert(thing.Get());
        }
    }
    for (auto* thing : covered)
        EXPECT_TRUE(open.contains(thing))
            << thing->AssetName << " at " << thing->EntityPosition().x << ", " << thing->EntityPosition().y;
}

void OpenHudWithAllButtons(Room& room) {
    OpenHud(room);
    for (auto* officer : {"1", "2", "3", "4"})
        room.stage.Find("UI_sence_1", std::string("Panel_1:Image_bufficon_") + officer)->SetActive(true);
    room.stage.Find("UI_sence_1", "Button_pause")->SetActive(true);
}

// The largest part of each exhibit, 0 to 1, that is visible beside the buttons in any of these views. Heights
// are from -1, the bottom edge, to 1, the top edge. Each is seen from the left, the centre and the right.
std::map<EntityBase*, float> PartsShown(Room& room, std::initializer_list<First> orders,
                                        std::initializer_list<float> heights) {
    std::map<EntityBase*, float> shown;
    for (First first : orders)
        for (float y : heights)
            for (float x : {-1, 0, 1}) {
                LookToTheEdge({x, y}, first);
                auto& eye = *Camera::Main()->GetTransform();
                eye.SetEuler(eye.Euler() * Vec3(std::abs(y), 1, 1));
                room.stage.Frame();
                for (auto& thing : room.things) {
                    if (room.IsBehindTheDoor(*thing)) continue;
                    auto rim = MiddleAndRim(*thing);
                    auto open = std::ranges::count_if(rim, [](auto& at) {
                        return AutoPlayer::IsOnScreen(at) && EventSystem::HitsAt(at).empty();
                    });
                    float part = static_cast<float>(open) / static_cast<float>(rim.size());
                    shown[thing.Get()] = std::max(shown[thing.Get()], part);
                }
            }
    return shown;
}

TEST_P(Rooms, ShowEachExhibitBesideTheButtonsWhenTurnedToTheCorners) {
    Room room(GetParam());
    OpenHudWithAllButtons(room);
    for (First first : {First::Sideways, First::UpOrDown})
        for (auto& [thing, part] : PartsShown(room, {first}, {-1, 1}))
            EXPECT_GE(part, 0.75f)  // Furniture may cover half of it already.
                << thing->AssetName << " at " << thing->EntityPosition().x << ", "
                << thing->EntityPosition().y
                << (first == First::Sideways ? ", sideways first" : ", up or down first");
}

TEST_P(Rooms, ShowEachExhibitBesideTheButtonsWhenZoomedIn) {
    Room room(GetParam());
    OpenHudWithAllButtons(room);
    auto camera = Camera::Main();
    camera->GetTransform()->SetPosition({0, 0, camera->Get<SceneCameraParams>()->ZNear});
    for (auto& [thing, part] : PartsShown(room, {First::Sideways, First::UpOrDown}, {-1, -0.5f, 0, 0.5f, 1}))
        EXPECT_GE(part, 0.5f) << thing->AssetName << " at " << thing->EntityPosition().x << ", "
                              << thing->EntityPosition().y;
}

TEST_P(Rooms, ShowEachExhibitCompletelyInSomeView) {
    Room room(GetParam());
    OpenHudWithAllButtons(room);
    std::set<const EntityBase*> reached;
    auto reach = [&] {
        room.stage.Frame();
        for (auto& thing : room.things) {
            auto& item = dynamic_cast<SceneItemEntity&>(*thing);
            item.SetCanBePicked(true);
            auto rim = MiddleAndRim(item);
            bool isOpen = std::all_of(rim.begin(), rim.end(), [](auto& at) {
                return AutoPlayer::IsOnScreen(at) && EventSystem::HitsAt(at).empty();
            });
            if (isOpen && PlaceToTap(item)) reached.insert(&item);
            item.SetCanBePicked(false);
        }
    };
    reach();
    // In fog and darkness swipes don't turn the camera.
    bool hasFixedCamera = std::any_of(room.searches.begin(), room.searches.end(),
                                      [](auto* search) { return search->playMode >= 10000; });
    for (float x : {-1, 0, 1})
        for (float y : {-1, 0, 1})
            if (!hasFixedCamera) {
                LookToTheEdge({x, y});
                reach();
            }
    auto eye = EngineCore::GameObjectUtil::GetOrAddComponent<GameCamera>(Camera::Main()->Owner());
    for (auto& thing : room.things)
        if (!hasFixedCamera && !reached.contains(thing.Get()) && !room.IsBehindTheDoor(*thing)) {
            eye->LookAt(thing->EntityPosition());
            room.stage.Run(0.5f);
            reach();
        }
    if (auto door = Scenes::FindWithTag("sceneDoor")) {
        auto behind = door->Get<SceneDoorCamera>()->m_camera->Owner();
        Camera::Main()->Owner()->SetTag("Untagged");
        behind->SetTag("MainCamera");
        behind->SetActive(true);
        reach();
    }
    for (auto& thing : room.things)
        EXPECT_TRUE(reached.contains(thing.Get()))
            << thing->AssetName << " at " << thing->EntityPosition().x << ", " << thing->EntityPosition().y;
}

TEST_P(Rooms, ShowEachExhibitAfterTurningToIt) {
    Room room(GetParam());
    OpenHud(room);
    room.stage.Find("UI_sence_1", "Button_pause")->SetActive(true);
    room.stage.Frame();
    auto eye = EngineCore::GameObjectUtil::GetOrAddComponent<GameCamera>(Camera::Main()->Owner());
    for (auto& thing : room.things) {
        if (room.IsBehindTheDoor(*thing)) continue;
        eye->LookAt(thing->EntityPosition());
        room.stage.Run(0.5f);
        Vec2 at(Camera::Main()->WorldToScreen(thing->EntityPosition()));
        EXPECT_TRUE(AutoPlayer::IsOnScreen(at) && EventSystem::HitsAt(at).empty())
            << thing->AssetName << " at " << thing->EntityPosition().x << ", " << thing->EntityPosition().y;
    }
}

TEST(Room, ShowsNothingBeyondItsWallWhereTheCameraStops) {
    Room room("EvidenceRoom_items.json");
    auto camera = Camera::Main();
    auto limits = camera->Get<SceneCameraParams>();
    auto& eye = *camera->GetTransform();
    struct {
        Vec3 turn;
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
    for (float z : {limits->ZFar(), limits->ZNear})
        for (auto& side : sides) {
            eye.SetPosition({0, 0, z});
            Vec3 turn(0);
            eye.SetEuler(turn);
            EXPECT_FALSE(camera->Sees(side.edge));
            while (!camera->Sees(side.edge) && glm::length(turn) < 60) eye.SetEuler(turn += side.turn);
            EXPECT_GT(glm::length(turn), 5) << "the player can look around";
            expectOnlyTheWall();
        }
    for (float z : {limits->ZFar(), limits->ZNear})
        for (First first : {First::Sideways, First::UpOrDown})
            for (Vec2 way : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, -1), Vec2(1, 1)}) {
                eye.SetPosition({0, 0, z});
                LookToTheEdge(way, first);
                expectOnlyTheWall();
            }
}

}  // namespace
