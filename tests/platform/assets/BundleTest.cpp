#include "platform/assets/Bundle.h"

#include <gtest/gtest.h>

#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "platform/canvas/Image.h"
#include "platform/render/Device.h"
#include "support/ErrorLines.h"
#include "support/Zip.h"

using namespace Platform;

namespace {

std::string Png(int width, int height) {
    auto png = EncodePng({width, height, std::vector<uint8_t>(width * height * 4, 255)});
    return {png.begin(), png.end()};
}

// A bundle with a picture, a texture with a sprite, a damaged picture, prefabs that use them, and a scene.
// The archive has no file "7", which missing.png names.
const std::string content = Zip({
    {"contents.json", R"({
        "lamp.png": { "kind": "texture", "file": "1" },
        "sheet": { "kind": "texture", "file": "2", "density": 2 },
        "panel.png": { "kind": "sprite", "texture": "sheet", "needs": ["sheet"], "rect": [2, 4, 6, 8], "border": [1, 2, 3, 4] },
        "damaged.png": { "kind": "texture", "file": "3" },
        "desk.prefab": { "kind": "prefab", "file": "4", "needs": ["lamp.png", "panel.png"] },
        "poster.prefab": { "kind": "prefab", "file": "5", "needs": ["damaged.png"] },
        "Attic": { "kind": "scene", "file": "6" },
        "missing.png": { "kind": "texture", "file": "7" } })"},
    {"1", Png(4, 4)},
    {"2", Png(16, 16)},
    {"3", "no picture"},
    {"4", R"({ "name": "desk", "components": [ { "Image": { "sprite": "panel.png" } } ], "children": [
               { "name": "lamp", "components": [ { "Image": { "sprite": "lamp.png" } } ] } ] })"},
    {"5", R"({ "name": "poster", "components": [ { "Image": { "sprite": "damaged.png" } } ] })"},
    {"6", R"({ "roots": [ { "name": "window" } ] })"},
});

std::shared_ptr<Bundle> OpenOfficeBundle() {
    std::string error;
    return Bundle::Open("office.bundle", content, error);
}
// Runs frames until the asset is loaded. Returns null if it isn't a T.
template <class T>
Ref<T> Await(const std::shared_ptr<AssetLoad>& load) {
    while (!load->done) FrameLoop::RunFrame();
    return dynamic_cast<T*>(load->asset.Get());
}

TEST(Bundle, AssetsOutliveTheirBundle) {
    auto bundle = OpenOfficeBundle();
    auto desk = Await<SceneObject>(bundle->Load("desk.prefab"));
    bundle = nullptr;

    auto panel = desk->Get<Image>()->GetSprite();
    EXPECT_EQ(panel->rect, (Rectangle{2, 4, 6, 8}));
    EXPECT_EQ(panel->border, Vec4(1, 2, 3, 4));
    EXPECT_EQ(panel->texture->Width(), 16);
    EXPECT_EQ(desk->Find("lamp")->Get<Image>()->GetSprite()->texture->Width(), 4);
}

TEST(Bundle, LoadsAPictureAsATextureOrAsASprite) {
    auto bundle = OpenOfficeBundle();
    auto texture = Await<Texture>(bundle->Load("lamp.png"));
    auto sprite = Await<Sprite>(bundle->Load("lamp.png", /*asSprite=*/true));
    ASSERT_TRUE(texture && sprite);
    EXPECT_EQ(sprite->texture, texture);
    EXPECT_TRUE(Await<Sprite>(bundle->Load("panel.png", /*asSprite=*/true)));
    EXPECT_EQ(bundle->Load("lamp.png")->asset, texture) << "the texture must come from the cache, at once";
}

TEST(Bundle, LoadsScenesMoreThanOnce) {
    auto bundle = OpenOfficeBundle();
    Scenes::Add("first", {});  // the first scene can't be unloaded
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(Await<Object>(bundle->LoadScene("Attic")));
        EXPECT_TRUE(Scenes::FindObject("window"));
        Scenes::Unload("Attic");
        EXPECT_FALSE(Scenes::FindObject("window"));
        FrameLoop::RunFrame();  // destroys the objects of the unloaded scene
    }
}

// A damaged asset is logged by the bundle, and by each prefab that uses it. Everything else is loaded.
TEST(Bundle, LoadsTheRestIfAssetsAreDamaged) {
    auto bundle = OpenOfficeBundle();
    ExpectErrorLine("office.bundle: damaged.png can't be read");
    ExpectErrorLine("poster.prefab:1: unknown asset \"damaged.png\"");
    auto poster = Await<SceneObject>(bundle->Load("poster.prefab"));
    EXPECT_TRUE(poster->Get<Image>());
    ExpectErrorLine("office.bundle: missing.png can't be read");
    EXPECT_FALSE(Await<Object>(bundle->Load("missing.png")));
    EXPECT_FALSE(Await<Object>(bundle->Load("unknown.png")));  // not in the list: null without an error
    EXPECT_EQ(Bundle::LoadingCount(), 0);
}

TEST(Bundle, OpenSetsTheErrorOnFailure) {
    for (auto& bytes : {std::string(), std::string("no zip"), content.substr(0, content.size() / 2),
                        Zip({{"1", "?"}}), Zip({{"contents.json", "{ \"a\": "}})}) {
        std::string error;
        EXPECT_FALSE(Bundle::Open("office.bundle", bytes, error));
        EXPECT_NE(error, "");
    }
}

TEST(Bundle, ReplacesMissingShadersTexturesAndMeshes) {
    std::string error;
    auto bundle =
        Bundle::Open("ruin.bundle",
                     Zip({{"contents.json", R"({
            "wall.mat": { "kind": "material", "file": "1" },
            "roof.mat": { "kind": "material", "file": "2" },
            "Ruin": { "kind": "scene", "file": "3", "needs": ["wall.mat", "roof.mat"] } })"},
                          {"1", R"({ "shader": "Missing" })"},
                          {"2", R"({ "shader": "Unlit/Mesh", "values": { "_MainTex": "missing.png" } })"},
                          {"3", R"({ "roots": [ { "name": "camera", "components": [ { "Camera": {} } ] },
            { "name": "wall", "transform": { "position": [0, 0, 5] }, "components": [ { "MeshRenderer": { "mesh": "Cube", "materials": ["wall.mat"] } } ] },
            { "name": "roof", "transform": { "position": [0, 2, 5] }, "components": [ { "MeshRenderer": { "mesh": "Cube", "materials": ["roof.mat"] } } ] },
            { "name": "door", "transform": { "position": [2, 0, 5] }, "components": [ { "MeshRenderer": { "mesh": "missing.mesh" } } ] } ] })"}}),
                     error);
    for (auto* line : {"wall.mat: unknown shader \"Missing\"", "unknown texture \"missing.png\"",
                       "unknown asset \"missing.mesh\"", "door: no mesh; drawn as a cube"})
        ExpectErrorLine(line);
    auto scene = bundle->LoadScene("Ruin");
    while (!scene->done) FrameLoop::RunFrame();
    for (int frame = 0; frame < 3; ++frame) FrameLoop::RunFrame();  // must not repeat the errors
    EXPECT_EQ(Device::Get().drawn.size(), 3u) << "the last frame must draw wall, roof and door";
}

}  // namespace
