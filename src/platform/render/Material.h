#pragma once
#include "platform/render/Shader.h"

namespace Platform {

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
    // None when neither has it.
    const Shader::Property* Find(const std::string& property) const;

    int queue = -1;  // -1: the shader's
    int Queue() const { return queue >= 0 || !m_shader ? queue : m_shader->queue; }
    // Another number after each change; no two materials have the same one.
    uint32_t Changes() const { return m_changes; }
    // The same for materials that draw alike, wherever on their textures they begin.
    uint64_t Look() const;
    // A bit for each of the shader's keywords that is on.
    uint32_t Switches() const { return m_switches; }

private:
    template <class T>
    void Set(const std::string& property, const T& value);
    void MarkChanged() { m_changes = ++s_changes; }
    void CountSwitches();

    Ref<Shader> m_shader;
    std::map<std::string, Shader::Property> m_values;
    std::map<std::string, Vec4> m_tiling;  // tiling x and y, offset x and y
    std::set<std::string> m_keywords;
    uint32_t m_switches = 0;
    mutable uint64_t m_look = 0;
    mutable uint32_t m_lookChanges = 0;  // the number of the change after which it was worked out

    static inline uint32_t s_changes = 0;
    uint32_t m_changes = ++s_changes;
};

}  // namespace Platform
