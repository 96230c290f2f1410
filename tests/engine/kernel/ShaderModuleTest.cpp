#include "engine/kernel/ShaderModule.h"

#include <gtest/gtest.h>

#include "events/ShaderEvent.h"

using namespace Platform;
using namespace EngineCore;
using EngineCoreEvents::ShaderEvent::GetShaderByName;

namespace {

TEST(ShaderModule, FindsBundledAndBuiltInShaders) {
    auto module = Make<ShaderModule>();
    auto makeShader = [](const std::string& name) {
        return Shader::Read("test.shader", "shader " + name + "\npass\nO = tint;\n");
    };
    auto fog = makeShader("Scene/Fog"), rain = makeShader("Scene/Rain"), duplicate = makeShader("Scene/Fog");
    module->AddShaderBundle({fog, rain, duplicate});
    EXPECT_EQ(GetShaderByName("Scene/Fog"), fog);
    EXPECT_EQ(GetShaderByName("Scene/Rain"), rain);
    EXPECT_EQ(GetShaderByName("UI/Gray"), Shader::Find("UI/Gray"));
    EXPECT_TRUE(GetShaderByName("UI/Gray"));

    // Shaders that are registered later are found, too.
    EXPECT_FALSE(GetShaderByName("Scene/Snow"));
    auto snow = makeShader("Scene/Snow");
    Shader::Register(snow);
    EXPECT_EQ(GetShaderByName("Scene/Snow"), snow);
}

}  // namespace
