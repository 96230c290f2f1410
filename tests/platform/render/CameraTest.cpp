#include "platform/render/Camera.h"

#include <gtest/gtest.h>

#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "platform/render/Device.h"
#include "platform/render/Renderer.h"

using namespace Platform;

TEST(Camera, ConvertsBetweenScreenAndWorld) {
    Camera::screenSize = {200, 100};
    auto camera = SceneObject::Create("camera")->Add<Camera>();
    camera->GetTransform()->SetPosition({3, 2, -10});
    camera->GetTransform()->SetEuler({10, 30, 0});
    for (bool orthographic : {false, true}) {
        camera->orthographic = orthographic;
        for (Vec3 point : {Vec3(100, 50, 5), Vec3(0, 0, 20), Vec3(200, 100, 0.3f), Vec3(150, 20, 7)}) {
            Vec3 world = camera->ScreenToWorld(point), screen = camera->WorldToScreen(world);
            EXPECT_LT(glm::distance(screen, point), 0.01f) << point.x << " " << orthographic;
            Ray ray = camera->ScreenToRay(Vec2(point));
            Vec3 offset = world - ray.origin;
            EXPECT_LT(glm::length(glm::cross(offset, ray.direction)), 0.001f)
                << "the ray must pass through the point: " << point.x << " " << orthographic;
        }
    }
    EXPECT_TRUE(camera->Sees({Vec3(3, 2, -5), Vec3(4, 3, -4)}));
    EXPECT_FALSE(camera->Sees({Vec3(3, 2, -15), Vec3(4, 3, -14)}))
        << "boxes behind the camera must be invisible";
}

TEST(Camera, FindsAnEnabledMainCameraByItsTag) {
    Scenes::Active();  // creates the first scene, which can't be unloaded
    auto root = SceneObject::CreateTemplate("root", /*hasRect=*/false);  // outside all scenes
    root->SetTag("MainCamera");
    auto cameraInScene = root->Add<Camera>();
    EXPECT_FALSE(Camera::Main()) << "objects outside all scenes must be ignored";
    Scenes::Add("second", {root});
    EXPECT_TRUE(Camera::Main() == cameraInScene);
    auto laterCamera = SceneObject::Create("later camera")->Add<Camera>();
    laterCamera->Owner()->SetTag("MainCamera");
    cameraInScene->SetEnabled(false);
    EXPECT_TRUE(Camera::Main() == laterCamera);
    cameraInScene->SetEnabled(true);
    laterCamera->Owner()->SetTag("Untagged");
    EXPECT_TRUE(Camera::Main() == cameraInScene);
    Scenes::Unload("second");
    EXPECT_FALSE(Camera::Main()) << "cameras of a scene that is being unloaded must be ignored";
}

TEST(Camera, DrawsInOrder) {
    auto& device = Device::Get();
    SceneObject::Create("camera")->Add<Camera>()->visibleLayers.bits = 1;
    auto opaque = Make<Material>(Shader::Find("Unlit/Mesh")),
         transparent = Make<Material>(Shader::Find("UI/Default"));
    auto add = [&](const char* name, float z, const Ref<Material>& material, int order = 0) {
        auto object = SceneObject::Create(name);
        object->GetTransform()->SetPosition({0, 0, z});
        auto renderer = object->Add<MeshRenderer>();
        renderer->SetMesh(Mesh::Cube());
        renderer->SetSharedMaterial(material);
        renderer->sortingOrder = order;
        return renderer;
    };
    add("glass near", 5, transparent);
    add("glass far", 20, transparent);
    add("glass in front by order", 30, transparent, 1);
    add("wall far", 40, opaque);
    add("wall near", 10, opaque);
    add("behind the camera", -10, opaque);
    add("in another layer", 10, opaque)->Owner()->SetLayer(LayerDefine::UIShowLayer);
    add("glass in front by sorting layer", 50, transparent, -5)->sortingLayer = 1;
    FrameLoop::RunFrame();
    // Opaque objects come first, from front to back. Transparent ones follow by sorting layer and order, and
    // then from back to front.
    std::vector<std::string> names;
    for (auto& call : device.drawn) names.push_back(call.object->Name());
    EXPECT_EQ(names,
              (std::vector<std::string>{"wall near", "wall far", "glass far", "glass near",
                                        "glass in front by order", "glass in front by sorting layer"}));
}

TEST(Camera, MergesSmallMeshesWithSimilarMaterials) {
    auto& device = Device::Get();
    SceneObject::Create("camera")->Add<Camera>();
    auto shared = Make<Material>(Shader::Find("UI/Default"));
    shared->SetTexture("_MainTex", Make<Texture>(64, 64));
    std::vector<Weak<MeshRenderer>> items;
    for (int i = 0; i < 60; ++i) {
        auto object = SceneObject::Create("item");
        object->GetTransform()->SetPosition({0, 0, 5.0f + static_cast<float>(i)});
        items.push_back(object->Add<MeshRenderer>());
        items.back()->SetMesh(Mesh::Cube());
        items.back()->SetSharedMaterial(shared);
        // Materials that differ only in their texture offset can be merged.
        items.back()->OwnMaterial()->SetTextureOffset("_MainTex", Vec2(0.1f) * static_cast<float>(i));
    }
    FrameLoop::RunFrame();
    EXPECT_EQ(device.frame.draws, 1) << "all items must be merged into one draw call";
    EXPECT_EQ(device.drawn.size(), 60) << "must list the calls from before merging";
    FrameLoop::RunFrame();
    EXPECT_EQ(device.frame.uploads, 0) << "an unchanged merged mesh must be reused";
    items[30]->GetTransform()->SetLocalScale(Vec3(2));
    FrameLoop::RunFrame();
    EXPECT_GT(device.frame.uploads, 0) << "the merged mesh must be rebuilt when an item changes";

    items[30]->OwnMaterial()->SetKeyword("ALPHA_CLIP", true);
    FrameLoop::RunFrame();
    EXPECT_EQ(device.frame.draws, 3)
        << "an item with another material must be drawn between two merged batches";
}
