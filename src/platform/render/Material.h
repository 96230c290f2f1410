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
class Shader final : public Asset {
public:
    enum class Blend { Off, Alpha, Add, Multiply, PremultipliedAlpha };
    enum class Cull { Off, Back, Front };
    struct Pass {
        std::string vertex, fragment;  // source text
        Blend blend = Blend::Alpha;
        Cull cull = Cull::Off;
        bool depthTest = true, depthWrite = false;
    };
    using Property = std::variant<float, int, Vec4, Ref<Texture>>;

    // A pass is GLSL without its head: the device adds version, precision, keywords, and what its vertices
    // and the usual uniforms are called (see Device.cpp). Without a vertex text the usual one serves.
    std::vector<Pass> passes;
    std::map<std::string, Property> defaults;
    std::set<std::string> keywords;  // that its source knows
    int queue = 3000;                // below 2500: opaque

    bool HasProperty(const std::string& property) const { return defaults.contains(property); }

    // Built in, or registered by a bundle; none when unknown.
    static Ref<Shader> Find(const std::string& name);
    static void Register(const Ref<Shader>& shader);
};

// A shader with values for its properties. Setting one that the shader lacks is harmless.
class Material final : public Asset {
public:
    Material() = default;
    explicit Material(Ref<Shader> shader);
    static Ref<Material> Copy(const Material& original);

    const Ref<Shader>& GetShader() const { return m_shader; }
    void SetShader(Ref<Shader> shader);

    void SetFloat(const std::string& property, float value);
    void SetInteger(const std::string& property, int value);
    void SetVector(const std::string& property, const Vec4& value);
    void SetColour(const std::string& property, const Colour& value);
    void SetTexture(const std::string& property, Ref<Texture> texture);  // none: the shader's default
    void SetTextureOffset(const std::string& property, const Vec2& offset);
    void SetTextureTiling(const std::string& property, const Vec2& tiling);
    void SetKeyword(const std::string& keyword, bool on);

    // What is set here, or else the shader's default.
    float Float(const std::string& property) const;
    Vec4 Vector(const std::string& property) const;
    Ref<Texture> GetTexture(const std::string& property) const;
    Vec2 TextureOffset(const std::string& property) const;
    Vec2 TextureTiling(const std::string& property) const;
    bool HasKeyword(const std::string& keyword) const { return m_keywords.contains(keyword); }

    int queue = -1;  // -1: the shader's
    // Another number after each change; no two materials have the same one.
    uint32_t Changes() const { return m_changes; }

    // What it draws with: its own value, or the shader's default; none when the shader has no such property.
    const Shader::Property* Find(const std::string& property) const;

private:
    template <class T>
    void Set(const std::string& property, const T& value);

    Ref<Shader> m_shader;
    std::map<std::string, Shader::Property> m_values;
    std::map<std::string, Vec4> m_tiling;  // tiling x and y, offset x and y
    std::set<std::string> m_keywords;
    void MarkChanged() { m_changes = ++s_changes; }

    static inline uint32_t s_changes = 0;
    uint32_t m_changes = ++s_changes;
};

}  // namespace Platform
