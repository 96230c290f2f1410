#pragma once
#include "platform/render/Renderer.h"

namespace Platform {

// Clips the particles below its parent to a rectangle. The rectangle is one unit wide and high,
// times the scale of its object. Of nested masks, only the innermost one applies.
class SpriteMask final : public Component {
public:
    Ref<Sprite> sprite;  // has no effect yet: the mask is always a rectangle

    // Returns the matrix from world space to the mask, whose corners are at -0.5 and 0.5.
    // Null if no mask clips the object.
    static const Matrix* ClipMatrixOf(const SceneObject& object);
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Matrix m_toMask{1};
};

}  // namespace Platform
