#include "platform/system/Settings.h"

#include <cstdlib>

namespace Platform {

std::string Setting(const char* name) {
    auto* value = std::getenv((std::string("QUARIN_") + name).c_str());
    return value ? value : "";
}

}  // namespace Platform
