#pragma once
#include <string>

#include "platform/Object.h"

namespace Platform {

// What bundles hold besides prefabs. Shared by all who use it; dropping the last Ref frees it.
class Asset : public Object {
public:
    std::string name;
};

class TextAsset final : public Asset {
public:
    std::string text;
};
class BytesAsset final : public Asset {
public:
    std::string bytes;
};

}  // namespace Platform
