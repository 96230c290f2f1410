#include "platform/render/SpriteMask.h"

#include "platform/SceneObject.h"

namespace Platform {

static std::vector<SpriteMask*> active;

void SpriteMask::OnEnable() { active.push_back(this); }
void SpriteMask::OnDisable() { std::erase(active, this); }

const Matrix* SpriteMask::ClipMatrixOf(const SceneObject& object) {
    SpriteMask* nearest = nullptr;  // the innermost one whose parent contains the object
    for (auto* mask : active) {
        auto* parent = mask->Owner()->Parent().Get();
        if (!parent || !object.IsPartOf(parent)) continue;
        if (!nearest || parent->IsPartOf(nearest->Owner()->Parent().Get())) nearest = mask;
    }
    if (!nearest) return nullptr;
    nearest->m_toMask = glm::inverse(nearest->GetTransform()->LocalToWorld());
    return &nearest->m_toMask;
}

void SpriteMask::VisitFields(FieldVisitor& fields) { fields("sprite", sprite); }
REGISTER_COMPONENT(SpriteMask)

}  // namespace Platform
