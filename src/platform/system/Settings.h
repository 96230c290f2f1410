#pragma once
#include <string>

namespace Platform {

// Reads a setting for developers and scripts, from the environment variable
// QUARIN_<name>. Empty if it isn't set.
std::string Setting(const char* name);

}  // namespace Platform
