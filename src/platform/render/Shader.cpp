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

auto& Registered() {
    static std::unordered_map<std::string, Ref<Shader>> shaders;
    return shaders;
}

// Parses a line such as "vec4 _TintColor = 1, 1, 1, 1;".
bool ReadProperty(std::istringstream& words, Shader& shader) {
    std::string kind, name, sign, rest;
    words >> kind >> name >> sign;
    std::getline(words, rest);
    if (!name.empty() && name.back() == ';') name.pop_back();
    if (name.empty() || (sign != "=" && !sign.empty() && sign.compare(0, 2, "//") != 0)) return false;
    if (sign != "=") rest.clear();
    rest = rest.substr(0, rest.find(';'));
    std::replace(rest.begin(), rest.end(), ',', ' ');
    std::istringstream values(rest);

    auto& property = shader.defaults[name];
    if (kind == "sampler2D") {
        std::string colour;
        values >> colour;
        static const std::unordered_map<std::string, const Ref<Texture>& (*)()> textures{
            {"", Texture::White},
            {"white", Texture::White},
            {"black", Texture::Black},
            {"clear", Texture::Transparent},
            {"lightmap", Lightmap::Placeholder}};
        auto texture = textures.find(colour);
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
    return rest.empty() || !values.fail();
}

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
    std::string* part = &shader->common;  // to which the next lines of code belong
    std::istringstream lines(text);
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        ++number;
        std::istringstream words(line);
        std::string first;
        words >> first;
        bool isValid = true;
        if (first == "shader") {
            std::getline(words >> std::ws, shader->name);
        } else if (first == "queue") {
            isValid = !(words >> shader->queue).fail();
        } else if (first == "keyword") {
            words >> shader->keywords.emplace_back();
        } else if (first == "uniform") {
            isValid = ReadProperty(words, *shader);
        } else if (first == "vertex") {
            part = &shader->vertex;
        } else if (first == "pass") {
            auto& pass = shader->passes.emplace_back();
            pass.line = number + 1;
            if (shader->queue < 2500) {  // opaque
                pass.blend = Blend::Off;
                pass.depthWrite = true;
            }
            isValid = ReadPass(words, pass);
            part = &pass.body;
        } else {
            *part += line + "\n";
        }
        if (!isValid) DebugUtil::LogError("shader ", fileName, ":", number, ": invalid line: ", line);
    }
    std::string all = shader->common + shader->vertex;
    for (auto& pass : shader->passes) all += pass.body;
    // A merged mesh has neither the local positions nor the texture tiling of the original ones.
    shader->preventsMerging =
        all.find("local") != all.npos || all.find("_ST") != all.npos || !shader->vertex.empty();
    if (shader->passes.empty()) DebugUtil::LogError("shader ", fileName, " has no pass");
    return shader;
}

Ref<Shader> Shader::Find(const std::string& name) {
    static const bool once = [] {
        for (auto* text : builtInShaders) Register(Read("built in", text));
        return true;
    }();
    (void)once;
    auto found = Registered().find(name);
    return found == Registered().end() ? Ref<Shader>() : found->second;
}
void Shader::Register(const Ref<Shader>& shader) { Registered()[shader->name] = shader; }

}  // namespace Platform
