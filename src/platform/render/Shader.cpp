#include "platform/render/Shader.h"

#include <algorithm>
#include <array>
#include <sstream>
#include <unordered_map>

#include "platform/Log.h"
#include "platform/render/Lightmap.h"

namespace Platform {

extern const std::array<const char*, 8> builtInShaders;  // BuiltInShaders.cpp

namespace {

// The shaders that Shader::Find() can find, by name.
auto& Registered() {
    static std::unordered_map<std::string, Ref<Shader>> shaders;
    return shaders;
}

// Parses the rest of a line that starts with "uniform", such as "vec4 _TintColor = 1, 1, 1, 1;". The default
// value can be missing, and a comment can follow. Returns false if the line is invalid.
bool ReadProperty(std::istringstream& words, Shader& shader) {
    std::string kind, name, afterName, valueText;
    words >> kind >> name >> afterName;
    std::getline(words, valueText);
    if (!name.empty() && name.back() == ';') name.pop_back();
    bool hasValue = afterName == "=";
    if (name.empty() || (!hasValue && !afterName.empty() && !afterName.starts_with("//"))) return false;
    if (!hasValue) valueText.clear();
    valueText = valueText.substr(0, valueText.find(';'));
    std::replace(valueText.begin(), valueText.end(), ',', ' ');
    std::istringstream values(valueText);

    auto& property = shader.defaults[name];
    if (kind == "sampler2D") {
        std::string textureName;
        values >> textureName;
        static const std::unordered_map<std::string, const Ref<Texture>& (*)()> textures{
            {"", Texture::White},
            {"white", Texture::White},
            {"black", Texture::Black},
            {"clear", Texture::Transparent},
            {"lightmap", Lightmap::Placeholder}};
        auto texture = textures.find(textureName);
        property = texture == textures.end() ? Texture::White() : texture->second();
        return texture != textures.end();
    }
    if (kind == "vec4") {
        Vec4 vector(0);
        for (int i = 0; i < 4; ++i) values >> vector[i];
        property = vector;
    } else if (kind == "int") {
        int number = 0;
        values >> number;
        property = number;
    } else if (kind == "float") {
        float number = 0;
        values >> number;
        property = number;
    } else {
        return false;
    }
    return valueText.empty() || !values.fail();
}

// Parses the rest of a line that starts with "pass": options such as "add nodepth". Returns false if one is
// unknown.
bool ReadPass(std::istringstream& words, Shader::Pass& pass) {
    using Blend = Shader::Blend;
    static const std::unordered_map<std::string, Blend> blends{{"off", Blend::Off},
                                                               {"alpha", Blend::Alpha},
                                                               {"add", Blend::Add},
                                                               {"multiply", Blend::Multiply},
                                                               {"premultiplied", Blend::PremultipliedAlpha}};
    for (std::string word; words >> word;) {
        if (auto blend = blends.find(word); blend != blends.end())
            pass.blend = blend->second;
        else if (word == "nodepth")
            pass.depthTest = pass.depthWrite = false;
        else if (word == "nowrite")
            pass.depthWrite = false;
        else if (word == "back")
            pass.cull = Shader::Cull::Back;
        else if (word == "front")
            pass.cull = Shader::Cull::Front;
        else
            return false;
    }
    return true;
}

}  // namespace

Ref<Shader> Shader::Read(const std::string& fileName, const std::string& text) {
    auto shader = Make<Shader>();
    shader->name = fileName;
    shader->defaults["_MainTex"] = Texture::White();
    std::string* code = &shader->sharedFragmentCode;  // where the next lines of code are added
    std::istringstream lines(text);
    int lineNumber = 0;
    for (std::string line; std::getline(lines, line);) {
        ++lineNumber;
        std::istringstream words(line);
        std::string firstWord;
        words >> firstWord;
        bool isValid = true;
        if (firstWord == "shader") {
            std::getline(words >> std::ws, shader->name);
        } else if (firstWord == "queue") {
            isValid = !(words >> shader->queue).fail();
        } else if (firstWord == "keyword") {
            words >> shader->keywords.emplace_back();
        } else if (firstWord == "uniform") {
            isValid = ReadProperty(words, *shader);
        } else if (firstWord == "vertex") {
            code = &shader->vertexCode;
        } else if (firstWord == "pass") {
            auto& pass = shader->passes.emplace_back();
            pass.line = lineNumber + 1;  // where its code starts, for error messages
            if (shader->queue < 2500) {  // opaque
                pass.blend = Blend::Off;
                pass.depthWrite = true;
            }
            isValid = ReadPass(words, pass);
            code = &pass.fragmentCode;
        } else {
            *code += line + "\n";
        }
        if (!isValid) DebugUtil::LogError("shader ", fileName, ":", lineNumber, ": invalid line: ", line);
    }
    std::string fragmentCode = shader->sharedFragmentCode;
    for (auto& pass : shader->passes) fragmentCode += pass.fragmentCode;
    // A merged mesh no longer has the local positions (variable `local`) and the texture tiling (_ST) of the
    // original meshes. Any vertex code prevents merging, since it could read the local positions.
    auto reads = [&](const char* name) { return fragmentCode.find(name) != fragmentCode.npos; };
    shader->preventsMerging = !shader->vertexCode.empty() || reads("local") || reads("_ST");
    if (shader->passes.empty()) DebugUtil::LogError("shader ", fileName, " has no pass");
    return shader;
}

Ref<Shader> Shader::Find(const std::string& name) {
    static const bool areBuiltInsRegistered = [] {
        for (auto* text : builtInShaders) Register(Read("built in", text));
        return true;
    }();
    (void)areBuiltInsRegistered;
    auto found = Registered().find(name);
    return found == Registered().end() ? Ref<Shader>() : found->second;
}
void Shader::Register(const Ref<Shader>& shader) { Registered()[shader->name] = shader; }

}  // namespace Platform
