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

    // Creates a bundle. The extension of an asset's name gives its type: ".prefab", ".txt" or ".png"; all
    // others are scenes. If the name starts with "broken", the asset can't be read, since its data is a plain
    // text. `size` is the bundle's size according to the bundle map, in bytes.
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
        auto png = Platform::EncodePng({64, 64, std::vector<uint8_t>(64 * 64 * 4)});
        std::string picture(png.begin(), png.end());
        auto bytes = Zip({{"contents.json", contents + "}"},
                          {"prefab", R"({ "name": "parent", "children": [ { "name": "child" } ] })"},
                          {"text", "words"},
                          {"texture", picture},
                          {"scene", "{ \"roots\": [ " + room + " ] }"}});
        auto fileName = bundle + ".1";
        map.Items.push_back({bundle, fileName, size, Platform::Md5Hex(bytes)});
        map.Bundles.push_back({bundle, size, /*CanForceRelease=*/false, assets, dependencies});
        Write(fileName, bytes);
    }
    // Writes a file into the folder of the packaged bundles.
    void Write(const std::string& file, const std::string& bytes) {
        std::ofstream(PathOf(file), std::ios::binary) << bytes;
    }
    std::string PathOf(const std::string& file) const { return m_folder / "packaged" / file; }

    // Writes the bundle map of all added bundles, and starts the module.
    void Start() {
        Write(EngineCore::SysConf::BUNDLEMAP_FILE, map.ToString());
        StartModule();
    }
    // Starts the module with the bundle map that the test has written.
    void StartModule() {
        module = Platform::Make<EngineCore::ResourceModule>();
        module->Start();
        module->Cache().PreferedCacheSize = 16 << 20;  // in bytes
        Frame();                                       // reads the bundle map
    }

    // Runs frames until everything is loaded, as if loading took no time.
    void Frame() {
        do Platform::FrameLoop::RunFrame();
        while (Platform::Workers::ActiveCount() || Platform::Bundle::ActiveCount());
        module->Update();
    }
    void Frames(int count) {
        while (count--) Frame();
    }

    std::string room = R"({ "name": "room" })";  // the only object of each scene, as JSON
    EngineCore::BundleInfoMap map;               // describes the added bundles; Start writes it
    Platform::Ref<EngineCore::ResourceModule> module;

private:
    std::filesystem::path m_folder =
        std::filesystem::temp_directory_path() / ("bundles-" + std::to_string(getpid()));
};
