#include "platform/canvas/Mask.h"

#include <algorithm>

#include "platform/SceneObject.h"
#include "platform/canvas/Canvas.h"

namespace Platform {

REGISTER_COMPONENT(Mask)

void Mask::OnEnable() { Canvas::MarkTreeDirty(*Owner()); }
void Mask::OnDisable() { Canvas::MarkTreeDirty(*Owner()); }

int Mask::Depth(const SceneObject& object) {
    int depth = 0;  // number of masks that clip the object
    for (auto* o = &object; o; o = o->Parent().Get()) {
        // A mask doesn't clip the graphic on its own object.
        if (auto* mask = o->Get<Mask>().Get(); mask && mask->IsActive() && o != &object) ++depth;
        // A canvas with overrideSorting is drawn by itself: masks on its ancestors don't clip it.
        if (auto* canvas = o->Get<Canvas>().Get(); canvas && canvas->IsActive() && canvas->overrideSorting)
            break;
    }
    return std::min(depth, maxDepth);
}

void Mask::VisitFields(FieldVisitor& fields) { fields("showGraphic", showGraphic); }

namespace {
// Particles that are clipped by masks get a copy of their material. It looks the same, but tells the canvas
// the number of masks: see DepthOf().
struct Variant {
    Ref<Material> original, copy;
    int maskDepth = 0;  // number of masks
    int users = 0;      // reference count
};
std::vector<Variant> variants;
}  // namespace

Ref<Material> MaskedMaterials::Take(const Ref<Material>& original, int maskDepth) {
    if (!original || maskDepth <= 0) return original;  // not clipped: needs no copy
    for (auto& v : variants)
        if (v.original == original && v.maskDepth == maskDepth) {
            ++v.users;
            return v.copy;
        }
    return variants.emplace_back(original, Material::Copy(*original), maskDepth, /*users=*/1).copy;
}

// Ignores originals, which Take() returns if there is no mask.
void MaskedMaterials::GiveBack(const Ref<Material>& material) {
    std::erase_if(variants, [&](auto& v) { return v.copy == material && --v.users == 0; });
}

int MaskedMaterials::DepthOf(const Material* material) {
    for (auto& v : variants)
        if (v.copy.Raw() == material) return v.maskDepth;
    return 0;
}

}  // namespace Platform
