#include "platform/render/CommandList.h"

#include "platform/SceneObject.h"
#include "platform/render/Device.h"

namespace Platform {

void CommandList::ClearTarget(bool colour, bool depth, const Colour& newColour) {
    Command command;
    command.colour = colour;
    command.depth = depth;
    command.newColour = newColour;
    m_commands.push_back(std::move(command));
}
void CommandList::Draw(Renderer* renderer, Ref<Material> material, int part, int pass) {
    if (renderer) m_commands.push_back({renderer, std::move(material), part, pass});
}

void CommandList::Play(RenderTexture* target) const {
    auto* camera = Camera::BeingDrawn().Get();  // if null, only clear commands are run
    auto& device = Device::Get();
    device.SetTarget(target);
    if (camera) device.SetView(camera->View(), camera->Projection());
    std::vector<DrawCall> calls;
    for (auto& command : m_commands) {
        if (command.renderer.IsNone()) {  // a clear command, not a destroyed renderer
            device.Clear(command.colour, command.depth, command.newColour);
            continue;
        }
        if (!camera || !command.renderer || !command.renderer->IsActive()) continue;
        calls.clear();
        command.renderer->AddCalls(*camera, calls);  // one for each part of the mesh
        for (size_t part = 0; part < calls.size(); ++part) {
            if (command.part >= 0 && command.part != static_cast<int>(part)) continue;  // -1: all parts
            calls[part].material = command.material.Get();
            calls[part].pass = command.pass;
            device.Draw(calls[part]);
        }
    }
}

}  // namespace Platform
