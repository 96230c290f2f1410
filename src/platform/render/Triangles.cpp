// Reads and writes mesh files. The packing tool uses this file without the rest of the drawing code.
#include <algorithm>
#include <cstring>

#include "platform/render/Mesh.h"

namespace Platform {

namespace {
constexpr std::string_view header = "mesh 1\n";  // the format and its version

// A list is stored as its number of elements in 32 bits, then the elements as they are in memory.
template <class T>
void AppendList(std::string& file, const std::vector<T>& list) {
    auto size = static_cast<uint32_t>(list.size());
    file.append(reinterpret_cast<const char*>(&size), sizeof size);
    file.append(reinterpret_cast<const char*>(list.data()), size * sizeof(T));
}
// Reads the list at the start of the file and removes it there. Returns false if it is incomplete.
template <class T>
bool ReadList(std::string_view& file, std::vector<T>& list) {
    uint32_t size = 0;
    if (file.size() < sizeof size) return false;
    std::memcpy(&size, file.data(), sizeof size);
    file.remove_prefix(sizeof size);
    if (file.size() / sizeof(T) < size) return false;
    list.resize(size);
    if (size) std::memcpy(list.data(), file.data(), size * sizeof(T));
    file.remove_prefix(size * sizeof(T));
    return true;
}
}  // namespace

std::string Triangles::ToFile() const {
    std::string file(header);
    AppendList(file, vertices);
    AppendList(file, indices);
    AppendList(file, partEnds);  // for each part of the mesh, where its range in `indices` ends
    return file;
}

std::optional<Triangles> Triangles::FromFile(std::string_view file) {
    if (!file.starts_with(header)) return {};
    file.remove_prefix(header.size());
    Triangles t;
    if (!ReadList(file, t.vertices) || !ReadList(file, t.indices) || !ReadList(file, t.partEnds)) return {};
    auto hasVertex = [&](uint32_t index) { return index < t.vertices.size(); };
    bool isValid = std::all_of(t.indices.begin(), t.indices.end(), hasVertex) &&
                   std::is_sorted(t.partEnds.begin(), t.partEnds.end()) &&
                   (t.partEnds.empty() || t.partEnds.back() <= t.indices.size());
    return isValid ? std::optional(std::move(t)) : std::nullopt;
}

}  // namespace Platform
