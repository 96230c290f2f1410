#pragma once
#include <string>

#include "events/SafeAction.h"

namespace Platform {
class Shader;
}

namespace EngineCore::EngineCoreEvents::ShaderEvent {

inline constinit SafeFunc<const std::string&, Platform::Ref<Platform::Shader>> GetShaderByName;

}  // namespace EngineCore::EngineCoreEvents::ShaderEvent
