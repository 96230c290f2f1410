#pragma once
#include "platform/render/Texture.h"

namespace Platform {

// The baked light of the scene, stored at half its brightness. Meshes read it at their second UV coordinates.
// Without a lightmap they are as bright as their textures.
class Lightmap {
public:
    static const Ref<Texture>& Get();  // null if the scene has none
    static void Set(Ref<Texture> texture);

    // The default value of lightmap properties in shaders. Devices call Resolve() when they draw, so that
    // materials follow when the lightmap changes.
    static const Ref<Texture>& Placeholder();
    // Returns the lightmap, if there is one, for the placeholder, and any other texture unchanged.
    static const Texture& Resolve(const Texture& texture);
};

}  // namespace Platform
