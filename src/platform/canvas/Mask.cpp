#include "platform/canvas/Mask.h"

#include <algorithm>

#include "platform/SceneObject.h"
#include "platform/canvas/Canvas.h"

namespace Platform {

REGISTER_COMPONENT(Mask)

void Mask::OnEnable() { Canvas::MarkTreeDirty(*Owner()); }
void Mask::OnDisable() { OnEnable(); }

int Mask::Depth(const SceneObject& object) {
    int depth = 0;
    for (auto* o = &object; o; o = o->Parent().Get()) {
        if (auto* mask = o->Get<Mask>().Get(); mask && mask->IsActive() && o != &object) ++depth;
        if (auto* canvas = o->Get<Canvas>().Get(); canvas && canvas->IsActive() && canvas->overrideSorting)
            break;
    }
    return std::min(depth, deepest);
}

void Mask::VisitFields(FieldVisitor& fields) { fields("showGraphic", showGraphic); }

namespace {
struct Variant {
    Ref<Material> original, masked;
    int depth = 0, users = 0;
};
std::vector<Variant> variants;
}  // namespace

Ref<Material> MaskedMaterials::Take(const Ref<Material>& original, int maskDepth) {
    if (!original || maskDepth <= 0) return original;
    for (auto& v : variants)
        if (v.original == original && v.depth == maskDepth) {
            ++v.users;
            return v.masked;
        }
    return variants.emplace_back(original, Material::Copy(*original), maskDepth, 1).masked;
}

void MaskedMaterials::GiveBack(const Ref<Material>& variant) {
    std::erase_if(variants, [&](auto& v) { return v.masked == variant && --v.users == 0; });
}

int MaskedMaterials::DepthOf(const Material* material) {
    for (auto& v : variants)
        if (v.masked.Raw() == material) return v.depth;
    return 0;
}

}  // namespace Platform
