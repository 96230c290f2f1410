// The shaders that are needed before the shader bundle is loaded.
#include "platform/render/Material.h"

namespace Platform {

void RegisterBuiltInShaders() {
    using Pass = Shader::Pass;
    auto add = [](const char* name, Pass pass, std::map<std::string, Shader::Property> defaults,
                  int queue = 3000) {
        auto shader = Make<Shader>();
        shader->name = name;
        shader->passes.push_back(std::move(pass));
        shader->defaults = std::move(defaults);
        shader->keywords = {"ALPHA_CLIP"};
        shader->queue = queue;
        Shader::Register(shader);
    };
    const Shader::Property white = Texture::White();

    const char* usual = R"(
void main() {
    result = texture(_MainTex, uv) * tint * vec4(1.0, 1.0, 1.0, alpha);
#ifdef ALPHA_CLIP
    if (result.a < 0.001) discard;
#endif
})";
    const char* grey = R"(
void main() {
    result = texture(_MainTex, uv) * tint * vec4(1.0, 1.0, 1.0, alpha);
    result.rgb = vec3(dot(result.rgb, vec3(0.299, 0.587, 0.114)));
})";
    const char* blur = R"(
uniform float _BlurRadius;
void main() {
    vec4 sum = vec4(0.0);
    float weights = 0.0;
    for (int x = -3; x <= 3; ++x)
        for (int y = -3; y <= 3; ++y) {
            float weight = exp(-float(x * x + y * y) / 6.0);
            sum += weight * texture(_MainTex, uv + vec2(x, y) * _BlurRadius / 3.0 * _MainTex_TexelSize.xy);
            weights += weight;
        }
    result = sum / weights * tint * vec4(1.0, 1.0, 1.0, alpha);
})";
    const char* particle = R"(
uniform vec4 _TintColor;
void main() { result = 2.0 * texture(_MainTex, uv) * tint * _TintColor * vec4(1.0, 1.0, 1.0, alpha); })";
    const char* copy = "void main() { result = texture(_MainTex, uv); }";

    auto pass = [](const char* fragment, Shader::Blend blend, bool depthTest, bool depthWrite) {
        return Pass{"", fragment, blend, Shader::Cull::Off, depthTest, depthWrite};
    };
    using Blend = Shader::Blend;
    add("UI/Default", pass(usual, Blend::Alpha, false, false), {{"_MainTex", white}});
    add("UI/Gray", pass(grey, Blend::Alpha, false, false), {{"_MainTex", white}});
    add("QuarinGame/ImageBlur", pass(blur, Blend::Alpha, false, false),
        {{"_MainTex", white}, {"_BlurRadius", 0.0f}});
    const Shader::Property half = Vec4(0.5f);
    add("Particles/Alpha", pass(particle, Blend::Alpha, true, false),
        {{"_MainTex", white}, {"_TintColor", half}});
    add("Particles/Additive", pass(particle, Blend::Add, true, false),
        {{"_MainTex", white}, {"_TintColor", half}});
    add("Hidden/Copy", pass(copy, Blend::Off, false, false), {{"_MainTex", white}});
    add("Unlit/Mesh", pass(usual, Blend::Off, true, true), {{"_MainTex", white}}, 2000);
}

}  // namespace Platform
