#pragma once
#include "events/SafeAction.h"
#include "platform/Component.h"

namespace EngineCore {

// Settings of a prefab: whether it stays in memory between scenes, and how long an effect lasts. Can
// be on the prefab or a descendant.
class ResConfig final : public Platform::Component {
public:
    bool AutoDestory = false;          // whether LifeTime counts down
    bool ReleaseOnLevelLoaded = true;  // whether the cache may drop the prefab's bundle when a scene ends
    float LifeTime = 2;                // in seconds
    bool Paused = false;
    // Name of an asset with the material for the object's particles; can be empty. The object is inactive
    // until that asset has loaded; then this component removes itself.
    std::string ParticleMaterialName;
    SafeAction<> OnDestroyHandler;  // called when LifeTime has run out

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Awake() override;
    void Start() override;
    void Update() override;

private:
    void OnMaterialPrefab(const std::string& name, const Platform::Ref<Platform::Object>& asset);
};

}  // namespace EngineCore
