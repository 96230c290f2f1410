#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "platform/assets/SourceJson.h"

// Converts the authored content to bundles that the client can load. Each folder in content/bundles becomes a
// bundle, and each file in it an asset. The name of a source file is that of its asset plus the extension of
// the source format, as in "icon_lock_2.png.svg".
//
// Errors in the content are logged with DebugUtil::LogError. If there are any, the packer keeps its previous
// output.
namespace Pack {

using Platform::SourceJson;  // JSON that knows its file and line, for error messages

struct Asset {
    std::string name;
    // Its entry in the bundle's contents.json. The field "kind" is a word such as "texture", "needs" lists
    // the assets that the client must load first, and other fields depend on the kind.
    SourceJson details;
    std::string bytes;  // content of its file; empty if it only refers to other assets, as sprites do
};

// A reference to an asset by name. Packing fails if no bundle has that asset.
struct AssetReference {
    std::string where;  // file and line, for the error message
    std::string name;
    bool mustBeInSameBundle = false;  // the asset must be in the bundle that refers to it
};

struct Bundle {
    std::string name;
    std::vector<Asset> assets;
    std::vector<AssetReference> references;

    Asset& Add(std::string assetName, const char* kind, std::string bytes);
};

// One source file.
struct Source {
    std::filesystem::path path;
    std::string name;  // of the asset: the file name without its last extension
    std::string bytes;

    template <class... Parts>
    void ReportError(int line, const Parts&... parts) const {
        DebugUtil::LogError(path.native(), ":", line, ": ", parts...);
    }
};

// Each packs one source file and adds its assets to the bundle.
void PackPicture(const Source& source, Bundle& bundle);   // .svg
void PackSymbols(const Source& source, Bundle& bundle);   // .symbols: pictures from the emoji font
void PackExhibits(const Source& source, Bundle& bundle);  // .exhibits: objects to search for, with prefabs
void PackSound(const Source& source, Bundle& bundle);     // .sound
void PackJson(const Source& source, Bundle& bundle);      // .json: prefabs, scenes, materials, texts
void PackShader(const Source& source, Bundle& bundle);    // .shader
void PackCity(const Source& source, Bundle& bundle);      // .city: the plan of the city map

// Adds a texture from a PNG file. On a canvas, two of its pixels are one unit.
Asset& AddTexture(Bundle& bundle, const std::string& name, const std::string& png);

// `placements` lists the possible places of each exhibit in a search scene. Adds to each place the area of
// the scene's lightmap that lights an exhibit there, unless the place already has one.
void SetLightmapAreas(SourceJson& placements);

SourceJson JsonList(const std::vector<std::string>& texts);
std::string ReadAll(const std::filesystem::path& file);
// Whether this is a backup, lock or swap file that an editor keeps beside an open file, such as "x.json~" or
// ".x.json.swp". These files aren't content.
bool IsEditorFile(const std::filesystem::path& file);

// Reads the files of a folder. The key is the number that starts the file name: 1 for "1-night.svg".
std::map<int, Source> ReadNumberedFiles(const std::filesystem::path& folder);

// Returns an attribute of the <svg> element, such as data-border="12 12 12 12"; empty if it is missing.
std::string SvgAttribute(const std::string& svg, const std::string& name);

// Moves the small pictures of a bundle to shared texture pages, so that they can be drawn in one draw call.
void BuildAtlas(Bundle& bundle);

// Data that several of the functions above need.
struct SharedInput {
    SourceJson clientDescription;  // what the client's code contains, from describe.cpp
    // Prefabs, scenes and other .json files by asset name. They can include each other.
    std::map<std::string, std::filesystem::path> jsonFiles;
};
SharedInput& GetSharedInput();
void IndexJsonFiles(const std::filesystem::path& content);  // fills jsonFiles; call before packing
// Reads one of jsonFiles, with its includes unresolved. Empty if it is missing or invalid.
std::optional<SourceJson> ReadJsonFile(const std::string& asset);

}  // namespace Pack
