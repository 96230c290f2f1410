#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Platform {

// A JSON value that knows its line, so that a complaint can name it. Members keep their order.
struct Authored {
    enum class Kind { None, Bool, Number, Text, List, Members };
    Kind kind = Kind::None;
    bool yes = false;
    double number = 0;
    std::string text;
    std::vector<Authored> items;
    std::vector<std::pair<std::string, Authored>> members;
    int line = 0;

    const Authored* Find(std::string_view name) const;
    Authored* Find(std::string_view name);
    Authored& operator[](const std::string& name);    // added when missing
    std::string TextOf(std::string_view name) const;  // empty when it is missing or no text

    std::string Write() const;  // on one line
};

using Complain = std::function<void(int line, const std::string& what)>;
Complain ComplainIn(const std::string& fileName);  // an error line that names file and line

// None, after a complaint, for what is no JSON.
std::optional<Authored> ReadAuthored(std::string_view json, const Complain& complain);

// Puts the files that objects include in their place. The fields beside an "include" replace its own, those
// under "at" change objects below it by path, and components merge by class.
using ReadFile = std::function<std::optional<Authored>(const std::string& name)>;
void ResolveIncludes(Authored& object, const ReadFile& read, const Complain& complain);

}  // namespace Platform
