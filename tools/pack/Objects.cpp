// Packs prefabs, scenes, materials and shaders, and checks them.
#include <algorithm>
#include <cstring>

#include "pack/Pack.h"
#include "platform/Math.h"

namespace Pack {

namespace {

// Checks the components in a prefab or a scene against the client's component classes, and collects the
// assets that they use.
class Checker {
public:
    explicit Checker(Bundle& bundle) : m_bundle(bundle) {}

    std::vector<std::string> needs;  // assets that must be loaded before the object can be created

    void CheckObject(const SourceJson& object) {
        static const std::set<std::string> fieldNames{"name", "tag",       "layer",      "active",
                                                      "rect", "transform", "components", "children"};
        m_objects.push_back(&object);
        for (auto& [name, value] : object.members) {
            if (!fieldNames.contains(name)) value.ReportError("objects have no field \"", name, "\"");
            if (name == "rect" || name == "transform") CheckComponent(name, value);
            if (name == "children")
                for (auto& child : value.items) CheckObject(child);
            if (name == "components")
                for (auto& entry : value.items)
                    for (auto& [component, fields] : entry.members)
                        if (component != "enabled")  // as in {"Text": {...}, "enabled": false}
                            CheckComponent(component, fields);
        }
        m_objects.pop_back();
    }

    // Adds an asset that the object can't be created without. The client has some assets built in.
    void AddNeededAsset(const SourceJson& name) {
        auto& builtIn = GetSharedInput().clientDescription["assets"].items;
        if (std::any_of(builtIn.begin(), builtIn.end(), [&](auto& asset) { return asset.text == name.text; }))
            return;
        needs.push_back(name.text);
        m_bundle.references.push_back({FileAndLine(name), name.text, /*mustBeInSameBundle=*/true});
    }

    // A text that looks like the name of an asset must be one: some components load assets by name.
    void AddReferenceIfAssetName(const SourceJson& value) {
        for (auto* ending : {".png", ".mp3", ".prefab", ".mat"})
            if (value.text.ends_with(ending) && value.text.find(' ') == value.text.npos)
                m_bundle.references.push_back({FileAndLine(value), value.text});
    }

private:
    using Kind = SourceJson::Kind;

    void CheckComponent(const std::string& name, const SourceJson& fields) {
        auto* description = GetSharedInput().clientDescription["components"].Find(name);
        if (!description) return fields.ReportError("unknown component ", name);
        CheckFields(name, *description, fields);
    }
    void CheckFields(const std::string& owner, const SourceJson& description, const SourceJson& fields) {
        if (fields.kind != Kind::Object) return fields.ReportError(owner, ": expected fields in braces");
        for (auto& [name, value] : fields.members) {
            auto* field = description.Find(name);
            if (field)
                CheckValue(owner + "." + name, *field, value);
            else
                value.ReportError(owner, " has no field \"", name, "\"");
        }
    }

    // name: component and field, such as "Text.fontSize", for error messages. field: the client's description
    // of the field, with the "kind" of its values.
    void CheckValue(const std::string& name, const SourceJson& field, const SourceJson& value) {
        auto kind = field.TextOf("kind");
        auto expect = [&](Kind expected, const char* inWords) {
            if (value.kind != expected) value.ReportError(name, ": expected ", inWords);
            return value.kind == expected;
        };
        if (kind == "bool")
            expect(Kind::Bool, "true or false");
        else if (kind == "integer" || kind == "float")
            expect(Kind::Number, "a number");
        else if (kind == "floats") {
            // The third of three coordinates may be omitted.
            int count = int(field.Find("count")->number), actual = int(value.items.size());
            bool areNumbers = std::all_of(value.items.begin(), value.items.end(),
                                          [](auto& item) { return item.kind == Kind::Number; });
            bool isComplete = actual == count || (count == 3 && actual == 2);
            if (expect(Kind::List, "a list of numbers") && !(areNumbers && isComplete))
                value.ReportError(name, ": expected ", count, " numbers");
        } else if (kind == "layers")
            expect(Kind::List, "a list of layers");
        else if (kind == "text") {
            if (expect(Kind::Text, "a text")) AddReferenceIfAssetName(value);
        } else if (kind == "path") {  // to another object of the same prefab or scene
            if (expect(Kind::Text, "a path") && !HasObject(value.text))
                value.ReportError(name, ": there is no object at \"", value.text, "\"");
        } else if (kind == "asset") {
            if (expect(Kind::Text, "the name of an asset")) AddNeededAsset(value);
        } else if (kind == "colour") {
            if (expect(Kind::Text, "a colour") && !Platform::ParseColour(value.text))
                value.ReportError(name, ": \"", value.text, "\" is not a colour such as #f2c860");
        } else if (kind == "choice") {
            auto& names = field.Find("names")->items;
            if (expect(Kind::Text, "the name of a value") &&
                std::none_of(names.begin(), names.end(),
                             [&](auto& valueName) { return valueName.text == value.text; }))
                value.ReportError(name, " has no value \"", value.text, "\"");
        } else if (kind == "list") {
            if (expect(Kind::List, "a list"))
                for (auto& item : value.items) CheckValue(name, *field.Find("item"), item);
        } else if (kind == "record") {
            CheckFields(name, *field.Find("fields"), value);
        }
    }

