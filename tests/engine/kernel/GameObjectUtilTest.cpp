#include "engine/kernel/GameObjectUtil.h"

#include <gtest/gtest.h>

using namespace EngineCore::GameObjectUtil;

namespace {

struct TestComponent : Platform::Component {};

TEST(GameObjectUtil, CreatesObjectsAndComponentsOnlyOnce) {
    auto root = SceneObject::Create("root");
    root->GetTransform()->SetPosition({1, 2, 3});
    auto child = FindOrAddGameobject(root, "child");
    EXPECT_EQ(child->Parent(), root);
    EXPECT_EQ(child->GetTransform()->Position(), Platform::Vec3(0));
    EXPECT_EQ(FindOrAddGameobject(root, "child"), child);

    auto component = GetOrAddComponent<TestComponent>(child);
    EXPECT_EQ(GetOrAddComponent<TestComponent>(child), component);
}

TEST(GameObjectUtil, SetLayerIncludesDescendants) {
    auto root = SceneObject::Create("root");
    auto leaf = SceneObject::Create("leaf", SceneObject::Create("child", root.Get()).Get());
    leaf->SetActive(false);
    SetLayer(root, 7);
    EXPECT_EQ(root->Layer(), 7);
    EXPECT_EQ(leaf->Layer(), 7);
}

}  // namespace
