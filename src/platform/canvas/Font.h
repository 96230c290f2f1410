#pragma once
#include <memory>
#include <string>

#include "platform/Asset.h"
#include "platform/render/Texture.h"

namespace Platform {

// The shapes of letters, drawn into pages as they are needed.
class Font final : public Asset {
public:
    // From a font file, on any thread but one at a time; none for what is no font.
    static Ref<Font> Read(std::string name, std::string path, int face = 0);
    // The house's own, for every label without another; names itself once when the machine has none.
    static Ref<Font> Standard();

    struct Glyph {
        int page = 0;
        Rectangle uv;
        Vec2 offset{0}, size{0};  // pixels, from the pen on the base line to the lower left corner
        float advance = 0;
    };
    const Glyph& Get(char32_t letter, int pixelSize);
    float Ascent(int pixelSize) const;
    float LineHeight(int pixelSize) const;
    const Ref<Texture>& Page(int page) const { return m_pages[page]; }

    Font();
    ~Font() override;

private:
    struct Face;
    std::unique_ptr<Face> m_face;
    std::vector<Ref<Texture>> m_pages;
};

}  // namespace Platform