    // Whether the path, such as "../Panel", leads from the current object to another one.
    bool HasObject(std::string_view path) const {
        auto objects = m_objects;
        while (!objects.empty() && !path.empty()) {
            auto slash = path.find('/');
            auto name = path.substr(0, slash);
            path = slash == path.npos ? "" : path.substr(slash + 1);
            if (name == ".") continue;
            if (name == "..") {
                objects.pop_back();
                continue;
            }
            auto* children = objects.back()->Find("children");
            if (!children) return false;
            auto child = std::find_if(children->items.begin(), children->items.end(),
                                      [&](auto& object) { return object.TextOf("name") == name; });
            if (child == children->items.end()) return false;
            objects.push_back(&*child);
        }
        return !objects.empty();
    }

    static std::string FileAndLine(const SourceJson& value) {
        return *value.file + ":" + std::to_string(value.line);
    }

    Bundle& m_bundle;
    std::vector<const SourceJson*> m_objects;  // the object being checked, after all that contain it
};

}  // namespace

void IndexJsonFiles(const std::filesystem::path& content) {
    for (auto& entry : std::filesystem::recursive_directory_iterator(content / "bundles"))
        if (entry.path().extension() == ".json")
            GetSharedInput().jsonFiles[entry.path().stem().string()] = entry.path();
}

std::optional<SourceJson> ReadJsonFile(const std::string& asset) {
    auto path = GetSharedInput().jsonFiles.find(asset);
    if (path == GetSharedInput().jsonFiles.end()) return {};
    return Platform::ParseSourceJson(path->second, ReadAll(path->second));
}

void PackJson(const Source& source, Bundle& bundle) {
    Checker checker(bundle);
    auto file = Platform::ParseSourceJson(source.path, source.bytes);
    if (!file) return;

    const char* kind = "text";  // game data without a format of its own
    if (source.name.ends_with(".prefab")) {
        kind = "prefab";
        Platform::ResolveIncludes(*file, ReadJsonFile);
        checker.CheckObject(*file);
    } else if (source.name.ends_with(".scene")) {
        kind = "scene";
        if (auto* roots = file->Find("roots"))
            for (auto& root : roots->items) {
                Platform::ResolveIncludes(root, ReadJsonFile);
                checker.CheckObject(root);
            }
        else
            file->ReportError("a scene needs \"roots\"");
        if (auto* maps = file->Find("lightmaps"))
            for (auto& map : maps->items) checker.AddNeededAsset(map);
    } else if (source.name.ends_with(".mat")) {
        kind = "material";
        // Texts in "values" are names of textures, or colours such as "#ffffff".
        if (auto* values = file->Find("values"))
            for (auto& [name, value] : values->members)
                if (value.kind == SourceJson::Kind::Text && !value.text.starts_with("#"))
                    checker.AddNeededAsset(value);
    }
    // A file with a "lightMapName" lists the possible places of the exhibits, the objects that players search
    // for. Each place also needs the area of this lightmap that lights it.
    bool isPlacement = file->Find("lightMapName");
    if (isPlacement) {
        SetLightmapAreas(*file);
        checker.AddReferenceIfAssetName(*file->Find("lightMapName"));
    }
    // The asset of a scene is named without ".scene".
    auto name = source.name;
    if (kind == std::string("scene")) name = name.substr(0, name.size() - std::strlen(".scene"));
    bool isCopiedUnchanged = kind == std::string("text") && !isPlacement;
    auto& asset = bundle.Add(name, kind, isCopiedUnchanged ? source.bytes : file->Write());
    if (!checker.needs.empty()) asset.details["needs"] = JsonList(checker.needs);
}

// The asset is named after the shader, whose name is in the first line.
void PackShader(const Source& source, Bundle& bundle) {
    constexpr std::string_view prefix = "shader ";
    if (source.bytes.starts_with(prefix))
        bundle.Add(source.bytes.substr(prefix.size(), source.bytes.find('\n') - prefix.size()), "shader",
                   source.bytes);
    else
        source.ReportError(/*line=*/1, "the first line must name the shader, such as \"shader UI/Default\"");
}

}  // namespace Pack
