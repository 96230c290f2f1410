#include "platform/assets/SourceJson.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <utility>

namespace Platform {

using nlohmann::json;

namespace {

// Iterates over the text for the JSON parser and counts the lines.
struct CountingIterator {
    using iterator_category = std::input_iterator_tag;
    using value_type = char;
    using difference_type = std::ptrdiff_t;
    using pointer = const char*;
    using reference = const char&;

    const char* at;
    int* line;

    reference operator*() const { return *at; }
    CountingIterator& operator++() {
        if (*at++ == '\n') ++*line;
        return *this;
    }
    CountingIterator operator++(int) {
        auto before = *this;
        ++*this;
        return before;
    }
    bool operator==(const CountingIterator& o) const { return at == o.at; }
    bool operator!=(const CountingIterator& o) const { return at != o.at; }
};

// Builds a tree of SourceJson: values that know their file and line, for error messages. The JSON parser
// calls the functions with lower-case names; it stops if they return false.
class TreeBuilder {
public:
    TreeBuilder(const std::string& file, const int& line, std::string* reason)
        : m_file(std::make_shared<const std::string>(file)), m_line(line), m_reason(reason) {}
    SourceJson root;

    bool null() { return AddLeaf({}); }
    bool boolean(bool value) { return AddLeaf({.kind = SourceJson::Kind::Bool, .boolean = value}); }
    bool number_integer(json::number_integer_t n) { return Number(static_cast<double>(n)); }
    bool number_unsigned(json::number_unsigned_t n) { return Number(static_cast<double>(n)); }
    bool number_float(json::number_float_t n, const std::string&) { return Number(n); }
    bool string(std::string& text) { return AddLeaf({.kind = SourceJson::Kind::Text, .text = text}); }
    bool binary(json::binary_t&) { return false; }
    bool start_object(size_t) { return Open(SourceJson::Kind::Object); }
    bool end_object() { return Close(); }
    bool start_array(size_t) { return Open(SourceJson::Kind::List); }
    bool end_array() { return Close(); }
    bool key(std::string& name) {
        if (m_open.back()->Find(name)) ReportError("duplicate member \"" + name + "\"");
        m_key = name;
        return true;
    }
    bool parse_error(size_t, const std::string&, const json::exception& error) {
        std::string what = error.what();
        auto colon = what.find(": ");  // skip the position that the parser puts first
        ReportError(colon == what.npos ? what : what.substr(colon + 2));
        return false;
    }

private:
    void ReportError(const std::string& what) {
        if (m_reason)
            *m_reason = what;
        else
            SourceJson{.file = m_file, .line = m_line}.ReportError(what);
    }
    bool Number(double n) { return AddLeaf({.kind = SourceJson::Kind::Number, .number = n}); }
    // Adds a value to the innermost open list or object, and returns it there.
    SourceJson& Add(SourceJson value) {
        value.file = m_file;
        value.line = m_line;
        if (m_open.empty()) return root = std::move(value);
        auto& parent = *m_open.back();
        if (parent.kind == SourceJson::Kind::List) return parent.items.emplace_back(std::move(value));
        return parent.members.emplace_back(m_key, std::move(value)).value;
    }
    bool AddLeaf(SourceJson value) {
        Add(std::move(value));
        return true;
    }
    bool Open(SourceJson::Kind kind) {
        m_open.push_back(&Add({.kind = kind}));
        return true;
    }
    bool Close() {
        m_open.pop_back();
        return true;
    }

