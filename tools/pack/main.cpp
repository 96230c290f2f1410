// pack CONTENT COMPONENTS OUTPUT: packs what changed. Ends with 1, and complaints that name file and line,
// when something is broken.
#include <unistd.h>
#include <zip.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <iterator>

#include "engine/resources/BundleMap.h"
#include "pack/Comics.h"
#include "pack/Jigsaws.h"
#include "pack/Pack.h"
#include "pack/Tables.h"
#include "platform/system/Digest.h"

namespace fs = std::filesystem;
using namespace Pack;
using Platform::Log, Platform::ReadAuthored;

namespace {

using Packer = void (*)(const Source&, Bundle&);
const std::map<std::string, Packer> packers{
    {".svg", PackPicture},  {".symbols", PackSymbols}, {".exhibits", PackExhibits}, {".sound", PackSound},
    {".json", PackObjects}, {".shader", PackShader},   {".city", PackCity}};

// Every error line is something broken.
int broken = 0;
void Say(Platform::Log::Level, const std::string& line) {
    ++broken;
    std::fprintf(stderr, "%s\n", line.c_str());
}

std::string ReadAll(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
void WriteAll(const fs::path& path, const std::string& bytes) {
    std::ofstream(path, std::ios::binary) << bytes;
}

std::vector<fs::path> FilesOf(const fs::path& folder) {
    std::vector<fs::path> files;
    for (auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file()) files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}

// What is kept between runs of a bundle that didn't change: the names in it, and those that it mentions.
Authored Remember(const Bundle& bundle, const std::string& digest) {
    Authored memory{.kind = Authored::Kind::Members};
    memory["digest"] = {.kind = Authored::Kind::Text, .text = digest};
    auto& assets = memory["assets"] = {.kind = Authored::Kind::List};
    for (auto& asset : bundle.assets)
        assets.items.push_back({.kind = Authored::Kind::Text, .text = asset.name});
    auto& mentions = memory["mentions"] = {.kind = Authored::Kind::List};
    for (auto& mention : bundle.mentions) {
        Authored entry{.kind = Authored::Kind::Members};
        entry["where"] = {.kind = Authored::Kind::Text, .text = mention.where};
        entry["name"] = {.kind = Authored::Kind::Text, .text = mention.name};
        entry["sameBundle"] = {.kind = Authored::Kind::Bool, .yes = mention.sameBundle};
        mentions.items.push_back(entry);
    }
    return memory;
}

void WriteBundle(const Bundle& bundle, const fs::path& path) {
    int error = 0;
    zip_t* zip = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &error);
    Authored list{.kind = Authored::Kind::Members};
    auto add = [&](const std::string& name, const std::string& bytes, bool compress) {
        auto* source = zip_source_buffer(zip, bytes.data(), bytes.size(), 0);
        auto index = zip_file_add(zip, name.c_str(), source, ZIP_FL_OVERWRITE | ZIP_FL_ENC_UTF_8);
        zip_set_file_compression(zip, index, compress ? ZIP_CM_DEFLATE : ZIP_CM_STORE, 0);
        zip_file_set_mtime(zip, index, 0, 0);  // the same content makes the same file
    };
    int number = 0;
    for (auto& asset : bundle.assets) {
        auto details = asset.details;
        if (!asset.bytes.empty()) {
            auto file = std::to_string(++number);
            details["file"] = {.kind = Authored::Kind::Text, .text = file};
            add(file, asset.bytes, !asset.bytes.starts_with("\x89PNG"));
        }
        list[asset.name] = details;
    }
    std::string written = list.Write();
    add("contents.json", written, true);
    if (zip_close(zip) != 0) Log::Error(path.native(), ": ", zip_strerror(zip));
}

Source Read(const fs::path& path) { return {path, path.stem().string(), ReadAll(path)}; }

void PackFolder(const fs::path& folder, Bundle& bundle) {
    for (auto& path : FilesOf(folder)) {
        auto packer = packers.find(path.extension().string());
        if (packer != packers.end())
            packer->second(Read(path), bundle);
        else
            Log::Error(path.native(), ": nothing is made of this kind of file");
    }
    if (bundle.name.starts_with("atlas")) JoinPictures(bundle);
}

void PackTables(const fs::path& sheets, Bundle& bundle) {
    auto database = fs::temp_directory_path() / ("tables-" + std::to_string(getpid()));
    auto complaints = MakeTables(sheets, database);
    for (auto& complaint : complaints) Log::Error(complaint);
    for (auto& named : AssetsNamedIn(sheets)) {
        // Windows and comics come with what shows them.
        bool isObject = named.asset.ends_with(".prefab") && !named.where.starts_with("exhibit.csv");
        if (!isObject) bundle.mentions.push_back({named.where, named.asset});
    }
    if (complaints.empty()) bundle.Add("ConfData.bytes", "bytes", ReadAll(database));
    fs::remove(database);
}

// Each start reads the lists of jigsaws and comics. They lie apart from the pictures, which would come with
// them.
const CutJigsaws& Jigsaws(const fs::path& pictures) {
    static const auto cut = CutAllJigsaws(pictures);
    return cut;
}
void PackJigsawList(const fs::path& pictures, Bundle& bundle) {
    bundle.Add("Jigsaw.json", "text", Jigsaws(pictures).json);
}
void PackJigsaws(const fs::path& pictures, Bundle& bundle) {
    for (auto& [name, svg] : Jigsaws(pictures).pictures) PackPicture({pictures, name, svg}, bundle);
}

const CutComics& Comics(const fs::path& pages) {
    static const auto cut = CutAllComics(pages);
    return cut;
}
void PackComicList(const fs::path& pages, Bundle& bundle) {
    bundle.Add("Cartoon.json", "text", Comics(pages).json);
}
void PackComics(const fs::path& pages, Bundle& bundle) {
    for (auto& clip : Comics(pages).clips) {
        Authored needs{.kind = Authored::Kind::List};
        for (auto& svg : clip.pictures) {
            auto picture = Platform::Join(clip.name, ".", needs.items.size());
            PackPicture({pages, picture, svg}, bundle);
            needs.items.push_back({.kind = Authored::Kind::Text, .text = picture});
        }
        auto& asset = bundle.Add(clip.name, "clip", "");
        asset.details["framesPerSecond"] = {.kind = Authored::Kind::Number, .number = comicRate};
        asset.details["needs"] = needs;
    }
}

// Of the window, which is there before any bundle is read.
std::string Icon(const fs::path& bundles) {
    Bundle holder;
    auto picture = bundles / "atlas_atlas_1/magnifier.png.svg";
    if (fs::exists(picture)) PackPicture(Read(picture), holder);
    return holder.assets.empty() ? "" : holder.assets.front().bytes;
}

// One bundle, made of one folder.
struct Work {
    std::string name;
    fs::path folder;
    void (*pack)(const fs::path&, Bundle&);
    bool needsComponents;  // and the files that others include
};

}  // namespace

