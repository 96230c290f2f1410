#include "engine/kernel/ShaderModule.h"

#include "events/ShaderEvent.h"

namespace EngineCore {

using namespace Platform;

ShaderModule::ShaderModule() {
    EngineCoreEvents::ShaderEvent::GetShaderByName = Bind<&ShaderModule::GetShader>(this);
}

void ShaderModule::AddShader(const Ref<Shader>& shader) {
    if (shader) m_shaderDict.emplace(shader->name, shader);
}

void ShaderModule::AddShaderBundle(const std::vector<Ref<Shader>>& addShaders) {
    for (auto& shader : addShaders) AddShader(shader);
}

Ref<Shader> ShaderModule::GetShader(const std::string& shaderName) {
    auto found = m_shaderDict.find(shaderName);
    if (found != m_shaderDict.end()) return found->second;
    auto shader = Shader::Find(shaderName);
    AddShader(shader);
    return shader;
}

}  // namespace EngineCore
