#include "platform/assets/Bundle.h"

#include <zip.h>

#include <chrono>
#include <deque>
#include <mutex>

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "platform/assets/AssetKinds.h"
#include "platform/render/Lightmap.h"
#include "platform/render/Material.h"
#include "platform/render/Mesh.h"
#include "platform/system/Workers.h"

namespace Platform {

// The zip archive of a bundle, in memory.
struct Bundle::Archive {
    struct Discard {
        void operator()(zip_t* z) const { zip_discard(z); }
    };
    std::string fileName, bytes;  // zip reads from these bytes, without a copy
    std::unique_ptr<zip_t, Discard> zip;
    std::mutex reading;  // only one thread at a time can read the zip archive

    // Returns the content of a file, or nothing if it is missing or damaged.
    std::optional<std::string> Read(const std::string& name) {
        std::lock_guard lock(reading);
        zip_stat_t status;
        if (zip_stat(zip.get(), name.c_str(), 0, &status) != 0) return {};
        auto* file = zip_fopen(zip.get(), name.c_str(), 0);
        if (!file) return {};
        std::string content(status.size, '\0');
        auto read = zip_fread(file, content.data(), content.size());
        bool isComplete = zip_fclose(file) == 0 && read == static_cast<zip_int64_t>(content.size());
        return isComplete ? std::optional(std::move(content)) : std::nullopt;
    }
};

struct Bundle::Entry {
    PackedAssetInfo info;
    std::string file;                // empty if the asset is made only from the assets that it needs
    std::vector<std::string> needs;  // assets that must be loaded first
};

namespace {

int loadingCount = 0;  // assets and scenes that are being loaded

using Needs = std::map<std::string, std::shared_ptr<AssetLoad>>;  // by asset name

// An asset that is being loaded.
struct LoadingAsset {
    std::shared_ptr<AssetLoad> load;
    Needs needs;                                            // must be loaded before finish is called
    std::function<Ref<Object>(const AssetFinder&)> finish;  // creates the asset; null until it is decoded
};
// First step: assets that a worker thread is decoding, by job number. The worker only gets the number, since
// Ref references may only be used on the main thread.
std::map<int, LoadingAsset> decoding;
// Second step: assets for the main thread to finish, once the assets that they need are loaded.
std::deque<LoadingAsset> toFinish;

bool IsReady(const LoadingAsset& item) {
    return std::all_of(item.needs.begin(), item.needs.end(), [](auto& need) { return need.second->done; });
}

void FinishAssets() {
    using namespace std::chrono;
    constexpr auto budget = milliseconds(4);  // per frame, so that loading doesn't make the game stutter
    auto start = steady_clock::now();
    for (size_t i = 0; i < toFinish.size() && steady_clock::now() - start < budget;) {
        if (!IsReady(toFinish[i])) {
            ++i;
            continue;
        }
        auto item = std::move(toFinish[i]);
        toFinish.erase(toFinish.begin() + i);
        AssetFinder find = [&item](const std::string& name) {
            auto need = item.needs.find(name);
            return need != item.needs.end() ? need->second->asset : BuiltIn(name);
        };
        Guarded("asset", [&] { item.load->asset = item.finish(find); });  // stays null after an exception
        item.load->done = true;
        --loadingCount;
    }
}
const FrameStep finishAssets(FramePhase::Assets, FinishAssets);  // calls it in each frame

}  // namespace

std::shared_ptr<Bundle> Bundle::Open(const std::string& fileName, std::string bytes, std::string& error) {
    auto archive = std::make_shared<Archive>();
    archive->fileName = fileName;
    archive->bytes = std::move(bytes);
    zip_error_t zipError;
    zip_error_init(&zipError);
    auto* zipSource =
        zip_source_buffer_create(archive->bytes.data(), archive->bytes.size(), /*freep=*/0, &zipError);
    archive->zip.reset(zipSource ? zip_open_from_source(zipSource, ZIP_RDONLY, &zipError) : nullptr);
    if (!archive->zip) {
        error = zip_error_strerror(&zipError);
        if (zipSource) zip_source_free(zipSource);
        zip_error_fini(&zipError);
        return nullptr;
    }
    // contents.json lists the assets by name, each with "kind", "file", "needs" and details of its kind.
    auto list = archive->Read("contents.json");
    auto assets = list ? ParseSourceJson(fileName, *list, &error) : std::nullopt;  // keeps line numbers
    if (!assets) {
        if (error.empty()) error = "contents.json can't be read";
        return nullptr;
    }
    auto bundle = std::make_shared<Bundle>();
    bundle->m_archive = archive;
    for (auto& [name, details] : assets->members) {
        Entry entry{{name, details.TextOf("kind"), details}, details.TextOf("file"), {}};
        if (auto* needs = details.Find("needs"))
            for (auto& need : needs->items) entry.needs.push_back(need.text);
        bundle->m_entries.emplace(name, std::move(entry));
    }
    return bundle;
}

Bundle::Bundle() = default;
Bundle::~Bundle() = default;

bool Bundle::Has(const std::string& asset) const { return m_entries.contains(asset); }
bool Bundle::HoldsScene() const {
    return std::any_of(m_entries.begin(), m_entries.end(),
                       [](auto& entry) { return entry.second.info.kind == "scene"; });
}
int Bundle::LoadingCount() { return loadingCount; }

std::vector<std::string> Bundle::AssetNames() const {
    std::vector<std::string> names;
    for (auto& [name, entry] : m_entries) names.push_back(name);
    return names;
}

// The key in m_loads of a texture that is loaded as a sprite.
static std::string SpriteKey(const std::string& name) { return name + " as a sprite"; }

void Bundle::DropFromCache(const std::string& name) {
    m_loads.erase(name);
    m_loads.erase(SpriteKey(name));
}

std::shared_ptr<AssetLoad> Bundle::Load(const std::string& name, bool asSprite) {
    auto found = m_entries.find(name);
    if (found == m_entries.end()) {
        auto finished = std::make_shared<AssetLoad>();
        finished->asset = BuiltIn(name);
        finished->done = true;
        return finished;
    }
    bool makesSprite = asSprite && found->second.info.kind == "texture";
    auto& load = m_loads[makesSprite ? SpriteKey(name) : name];
    if (load) return load;
    if (!makesSprite) return load = StartLoading(name, found->second);

    // Load the texture first, then make a sprite of it.
    load = std::make_shared<AssetLoad>();
    ++loadingCount;
    toFinish.push_back({load, {{name, Load(name)}}, [name](const AssetFinder& find) -> Ref<Object> {
                            auto* texture = dynamic_cast<Texture*>(find(name).Get());
                            return texture ? Sprite::Whole(texture) : Ref<Sprite>();
                        }});
    return load;
}

std::shared_ptr<AssetLoad> Bundle::StartLoading(const std::string& name, const Entry& entry) {
    auto load = std::make_shared<AssetLoad>();
    m_loads[name] = load;
    ++loadingCount;
    LoadingAsset item{load, {}, {}};
    for (auto& need : entry.needs) item.needs[need] = Load(need);

    static int lastJob = 0;
    int job = ++lastJob;
    decoding[job] = std::move(item);
    Workers::Queue([job, archive = m_archive, info = entry.info, file = entry.file] {
        // Shared, because pictures are large and std::function copies what it captures.
        auto decoded = std::make_shared<std::any>();
        Guarded(info.name, [&] {
            auto bytes = file.empty() ? std::optional(std::string()) : archive->Read(file);
            if (bytes) *decoded = DecodeAsset(info, std::move(*bytes));
        });
        MainThread::Post([job, info, fileName = archive->fileName, decoded] {
            auto item = decoding.extract(job);
            item.mapped().finish = [=](const AssetFinder& find) {
                auto asset = decoded->has_value() ? CreateAsset(info, *decoded, find) : Ref<Object>();
                if (!asset) DebugUtil::LogError(fileName, ": ", info.name, " can't be read");
                return asset;
            };
            toFinish.push_back(std::move(item.mapped()));
        });
    });
    return load;
}

std::shared_ptr<AssetLoad> Bundle::LoadScene(const std::string& name) {
    auto load = std::make_shared<AssetLoad>();
    ++loadingCount;
    // Drop an earlier copy from the cache: its objects were destroyed when the scene was unloaded.
    m_loads.erase(name);
    auto addScene = [name](const AssetFinder& find) -> Ref<Object> {
        auto scene = find(name);
        if (auto* asset = dynamic_cast<SceneAsset*>(scene.Get())) {
            // Only one lightmap can be used at a time.
            if (!asset->content.lightmaps.empty()) Lightmap::Set(asset->content.lightmaps[0]);
            Scenes::Add(name, asset->content.roots);
        }
        return scene;
    };
    toFinish.push_back({load, {{name, Load(name)}}, addScene});  // loads the SceneAsset first
    return load;
}

const std::map<std::string, Ref<Object>>& BuiltIns() {
    static const std::map<std::string, Ref<Object>> all = [] {
        auto empty = Sprite::Whole(Texture::Transparent());
        empty->name = "EmptySprite";
        return std::map<std::string, Ref<Object>>{
            {"EmptySprite", empty},
            {"Cube", Mesh::Cube()},
            {"Quad", Mesh::Quad({-0.5f, -0.5f, 1, 1}, /*uv=*/{0, 0, 1, 1}, /*colour=*/{})},
            {"Unlit/Mesh", Make<Material>(Shader::Find("Unlit/Mesh"))},
            {"Unlit/Cutout", Make<Material>(Shader::Find("Unlit/Cutout"))}};
    }();
    return all;
}
Ref<Object> BuiltIn(const std::string& name) {
    auto found = BuiltIns().find(name);
    return found == BuiltIns().end() ? Ref<Object>() : found->second;
}

}  // namespace Platform
