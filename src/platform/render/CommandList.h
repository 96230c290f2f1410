#pragma once
#include "platform/render/Renderer.h"

namespace Platform {

// Draws renderers a second time, with other materials. The commands are recorded once and played in each
// frame, with the view of the camera that is being drawn.
class CommandList {
public:
    std::string name;

    void ClearTarget(bool colour, bool depth, const Colour& newColour);
    // Draws all parts of a renderer, or only one, with all passes of the material, or only one. Skipped if
    // the renderer has been destroyed.
    void Draw(Renderer* renderer, Ref<Material> material, int part = -1, int pass = -1);
    void RemoveAll() { m_commands.clear(); }

    void Play(RenderTexture* target) const;

private:
    struct Command {
        Weak<Renderer> renderer;  // never set: a clear command
        Ref<Material> material;
        int part = -1, pass = -1;
        bool colour = false, depth = false;
        Colour newColour;
    };
    std::vector<Command> m_commands;
};

}  // namespace Platform
