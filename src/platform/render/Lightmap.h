#pragma once
#include "platform/render/Texture.h"

namespace Platform {

// The light that is baked into the scene, half as bright as it shines. Meshes read it at their own place on
// it; without one they are as bright as their textures.
class Lightmap {
public:
    static const Ref<Texture>& Get();  // none: there is none
    static void Set(Ref<Texture> texture);

    // What shaders hold in its place, so that they follow when it changes.
    static const Ref<Texture>& Placeholder();
    // The lightmap for the placeholder; else the texture itself.
    static const Texture& Behind(const Texture& texture);
};

}  // namespace Platform
