#pragma once
#include "platform/render/Renderer.h"

namespace Platform {

// Draws renderers once more, with other materials: written once, played each frame. It sees them as the
// camera does that is being drawn.
class CommandList {
public:
    std::string name;

    void Clear(bool colour, bool depth, const Colour& to);
    // Of all its parts, or one; with all passes, or one. Skipped once the renderer is destroyed.
    void Draw(Renderer* renderer, Ref<Material> material, int part = -1, int pass = -1);
    void Empty() { m_commands.clear(); }

    void Play(RenderTexture* target) const;

private:
    struct Command {
        Weak<Renderer> renderer;  // none: clears
        Ref<Material> material;
        int part = -1, pass = -1;
        bool colour = false, depth = false;
        Colour to;
    };
    std::vector<Command> m_commands;
};

}  // namespace Platform
