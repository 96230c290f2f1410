// pack CONTENT CLIENT_DESCRIPTION OUTPUT: packs the folder CONTENT to bundles, the files from which the
// client loads its assets. Only packs bundles that have changed since the last run. CLIENT_DESCRIPTION is the
// file in which tools/describe.cpp lists the client's components, their fields and its built-in assets. If
// the content has errors, prints them with file and line, and exits with status 1.
#include <sys/wait.h>
#include <unistd.h>
#include <zip.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <thread>

#include "engine/kernel/SysConf.h"
#include "engine/resources/BundleInfoMap.h"
#include "pack/Comics.h"
#include "pack/Jigsaws.h"
#include "pack/Pack.h"
#include "pack/ReferencedContent.h"
#include "pack/Tables.h"
#include "platform/system/Digest.h"

namespace fs = std::filesystem;
using namespace Pack;
using Platform::Log, Platform::ParseSourceJson;

namespace {

using Packer = void (*)(const Source&, Bundle&);
const std::map<std::string, Packer> packers{
    {".svg", PackPicture}, {".symbols", PackSymbols}, {".exhibits", PackExhibits}, {".sound", PackSound},
    {".json", PackJson},   {".shader", PackShader},   {".city", PackCity}};

// All errors and warnings that this process has logged, without duplicates. Warnings count as errors.
std::vector<std::string> errors;
// Receives each line of the log. Prints info lines at once.
void CollectErrors(Log::Level level, const std::string& line) {
    if (level == Log::Level::Info)
        std::fprintf(stderr, "%s\n", line.c_str());
    else if (std::find(errors.begin(), errors.end(), line) == errors.end())
        errors.push_back(line);
}

void WriteAll(const fs::path& path, const std::string& bytes) {
    std::ofstream(path, std::ios::binary) << bytes;
}

std::vector<fs::path> FilesOf(const fs::path& folder) {
    std::vector<fs::path> files;
    for (auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && !IsEditorFile(entry.path())) files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}

// Returns JSON with what the next run must know about a bundle: the digest, which shows whether the bundle
// must be packed again, and its assets and references, to check the references between all bundles.
SourceJson Summarize(const Bundle& bundle, const std::string& digest) {
    SourceJson summary{.kind = SourceJson::Kind::Object};
    summary["digest"] = {.kind = SourceJson::Kind::Text, .text = digest};
    std::vector<std::string> assets;
    for (auto& asset : bundle.assets) assets.push_back(asset.name);
    summary["assets"] = JsonList(assets);
    auto& references = summary["references"] = {.kind = SourceJson::Kind::List};
    for (auto& reference : bundle.references) {
        SourceJson entry{.kind = SourceJson::Kind::Object};
        entry["where"] = {.kind = SourceJson::Kind::Text, .text = reference.where};
        entry["name"] = {.kind = SourceJson::Kind::Text, .text = reference.name};
        entry["sameBundle"] = {.kind = SourceJson::Kind::Bool, .boolean = reference.mustBeInSameBundle};
        references.items.push_back(entry);
    }
    return summary;
}

void WriteBundle(const Bundle& bundle, const fs::path& path) {
    int error = 0;
    zip_t* zip = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &error);
    SourceJson contents{.kind = SourceJson::Kind::Object};  // asset details by name
    auto add = [&](const std::string& name, const std::string& bytes, bool compress) {
        auto* source = zip_source_buffer(zip, bytes.data(), bytes.size(), 0);
        auto index = zip_file_add(zip, name.c_str(), source, ZIP_FL_OVERWRITE | ZIP_FL_ENC_UTF_8);
        zip_set_file_compression(zip, index, compress ? ZIP_CM_DEFLATE : ZIP_CM_STORE, 0);
        // A fixed time stamp: the same content must always produce the same file.
        constexpr zip_uint16_t firstOfJanuary1980 = 1 << 5 | 1;
        zip_file_set_dostime(zip, index, 0, firstOfJanuary1980, 0);
    };
    int fileCount = 0;
    for (auto& asset : bundle.assets) {
        auto details = asset.details;
        if (!asset.bytes.empty()) {
            auto file = std::to_string(++fileCount);
            details["file"] = {.kind = SourceJson::Kind::Text, .text = file};
            bool isPng = asset.bytes.starts_with("\x89PNG");
            add(file, asset.bytes, /*compress=*/!isPng);
        }
        contents[asset.name] = details;
    }
    std::string json = contents.Write();  // must exist until zip_close
    add("contents.json", json, /*compress=*/true);
    if (zip_close(zip) != 0) DebugUtil::LogError(path.native(), ": ", zip_strerror(zip));
}

