#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/Log.h"

namespace Platform {

// A JSON value that knows its file and line, for error messages.
struct SourceJson {
    enum class Kind { None, Bool, Number, Text, List, Object };  // None is null
    Kind kind = Kind::None;
    // Only the field for this kind is used.
    bool boolean = false;
    double number = 0;
    std::string text;
    std::vector<SourceJson> items;  // of a list
    struct Member;
    std::vector<Member> members;  // of an object, in the order of the file
    std::shared_ptr<const std::string> file;
    int line = 0;

    const SourceJson* Find(std::string_view name) const;
    SourceJson* Find(std::string_view name);
    SourceJson& operator[](const std::string& name);  // adds the member if it is missing
    std::string TextOf(std::string_view name) const;  // empty if it is missing or not a text

    std::string Write() const;  // as JSON, on one line

    // Logs an error with file and line.
    template <class... Parts>
    void ReportError(const Parts&... parts) const {
        DebugUtil::LogError(file ? *file : std::string(), ":", line, ": ", parts...);
    }
};
struct SourceJson::Member {
    std::string name;
    SourceJson value;
};

// Parses JSON, on any thread. Returns nothing if it is invalid. The error is stored in `reason`, or logged if
// `reason` is null.
std::optional<SourceJson> ParseSourceJson(const std::string& fileName, std::string_view json,
                                          std::string* reason = nullptr);

// Reads a prefab file by its name. Returns nothing if that fails.
using ReadFile = std::function<std::optional<SourceJson>(const std::string& name)>;
// Replaces each object of a prefab that has an "include" with the root object of the included file:
//
//     { "include": "button.prefab", "name": "ok", "at": { "Panel/Label": { "Text": { "text": "OK" } } } }
//
// The fields next to "include" change this root object, and "at" changes its descendants, by path. Components
// can be written like fields, as "Text" is here: they are moved to the "components" of their object. If it
// has a component of the same class already, both are merged.
void ResolveIncludes(SourceJson& object, const ReadFile& read);

}  // namespace Platform
