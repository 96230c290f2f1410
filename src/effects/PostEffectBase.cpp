#include "effects/PostEffectBase.h"

#include <cmath>
#include <set>

#include "events/ShaderEvent.h"
#include "platform/Clock.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace Platform;

void PostEffectBase::OnEnable() {
    CreateMaterial();
    m_isInitialized = true;
}
void PostEffectBase::OnDispose() { material = nullptr; }

Ref<Material> PostEffectBase::CreateMaterialFor(const char* shaderName) {
    auto shader = EngineCore::EngineCoreEvents::ShaderEvent::GetShaderByName(shaderName);
    if (shader && Device::Get().Supports(*shader)) return Make<Material>(shader);
    // Effects try again each frame, since the shader may be loaded later. Log each missing shader only once.
    static std::set<std::string> loggedShaders;
    if (loggedShaders.insert(shaderName).second)
        DebugUtil::LogError("no shader ", shaderName, " that this device supports: skipping its effect");
    return {};
}
void PostEffectBase::CreateMaterial() {
    if (!material) material = CreateMaterialFor(m_shaderName);
}

// Without a usable shader, copies the image unchanged and returns true.
bool PostEffectBase::EarlyOutIfNotSupported(RenderTexture& source, RenderTexture* destination) {
    CreateMaterial();
    if (!material) Device::Get().Blit(source, destination);
    return !material;
}
void PostEffectBase::PreProcess(RenderTexture& source, RenderTexture* destination) {
    if (!EarlyOutIfNotSupported(source, destination)) Draw(source, destination);
}
void PostEffectBase::Blit(const Texture& from, RenderTexture* to, int pass) const {
    Device::Get().Blit(from, to, material.Get(), pass);
}

// Restarts at 1000 s, since large floats are too imprecise for smooth animations.
float PostEffectBase::LoopedTime() { return static_cast<float>(std::fmod(Clock::Time(), 1000)); }

}  // namespace QuarinGame
