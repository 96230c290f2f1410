#pragma once
#include "platform/canvas/Graphic.h"

namespace Platform {

// Cuts everything below it to the shape of the graphic beside it.
class Mask final : public Component {
public:
    bool showGraphic = true;

    // The number of masks between an object and the nearest canvas that sorts by itself.
    static int Depth(const SceneObject& object);
    static constexpr int deepest = 8;  // masks within masks; more don't cut

    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

// Variants of materials that draw only within masks. Shared: whoever takes one gives it back.
class MaskedMaterials {
public:
    static Ref<Material> Take(const Ref<Material>& original, int maskDepth);
    static void GiveBack(const Ref<Material>& variant);
    static int DepthOf(const Material* material);  // 0 for every other material
};

}  // namespace Platform
