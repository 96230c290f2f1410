// Functions that the packers of all asset types share.
#include "pack/Pack.h"

#include <cstdlib>
#include <fstream>
#include <iterator>

namespace Pack {

SharedInput& GetSharedInput() {
    static SharedInput input;
    return input;
}

Asset& Bundle::Add(std::string assetName, const char* kind, std::string bytes) {
    auto& asset = assets.emplace_back(
        Asset{std::move(assetName), {.kind = SourceJson::Kind::Object}, std::move(bytes)});
    asset.details["kind"] = {.kind = SourceJson::Kind::Text, .text = kind};
    return asset;
}

SourceJson JsonList(const std::vector<std::string>& texts) {
    SourceJson list{.kind = SourceJson::Kind::List};
    for (auto& text : texts) list.items.push_back({.kind = SourceJson::Kind::Text, .text = text});
    return list;
}

std::string ReadAll(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

bool IsEditorFile(const std::filesystem::path& file) {
    auto name = file.filename().string();
    return name.starts_with('.') || name.starts_with('#') || name.ends_with('~');
}

std::map<int, Source> ReadNumberedFiles(const std::filesystem::path& folder) {
    std::map<int, Source> files;
    for (auto& entry : std::filesystem::directory_iterator(folder)) {
        auto path = entry.path();
        if (IsEditorFile(path)) continue;
        int number = std::atoi(path.filename().c_str());  // 0 if the name starts with no digit
        if (number <= 0)
            DebugUtil::LogError(path.native(), ": the file name must start with a number");
        else if (!files.emplace(number, Source{path, path.stem(), ReadAll(path)}).second)
            DebugUtil::LogError(path.native(), ": another file in this folder has the same number");
    }
    return files;
}

}  // namespace Pack
