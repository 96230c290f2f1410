#pragma once
#include <array>
#include <string>
#include <vector>

#include "events/SafeAction.h"
#include "game/city/BigWorldBuild.h"

namespace QuarinGame {

// Day, dusk and night over the city. A whole day takes 24 minutes. The first third of each period fades into
// the look of the next one.
class BigWorldDayNightSystem final : public Platform::Object {
public:
    explicit BigWorldDayNightSystem(const CityMaterials& materials);
    void LoadLightTex(const SafeAction<>& loadOver);
    void OnDestory();

private:
    void OnLightmap(const std::string& name, const Platform::Ref<Platform::Object>& asset);
    void RunDayNight();

    const CityMaterials& m_allMat;
    std::array<Platform::Ref<Platform::Texture>, 3> m_LightTex;  // of the periods
    size_t currentLightTexTotal = 0;
    SafeAction<> m_LoadLightTexOver;
    float m_curSecond;  // of the 14400 units of a day
    int m_lastIndex = -1;
    Platform::Weak<Platform::SceneObject> m_yeWanParticle;  // the lights of the night
};

// Colours an effect of the city by the hour.
class BigWorldDayNightParticle final : public Platform::Component {
public:
    std::vector<Platform::Colour> m_color;  // one for each period
    void VisitFields(Platform::FieldVisitor& fields) override { fields("m_color", m_color); }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnReflashTime(int32_t period, float share);
};

}  // namespace QuarinGame
