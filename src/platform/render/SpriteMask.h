#pragma once
#include "platform/render/Renderer.h"

namespace Platform {

// A window of one unit, times its object's scale: particles below its parent show only within it.
class SpriteMask final : public Component {
public:
    Ref<Sprite> sprite;  // whose shape it has: a rectangle, whatever the picture

    // From the world into the window, whose corners lie at -0.5 and 0.5; none where nothing cuts.
    static const Matrix* Around(const SceneObject& object);
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    mutable Matrix m_toMask{1};
};

}  // namespace Platform
