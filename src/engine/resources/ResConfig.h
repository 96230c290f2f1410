#pragma once
#include "platform/Component.h"

namespace EngineCore {

// On a prefab, or somewhere below: how its copies and its bundle are kept.
class ResConfig final : public Platform::Component {
public:
    bool AutoDestory = false;
    bool ReleaseOnLevelLoaded = true;  // false: it stays when a scene is left
    float LifeTime = 2;                // seconds
    bool Paused = false;
    std::string ParticleMaterialName;

    void VisitFields(Platform::FieldVisitor& fields) override;
};

}  // namespace EngineCore
