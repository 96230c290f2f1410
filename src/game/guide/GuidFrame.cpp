#include "game/guide/GuidFrame.h"

#include "platform/SceneObject.h"

namespace QuarinGame {

using namespace Platform;

void GuidFrame::VisitFields(FieldVisitor& fields) {
    fields("size", size);
    fields("isTall", isTall);
}
REGISTER_COMPONENT(GuidFrame)

void GuidFrame::ConvertScaleToSize() {
    auto parentToWorld = Owner()->Parent()->GetTransform()->LocalToWorld();
    Vec2 scale(glm::length(Vec3(parentToWorld[0])), glm::length(Vec3(parentToWorld[1])));
    if (scale.x <= 0 || scale.y <= 0) return;
    Vec2 hole = size * scale;
    GetRect()->SetSize(isTall ? Vec2(hole.y, hole.x) : hole);
    GetTransform()->SetLocalScale({1 / scale.x, 1 / scale.y, 1});
}

}  // namespace QuarinGame
