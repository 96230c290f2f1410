#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/Log.h"

namespace Platform {

// A JSON value that knows where it was written, so that a complaint can name the line. Members keep their
// order.
struct Authored {
    enum class Kind { None, Bool, Number, Text, List, Members };
    Kind kind = Kind::None;
    bool yes = false;
    double number = 0;
    std::string text;
    std::vector<Authored> items;
    std::vector<std::pair<std::string, Authored>> members;
    std::shared_ptr<const std::string> file;
    int line = 0;

    const Authored* Find(std::string_view name) const;
    Authored* Find(std::string_view name);
    Authored& operator[](const std::string& name);    // added when missing
    std::string TextOf(std::string_view name) const;  // empty when it is missing or no text

    std::string Write() const;  // on one line

    // One error line, with file and line.
    template <class... Parts>
    void Complain(const Parts&... parts) const {
        DebugUtil::LogError(file ? *file : std::string(), ":", line, ": ", parts...);
    }
};

// None for what is no JSON, after one error line, or with the reason instead of it. Any thread.
std::optional<Authored> ReadAuthored(const std::string& fileName, std::string_view json,
                                     std::string* reason = nullptr);

// Puts the files that objects include in their place. The fields beside an "include" replace its own, those
// under "at" change objects below it by path, and components merge by class. Those that stand beside the
// fields of an object go into its "components".
using ReadFile = std::function<std::optional<Authored>(const std::string& name)>;
void ResolveIncludes(Authored& object, const ReadFile& read);

}  // namespace Platform