Source Read(const fs::path& path) { return {path, path.stem().string(), ReadAll(path)}; }

void PackFolder(const fs::path& folder, Bundle& bundle) {
    for (auto& path : FilesOf(folder)) {
        auto packer = packers.find(path.extension().string());
        if (packer == packers.end()) {
            DebugUtil::LogError(path.native(), ": unknown file type");
            continue;
        }
        auto source = Read(path);
        size_t countBefore = bundle.assets.size();
        try {
            packer->second(source, bundle);
        } catch (const std::exception& error) {
            DebugUtil::LogError(path.native(), ": ", std::string_view(error.what()));
        }
        for (size_t i = countBefore; i < bundle.assets.size(); ++i)
            for (size_t j = 0; j < i; ++j)
                if (bundle.assets[i].name == bundle.assets[j].name)
                    DebugUtil::LogError(path.native(), ": \"", bundle.assets[i].name, "\" exists already");
        // Adds a placeholder, so that references to a broken asset don't cause further errors. The asset of
        // the file x.scene.json is called x.
        if (bundle.assets.size() == countBefore && !errors.empty())
            bundle.Add(source.name.substr(0, source.name.find(".scene")), "broken", "");
    }
    // Bundles with the small pictures of the user interface are called "atlas_...".
    if (bundle.name.starts_with("atlas")) BuildAtlas(bundle);
}

// The tables are checked against all other content, so they are packed whenever any of it changes.
void PackTables(const fs::path& content, Bundle& bundle) {
    auto file = fs::temp_directory_path() / ("tables-" + std::to_string(getpid()));
    auto sheets = content / "tables";
    auto tableErrors = MakeTables(sheets, file, [&](auto& tables, auto& invalidTables) {
        CheckReferencedContent(tables, invalidTables, content, bundle);
    });
    for (auto& error : tableErrors) DebugUtil::LogError(error);
    for (auto& named : AssetsNamedIn(sheets)) bundle.references.push_back({named.where, named.asset});
    if (tableErrors.empty()) {
        for (auto& note : TextsLeftToTranslate(sheets)) DebugUtil::Log(note);
        bundle.Add("ConfData.bytes", "bytes", ReadAll(file));
    }
    fs::remove(file);
}

// The client reads the lists of jigsaws and comics whenever it starts. The lists have their own bundles, so
// that it needn't load the pictures at the start.
void PackJigsawList(const fs::path& pictures, Bundle& bundle) {
    bundle.Add("Jigsaw.json", "text", ReadJigsaws(pictures).json);
}
void PackJigsaws(const fs::path& pictures, Bundle& bundle) {
    for (auto& [name, svg] : ReadJigsaws(pictures).pictures) PackPicture({pictures, name, svg}, bundle);
}

void PackComicList(const fs::path& pages, Bundle& bundle) {
    bundle.Add("Cartoon.json", "text", ReadComics(pages).json);
}
// The panels of a comic show clips, short animations with several pictures.
void PackComics(const fs::path& pages, Bundle& bundle) {
    for (auto& clip : ReadComics(pages).clips) {
        SourceJson neededPictures{.kind = SourceJson::Kind::List};
        for (auto& svg : clip.pictures) {
            auto picture = Platform::Join(clip.name, ".", neededPictures.items.size());
            PackPicture({pages, picture, svg}, bundle);
            neededPictures.items.push_back({.kind = SourceJson::Kind::Text, .text = picture});
        }
        auto& asset = bundle.Add(clip.name, "clip", "");
        asset.details["framesPerSecond"] = {.kind = SourceJson::Kind::Number, .number = comicFramesPerSecond};
        asset.details["needs"] = neededPictures;
    }
}

// The icon of the desktop window, which opens before any bundle is loaded.
std::string PackIcon(const fs::path& content) {
    Bundle bundle;
    auto picture = content / "bundles/atlas_atlas_1/magnifier.png.svg";
    if (fs::exists(picture)) PackPicture(Read(picture), bundle);
    return bundle.assets.empty() ? "" : bundle.assets.front().bytes;
}

// A bundle to pack from one folder.
struct BundleJob {
    std::string name;
    fs::path folder;
    void (*pack)(const fs::path&, Bundle&);
    std::string digest;  // of all input files
};

