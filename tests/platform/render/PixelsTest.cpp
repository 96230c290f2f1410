// Draws real pixels offscreen and reads them back. In the shaders, M(uv) is the colour of the texture and O
// the colour to draw; Shader.h describes the rest.
#include <GLES3/gl3.h>
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"
#include "platform/Window.h"
#include "platform/render/CommandList.h"
#include "platform/render/DrawSource.h"
#include "platform/render/Lightmap.h"
#include "platform/render/ParticleSystem.h"
#include "platform/render/SpriteMask.h"
#include "platform/render/TrailRenderer.h"
#include "support/ErrorLines.h"

using namespace Platform;
using testing::ElementsAre;

namespace {

std::vector<SortableCall> calls;  // drawn in each frame, by every camera
const DrawSource registration([](const Camera&, std::vector<SortableCall>& added) {
    added.insert(added.end(), calls.begin(), calls.end());
});

class PixelsTest : public testing::Test {
protected:
    // The camera shows 64 x 36 units, one for each pixel, with the origin in the middle.
    PixelsTest() {
        EXPECT_TRUE(Window::Open("test", 64, 36));
        Device::Create(Device::Kind::OpenGL);
        camera = SceneObject::Create("camera")->Add<Camera>();
        camera->orthographic = true;
        camera->halfHeight = 18;
        camera->nearest = -10;
    }
    ~PixelsTest() override {
        calls.clear();
        m_meshes.clear();
        m_materials.clear();
        FrameLoop::Quit();
        Device::Destroy();
        Window::Close();
    }

    // A rectangle in camera units; a default Colour is white.
    DrawCall Quad(const Rectangle& rect, const Colour& colour, const char* shader = "UI/Default") {
        auto mesh = Make<Mesh>();
        for (auto corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)})
            mesh->vertices.push_back(
                {Vec3(rect.x + corner.x * rect.width, rect.y + corner.y * rect.height, 0), colour.Bytes(),
                 corner});
        mesh->indices = {0, 1, 2, 2, 3, 0};
        mesh->MarkAllDirty();
        m_meshes.push_back(mesh);
        m_materials.push_back(Make<Material>(Shader::Find(shader)));
        return {.mesh = mesh.Get(), .indexCount = 6, .material = m_materials.back().Get()};
    }
    void Draw(const std::vector<DrawCall>& quads) {
        calls.clear();
        for (auto& quad : quads) calls.push_back({.call = quad});
        FrameLoop::RunFrame();
        m_pixels = Device::Get().Read();  // of the target that was drawn last: here the window
        EXPECT_EQ(glGetError(), 0) << "an OpenGL call failed";
    }
    // Red, green and blue of a pixel. x and y are counted from the bottom left: the middle is at (32, 18).
    std::vector<int> At(int x, int y) const {
        auto* bytes = &m_pixels.bytes[(y * m_pixels.width + x) * 4];
        return {bytes[0], bytes[1], bytes[2]};
    }

    Weak<Camera> camera;

private:
    std::vector<Ref<Mesh>> m_meshes;
    std::vector<Ref<Material>> m_materials;
    Pixels m_pixels;
};

}  // namespace

TEST_F(PixelsTest, DrawsTexturesUprightAndBlendsThem) {
    auto texture = Make<Texture>(Pixels{1, 2, {255, 0, 0, 255, 0, 0, 255, 255}});  // red below blue
    texture->smooth = false;
    auto picture = Quad({-32, -18, 32, 36}, {});
    picture.texture = texture.Get();
    Draw({picture, Quad({-32, -18, 16, 36}, {1, 1, 1, 0.5f})});
    EXPECT_THAT(At(24, 5), ElementsAre(255, 0, 0));
    EXPECT_THAT(At(24, 30), ElementsAre(0, 0, 255));
    EXPECT_THAT(At(8, 5), ElementsAre(255, 128, 128));
    EXPECT_THAT(At(40, 5), ElementsAre(0, 0, 0));
}

