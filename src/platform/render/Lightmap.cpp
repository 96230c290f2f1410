/*
 * Keeps one lightmap for the whole program and swaps it in at draw time for textures that are the
 * shared placeholder.
 */
#include "platform/render/Lightmap.h"

namespace Platform {

static Ref<Texture> lightmap;

const Ref<Texture>& Lightmap::Get() { return lightmap; }
void Lightmap::Set(Ref<Texture> texture) { lightmap = std::move(texture); }

const Ref<Texture>& Lightmap::Placeholder() {
    static const auto evenLight = Make<Texture>(Pixels{1, 1, {128, 128, 128, 255}});
    return evenLight;
}
const Texture& Lightmap::Resolve(const Texture& texture) {
    // Compares addresses, so another grey texture with equal pixels is not replaced.
    return lightmap && &texture == Placeholder().Get() ? *lightmap : texture;
}

}  // namespace Platform