std::vector<BundleJob> ListJobs(const fs::path& content) {
    std::vector<BundleJob> jobs{{"comics.bundle", content / "comics", PackComics},
                                {"comics_list.bundle", content / "comics", PackComicList},
                                {"confdata.bundle", content, PackTables},
                                {"jigsaws.bundle", content / "jigsaws", PackJigsaws},
                                {"jigsaws_list.bundle", content / "jigsaws", PackJigsawList}};
    for (auto& entry : fs::directory_iterator(content / "bundles"))
        if (entry.is_directory())
            jobs.push_back({entry.path().filename().string() + ".bundle", entry.path(), PackFolder});
        else if (!IsEditorFile(entry.path()))
            DebugUtil::LogError(entry.path().native(), ": must be in a subfolder, which becomes a bundle");
    std::sort(jobs.begin(), jobs.end(), [](auto& a, auto& b) { return a.name < b.name; });
    return jobs;
}

// Returns the paths and texts of a file and of all files that it includes. Skips files in `visited`, and adds
// the others to it.
std::string TextWithIncludes(const fs::path& file, std::set<fs::path>& visited) {
    if (!visited.insert(file).second) return "";
    auto text = ReadAll(file), all = file.string() + '\n' + text;
    constexpr std::string_view includeKey = "\"include\"";
    for (size_t at = 0; (at = text.find(includeKey, at)) != text.npos;) {
        size_t begin = text.find('"', at += includeKey.size()), end = text.find('"', begin + 1);
        if (end == text.npos) break;
        auto included = GetSharedInput().jsonFiles.find(text.substr(begin + 1, end - begin - 1));
        if (included != GetSharedInput().jsonFiles.end()) all += TextWithIncludes(included->second, visited);
    }
    return all;
}

// Returns a digest of all that the folder's bundle depends on: its files, the files that they include, and
// this program. Objects are checked against the client's components, so they also depend on its description.
std::string DigestOf(const fs::path& folder) {
    static const auto programDigest = Platform::Md5Hex(ReadAll(fs::read_symlink("/proc/self/exe"))),
                      clientDigest = Platform::Md5Hex(GetSharedInput().clientDescription.Write());
    std::string all = programDigest;
    std::set<fs::path> visited;
    bool hasObjects = false;
    for (auto& file : FilesOf(folder)) {
        all += TextWithIncludes(file, visited);
        hasObjects |= file.extension() == ".json" || file.extension() == ".city";
    }
    return Platform::Md5Hex(hasObjects ? all + clientDigest : all);
}

// Runs a task for each bundle in parallel, in as many processes as there are cores. Threads wouldn't do: the
// drawing libraries share too much state.
template <class Task>
void RunInParallel(const std::vector<BundleJob>& jobs, Task task) {
    std::map<pid_t, std::string> running;
    auto waitForOne = [&] {
        int status = 0;
        auto name = running.extract(wait(&status)).mapped();
        if (status != 0) DebugUtil::LogError(name, ": the process that packs this bundle has crashed");
    };
    for (auto& job : jobs) {
        if (running.size() >= std::max(1u, std::thread::hardware_concurrency())) waitForOne();
        pid_t process = fork();
        if (process == 0) {
            task(job);
            _exit(0);
        }
        if (process < 0) return DebugUtil::LogError("can't start a process");
        running[process] = job.name;
    }
    while (!running.empty()) waitForOne();
}

// The output folder. It has the bundles, and the bundle map, which lists them with their assets and
// checksums. The subfolder "fresh" has new bundles until all content is free of errors: so the bundles in the
// output folder itself always match the map. The subfolder "summaries" has the result of Summarize() for each
// bundle.
class Output {
public:
    explicit Output(const fs::path& folder)
        : m_folder(folder), m_fresh(folder / "fresh"), m_summaries(folder / "summaries") {
        fs::create_directories(m_fresh);
        fs::create_directories(m_summaries);
    }

    void PackChangedBundles(std::vector<BundleJob> jobs) {
        std::erase_if(jobs, [this](auto& job) {
            job.digest = DigestOf(job.folder);
            return SummaryOf(job).TextOf("digest") == job.digest && fs::exists(NewestFileOf(job));
        });
        RunInParallel(jobs, [this](const BundleJob& job) {
            errors.clear();  // The new process starts with a copy of the parent's errors.
            Bundle bundle{.name = job.name};
            job.pack(job.folder, bundle);
            if (errors.empty()) WriteBundle(bundle, m_fresh / job.name);
            // Without a digest, a broken bundle is packed again in the next run.
            auto summary = Summarize(bundle, errors.empty() ? job.digest : "");
            summary["errors"] = JsonList(errors);
            WriteAll(m_summaries / job.name, summary.Write());
        });
    }