TEST_F(PixelsTest, MasksClipWithTheStencil) {
    auto outer = Quad({-32, -18, 32, 36}, {}), inner = Quad({-16, -18, 32, 36}, {});
    constexpr uint8_t outerBit = 1, innerBit = 2, bothBits = 3;
    outer.stencil = {.writeBits = outerBit, .addsMask = true, .writesColour = false};
    inner.stencil = {.reference = outerBit,
                     .readBits = outerBit,
                     .writeBits = innerBit,
                     .addsMask = true,
                     .writesColour = false};
    auto inBoth = Quad({-32, -18, 64, 36}, {1, 0, 0, 1});
    inBoth.stencil = {.reference = bothBits, .readBits = bothBits};
    auto removeInner = inner;
    removeInner.stencil.addsMask = false;
    removeInner.stencil.removesMask = true;
    // Drawn after the inner mask has been removed, so no pixel is in both masks any more.
    auto hidden = Quad({-32, -18, 64, 18}, {0, 1, 0, 1});
    hidden.stencil = inBoth.stencil;
    Draw({outer, inner, inBoth, removeInner, hidden});
    EXPECT_THAT(At(8, 5), ElementsAre(0, 0, 0));
    EXPECT_THAT(At(24, 5), ElementsAre(255, 0, 0));
    EXPECT_THAT(At(40, 5), ElementsAre(0, 0, 0));
}

TEST_F(PixelsTest, CompilesAllShaders) {
    for (auto* name : {"UI/Default", "UI/Gray", "QuarinGame/ImageBlur", "Particles/Alpha",
                       "Particles/Additive", "Hidden/Copy", "Unlit/Mesh", "Unlit/Cutout"}) {
        auto shader = Shader::Find(name);
        ASSERT_TRUE(shader) << name;
        EXPECT_TRUE(Device::Get().Supports(*shader)) << name;
    }
    int files = 0;
    for (auto& entry : std::filesystem::directory_iterator(CONTENT "/bundles/shader")) {
        std::ifstream file(entry.path());
        auto shader = Shader::Read(entry.path().filename(), {std::istreambuf_iterator<char>(file), {}});
        EXPECT_TRUE(Device::Get().Supports(*shader)) << entry.path();
        ++files;
    }
    EXPECT_GT(files, 10);
}

TEST_F(PixelsTest, LogsAnInvalidShaderOnceAndUsesTheDefault) {
    Shader::Register(Shader::Read("broken.shader", "shader Broken\npass\n    O = no such thing;\n"));
    ExpectErrorLine("Broken: 0:3");  // from the GLSL compiler: an error in line 3 of the file
    ExpectErrorLine("Broken: can't be used");
    auto quad = Quad({-32, -18, 64, 36}, {0, 1, 0, 1}, "Broken");
    for (int frame = 0; frame < 2; ++frame) Draw({quad});  // the second frame must not log the errors again
    EXPECT_THAT(At(24, 5), ElementsAre(0, 255, 0));
}

TEST_F(PixelsTest, BlitDoesNotBlend) {
    // The shader swaps red and green. Its blend mode "add" and its unused property must have no effect.
    auto shader = Shader::Read("test", R"(shader Swapped
uniform vec4 _Unused = 0, 0, 0.2, 0;
pass add
    O = vec4(M(uv).grb, 0.5);
)");
    auto material = Make<Material>(shader);
    auto texture = Make<Texture>(Pixels{1, 2, {255, 0, 0, 255, 0, 0, 255, 255}});
    texture->smooth = false;
    auto target = Make<RenderTexture>(8, 8, /*withDepth=*/true);
    Device::Get().Blit(*texture, target.Get(), material.Get());
    auto bytes = Device::Get().Read().bytes;
    auto colourOfRow = [&](int y) { return std::vector<int>(&bytes[y * 8 * 4], &bytes[y * 8 * 4 + 4]); };
    EXPECT_THAT(colourOfRow(0), ElementsAre(0, 255, 0, 128));
    EXPECT_THAT(colourOfRow(7), ElementsAre(0, 0, 255, 128));
}

