#pragma once
#include "platform/render/Shader.h"

namespace Platform {

// A shader with values for its properties. Values for properties that the shader doesn't have are ignored.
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
    void SetTexture(const std::string& property, Ref<Texture> texture);  // null: the shader's default
    void SetTextureOffset(const std::string& property, const Vec2& offset);
    void SetTextureTiling(const std::string& property, const Vec2& tiling);
    void SetKeyword(const std::string& keyword, bool on);

    // These return the material's own value, or else the shader's default.
    float Float(const std::string& property) const;
    Vec4 Vector(const std::string& property) const;
    Ref<Texture> GetTexture(const std::string& property) const;
    Vec2 TextureOffset(const std::string& property) const;
    Vec2 TextureTiling(const std::string& property) const;
    // Null if neither the material nor the shader has the property.
    const Shader::Property* Find(const std::string& property) const;

    // Render queue: the drawing order within a sorting order; opaque below 2500. -1: that of the shader.
    int queue = -1;
    int Queue() const { return queue >= 0 || !m_shader ? queue : m_shader->queue; }
    // A number that changes with each change of the material. No two materials have the same one.
    uint32_t Revision() const { return m_revision; }
    // A hash that is equal for materials that differ at most in the tiling and offset of their textures.
    // Meshes with such materials can be drawn in one batch.
    uint64_t BatchKey() const;
    // Bit i is set if keyword i of the shader is enabled.
    uint32_t KeywordBits() const { return m_keywordBits; }

private:
    template <class T>
    void Set(const std::string& property, const T& value);
    void MarkChanged() { m_revision = ++s_lastRevision; }
    void UpdateKeywordBits();

    Ref<Shader> m_shader;
    std::map<std::string, Shader::Property> m_values;
    std::map<std::string, Vec4> m_tiling;  // of each texture property: tiling x and y, offset x and y
    std::set<std::string> m_keywords;
    uint32_t m_keywordBits = 0;
    mutable uint64_t m_batchKey = 0;
    mutable uint32_t m_batchKeyRevision = 0;  // m_revision when m_batchKey was computed

    static inline uint32_t s_lastRevision = 0;
    uint32_t m_revision = ++s_lastRevision;
};

}  // namespace Platform
