#pragma once
#include <string>

#include "platform/Object.h"

namespace Platform {

// Content of a bundle other than prefabs. Shared: it is freed with its last Ref.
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
