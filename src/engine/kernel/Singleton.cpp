#include "engine/kernel/Singleton.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

namespace EngineCore {

std::string NameOf(const std::type_info& type) {
    int status = 0;
    std::unique_ptr<char, decltype(&std::free)> readable(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
    std::string name = readable ? readable.get() : type.name();
    for (size_t at; (at = name.find("::")) != name.npos;) name.replace(at, 2, ".");
    return name;
}

}  // namespace EngineCore
