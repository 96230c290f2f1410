#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/kernel/AbstractModule.h"
#include "platform/render/Material.h"

namespace EngineCore {

// Finds shaders by name, in the shader bundle and among the built-in ones.
class ShaderModule final : public SingletonModule<ShaderModule> {
public:
    ShaderModule();

    Platform::Ref<Platform::Shader> GetShader(const std::string& shaderName);  // null if unknown
    // Does nothing if there is a shader of that name already.
    void AddShader(const Platform::Ref<Platform::Shader>& shader);
    void AddShaderBundle(const std::vector<Platform::Ref<Platform::Shader>>& addShaders);

private:
    std::map<std::string, Platform::Ref<Platform::Shader>> m_shaderDict;
};

}  // namespace EngineCore
