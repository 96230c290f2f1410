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

// The city has three looks: day, dusk and night. Its lighting is a cycle of 24 minutes with three periods.
// Each period fades from one look to the next in its first third, and then keeps the new look:
//   period 0 fades from day to dusk;
//   period 1 fades from dusk to night;
//   period 2 fades from night to day.
// Times are in steps of 0.1 s, even if their names speak of seconds or hours.
constexpr float m_dayTotalSecond = 14400;          // the whole cycle
constexpr float m_dayHour = m_dayTotalSecond / 3;  // a period
constexpr float fadeLength = m_dayHour / 3;        // the fade at the beginning of a period

// The local time only decides where the cycle starts: with period 0 at midnight, 1 at 8:00 and 2 at 16:00. So
// the looks don't match the clock: at midnight, the city starts in daylight.
static float StartStep() {
    constexpr float m_daySpeed = 86400 / m_dayTotalSecond;  // converts seconds since midnight to steps
    return static_cast<float>(CommonTools::GetCurrentTimeSecond()) / m_daySpeed;
}

// The lightmaps of dusk and night. That of the day comes with the scene.
static const std::array<std::string, 2> m_LightTexPath{"Lightmap-0_comp_light_dusk.exr",
                                                       "Lightmap-0_comp_light_night.exr"};

static constexpr const char* nightLightsTag = "sceneYeWan";  // "ye wan" means night

BigWorldDayNightSystem::BigWorldDayNightSystem(const CityMaterials& materials)
    : m_allMat(materials), m_curSecond(StartStep()), m_yeWanParticle(Scenes::FindWithTag(nightLightsTag)) {}

void BigWorldDayNightSystem::LoadLightTex(const SafeAction<>& loadOver) {
    m_LoadLightTexOver = loadOver;
    m_LightTex[0] = Lightmap::Get();
    if (!m_LightTex[0]) DebugUtil::LogError("lightmap error");
    for (auto& path : m_LightTexPath)
        GetAssetEvent(path, Bind<&BigWorldDayNightSystem::OnLightmap>(this),
                      EngineCore::LoadPriority::Default);
}
void BigWorldDayNightSystem::OnLightmap(const std::string& name, const Ref<Object>& asset) {
    auto path = std::find(m_LightTexPath.begin(), m_LightTexPath.end(), name);
    m_LightTex[path - m_LightTexPath.begin() + 1] = dynamic_cast<Texture*>(asset.Get());  // [0] is the day's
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
    Retire();  // From now on, callbacks skip this object.
}

void BigWorldDayNightSystem::RunDayNight() {
    m_curSecond = std::fmod(m_curSecond + 1, m_dayTotalSecond);
    int period = static_cast<int>(m_curSecond / m_dayHour);
    if (period != m_lastIndex && m_LightTex[period]) {
        Lightmap::Set(m_LightTex[period]);
        m_lastIndex = period;
        for (auto& [name, material] : m_allMat)
            material->SetTexture("_NightTex", m_LightTex[(period + 1) % 3]);  // the look to which it fades
    }
    float fade = std::min(std::fmod(m_curSecond, m_dayHour) / fadeLength, 1.0f);
    // Searches again for night lights that were missing or inactive when the constructor ran.
    if (!m_yeWanParticle) m_yeWanParticle = Scenes::FindWithTag(nightLightsTag);
    bool isFullNight = period == 1 && fade >= 1;
    if (m_yeWanParticle) m_yeWanParticle->SetActive(isFullNight);
    BigWorld_Event::OnReflashTime(period, fade);
    for (auto& [name, material] : m_allMat) material->SetFloat("_lerp", fade);
}

// Tints an effect in the city, such as gulls. m_color has a tint for each look: day, dusk and night.
REGISTER_COMPONENT(BigWorldDayNightParticle)

void BigWorldDayNightParticle::OnEnable() {
    if (!m_color.empty())
        BigWorld_Event::OnReflashTime += Bind<&BigWorldDayNightParticle::OnReflashTime>(this);
}
void BigWorldDayNightParticle::OnDisable() {
    BigWorld_Event::OnReflashTime -= Bind<&BigWorldDayNightParticle::OnReflashTime>(this);
}
void BigWorldDayNightParticle::OnReflashTime(int32_t period, float fade) {
    auto renderer = Get<Renderer>();
    auto material = renderer ? renderer->SharedMaterial() : Ref<Material>();
    if (!material) return;
    material->SetColour("_TintColor", m_color[period % m_color.size()]);
    material->SetColour("_NextColor", m_color[(period + 1) % m_color.size()]);
    material->SetFloat("_lerp", fade);
}

}  // namespace QuarinGame
