#pragma once
#include <string>

namespace Platform {

// What a developer or a script wants otherwise: the environment variable QUARIN_<name>; empty when it isn't
// set.
std::string Setting(const char* name);

}  // namespace Platform
