#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "config/db/SQLiteHelper.h"
#include "config/tables/CityTables.h"
#include "pack/Tables.h"
#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "platform/assets/Bundle.h"
#include "platform/render/BoxCollider.h"
#include "platform/render/Renderer.h"
#include "platform/system/TemporaryFolder.h"

using namespace Platform;
using namespace QuarinGame;

// Opens a bundle of the game's packed content, which is in a folder beside the test program.
static std::shared_ptr<Bundle> OpenBundle(const std::string& name) {
    std::ifstream file(std::filesystem::read_symlink("/proc/self/exe").replace_filename("content") / name,
                       std::ios::binary);
    std::string error;
    auto bundle = Bundle::Open(name, {std::istreambuf_iterator<char>(file), {}}, error);
    if (!bundle) throw std::runtime_error(name + ": " + error);
    return bundle;
}

// The table of buildings refers to nodes and materials of the city's scene (ChengShiDiTu_01).
TEST(City, HasNodesAndMaterialsOfAllBuildings) {
    TemporaryFolder folder("quarin-city-");
    auto tables = folder.Path() / "tables.db";
    // CONTENT is the folder with the sources of the game's content, from which the bundles are packed.
    Pack::MakeTables(std::filesystem::path(CONTENT) / "tables", tables);
    SQLiteHelper::Initialize(tables);
    auto shaders = OpenBundle("shader.bundle"), bundle = OpenBundle("ChengShiDiTu_01.bundle");
    // The materials of the city need the shaders.
    for (auto& name : shaders->AssetNames()) {
        auto shader = shaders->Load(name);
        while (!shader->done) FrameLoop::RunFrame();
    }

    // The client loads these by name.
    for (auto* name : {"UnLock.mat", "Lightmap-0_comp_light_dusk.exr", "Lightmap-0_comp_light_night.exr"})
        EXPECT_TRUE(bundle->Has(name)) << name;

    auto scene = bundle->LoadScene("ChengShiDiTu_01");
    while (!scene->done) FrameLoop::RunFrame();
    auto city = Scenes::FindWithTag("sceneRoot");
    ASSERT_TRUE(city && Scenes::FindWithTag("MainCamera"));
    // lockResource names the building's node, unlockResource the nodes of its parts.
    for (auto* building : ConfBuilding::Array()) {
        auto house = city->Find(building->lockResource);
        ASSERT_TRUE(house) << building->lockResource;
        EXPECT_TRUE(house->Find("center") && house->Find("top") && house->Find("wall") &&
                    house->GetBelow<BoxCollider>())
            << building->lockResource;
        for (auto& part : building->unlockResource)
            EXPECT_TRUE(house->Find(part)->Get<MeshRenderer>()) << part;
        // The client appends "_clone" to the names in the table.
        for (auto& material : building->unlockMaterial)
            EXPECT_TRUE(bundle->Has(material + "_clone.mat")) << material;
    }
}