TEST_F(PixelsTest, BlitCopiesOrRunsTheChosenPasses) {
    // Pass 0 fills the target with red. Pass 1 changes only the right half: its green is the texture's width.
    auto steps = Make<Material>(Shader::Read("test", R"(shader Steps
pass
    O = vec4(1, 0, 0, 1);
pass
    if (uv.x < 0.5) discard;
    O = vec4(0, _MainTex_TexelSize.z / 255.0, 0, 1);
)"));
    auto picture = Make<Texture>(Pixels{1, 1, {10, 20, 30, 255}}), wide = Make<Texture>(100, 1);
    auto target = Make<RenderTexture>(2, 1);
    using Bytes = std::vector<uint8_t>;
    struct {
        Ref<Texture> from;
        const Material* material;
        int pass;  // -1: all
        Bytes pixels;
    } const cases[]{{picture, nullptr, -1, {10, 20, 30, 255, 10, 20, 30, 255}},
                    {picture, steps.Get(), 0, {255, 0, 0, 255, 255, 0, 0, 255}},
                    {wide, steps.Get(), -1, {255, 0, 0, 255, 0, 100, 0, 255}},
                    {picture, steps.Get(), 1, {255, 0, 0, 255, 0, 1, 0, 255}}};
    for (auto& c : cases) {
        Device::Get().Blit(*c.from, target.Get(), c.material, c.pass);
        EXPECT_EQ(Device::Get().Read().bytes, c.pixels) << "pass " << c.pass;
    }
}

TEST_F(PixelsTest, TemporaryRenderTexturesAreReusedAndCanBeFreed) {
    auto first = RenderTexture::Take(8, 4, /*withDepth=*/true);
    RenderTexture::GiveBack(first);
    EXPECT_NE(RenderTexture::Take(4, 8, /*withDepth=*/true), first) << "must have the requested size";
    EXPECT_NE(RenderTexture::Take(8, 4), first) << "must not have a depth buffer";
    EXPECT_EQ(RenderTexture::Take(8, 4, /*withDepth=*/true), first);
    auto red = Make<Texture>(Pixels{1, 1, {255, 0, 0, 255}});
    for (int round = 0; round < 2; ++round) {
        Device::Get().Blit(*red, first.Get());
        EXPECT_EQ(Device::Get().Read().bytes[0], 255) << "must be drawable, also after Free()";
        first->Free();
    }
}

TEST_F(PixelsTest, ACameraWithCopiedSettingsDrawsIntoItsOwnTarget) {
    auto second = SceneObject::Create("second")->Add<Camera>();
    second->CopyFrom(*camera);
    second->target = Make<RenderTexture>(32, 18);
    EXPECT_EQ(second->ImageSize(), Vec2(32, 18));
    calls.push_back({.call = Quad({0, -18, 32, 36}, {0, 1, 0, 1})});
    second->Draw();
    auto picture = Device::Get().Read();
    ASSERT_EQ(picture.width, 32);
    auto greenAt = [&](int x, int y) { return picture.bytes[(y * 32 + x) * 4 + 1]; };
    EXPECT_EQ(greenAt(8, 9), 0);
    EXPECT_EQ(greenAt(24, 9), 255);
}

TEST_F(PixelsTest, AnImageHookChangesTheImageOfTheCamera) {
    struct Negative : Component, ImageHook {
        Ref<Material> material =
            Make<Material>(Shader::Read("test", "shader Negative\npass\n    O = 1.0 - M(uv);\n"));
        void OnImage(RenderTexture& picture, RenderTexture* to) override {
            Device::Get().Blit(picture, to, material.Get());
        }
    };
    auto quad = Quad({-32, -18, 64, 18}, {1, 0, 0, 1});
    Draw({quad});  // so that objects created in the first frame don't count
    auto objectsBefore = Object::objectCount;
    Draw({quad});
    EXPECT_EQ(Device::Get().frame.draws, 1) << "without a hook, the camera must draw directly to the window";
    EXPECT_EQ(Object::objectCount, objectsBefore) << "no temporary texture must be created";
    auto hook = camera->Owner()->Add<Negative>();
    Draw({quad});
    EXPECT_THAT(At(30, 5), ElementsAre(0, 255, 255));
    EXPECT_THAT(At(30, 30), ElementsAre(255, 255, 255)) << "the black background must become white";
    hook->SetEnabled(false);
    Draw({quad});
    EXPECT_THAT(At(30, 5), ElementsAre(255, 0, 0)) << "a disabled hook must have no effect";
}

TEST_F(PixelsTest, CommandListsUseTheViewOfTheCamera) {
    struct CommandListHook : Component, ImageHook {
        CommandList list;
        void OnImage(RenderTexture&, RenderTexture* to) override { list.Play(to); }
    };
    auto object = SceneObject::Create("house");
    object->GetTransform()->SetLocalScale({20, 20, 1});
    object->Add<MeshRenderer>()->SetMesh(Mesh::Cube());
    auto hook = camera->Owner()->Add<CommandListHook>();
    auto green = Make<Material>(Shader::Read("test", "shader Green\npass\n    O = vec4(0, 1, 0, 1);\n"));
    const Colour blue{0, 0, 1, 1};
    hook->list.ClearTarget(/*colour=*/true, /*depth=*/true, blue);
    hook->list.Draw(object->Get<Renderer>().Get(), green);
    Draw({});
    EXPECT_THAT(At(32, 18), ElementsAre(0, 255, 0));
    EXPECT_THAT(At(5, 18), ElementsAre(0, 0, 255));
    // A square of two parts: its lower right triangle is part 0, its upper left one is part 1. Only part 1 is
    // drawn, with only the first pass of the material.
    Triangles halves = *Mesh::Quad({-0.5f, -0.5f, 1, 1}, {0, 0, 1, 1}, {});
    halves.partEnds = {3, 6};
    object->Get<MeshRenderer>()->SetMesh(Make<Mesh>(halves));
    auto redThenYellow = Make<Material>(Shader::Read(
        "test", "shader Two\npass\n    O = vec4(1, 0, 0, 1);\npass\n    O = vec4(1, 1, 0, 1);\n"));
    hook->list.RemoveAll();
    hook->list.ClearTarget(/*colour=*/true, /*depth=*/true, blue);
    hook->list.Draw(object->Get<Renderer>().Get(), redThenYellow, /*part=*/1, /*pass=*/0);
    Draw({});
    EXPECT_THAT(At(26, 24), ElementsAre(255, 0, 0));
    EXPECT_THAT(At(38, 12), ElementsAre(0, 0, 255));
    DestroyNow(object);
    Draw({});
    EXPECT_THAT(At(26, 24), ElementsAre(0, 0, 255)) << "must skip a renderer that was destroyed";
}

TEST_F(PixelsTest, ATrailFollowsItsObjectAndExpires) {
    Clock::UseManualTime(0);
    auto object = SceneObject::Create("brush");
    auto trail = object->Add<TrailRenderer>();
    trail->startWidth = trail->endWidth = 8;
    trail->capVertices = 4;
    trail->life = 10;
    auto moveTo = [&](float x, float y) {  // takes a second
        object->GetTransform()->SetPosition({x, y, 0});
        Clock::Advance(1);
        Draw({});
    };
    moveTo(-20, 0);
    moveTo(0, 0);
    moveTo(0, 14);
    EXPECT_EQ(At(22, 18)[0], 255) << "the trail must cover the path";
    EXPECT_EQ(At(22, 25)[0], 0) << "the trail must not be too wide";
    EXPECT_EQ(At(9, 18)[0], 255) << "the trail must begin with a round cap";
    EXPECT_EQ(At(32, 26)[0], 255) << "the trail must continue after the corner";
    moveTo(8, -10);
    EXPECT_EQ(At(29, 32)[0], 255) << "the trail must keep its width at a sharp turn";
    Clock::Advance(20);
    Draw({});
    EXPECT_EQ(At(22, 18)[0], 0) << "the trail must have expired";
}

TEST_F(PixelsTest, SpriteMasksClipParticles) {
    auto window = SceneObject::Create("window"), windowMask = SceneObject::Create("mask", window.Get()),
         scrollList = SceneObject::Create("list", window.Get()),
         mask = SceneObject::Create("mask", scrollList.Get()),
         effect = SceneObject::Create("effect", scrollList.Get());
    windowMask->Add<SpriteMask>();
    windowMask->GetTransform()->SetLocalScale({64, 36, 1});  // the whole image
    auto system = effect->Add<ParticleSystem>();
    system->startSpeed = 0;
    system->startSize = 60;  // each particle covers nearly the whole image
    system->shape = ParticleSystem::Shape::Point;
    system->Simulate(1);
    Draw({});
    EXPECT_EQ(At(5, 18)[0], 255);
    mask->Add<SpriteMask>();  // clips all particles below its parent, the list, in place of the window's
    mask->GetTransform()->SetLocalScale({20, 20, 1});
    Draw({});
    EXPECT_EQ(At(5, 18)[0], 0);
    EXPECT_EQ(At(32, 18)[0], 255);
}

TEST_F(PixelsTest, MergedMeshesKeepTheirTextureOffsets) {
    auto sheet = Make<Texture>(Pixels{2, 1, {255, 0, 0, 255, 0, 255, 0, 255}});  // red, green
    sheet->smooth = false;
    auto shared = Make<Material>(Shader::Find("UI/Default"));
    shared->SetTexture("_MainTex", sheet);
    shared->SetTextureTiling("_MainTex", {0.5f, 1});
    for (int side : {0, 1}) {
        auto object = SceneObject::Create("half");
        object->GetTransform()->SetPosition({side ? 16 : -16, 0, 0});
        object->GetTransform()->SetLocalScale({20, 20, 1});
        auto renderer = object->Add<MeshRenderer>();
        renderer->SetMesh(Mesh::Quad({-0.5f, -0.5f, 1, 1}, {0, 0, 1, 1}, {}));
        renderer->SetSharedMaterial(shared);
        renderer->OwnMaterial()->SetTextureOffset("_MainTex", {side * 0.5f, 0});
    }
    Draw({});
    EXPECT_EQ(Device::Get().frame.draws, 1) << "both halves must be merged into one draw call";
    EXPECT_THAT(At(16, 18), ElementsAre(255, 0, 0));
    EXPECT_THAT(At(48, 18), ElementsAre(0, 255, 0));
}

TEST_F(PixelsTest, TexturesUploadedDuringADrawCallAreBoundToTheRightUnits) {
    Shader::Register(Shader::Read("test", R"(shader Two
uniform sampler2D _Another = white;
pass
    O = vec4(M(uv).r, texture(_Another, uv).g, 0, 1);
)"));
    auto quad = Quad({-32, -18, 64, 36}, {}, "Two");
    auto material = Material::Copy(*quad.material);
    material->SetTexture("_MainTex", Make<Texture>(Pixels{1, 1, {200, 0, 0, 255}}));
    material->SetTexture("_Another", Make<Texture>(Pixels{1, 1, {0, 100, 0, 255}}));
    quad.material = material.Get();
    Draw({quad});
    EXPECT_THAT(At(24, 5), ElementsAre(200, 100, 0));
}

TEST_F(PixelsTest, ImageHooksCanReadTheDepth) {
    struct Distances : Component, ImageHook {
        Ref<Material> material = Make<Material>(Shader::Read("test", R"(shader Distances
uniform sampler2D _DepthTex = white;
pass
    O = vec4(vec3(texture(_DepthTex, uv).r), 1.0);
)"));
        void OnImage(RenderTexture& picture, RenderTexture* to) override {
            material->SetTexture("_DepthTex", picture.Depth());
            Device::Get().Blit(picture, to, material.Get());
        }
    };
    camera->Owner()->Add<Distances>();
    camera->nearest = 0;
    camera->farthest = 100;
    camera->GetTransform()->SetPosition({0, 0, -50});
    Draw({Quad({-32, -18, 32, 36}, {}, "Unlit/Mesh")});
    EXPECT_NEAR(At(10, 18)[0], 128, 1) << "the quad must be in the middle of the depth range";
    EXPECT_EQ(At(50, 18)[0], 255) << "the background must have the greatest depth";
}

TEST_F(PixelsTest, MeshesUseTheLightmap) {
    std::ifstream file(CONTENT "/bundles/shader/city_baked.shader");
    Shader::Register(Shader::Read("city", {std::istreambuf_iterator<char>(file), {}}));
    auto house = SceneObject::Create("house");
    house->GetTransform()->SetLocalScale({30, 30, 1});
    auto renderer = house->Add<MeshRenderer>();
    renderer->SetMesh(Mesh::Quad({-0.5f, -0.5f, 1, 1}, {0, 0, 1, 1}, {0.5f, 0.5f, 0.5f, 1}));
    renderer->SetSharedMaterial(Make<Material>(Shader::Find("City/Baked")));
    Draw({});
    EXPECT_NEAR(At(32, 18)[0], 128, 1) << "without a lightmap, the brightness must stay the same";
    auto light = Make<Texture>(Pixels{2, 1, {255, 255, 255, 255, 0, 0, 0, 255}});  // white, black
    light->smooth = false;
    Lightmap::Set(light);
    renderer->lightmapScale = {0.5f, 1};
    Draw({});
    EXPECT_NEAR(At(32, 18)[0], 255, 1) << "full light must double the brightness";
    renderer->lightmapOffset = {0.5f, 0};
    Draw({});
    EXPECT_EQ(At(32, 18)[0], 0) << "must use the dark half of the lightmap";
}
