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

// A shader: a list of passes, with default values for the properties that a material doesn't set.
//
// Shader files are GLSL with these additional lines:
//
//     shader Particles/Alpha                             the name
//     queue 3000                                         drawing order; below 2500 the shader is opaque
//     keyword ALPHA_CLIP                                 a switch for #ifdef that materials can enable
//     uniform vec4 _TintColor = 0.5, 0.5, 0.5, 0.5;      a property and its default; also float or int
//     uniform sampler2D _MaskTex = white;                a texture; default white, black, clear or lightmap
//     vertex                                             starts code that is added to each vertex shader
//     pass add nodepth                                   starts a pass: the code of its fragment shader
//
// Code before `vertex` and `pass`, such as functions, is shared by the fragment shaders of all passes. The
// options of a pass are its blend mode (off, alpha, add, multiply, premultiplied), nodepth (no depth test),
// nowrite (writes no depth), and back or front to skip these faces. Its code can use, from GlDevice.cpp:
//
//     O             the colour of the pixel, which the code must set
//     M(uv)         reads the colour of the main texture, _MainTex
//     tint          the vertex colour
//     uv, lightUv   texture and lightmap coordinates. On the canvas, which has no lightmap, lightUv is the
//                   position within the graphic's rectangle, relative to its pivot.
//     local, world  the position of the pixel in the mesh and in the world
class Shader final : public Asset {
public:
    enum class Blend { Off, Alpha, Add, Multiply, PremultipliedAlpha };
    enum class Cull { Off, Back, Front };
    struct Pass {
        std::string fragmentCode;  // the body of main() in the fragment shader
        int line = 0;              // the line of the file where this code starts
        Blend blend = Blend::Alpha;
        Cull cull = Cull::Off;
        bool depthTest = true, depthWrite = false;  // Read() sets depthWrite if the shader is opaque
    };
    using PropertyValue = std::variant<float, int, Vec4, Ref<Texture>>;

    // Parses the text of a shader. Invalid lines are logged, and the rest is used.
    static Ref<Shader> Read(const std::string& fileName, const std::string& text);

    std::vector<Pass> passes;
    std::map<std::string, PropertyValue> defaults;  // by the name of the property
    std::vector<std::string> keywords;
    // Code for all passes: functions in front of main() in the fragment shader, and the end of main() in the
    // vertex shader.
    std::string sharedFragmentCode, vertexCode;
    // Drawing order among renderers with the same sortingOrder: the lowest queue is drawn first. Below 2500
    // the shader is opaque.
    int queue = 3000;
    // True if meshes with this shader can't be merged into one draw call, because its code needs the local
    // positions or the texture tiling of each mesh.
    bool preventsMerging = false;
    const uint32_t id = ++s_count;  // different for each shader

    bool HasProperty(const std::string& property) const { return defaults.contains(property); }

    // Finds a built-in shader or one that a bundle has registered. Null if there is none.
    static Ref<Shader> Find(const std::string& name);
    static void Register(const Ref<Shader>& shader);

private:
    static inline uint32_t s_count = 0;
};

}  // namespace Platform
