#pragma once
#include <array>
#include <string>
#include <vector>

#include "events/SafeAction.h"
#include "game/city/BigWorldBuild.h"

namespace QuarinGame {

// The city's lighting, a cycle of day, dusk and night that takes 24 minutes. The first third of each period
// fades into the look of the next one.
class BigWorldDayNightSystem final : public Platform::Object {
public:
    explicit BigWorldDayNightSystem(const CityMaterials& materials);
    void LoadLightTex(const SafeAction<>& loadOver);
    void OnDestory();

private:
    void OnLightmap(const std::string& name, const Platform::Ref<Platform::Object>& asset);
    void RunDayNight();

    const CityMaterials& m_allMat;
    std::array<Platform::Ref<Platform::Texture>, 3> m_LightTex;  // lightmaps of day, dusk and night
    size_t currentLightTexTotal = 0;
    SafeAction<> m_LoadLightTexOver;
    float m_curSecond;  // time of day, in units from 0 to 14400
    int m_lastIndex = -1;
    Platform::Weak<Platform::SceneObject> m_yeWanParticle;  // only visible at night
};

// Sets the colour of an effect in the city by the time of day.
class BigWorldDayNightParticle final : public Platform::Component {
public:
    std::vector<Platform::Colour> m_color;  // one per period
    void VisitFields(Platform::FieldVisitor& fields) override { fields("m_color", m_color); }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnReflashTime(int32_t period, float share);
};

}  // namespace QuarinGame
