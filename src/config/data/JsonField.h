#pragma once
#include <nlohmann/json.hpp>

namespace QuarinGame {

// A member of a record in a data file. One that is missing, or null, has its initial value.
template <class T>
T JsonField(const nlohmann::json& record, const char* key, T initial = {}) {
    auto& members = record.get_ref<const nlohmann::json::object_t&>();
    auto found = members.find(key);
    return found == members.end() || found->second.is_null() ? initial : found->second.get<T>();
}

}  // namespace QuarinGame
