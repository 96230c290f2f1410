/*
 * Stores property values, texture tiling and keywords by name, independently of the shader, so
 * they survive a change of shader. Reads go through Find(), which falls back from the material's
 * own value to the shader's default. Setters that change something end in MarkChanged(), and the
 * new revision is what makes BatchKey() drop its cached hash. Keywords are kept twice: as names,
 * and as bits numbered by the current shader's keyword list.
 */
#include "platform/render/Material.h"

namespace Platform {

Material::Material(Ref<Shader> shader) : m_shader(std::move(shader)) {}

Ref<Material> Material::Copy(const Material& original) {
    // The copy keeps the revision that its own construction gave it, so revisions stay unique. Its
    // batch key is computed at the first request.
    auto copy = Make<Material>(original.m_shader);
    copy->name = original.name;
    copy->queueOverride = original.queueOverride;
    copy->m_values = original.m_values;
    copy->m_tilingOffset = original.m_tilingOffset;
    copy->m_keywords = original.m_keywords;
    copy->m_keywordBits = original.m_keywordBits;
    return copy;
}

void Material::SetShader(Ref<Shader> shader) {
    m_shader = std::move(shader);
    // Bit numbers follow the keyword order of the shader, so the old bits mean nothing to the new
    // one.
    UpdateKeywordBits();
    MarkChanged();
}
void Material::UpdateKeywordBits() {
    m_keywordBits = 0;
    if (!m_shader) return;
    // With shader keywords A, B, C and A and C enabled, the result is 1 | 4 = 5. Enabled names
    // that the shader lacks set no bit but stay in m_keywords for a later shader. The mask has
    // room for 32 keywords.
    for (size_t i = 0; i < m_shader->keywords.size(); ++i)
        if (m_keywords.contains(m_shader->keywords[i])) m_keywordBits |= 1u << i;
}

template <class T>
void Material::Set(const std::string& property, const T& value) {
    // try_emplace leaves an existing value alone, so it can still be compared below. Setting an
    // equal value keeps the revision, and with it the cached batch key. A value of another type
    // counts as a change and replaces the old one.
    auto [entry, isNew] = m_values.try_emplace(property, value);
    if (!isNew) {
        auto* oldValue = std::get_if<T>(&entry->second);
        if (oldValue && *oldValue == value) return;
        entry->second = value;
    }
    MarkChanged();
}
void Material::SetFloat(const std::string& property, float value) { Set(property, value); }
void Material::SetInteger(const std::string& property, int value) { Set(property, value); }
void Material::SetVector(const std::string& property, const Vec4& value) { Set(property, value); }
void Material::SetColour(const std::string& property, const Colour& c) {
    Set(property, Vec4(c.r, c.g, c.b, c.a));
}
void Material::SetTexture(const std::string& property, Ref<Texture> texture) {
    if (texture) return Set(property, texture);
    if (m_values.erase(property)) MarkChanged();  // null: the shader's default applies
}
void Material::SetTextureOffset(const std::string& property, const Vec2& offset) {
    // One entry holds both halves, so the other half is read back first. Setting only an offset of
    // (0.5, 0) stores (1, 1, 0.5, 0), as tiling defaults to 1.
    m_tilingOffset[property] = Vec4(TextureTiling(property), offset);
    MarkChanged();
}
void Material::SetTextureTiling(const std::string& property, const Vec2& tiling) {
    m_tilingOffset[property] = Vec4(tiling, TextureOffset(property));
    MarkChanged();
}
void Material::SetKeyword(const std::string& keyword, bool on) {
    if (on)
        m_keywords.insert(keyword);
    else
        m_keywords.erase(keyword);
    UpdateKeywordBits();
    MarkChanged();
}

const Shader::PropertyValue* Material::Find(const std::string& property) const {
    auto value = m_values.find(property);
    // The result points into the material or its shader and is not a copy, so don't keep it across
    // changes to either.
    if (value != m_values.end()) return &value->second;
    if (!m_shader) return nullptr;
    auto defaultValue = m_shader->defaults.find(property);
    return defaultValue == m_shader->defaults.end() ? nullptr : &defaultValue->second;
}
// Meshes whose materials have the same key can be merged. Merging applies m_tilingOffset to their texture
// coordinates, so the key leaves it out.
uint64_t Material::BatchKey() const {
    // Revisions start at 1 and m_batchKeyRevision at 0, so the first call computes the key.
    if (m_batchKeyRevision == m_revision) return m_batchKey;
    m_batchKeyRevision = m_revision;
    m_batchKey = 14695981039346656037u;  // 64-bit FNV-1a hash
    auto addToHash = [this](const void* data, size_t size) {
        for (size_t i = 0; i < size; ++i)
            m_batchKey = (m_batchKey ^ static_cast<const uint8_t*>(data)[i]) * 1099511628211u;
    };
    if (m_shader) addToHash(&m_shader->id, sizeof m_shader->id);
    addToHash(&m_keywordBits, sizeof m_keywordBits);
    // The map is sorted by name, so the order in which values were set doesn't affect the key.
    // Defaults are not hashed: a value set explicitly to the default gives a different key from
    // one left unset.
    for (auto& [name, value] : m_values) {
        if (m_shader && !m_shader->HasProperty(name)) continue;  // the shader ignores the value
        addToHash(name.data(), name.size());
        std::visit(
            [&](auto& v) {
                if constexpr (std::is_same_v<std::decay_t<decltype(v)>, Ref<Texture>>) {
                    // Textures count by address: two objects with the same pixels give different
                    // keys.
                    auto* texture = v.Raw();
                    addToHash(&texture, sizeof texture);
                } else {
                    addToHash(&v, sizeof v);
                }
            },
            value);
    }
    return m_batchKey;
}

float Material::Float(const std::string& property) const {
    auto* value = Find(property);
    // Types are not converted: a property set with SetInteger() reads as 0 here. An own value of
    // the wrong type also hides the shader's default.
    auto* number = value ? std::get_if<float>(value) : nullptr;
    return number ? *number : 0;
}
Vec4 Material::Vector(const std::string& property) const {
    auto* value = Find(property);
    auto* vector = value ? std::get_if<Vec4>(value) : nullptr;
    return vector ? *vector : Vec4(0);
}
Ref<Texture> Material::GetTexture(const std::string& property) const {
    auto* value = Find(property);
    auto* texture = value ? std::get_if<Ref<Texture>>(value) : nullptr;
    return texture ? *texture : Ref<Texture>();
}
Vec2 Material::TextureTiling(const std::string& property) const {
    auto found = m_tilingOffset.find(property);
    return found == m_tilingOffset.end() ? Vec2(1) : Vec2(found->second);
}
Vec2 Material::TextureOffset(const std::string& property) const {
    auto found = m_tilingOffset.find(property);
    return found == m_tilingOffset.end() ? Vec2(0) : Vec2(found->second.z, found->second.w);
}

}  // namespace Platform