    // Creates the bundle map. Logs the errors that the processes found in their bundles, and references to
    // assets that don't exist.
    EngineCore::BundleInfoMap CreateMap(const std::vector<BundleJob>& jobs) const {
        EngineCore::BundleInfoMap map;
        std::map<std::string, std::string> bundleOf;
        std::vector<std::pair<std::string, SourceJson>> references;  // each with its bundle's name
        for (auto& job : jobs) {
            auto& name = job.name;
            auto summary = SummaryOf(job);
            for (auto& error : summary["errors"].items) DebugUtil::LogError(error.text);
            auto bytes = ReadAll(NewestFileOf(job));
            EngineCore::BundleInfoInfo info{.Name = name, .Size = static_cast<int32_t>(bytes.size())};
            for (auto& asset : summary["assets"].items) {
                auto [existing, added] = bundleOf.emplace(asset.text, name);
                if (!added)
                    DebugUtil::LogError(name, ": asset \"", asset.text, "\" is also in ", existing->second);
                info.Assets.push_back(asset.text);
            }
            for (auto& reference : summary["references"].items) references.emplace_back(name, reference);
            // The file of a bundle has the name of the bundle.
            map.Files.push_back(
                {.Name = name, .FinalName = name, .Size = info.Size, .MD5 = Platform::Md5Hex(bytes)});
            map.Bundles.push_back(std::move(info));
        }
        for (auto& [bundle, reference] : references) {
            auto asset = reference.TextOf("name"), where = reference.TextOf("where");
            auto found = bundleOf.find(asset);
            if (found == bundleOf.end())
                DebugUtil::LogError(where, ": unknown asset \"", asset, "\"");
            else if (reference.Find("sameBundle")->boolean && found->second != bundle)
                DebugUtil::LogError(where, ": \"", asset, "\" is in ", found->second,
                                    ", but must be in the same bundle");
        }
        return map;
    }

    // Replaces the bundles and the map by the new ones, and deletes files that are no longer needed.
    void Publish(const EngineCore::BundleInfoMap& map, const std::string& icon) {
        // The client and the resource server use different names for the map. With both files, the folder can
        // be served as it is.
        auto mapNames = {EngineCore::SysConf::BUNDLEMAP_FILE, EngineCore::SysConf::BUNDLEMAP_FILE_SERVER};
        std::set<std::string> filesToKeep{"summaries", "icon.png"};
        filesToKeep.insert(mapNames.begin(), mapNames.end());
        for (auto& bundle : map.Bundles) {
            filesToKeep.insert(bundle.Name);
            if (fs::exists(m_fresh / bundle.Name)) fs::rename(m_fresh / bundle.Name, m_folder / bundle.Name);
        }
        for (auto& entry : fs::directory_iterator(m_folder))
            if (!filesToKeep.contains(entry.path().filename())) fs::remove_all(entry.path());
        for (auto* name : mapNames) WriteAll(m_folder / name, map.ToString());
        WriteAll(m_folder / "icon.png", icon);
    }

private:
    SourceJson SummaryOf(const BundleJob& job) const {
        std::string ignoredError;  // The first run has no summaries.
        auto file = m_summaries / job.name;
        return ParseSourceJson(file, ReadAll(file), &ignoredError).value_or(SourceJson{});
    }
    fs::path NewestFileOf(const BundleJob& job) const {
        return (fs::exists(m_fresh / job.name) ? m_fresh : m_folder) / job.name;
    }

    const fs::path m_folder, m_fresh, m_summaries;
};

}  // namespace

int main(int count, char** arguments) {
    if (count != 4) return std::fprintf(stderr, "Usage: pack CONTENT CLIENT_DESCRIPTION OUTPUT\n"), 1;
    Log::SetSink(CollectErrors);
    fs::path content = arguments[1], description = arguments[2];
    GetSharedInput().clientDescription =
        ParseSourceJson(description, ReadAll(description)).value_or(SourceJson{});
    IndexJsonFiles(content);

    Output output(arguments[3]);
    auto jobs = ListJobs(content);
    output.PackChangedBundles(jobs);
    auto map = output.CreateMap(jobs);
    for (auto& error : errors) std::fprintf(stderr, "%s\n", error.c_str());
    if (!errors.empty()) return 1;
    output.Publish(map, PackIcon(content));
}
