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
    // The texture is read at uv * tiling + offset.
    void SetTextureOffset(const std::string& property, const Vec2& offset);
    void SetTextureTiling(const std::string& property, const Vec2& tiling);
    void SetKeyword(const std::string& keyword, bool on);  // a switch for #ifdef in the shader

    // These return the material's own value, or else the shader's default.
    float Float(const std::string& property) const;
    Vec4 Vector(const std::string& property) const;
    Ref<Texture> GetTexture(const std::string& property) const;
    Vec2 TextureOffset(const std::string& property) const;
    Vec2 TextureTiling(const std::string& property) const;
    // Null if neither the material nor the shader has the property.
    const Shader::PropertyValue* Find(const std::string& property) const;

    // Render queue: within a sorting order, lower queues are drawn first. Below 2500 the material is opaque.
    int queueOverride = -1;  // -1: use the queue of the shader
    int Queue() const { return queueOverride >= 0 || !m_shader ? queueOverride : m_shader->queue; }
    // A number that changes with each change of the material. No two materials have the same one.
    uint32_t Revision() const { return m_revision; }
    // Meshes whose materials have the same key can be merged into one draw call. The key is a hash of the
    // shader, its keywords and the values of its properties, without the tiling and offset of textures.
    uint64_t BatchKey() const;
    // Bit i is set if keyword i of the shader is enabled.
    uint32_t KeywordBits() const { return m_keywordBits; }

private:
    template <class T>
    void Set(const std::string& property, const T& value);
    void MarkChanged() { m_revision = ++s_lastRevision; }
    void UpdateKeywordBits();

    Ref<Shader> m_shader;
    std::map<std::string, Shader::PropertyValue> m_values;
    std::map<std::string, Vec4> m_tilingOffset;  // by texture property: tiling x and y, offset x and y
    std::set<std::string> m_keywords;            // the enabled ones
    uint32_t m_keywordBits = 0;
    mutable uint64_t m_batchKey = 0;
    mutable uint32_t m_batchKeyRevision = 0;  // m_revision when m_batchKey was computed

    static inline uint32_t s_lastRevision = 0;
    uint32_t m_revision = ++s_lastRevision;
};

}  // namespace Platform
