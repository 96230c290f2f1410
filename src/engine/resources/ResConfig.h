#pragma once
#include "events/SafeAction.h"
#include "platform/Component.h"

namespace EngineCore {

// On a prefab, or somewhere below: how its copies and its bundle are kept, and how long an effect lasts.
class ResConfig final : public Platform::Component {
public:
    bool AutoDestory = false;          // counts LifeTime down
    bool ReleaseOnLevelLoaded = true;  // false: it stays when a scene is left
    float LifeTime = 2;                // seconds
    bool Paused = false;
    // An asset whose material the object's particles take. Until it is there, the object is hidden; then this
    // component goes.
    std::string ParticleMaterialName;
    SafeAction<> OnDestroyHandler;  // the time is over

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Awake() override;
    void Start() override;
    void Update() override;

private:
    void OnMaterial(const std::string& name, const Platform::Ref<Platform::Object>& asset);
};

}  // namespace EngineCore