    std::shared_ptr<const std::string> m_file;
    const int& m_line;
    std::string* m_reason;  // receives the error; if null, the error is logged
    // The JSON lists and objects that haven't ended yet, the innermost last. The pointers stay valid, since
    // only the innermost one grows.
    std::vector<SourceJson*> m_open;
    std::string m_key;  // name of the next member
};

}  // namespace

const SourceJson* SourceJson::Find(std::string_view name) const {
    auto found = std::find_if(members.begin(), members.end(), [&](auto& m) { return m.name == name; });
    return found == members.end() ? nullptr : &found->value;
}
SourceJson* SourceJson::Find(std::string_view name) {
    return const_cast<SourceJson*>(static_cast<const SourceJson*>(this)->Find(name));
}
SourceJson& SourceJson::operator[](const std::string& name) {
    if (auto* found = Find(name)) return *found;
    return members.emplace_back(name, SourceJson{.file = file, .line = line}).value;
}
std::string SourceJson::TextOf(std::string_view name) const {
    auto* found = Find(name);
    return found && found->kind == Kind::Text ? found->text : "";
}

std::string SourceJson::Write() const {
    auto quoted = [](const std::string& s) {
        return json(s).dump(/*indent=*/-1, /*indent_char=*/' ', /*ensure_ascii=*/false,
                            json::error_handler_t::replace);  // replaces invalid UTF-8
    };
    std::string out;
    switch (kind) {
        case Kind::None:
            return "null";
        case Kind::Bool:
            return boolean ? "true" : "false";
        case Kind::Number:
            return json(number).dump();
        case Kind::Text:
            return quoted(text);
        case Kind::List:
            for (auto& item : items) out += (out.empty() ? "" : ",") + item.Write();
            return "[" + out + "]";
        case Kind::Object:
            for (auto& [name, value] : members)
                out += (out.empty() ? "" : ",") + quoted(name) + ":" + value.Write();
            return "{" + out + "}";
    }
    return out;
}

std::optional<SourceJson> ParseSourceJson(const std::string& fileName, std::string_view text,
                                          std::string* reason) {
    int line = 1;
    TreeBuilder builder(fileName, line, reason);
    CountingIterator begin{text.data(), &line}, end{text.data() + text.size(), &line};
    if (!json::sax_parse(begin, end, &builder)) return {};
    return std::move(builder.root);
}

// The functions below work on the objects of prefab files. An object can include another file and change the
// root object of that file. The member "at" changes descendants of this root object, which it names by path:
//
//     { "include": "button.prefab", "name": "ok", "at": { "Panel/Label": { "Text": { "text": "OK" } } } }

namespace {

// Returns the member that names the class in an entry of "components", such as "Text" in
// { "Text": { "text": "OK" }, "enabled": true }. The only other member is "enabled".
SourceJson::Member* ClassMember(SourceJson& entry) {
    for (auto& member : entry.members)
        if (member.name != "enabled") return &member;
    return nullptr;
}

// The Merge functions apply the changes in `from` to `into`.
void MergeMembers(SourceJson& into, const SourceJson& from) {
    into.kind = SourceJson::Kind::Object;
    for (auto& [name, value] : from.members) into[name] = value;
}

// Changes the component of the same class, or adds a new one.
void MergeComponents(SourceJson& into, const SourceJson& from) {
    into.kind = SourceJson::Kind::List;
    for (auto entry : from.items) {
        auto* changed = ClassMember(entry);
        auto same = std::find_if(into.items.begin(), into.items.end(), [&](SourceJson& other) {
            auto* existing = ClassMember(other);
            return existing && changed && existing->name == changed->name;
        });
        if (same == into.items.end()) {
            into.items.push_back(entry);
            continue;
        }
        MergeMembers(ClassMember(*same)->value, changed->value);
        if (auto* enabled = entry.Find("enabled")) (*same)["enabled"] = *enabled;
    }
}

// Adds the children, merges components and transforms, and replaces all other members.
void MergeObject(SourceJson& into, const SourceJson& from) {
    for (auto& [name, value] : from.members) {
        if (name == "include" || name == "at") continue;
        if (name == "components")
            MergeComponents(into["components"], value);
        else if (name == "rect" || name == "transform")
            MergeMembers(into[name], value);
        else if (name == "children") {
            auto& children = into["children"];
            children.kind = SourceJson::Kind::List;
            children.items.insert(children.items.end(), value.items.begin(), value.items.end());
        } else
            into[name] = value;
    }
}

SourceJson* FindDescendant(SourceJson& object, std::string_view path) {
    auto* found = &object;
    while (found && !path.empty()) {
        auto slash = path.find('/');
        auto name = path.substr(0, slash);
        auto* children = found->Find("children");
        found = nullptr;
        if (children)
            for (auto& child : children->items)
                if (!found && child.TextOf("name") == name) found = &child;
        path = slash == path.npos ? "" : path.substr(slash + 1);
    }
    return found;
}

// Names of components start with a capital letter, those of fields don't.
bool IsComponentName(const std::string& name) { return !name.empty() && name[0] >= 'A' && name[0] <= 'Z'; }

}  // namespace

// Moves components that are written directly in an object, such as "Text": { "text": "OK" }, to "components".
static void CollectComponents(SourceJson& object) {
    SourceJson components{.kind = SourceJson::Kind::List, .file = object.file, .line = object.line};
    for (auto& [name, value] : object.members) {
        if (name == "components") {
            std::move(value.items.begin(), value.items.end(), std::back_inserter(components.items));
        } else if (IsComponentName(name)) {
            SourceJson entry{.kind = SourceJson::Kind::Object, .file = value.file, .line = value.line};
            entry[name] = std::move(value);
            components.items.push_back(std::move(entry));
        }
    }
    std::erase_if(object.members,
                  [](auto& m) { return m.name == "components" || IsComponentName(m.name); });
    if (!components.items.empty()) object["components"] = std::move(components);
}

// Replaces an object with the content of the file that it includes, then applies the object's other members
// to that content.
static void Include(SourceJson& object, const ReadFile& read) {
    auto name = object.TextOf("include");
    auto included = read(name);
    if (!included) {
        object.Find("include")->ReportError("can't include \"", name, "\"");
        std::erase_if(object.members, [](auto& m) { return m.name == "include" || m.name == "at"; });
        return;
    }
    SourceJson changes = std::exchange(object, std::move(*included));
    // Resolve the included file's own includes first, so that "at" can also change objects that come from
    // them. The file can't include itself.
    ResolveIncludes(object,
                    [&](const std::string& other) { return other == name ? std::nullopt : read(other); });
    if (auto* at = changes.Find("at"))
        for (auto& [path, value] : at->members) {
            CollectComponents(value);
            auto* target = FindDescendant(object, path);
            if (target)
                MergeObject(*target, value);
            else
                value.ReportError("\"", name, "\" has no object \"", path, "\"");
        }
    MergeObject(object, changes);
}

void ResolveIncludes(SourceJson& object, const ReadFile& read) {
    CollectComponents(object);
    if (object.Find("include")) Include(object, read);
    if (auto* children = object.Find("children"))
        for (auto& child : children->items) ResolveIncludes(child, read);
}

}  // namespace Platform
