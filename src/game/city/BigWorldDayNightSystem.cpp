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

// The city's lighting is a cycle of 24 minutes with three periods: day, dusk and night. Each is named after
// the look with which it begins. In its first third, it fades to the look of the next period, and then keeps
// that. So "dusk" mostly looks like night.
//
// Times are in steps of 0.1 s, even if their names speak of seconds or hours.
constexpr float m_dayTotalSecond = 14400;          // the whole cycle
constexpr float m_dayHour = m_dayTotalSecond / 3;  // a period
constexpr float fadeLength = m_dayHour / 3;        // the fade at the beginning of a period

// The local time only decides where the cycle starts: at its beginning at midnight, in its middle at noon.
constexpr float m_daySpeed = 86400 / m_dayTotalSecond;  // seconds of local time per step

// The lightmaps of dusk and night. That of the day comes with the scene.
static const std::array<std::string, 2> m_LightTexPath{"Lightmap-0_comp_light_dusk.exr",
                                                       "Lightmap-0_comp_light_night.exr"};

static constexpr const char* nightLightsTag = "sceneYeWan";  // "ye wan" means night

BigWorldDayNightSystem::BigWorldDayNightSystem(const CityMaterials& materials)
    : m_allMat(materials),
      m_curSecond(static_cast<float>(CommonTools::GetCurrentTimeSecond()) / m_daySpeed),
      m_yeWanParticle(Scenes::FindWithTag(nightLightsTag)) {}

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
            material->SetTexture("_NightTex", m_LightTex[(period + 1) % 3]);  // the next period's lightmap
    }
    float fade = std::min(std::fmod(m_curSecond, m_dayHour) / fadeLength, 1.0f);
    // Looks again for night lights that were missing or inactive when the constructor ran.
    if (!m_yeWanParticle) m_yeWanParticle = Scenes::FindWithTag(nightLightsTag);
    // They are on while the city fully looks like night, which is after the fade of period 1 (dusk).
    if (m_yeWanParticle) m_yeWanParticle->SetActive(period == 1 && fade >= 1);
    BigWorld_Event::OnReflashTime(period, fade);
    for (auto& [name, material] : m_allMat) material->SetFloat("_lerp", fade);
}

// Tints an effect in the city, such as gulls, by the time of day. m_color has a tint for each period.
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
