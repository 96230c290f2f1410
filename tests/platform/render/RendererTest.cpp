#include "platform/render/Renderer.h"

#include <gtest/gtest.h>

#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"
#include "platform/render/Device.h"
#include "support/ErrorLines.h"

using namespace Platform;

TEST(Renderer, OwnMaterialIsACopyOfTheSharedOne) {
    auto shared = Make<Material>(Shader::Find("UI/Default"));
    auto one = SceneObject::Create("one")->Add<MeshRenderer>(),
         two = SceneObject::Create("two")->Add<MeshRenderer>();
    EXPECT_FALSE(one->OwnMaterial()) << "must be null without a material to copy";
    one->SetSharedMaterial(shared);
    two->SetSharedMaterial(shared);
    auto copy = one->OwnMaterial();
    EXPECT_NE(copy, shared);
    EXPECT_EQ(one->OwnMaterial(), copy) << "the copy must be reused";
    EXPECT_EQ(two->SharedMaterial(), shared) << "other renderers must keep the shared material";
    one->SetSharedMaterial(shared);
    EXPECT_EQ(one->SharedMaterial(), shared) << "must replace the copy";
}

TEST(Renderer, DrawsACubeIfTheMeshIsMissing) {
    SceneObject::Create("camera")->Add<Camera>();
    auto renderer = SceneObject::Create("incomplete")->Add<MeshRenderer>();
    renderer->GetTransform()->SetPosition({0, 0, 5});
    ExpectErrorLine("incomplete: no mesh");
    FrameLoop::RunFrame();
    FrameLoop::RunFrame();  // must not log the error again
    EXPECT_EQ(Device::Get().frame.draws, 1);
}
