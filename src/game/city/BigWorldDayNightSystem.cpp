#include "game/city/BigWorldDayNightSystem.h"

#include <algorithm>
#include <cmath>

#include "client/services/CommonTools.h"
#include "engine/kernel/LoadPriority.h"
#include "engine/kernel/TimeModule.h"
#include "events/ResourceEvent.h"
#include "events/game/BigWorldEvents.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "platform/render/Lightmap.h"

namespace QuarinGame {

using namespace Platform;
using EngineCore::EngineCoreEvents::ResourceEvent::GetAssetEvent;
using EngineCore::EngineCoreEvents::ResourceEvent::ReleaseAssetEvent;
using namespace GameEvents;

constexpr float m_dayTotalSecond = 14400, m_dayHour = m_dayTotalSecond / 3, fade = m_dayHour / 3;  // in units
constexpr float m_daySpeed = 86400 / m_dayTotalSecond;  // real seconds per unit
static const std::array<std::string, 2> m_LightTexPath{"Lightmap-0_comp_light_dusk.exr",
                                                       "Lightmap-0_comp_light_night.exr"};

BigWorldDayNightSystem::BigWorldDayNightSystem(const CityMaterials& materials)
    : m_allMat(materials),
      m_curSecond(static_cast<float>(CommonTools::GetCurrentTimeSecond()) / m_daySpeed),
      m_yeWanParticle(Scenes::FindWithTag("sceneYeWan")) {}

void BigWorldDayNightSystem::LoadLightTex(const SafeAction<>& loadOver) {
    m_LoadLightTexOver = loadOver;
    m_LightTex[0] = Lightmap::Get();
    if (!m_LightTex[0]) DebugUtil::LogError("lightmap error");
    for (auto& path : m_LightTexPath)
        GetAssetEvent(path, Bind<&BigWorldDayNightSystem::OnLightmap>(this),
                      EngineCore::LoadPriority::Default);
}
void BigWorldDayNightSystem::OnLightmap(const std::string& name, const Ref<Object>& asset) {
    m_LightTex[1 + (std::find(m_LightTexPath.begin(), m_LightTexPath.end(), name) - m_LightTexPath.begin())] =
        dynamic_cast<Texture*>(asset.Get());
    if (++currentLightTexTotal < m_LightTexPath.size()) return;
    m_LoadLightTexOver();
    EngineCore::TimeModule::Instance().SetTimeInterval(Bind<&BigWorldDayNightSystem::RunDayNight>(this),
                                                       0.1f);
}

void BigWorldDayNightSystem::OnDestory() {
    EngineCore::TimeModule::Instance().RemoveTimeaction(Bind<&BigWorldDayNightSystem::RunDayNight>(this));
    for (size_t i = 0; i < m_LightTexPath.size(); ++i)
        if (m_LightTex[i + 1]) ReleaseAssetEvent(m_LightTexPath[i], m_LightTex[i + 1]);
    Lightmap::Set({});
    Retire();
}

void BigWorldDayNightSystem::RunDayNight() {
    m_curSecond = std::fmod(m_curSecond + 1, m_dayTotalSecond);
    int index = static_cast<int>(m_curSecond / m_dayHour);
    if (index != m_lastIndex && m_LightTex[index]) {
        Lightmap::Set(m_LightTex[index]);
        m_lastIndex = index;
        for (auto& [name, material] : m_allMat)
            material->SetTexture("_NightTex", m_LightTex[(index + 1) % 3]);
    }
    float share = std::fmod(m_curSecond, m_dayHour) / fade;
    if (!m_yeWanParticle) m_yeWanParticle = Scenes::FindWithTag("sceneYeWan");
    if (m_yeWanParticle) m_yeWanParticle->SetActive(index == 1 && share >= 1);
    share = std::min(share, 1.0f);
    BigWorld_Event::OnReflashTime(index, share);
    for (auto& [name, material] : m_allMat) material->SetFloat("_lerp", share);
}

REGISTER_COMPONENT(BigWorldDayNightParticle)

void BigWorldDayNightParticle::OnEnable() {
    if (!m_color.empty())
        BigWorld_Event::OnReflashTime += Bind<&BigWorldDayNightParticle::OnReflashTime>(this);
}
void BigWorldDayNightParticle::OnDisable() {
    BigWorld_Event::OnReflashTime -= Bind<&BigWorldDayNightParticle::OnReflashTime>(this);
}
void BigWorldDayNightParticle::OnReflashTime(int32_t index, float share) {
    auto renderer = Get<Renderer>();
    auto material = renderer ? renderer->SharedMaterial() : Ref<Material>();
    if (!material) return;
    material->SetColour("_TintColor", m_color[index % m_color.size()]);
    material->SetColour("_NextColor", m_color[(index + 1) % m_color.size()]);
    material->SetFloat("_lerp", share);
}

}  // namespace QuarinGame
