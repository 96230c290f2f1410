#include <benchmark/benchmark.h>

#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"
#include "platform/render/BoxCollider.h"
#include "platform/render/Device.h"
#include "platform/render/Renderer.h"
#include "platform/system/Random.h"

using namespace Platform;

namespace {
// Boxes with colliders, at random places in front of the origin, where the ray and the camera are.
std::vector<Ref<SceneObject>> CreateBoxes(int count, bool areVisible) {
    std::vector<Ref<SceneObject>> boxes;
    auto material = Make<Material>(Shader::Find("UI/Default"));
    for (int i = 0; i < count; ++i) {
        auto box = SceneObject::Create("box");
        box->GetTransform()->SetPosition({Random::Float(-9, 9), Random::Float(-5, 5), Random::Float(10, 12)});
        box->GetTransform()->SetRotation(Random::Rotation());
        if (areVisible) {
            auto renderer = box->Add<MeshRenderer>();
            renderer->SetMesh(Mesh::Cube());
            renderer->SetSharedMaterial(material);
            renderer->OwnMaterial();  // a copy for this box; equal copies are still drawn in one batch
        }
        box->Add<BoxCollider>();
        boxes.push_back(box);
    }
    return boxes;
}
}  // namespace

static void CastRayAt500Boxes(benchmark::State& state) {
    auto boxes = CreateBoxes(500, /*areVisible=*/false);
    for (auto _ : state) {
        Ray ray{Vec3(0), glm::normalize(Vec3(Random::Float(-0.8f, 0.8f), Random::Float(-0.4f, 0.4f), 1))};
        benchmark::DoNotOptimize(CastRay(ray));
    }
    for (auto& box : boxes) DestroyNow(box);
}
BENCHMARK(CastRayAt500Boxes);

// Should take longer than CastRayAt500Boxes: the hit test of a tap must cost less than drawing a scene.
static void Draw60Meshes(benchmark::State& state) {
    auto boxes = CreateBoxes(60, /*areVisible=*/true);
    auto camera = SceneObject::Create("camera")->Add<Camera>();
    for (auto _ : state) {
        Device::Get().BeginFrame();
        camera->Draw();
    }
    state.counters["draws"] = Device::Get().frame.draws;
    for (auto& box : boxes) DestroyNow(box);
    DestroyNow(camera->Owner());
}
BENCHMARK(Draw60Meshes);
