#include <benchmark/benchmark.h>

#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"
#include "platform/render/BoxCollider.h"
#include "platform/render/Device.h"
#include "platform/render/Renderer.h"
#include "platform/system/Random.h"

using namespace Platform;

namespace {
// Objects at random places in front of the origin.
std::vector<Ref<SceneObject>> Things(int count, bool visible) {
    std::vector<Ref<SceneObject>> things;
    auto material = Make<Material>(Shader::Find("UI/Default"));
    for (int i = 0; i < count; ++i) {
        auto thing = SceneObject::Create("thing");
        thing->GetTransform()->SetPosition(
            {Random::Float(-9, 9), Random::Float(-5, 5), Random::Float(10, 12)});
        thing->GetTransform()->SetRotation(Random::Rotation());
        if (visible) {
            auto renderer = thing->Add<MeshRenderer>();
            renderer->SetMesh(Mesh::Cube());
            renderer->SetSharedMaterial(material);
            renderer->OwnMaterial();
        }
        thing->Add<BoxCollider>();
        things.push_back(thing);
    }
    return things;
}
}  // namespace

static void RayAgainst500Boxes(benchmark::State& state) {
    auto things = Things(500, false);
    for (auto _ : state) {
        Ray ray{Vec3(0), glm::normalize(Vec3(Random::Float(-0.8f, 0.8f), Random::Float(-0.4f, 0.4f), 1))};
        benchmark::DoNotOptimize(CastRay(ray));
    }
    for (auto& thing : things) DestroyNow(thing);
}
BENCHMARK(RayAgainst500Boxes);

// Draws a room. RayAgainst500Boxes, the hit test of a tap, should take less time than this.
static void DrawRoomWith60Meshes(benchmark::State& state) {
    auto things = Things(60, true);
    auto camera = SceneObject::Create("camera")->Add<Camera>();
    for (auto _ : state) {
        Device::Get().BeginFrame();
        camera->Draw();
    }
    state.counters["draws"] = Device::Get().frame.draws;
    for (auto& thing : things) DestroyNow(thing);
    DestroyNow(camera->Owner());
}
BENCHMARK(DrawRoomWith60Meshes);
