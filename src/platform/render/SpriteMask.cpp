#include "platform/render/SpriteMask.h"

#include "platform/SceneObject.h"

namespace Platform {

static std::vector<SpriteMask*> active;

void SpriteMask::OnEnable() { active.push_back(this); }
void SpriteMask::OnDisable() { std::erase(active, this); }

const Matrix* SpriteMask::ClipMatrixOf(const SceneObject& object) {
    for (auto* mask : active) {
        auto* parent = mask->Owner()->Parent().Get();
        if (!parent || !object.IsPartOf(parent)) continue;
        mask->m_toMask = glm::inverse(mask->GetTransform()->LocalToWorld());
        return &mask->m_toMask;
    }
    return nullptr;
}

void SpriteMask::VisitFields(FieldVisitor& fields) { fields("sprite", sprite); }
REGISTER_COMPONENT(SpriteMask)

}  // namespace Platform
