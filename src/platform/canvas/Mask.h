#pragma once
#include "platform/canvas/Graphic.h"

namespace Platform {

// Clips all descendants of its object to the shape of the graphic on the same object.
class Mask final : public Component {
public:
    bool showGraphic = true;

    // Number of masks that clip an object, up to the nearest canvas with overrideSorting.
    static int Depth(const SceneObject& object);
    static constexpr int maxDepth = 8;  // one stencil bit per nested mask; deeper ones don't clip

    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

// Copies of materials that are clipped by masks. They are reference-counted: call GiveBack() once per Take().
class MaskedMaterials {
public:
    static Ref<Material> Take(const Ref<Material>& original, int maskDepth);
    static void GiveBack(const Ref<Material>& material);
    static int DepthOf(const Material* material);  // 0 if it isn't such a copy
};

}  // namespace Platform
