#include "platform/render/BoxCollider.h"

#include <gtest/gtest.h>

#include "platform/SceneObject.h"
#include "platform/render/Renderer.h"

using namespace Platform;

namespace {
Ref<SceneObject> BoxAt(const char* name, const Vec3& position, const Vec3& size = Vec3(1)) {
    auto object = SceneObject::Create(name);
    object->GetTransform()->SetPosition(position);
    object->Add<BoxCollider>()->size = size;
    return object;
}
// The name of the first object that a ray hits; empty if there is none.
std::string HitFrom(const Vec3& origin, const Vec3& direction, LayerMask mask = {}) {
    auto hit = CastRay({origin, glm::normalize(direction)}, mask);
    return hit.object ? hit.object->Name() : "";
}
}  // namespace

TEST(BoxCollider, RaysHitTheNearestBox) {
    auto near = BoxAt("near", {0, 0, 5}), far = BoxAt("far", {0, 0, 9}, {4, 4, 0});
    far->SetLayer(LayerDefine::SceneTargetObjectLayer);
    EXPECT_EQ(HitFrom(Vec3(0), {0, 0, 1}), "near");
    EXPECT_FLOAT_EQ(CastRay(Ray()).distance, 4.5f);  // along the z axis, to the front of the box
    EXPECT_EQ(HitFrom(Vec3(0), {0, 0, -1}), "") << "boxes behind the origin of the ray must be ignored";
    EXPECT_EQ(HitFrom({0.9f, 0, 0}, {0, 0, 1}), "far")
        << "the ray must miss the near box and hit the far one, which has no depth";
    EXPECT_EQ(HitFrom(Vec3(0), {0, 0, 1}, {1u << LayerDefine::SceneTargetObjectLayer}), "far");

    near->GetTransform()->SetEuler({0, 0, 45});
    EXPECT_EQ(HitFrom({0.65f, 0, 0}, {0, 0, 1}), "near") << "a corner of the rotated box reaches this point";
    near->GetTransform()->SetLocalScale({0, 0, 0});
    EXPECT_EQ(HitFrom(Vec3(0), {0, 0, 1}), "far") << "boxes that are scaled to 0 must be ignored";
    far->SetActive(false);
    EXPECT_EQ(HitFrom(Vec3(0), {0, 0, 1}), "");
}

TEST(BoxCollider, TakesItsSizeFromTheRendererBesideIt) {
    auto object = SceneObject::Create("item");
    object->Add<MeshRenderer>()->SetMesh(Mesh::Quad(/*rect=*/{1, 1, 2, 4}, /*uv=*/{}, /*colour=*/{}));
    auto box = object->Add<BoxCollider>();
    EXPECT_TRUE(Near(box->centre, Vec3(2, 3, 0)));
    EXPECT_TRUE(Near(box->size, Vec3(2, 4, 0)));
}
