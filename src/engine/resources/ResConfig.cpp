#include "engine/resources/ResConfig.h"

namespace EngineCore {

void ResConfig::VisitFields(Platform::FieldVisitor& fields) {
    fields("AutoDestory", AutoDestory);
    fields("ReleaseOnLevelLoaded", ReleaseOnLevelLoaded);
    fields("LifeTime", LifeTime);
    fields("Paused", Paused);
    fields("ParticleMaterialName", ParticleMaterialName);
}
REGISTER_COMPONENT(ResConfig)

}  // namespace EngineCore
