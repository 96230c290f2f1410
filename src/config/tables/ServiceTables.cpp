#include "config/tables/ServiceTables.h"

#include <algorithm>

#include "platform/system/Format.h"

namespace QuarinGame {

int32_t ValueOf(ServiceSetting setting) {
    auto* row = ConfServiceConfig::Get(static_cast<int64_t>(setting));
    auto number = row ? Platform::ParseInteger(row->fieldValue) : std::nullopt;
    if (!number)
        throw std::runtime_error("no number in row " + std::to_string(static_cast<int64_t>(setting)) +
                                 " of the service settings");
    return static_cast<int32_t>(*number);
}

const Confetl* Confetl::OfLevel(int32_t level) {
    auto& rows = Array();
    auto found = std::find_if(rows.begin(), rows.end(), [&](auto* row) { return row->level == level; });
    return found == rows.end() ? nullptr : *found;
}

}  // namespace QuarinGame