int main(int count, char** arguments) {
    if (count != 4) return std::fprintf(stderr, "pack CONTENT COMPONENTS OUTPUT\n"), 1;
    Log::SetSink(Say);
    // What was packed anew waits until all is well: the client's map and its bundles must fit.
    fs::path content = arguments[1], output = arguments[3], fresh = output / "fresh";
    fs::create_directories(output / "memory");
    fs::create_directories(fresh);

    auto components = ReadAll(arguments[2]);
    Shared().components = ReadAuthored(arguments[2], components).value_or(Authored{});
    auto program = Platform::Md5Hex(ReadAll(fs::read_symlink("/proc/self/exe")));
    std::string shared = components;
    for (auto& path : FilesOf(content / "bundles"))
        if (path.extension() == ".json") {
            Shared().objectFiles[path.stem().string()] = path;
            shared += ReadAll(path);
        }
    shared = Platform::Md5Hex(shared);

    std::vector<Work> works{{"comics.bundle", content / "comics", PackComics, false},
                            {"comics_list.bundle", content / "comics", PackComicList, false},
                            {"confdata.bundle", content / "tables", PackTables, false},
                            {"jigsaws.bundle", content / "jigsaws", PackJigsaws, false},
                            {"jigsaws_list.bundle", content / "jigsaws", PackJigsawList, false}};
    for (auto& entry : fs::directory_iterator(content / "bundles"))
        works.push_back({entry.path().filename().string() + ".bundle", entry.path(), PackFolder, true});
    std::sort(works.begin(), works.end(), [](auto& a, auto& b) { return a.name < b.name; });

    EngineCore::BundleMap map;
    std::map<std::string, std::string> bundleOf;
    std::vector<std::pair<std::string, Authored>> mentions;  // by bundle
    // Under both names, so that a resource server can offer the folder as it is.
    auto mapNames = {EngineCore::BundleMap::fileName, EngineCore::BundleMap::serverFileName};
    std::set<std::string> written{"memory", "icon.png"};
    written.insert(mapNames.begin(), mapNames.end());
    for (auto& work : works) {
        auto& name = work.name;
        std::string all = program;
        for (auto& file : FilesOf(work.folder)) {
            all += file.string() + '\n' + ReadAll(file);
            if (work.needsComponents && (file.extension() == ".json" || file.extension() == ".city"))
                all += shared;
        }
        auto digest = Platform::Md5Hex(all);

        auto memoryFile = output / "memory" / name;
        std::string noMemory;
        auto memory = ReadAuthored(memoryFile, ReadAll(memoryFile), &noMemory).value_or(Authored{});
        auto newest = [&] { return (fs::exists(fresh / name) ? fresh : output) / name; };
        if (memory.TextOf("digest") != digest || !fs::exists(newest())) {
            Bundle bundle{.name = name};
            int before = broken;
            work.pack(work.folder, bundle);
            memory = Remember(bundle, digest);
            if (broken == before) {
                WriteBundle(bundle, fresh / name);
                WriteAll(memoryFile, memory.Write());
            }
        }
        auto bytes = ReadAll(newest());
        EngineCore::BundleRecord record{.Name = name, .Size = static_cast<int32_t>(bytes.size())};
        for (auto& asset : memory["assets"].items) {
            auto [first, added] = bundleOf.emplace(asset.text, name);
            if (!added) Log::Error(name, ": \"", asset.text, "\" lies in ", first->second, " too");
            record.Assets.push_back(asset.text);
        }
        for (auto& mention : memory["mentions"].items) mentions.emplace_back(name, mention);
        map.Items.push_back({name, name, record.Size, Platform::Md5Hex(bytes)});
        map.Bundles.push_back(std::move(record));
        written.insert(name);
    }
    for (auto& [bundle, mention] : mentions) {
        auto asset = mention.TextOf("name");
        auto found = bundleOf.find(asset);
        bool elsewhere =
            found != bundleOf.end() && mention.Find("sameBundle")->yes && found->second != bundle;
        if (found == bundleOf.end() || elsewhere)
            Log::Error(mention.TextOf("where"), ": ",
                       elsewhere ? "another bundle holds \"" : "no asset is called \"", asset, "\"");
    }
    if (broken) return 1;
    for (auto& name : written)
        if (fs::exists(fresh / name)) fs::rename(fresh / name, output / name);
    for (auto& entry : fs::directory_iterator(output))
        if (!written.contains(entry.path().filename())) fs::remove_all(entry.path());
    for (auto* name : mapNames) WriteAll(output / name, map.Write());
    WriteAll(output / "icon.png", Icon(content / "bundles"));
}
