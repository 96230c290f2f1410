#include "engine/resources/ResConfig.h"

#include "engine/kernel/LoadPriority.h"
#include "events/ResourceEvent.h"
#include "platform/Clock.h"
#include "platform/SceneObject.h"
#include "platform/render/ParticleSystem.h"

namespace EngineCore {

using namespace Platform;
using namespace EngineCoreEvents;

// With a ParticleMaterialName, the component gives that material to the object's particles and then removes
// itself. Otherwise, if AutoDestory is set, it calls OnDestroyHandler when LifeTime has run out.
void ResConfig::Awake() {
    if (ParticleMaterialName.empty()) return;
    Owner()->SetActive(false);  // until the material has loaded
    ResourceEvent::GetAssetEvent(ParticleMaterialName, Bind<&ResConfig::OnMaterialPrefab>(this),
                                 LoadPriority::Default);
}

// The asset is a prefab whose renderer has the material. Without the prefab, the object stays inactive.
void ResConfig::OnMaterialPrefab(const std::string& name, const Ref<Object>& asset) {
    if (auto* prefab = dynamic_cast<SceneObject*>(asset.Get())) {
        auto particles = Owner()->Get<ParticleSystem>();
        auto renderer = prefab->Get<Renderer>();
        if (particles && renderer) particles->SetSharedMaterial(renderer->SharedMaterial());
        Owner()->SetActive(true);
    }
    if (asset) ResourceEvent::ReleaseAssetEvent(name, asset);
    Destroy(this);
}

void ResConfig::Start() {
    if (LifeTime < 0) AutoDestory = false;  // A negative time means unlimited.
}

// AutoDestory (sic) destroys nothing. It makes LifeTime count down.
void ResConfig::Update() {
    if (!AutoDestory) return StopUpdates();
    if (!Paused) LifeTime -= Clock::Delta();
    if (LifeTime >= 0) return;
    StopUpdates();
    OnDestroyHandler();
}

void ResConfig::VisitFields(FieldVisitor& fields) {
    fields("AutoDestory", AutoDestory);
    fields("ReleaseOnLevelLoaded", ReleaseOnLevelLoaded);  // lets the cache drop the prefab after a scene
    fields("LifeTime", LifeTime);
    fields("Paused", Paused);
    fields("ParticleMaterialName", ParticleMaterialName);
}
REGISTER_COMPONENT(ResConfig)

}  // namespace EngineCore
