// Shaders that are needed before the shader bundle is loaded. Shader.h describes their format. M() reads the
// main texture, Lum() returns the luminance, IsClipped() is true for pixels outside the rectangle to which
// the particles are clipped, tint is the vertex colour, and O the resulting colour.
#include <array>

namespace Platform {

// The words after `pass` are the blend mode (off, alpha or add) and "nodepth", which ignores the depth
// buffer. If the queue is below 2500, the default mode is off, and the pass writes the depth. Otherwise, as
// in the default queue 3000, the mode is alpha, and the depth stays the same.
extern const std::array<const char*, 8> builtInShaders{
    // ALPHA_CLIP is set while a mask draws its shape: transparent pixels must not become a part of the mask.
    R"(shader UI/Default
keyword ALPHA_CLIP
pass nodepth
    O = M(uv) * tint;
#ifdef ALPHA_CLIP
    if (O.a < 0.001) discard;
#endif
)",
    R"(shader UI/Gray
keyword ALPHA_CLIP
pass nodepth
    O = M(uv) * tint;
    O.rgb = vec3(Lum(O.rgb));
#ifdef ALPHA_CLIP
    if (O.a < 0.001) discard;
#endif
)",
    // _BlurRadius is in texels. _Picture is the part of the texture to blur, in texture coordinates: left,
    // bottom, right, top. The margin keeps out the colours of other pictures in the texture. Neighbours are
    // weighted by their alpha: otherwise a picture would get darker along its transparent edges.
    R"(shader QuarinGame/ImageBlur
uniform float _BlurRadius = 0;
uniform vec4 _Picture = 0, 0, 1, 1;
pass nodepth
    vec2 spacing = _BlurRadius / 3.0 * _MainTex_TexelSize.xy;
    vec2 margin = max(fwidth(uv), _MainTex_TexelSize.xy) / 2.0;
    vec4 sum = vec4(0.0);
    float weightSum = 0.0;
    for (int x = -3; x <= 3; ++x)
        for (int y = -3; y <= 3; ++y) {
            float weight = exp(-float(x * x + y * y) / 6.0);
            vec4 neighbour = M(clamp(uv + vec2(x, y) * spacing, _Picture.xy + margin, _Picture.zw - margin));
            sum += weight * vec4(neighbour.rgb * neighbour.a, neighbour.a);
            weightSum += weight;
        }
    O = vec4(sum.rgb / max(sum.a, 0.0001), sum.a / weightSum) * tint;
)",
    // Both particle shaders multiply by 2 * _TintColor: 0.5 leaves the colours as they are.
    R"(shader Particles/Alpha
uniform vec4 _TintColor = 0.5, 0.5, 0.5, 0.5;
pass
    if (IsClipped()) discard;
    O = min(2.0 * M(uv) * tint * _TintColor, 1.0);
)",
    R"(shader Particles/Additive
uniform vec4 _TintColor = 0.5, 0.5, 0.5, 0.5;
pass add
    if (IsClipped()) discard;
    O = min(2.0 * M(uv) * tint * _TintColor, 1.0);
)",
    // For Device::Blit().
    R"(shader Hidden/Copy
pass off nodepth
    O = M(uv);
)",
    R"(shader Unlit/Mesh
queue 2000
pass
    O = M(uv) * tint;
)",
    // For objects in front of a background. Writes the depth because of its queue, but blends smooth edges.
    R"(shader Unlit/Cutout
queue 2450
pass alpha
    O = M(uv) * tint;
    if (O.a < 0.1) discard;
)"};

}  // namespace Platform
