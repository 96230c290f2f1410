#include "pack/Pack.h"

namespace Pack {

Context& Shared() {
    static Context context;
    return context;
}

Asset& Bundle::Add(std::string assetName, const char* kind, std::string bytes) {
    auto& asset =
        assets.emplace_back(Asset{std::move(assetName), {.kind = Authored::Kind::Members}, std::move(bytes)});
    asset.details["kind"] = {.kind = Authored::Kind::Text, .text = kind};
    return asset;
}

}  // namespace Pack
