#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "platform/assets/Authored.h"

// Turns the authored content into what the client loads. Each folder of content/bundles becomes a bundle, and
// each file in it an asset under its own name: what a source is made of stands behind that, as in
// "icon_lock_2.png.svg".
namespace Pack {

using Platform::Authored;

// What is wrong costs an error line, and pack leaves what was there.

struct Asset {
    std::string name;
    Authored details;   // what the bundle's list says of it: "kind", and whatever that needs
    std::string bytes;  // of the file behind it; none for one that is made of others
};

// A name that a file mentions, and that must be some asset's.
struct Mention {
    std::string where;  // file and line
    std::string name;
    bool sameBundle = false;  // no bundle depends on another
};

struct Bundle {
    std::string name;
    std::vector<Asset> assets;
    std::vector<Mention> mentions;

    Asset& Add(std::string assetName, const char* kind, std::string bytes);
};

// One source file, without the ending that says what it is made of.
struct Source {
    std::filesystem::path path;
    std::string name;
    std::string bytes;

    template <class... Parts>
    void Complain(int line, const Parts&... parts) const {
        DebugUtil::LogError(path.native(), ":", line, ": ", parts...);
    }
};

// What makes assets of a kind of source.
void PackPicture(const Source& source, Bundle& bundle);   // .svg
void PackSymbols(const Source& source, Bundle& bundle);   // .symbols: everyday things out of the symbol font
void PackExhibits(const Source& source, Bundle& bundle);  // .exhibits: symbols that lie about in the rooms
void PackSound(const Source& source, Bundle& bundle);     // .sound
void PackObjects(const Source& source, Bundle& bundle);   // .json: prefabs, scenes, materials, texts
void PackShader(const Source& source, Bundle& bundle);    // .shader
void PackCity(const Source& source, Bundle& bundle);      // .city: a plan of houses

// Gives each place of a room's things the piece of the room's light that falls on it, where the file leaves
// that out.
void FillInLight(Authored& placements);

Authored Names(const std::vector<std::string>& names);  // a list of texts
std::string ReadAll(const std::filesystem::path& file);

// The drawings of a folder by the number that their names begin with: "1-night.svg" is 1.
std::map<int, Source> ReadDrawings(const std::filesystem::path& folder);

// The value of an attribute of the drawing itself, such as data-border="12 12 12 12"; empty when it has none.
std::string AttributeOf(const std::string& svg, const std::string& name);

// Puts the small pictures of a bundle together, so that they draw as one.
void JoinPictures(Bundle& bundle);

// What all packers share.
struct Context {
    Authored client;  // what it brings along, as tools/describe.cpp writes it
    std::map<std::string, std::filesystem::path> objectFiles;  // by asset name, to be included
};
Context& Shared();
void FindObjectFiles(const std::filesystem::path& content);
std::optional<Authored> ReadObject(const std::string& asset);  // none when there is no such file

}  // namespace Pack
