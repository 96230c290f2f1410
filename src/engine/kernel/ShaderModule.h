#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/kernel/AbstractModule.h"
#include "platform/render/Material.h"

namespace EngineCore {

// Shaders by name: those of the shader bundle, and those that are built in.
class ShaderModule final : public SingletonModule<ShaderModule> {
public:
    ShaderModule();

    Platform::Ref<Platform::Shader> GetShader(const std::string& shaderName);  // none when unknown
    // The first of a name stays.
    void AddShader(const Platform::Ref<Platform::Shader>& shader);
    void AddShaderBundle(const std::vector<Platform::Ref<Platform::Shader>>& addShaders);

private:
    std::map<std::string, Platform::Ref<Platform::Shader>> m_shaderDict;
};

}  // namespace EngineCore
