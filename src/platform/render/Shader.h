#pragma once
#include <map>
#include <set>
#include <string>
#include <variant>
#include <vector>

#include "platform/Asset.h"
#include "platform/Math.h"
#include "platform/render/Texture.h"

namespace Platform {

// How things are drawn: named, with a list of passes, and a default for each property that a material leaves
// out.
//
// It is written in GLSL, line by line, with these lines between:
//
//     shader Particles/Alpha                             its name
//     queue 3000                                         below 2500: opaque, and hides what stands behind it
//     keyword ALPHA_CLIP                                 a switch that materials may set, for #ifdef
//     uniform vec4 _TintColor = 0.5, 0.5, 0.5, 0.5;      a property and its default; float, int, vec4 or
//     uniform sampler2D _MaskTex = white;                sampler2D: white, black, clear or lightmap
//     vertex                                             begins what is done to each vertex, after the usual
//     pass add nodepth                                   begins the body of main() of a pass
//
// A pass may say how it mixes (off, alpha, add, multiply, premultiplied), nodepth, nowrite, back or front
// (faces that it leaves out). In its body stand tint, uv, lightUv, local and world, _MainTex with its
// _MainTex_TexelSize, alpha, and O for the pixel's colour; GlDevice.cpp has the whole head. On the canvas
// lightUv is the place within the graphic's own rectangle, from its pivot.
class Shader final : public Asset {
public:
    enum class Blend { Off, Alpha, Add, Multiply, PremultipliedAlpha };
    enum class Cull { Off, Back, Front };
    struct Pass {
        std::string body;  // of the fragment's main()
        int line = 0;      // of the file, where the body begins
        Blend blend = Blend::Alpha;
        Cull cull = Cull::Off;
        bool depthTest = true, depthWrite = false;
    };
    using Property = std::variant<float, int, Vec4, Ref<Texture>>;

    // From its text; what is wrong with it costs an error line, and the rest is taken.
    static Ref<Shader> Read(const std::string& fileName, const std::string& text);

    std::vector<Pass> passes;
    std::map<std::string, Property> defaults;
    std::vector<std::string> keywords;  // that its source knows
    std::string common, vertex;         // for all passes
    int queue = 3000;
    bool knowsEach =
        false;  // asks where each mesh stands or begins on its textures: they can't be drawn as one
    const uint32_t number = ++s_count;  // no two shaders have the same one

    bool HasProperty(const std::string& property) const { return defaults.contains(property); }

    // Built in, or registered by a bundle; none when unknown.
    static Ref<Shader> Find(const std::string& name);
    static void Register(const Ref<Shader>& shader);

private:
    static inline uint32_t s_count = 0;
};

}  // namespace Platform
