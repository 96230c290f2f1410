#pragma once
#include <array>
#include <string>
#include <vector>

#include "events/SafeAction.h"
#include "game/city/BigWorldBuild.h"

namespace QuarinGame {

// The city's lighting: a cycle of 24 minutes with three periods. Period 0 fades from the look of day to that
// of dusk, 1 from dusk to night, and 2 from night to day. The fade takes a third of the period.
class BigWorldDayNightSystem final : public Platform::Object {
public:
    explicit BigWorldDayNightSystem(const CityMaterials& materials);
    void LoadLightTex(const SafeAction<>& loadOver);  // loads the lightmaps, then starts the cycle
    void OnDestory();                                 // stops the cycle and releases the lightmaps

private:
    void OnLightmap(const std::string& name, const Platform::Ref<Platform::Object>& asset);
    void RunDayNight();  // advances the cycle by 0.1 s

    const CityMaterials& m_allMat;                               // all materials of the city
    std::array<Platform::Ref<Platform::Texture>, 3> m_LightTex;  // lightmaps of day, dusk and night
    size_t currentLightTexTotal = 0;                             // number of completed requests for lightmaps
    SafeAction<> m_LoadLightTexOver;                             // called when the lightmaps are loaded
    // Position in the cycle, from 0 to 14400. Increases by 1 every 0.1 s, so it doesn't count seconds.
    float m_curSecond;
    int m_lastIndex = -1;  // period of the current lightmap; -1: none is set yet
    Platform::Weak<Platform::SceneObject> m_yeWanParticle;  // lights that are only visible at night
};

// On an effect in the city: tints it by the look of the city.
class BigWorldDayNightParticle final : public Platform::Component {
public:
    std::vector<Platform::Colour> m_color;  // for day, dusk and night
    void VisitFields(Platform::FieldVisitor& fields) override { fields("m_color", m_color); }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnReflashTime(int32_t period, float fade);  // fade: from 0 to 1, towards the next look
};

}  // namespace QuarinGame
