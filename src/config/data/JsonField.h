#pragma once
#include <nlohmann/json.hpp>

namespace QuarinGame {

// Reads a member of a JSON object. Returns `initial` if it is missing or null.
template <class T>
T JsonField(const nlohmann::json& record, const char* key, T initial = {}) {
    auto& members = record.get_ref<const nlohmann::json::object_t&>();
    auto found = members.find(key);
    return found == members.end() || found->second.is_null() ? initial : found->second.get<T>();
}

}  // namespace QuarinGame
