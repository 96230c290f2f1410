#pragma once
#include <filesystem>
#include <fstream>

#include "engine/kernel/EngineDelegateCore.h"
#include "engine/resources/ResourceModule.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "platform/render/Texture.h"
#include "platform/system/Digest.h"
#include "platform/system/Files.h"
#include "platform/system/Workers.h"
#include "support/Zip.h"

// Asset bundles that a test creates, and the ResourceModule that reads them. The clock only advances if the
// test changes it.
class TestBundles {
public:
    TestBundles() {
        Platform::Clock::UseManualTime(0);
        for (auto name : {"packaged", "work", "settings"})
            std::filesystem::create_directories(m_folder / name);
        Platform::Folders::Set(m_folder / "packaged", m_folder / "work", m_folder / "settings",
                               m_folder / "data");
        Platform::Scenes::Add("GameClient", {});
        EngineCore::EngineDelegateCore::GameClientEntrySceneName = "GameClient";
    }
    ~TestBundles() {
        while (Platform::Workers::ActiveCount()) Platform::FrameLoop::RunFrame();
        std::filesystem::remove_all(m_folder);
    }
    TestBundles(const TestBundles&) = delete;
    TestBundles& operator=(const TestBundles&) = delete;

    // Creates a bundle. An asset whose name ends in ".prefab", ".txt" or ".png" is a prefab, a text or a
    // texture; all others are scenes. An asset whose name starts with "broken" can't be read, since its data
    // is a plain text. `size` is the size in bytes that the bundle map states, which needn't be the real one.
    void Add(const std::string& bundle, const std::vector<std::string>& assets,
             const std::vector<std::string>& dependencies = {}, int32_t size = 1000) {
        std::string contents = "{";
        for (auto& asset : assets) {
            auto kind = asset.ends_with(".prefab") ? "prefab"
                        : asset.ends_with(".txt")  ? "text"
                        : asset.ends_with(".png")  ? "texture"
                                                   : "scene";
            contents += (contents.size() > 1 ? ", \"" : "\"") + asset + R"(": { "kind": ")" + kind +
                        R"(", "file": ")" + (asset.starts_with("broken") ? "text" : kind) + "\" }";
        }
        // All assets of the same type share one file in the bundle.
        auto png = Platform::EncodePng({64, 64, std::vector<uint8_t>(64 * 64 * 4)});
        std::string picture(png.begin(), png.end());
        auto bytes = Zip({{"contents.json", contents + "}"},
                          {"prefab", R"({ "name": "parent", "children": [ { "name": "child" } ] })"},
                          {"text", "words"},
                          {"texture", picture},
                          {"scene", "{ \"roots\": [ " + sceneObject + " ] }"}});
        auto fileName = bundle + ".1";  // 1 is the bundle's version.
        map.Files.push_back({bundle, fileName, size, Platform::Md5Hex(bytes)});
        map.Bundles.push_back({bundle, size, /*CanForceRelease=*/false, assets, dependencies});
        Write(fileName, bytes);
    }
    // Writes a file into the folder of the packaged bundles.
    void Write(const std::string& file, const std::string& bytes) {
        std::ofstream(PathOf(file), std::ios::binary) << bytes;
    }
    std::string PathOf(const std::string& file) const { return m_folder / "packaged" / file; }

    // Writes the bundle map of all added bundles, and starts the ResourceModule.
    void Start() {
        Write(EngineCore::SysConf::BUNDLEMAP_FILE, map.ToString());
        StartModule();
    }
    // Starts the ResourceModule with a bundle map that the test has written itself.
    void StartModule() {
        module = Platform::Make<EngineCore::ResourceModule>();
        module->Start();
        module->Cache().PreferedCacheSize = 16 << 20;  // in bytes
        Frame();                                       // reads the bundle map
    }

    // Runs frames until everything is loaded. To the test, this is one frame in which loading takes no time.
    void Frame() {
        do Platform::FrameLoop::RunFrame();
        while (Platform::Workers::ActiveCount() || Platform::Bundle::LoadingCount());
        module->Update();
    }
    void Frames(int count) {
        while (count--) Frame();
    }

    std::string sceneObject = R"({ "name": "room" })";  // the only object of each scene, as JSON
    EngineCore::BundleInfoMap map;                      // describes the added bundles; Start writes it
    Platform::Ref<EngineCore::ResourceModule> module;

private:
    std::filesystem::path m_folder =
        std::filesystem::temp_directory_path() / ("bundles-" + std::to_string(getpid()));
};
