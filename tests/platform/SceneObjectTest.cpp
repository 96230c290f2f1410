#include "platform/SceneObject.h"

#include <gtest/gtest.h>

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "support/ErrorLines.h"

using namespace Platform;

namespace {

std::string hookLog;  // "component.hook", in the order of the calls

struct HookRecorder : Component {
    std::string name = "?";
    Weak<SceneObject> target;
    std::vector<int> numbers;
    std::function<void(HookRecorder&)> inUpdate;

    void VisitFields(FieldVisitor& fields) override {
        fields("name", name);
        fields("target", target);
        fields("numbers", numbers);
    }
    void Awake() override { hookLog += name + ".awake "; }
    void OnEnable() override { hookLog += name + ".enable "; }
    void Start() override { hookLog += name + ".start "; }
    void Update() override {
        hookLog += name + ".update ";
        if (inUpdate) inUpdate(*this);
    }
    void LateUpdate() override { hookLog += name + ".late "; }
    void OnDisable() override { hookLog += name + ".disable "; }
    void OnDestroy() override { hookLog += name + ".destroy "; }
};
REGISTER_COMPONENT(HookRecorder)

// Returns the log and clears it.
std::string TakeLog() { return std::exchange(hookLog, ""); }

Weak<HookRecorder> AddRecorder(SceneObject& object, std::string name) {
    auto recorder = Make<HookRecorder>();
    recorder->name = std::move(name);
    object.Add(recorder);
    return recorder;
}

TEST(SceneObject, RunsHooksInOrder) {
    auto parent = SceneObject::Create("parent");
    auto child = SceneObject::Create("child", parent.Get());
    parent->SetActive(false);
    AddRecorder(*child, "c");
    AddRecorder(*parent, "a");
    auto b = AddRecorder(*parent, "b");
    b->SetEnabled(false);
    EXPECT_EQ(TakeLog(), "");

    parent->SetActive(true);
    EXPECT_EQ(TakeLog(), "a.awake a.enable b.awake c.awake c.enable ") << "Awake must run even if disabled";
    FrameLoop::RunFrame();
    EXPECT_EQ(TakeLog(), "a.start c.start a.update c.update a.late c.late ");
    b->SetEnabled(true);
    FrameLoop::RunFrame();
    EXPECT_EQ(TakeLog(), "b.enable b.start a.update c.update b.update a.late c.late b.late ");

    Destroy(parent);
    EXPECT_TRUE(child) << "must exist until the end of the frame";
    FrameLoop::RunFrame();
    EXPECT_FALSE(child);
    EXPECT_EQ(TakeLog(),
              "a.update c.update b.update a.late c.late b.late a.disable b.disable c.disable "
              "a.destroy b.destroy c.destroy ");
}

TEST(SceneObject, ComponentMayDestroyItselfInItsOwnHook) {
    auto object = SceneObject::Create("object");
    auto a = AddRecorder(*object, "a");
    AddRecorder(*object, "b");
    a->inUpdate = [](HookRecorder& self) { DestroyNow(&self); };
    FrameLoop::RunFrame();  // destroys a
    TakeLog();
    FrameLoop::RunFrame();
    EXPECT_EQ(TakeLog(), "b.update b.late ");
    EXPECT_FALSE(a);
}

TEST(SceneObject, LogsExceptionsOfHooksAndContinues) {
    auto object = SceneObject::Create("lamp");
    AddRecorder(*object, "a")->inUpdate = [](HookRecorder&) { throw std::runtime_error("burnt out"); };
    AddRecorder(*object, "b");
    ExpectErrorLine("lamp: burnt out");
    FrameLoop::RunFrame();
    EXPECT_EQ(TakeLog(),
              "a.awake a.enable b.awake b.enable a.start b.start a.update b.update a.late b.late ");
}

TEST(SceneObject, CopiesFieldsAndReferencesWithinTheTree) {
    auto original = SceneObject::CreateTemplate("row", /*hasRect=*/true);
    auto inner = SceneObject::CreateTemplate("inner", /*hasRect=*/true);
    inner->SetParent(original.Get());
    original->GetRect()->SetSizeDelta({300, 40});
    auto recorder = AddRecorder(*original, "d");
    recorder->target = inner;
    recorder->numbers = {3, 1, 4};
    EXPECT_EQ(TakeLog(), "") << "no hooks must run on a template";

    auto copy = Instantiate(*original);
    EXPECT_EQ(TakeLog(), "d.awake d.enable ");
    EXPECT_EQ(copy->Name(), "row(Clone)");
    EXPECT_EQ(copy->GetRect()->Size(), Vec2(300, 40));
    EXPECT_EQ(copy->Get<HookRecorder>()->target, copy->Find("inner"));
    EXPECT_EQ(copy->Get<HookRecorder>()->numbers, (std::vector{3, 1, 4}));
}

TEST(SceneObject, FindsInactiveObjectsOnlyThroughTheirParent) {
    auto root = SceneObject::Create("root");
    auto hidden = SceneObject::Create("Toggle (1)", root.Get());
    AddRecorder(*hidden, "h");
    hidden->SetActive(false);
    EXPECT_EQ(root->Find("Toggle (1)"), hidden);
    EXPECT_FALSE(root->Find("Toggle")) << "must compare the whole name";
    EXPECT_TRUE(root->GetBelow<HookRecorder>());
    EXPECT_FALSE(root->GetBelow<HookRecorder>(/*includeInactive=*/false));
    EXPECT_FALSE(Scenes::FindFirst<HookRecorder>());
    EXPECT_FALSE(Scenes::FindObject("Toggle (1)"));
}

TEST(SceneObject, DeactivatingEndsRoutines) {
    auto object = SceneObject::Create("object");
    auto recorder = AddRecorder(*object, "d");
    int steps = 0;
    recorder->StartRoutine([&] { return ++steps, true; });  // true: continue in the next frame
    EXPECT_EQ(steps, 1);
    FrameLoop::RunFrame();
    EXPECT_EQ(steps, 2);
    object->SetActive(false);
    object->SetActive(true);
    FrameLoop::RunFrame();
    EXPECT_EQ(steps, 2) << "activating the object again must not continue the routine";
}

TEST(Scenes, UnloadedSceneIsHiddenAtOnceAndDestroyedAfterTheFrame) {
    auto other = SceneObject::Create("other");  // in the first scene
    auto root = SceneObject::CreateTemplate("street", /*hasRect=*/false);
    Scenes::Add("town", {root});
    Scenes::SetActive("town");
    auto added = SceneObject::Create("lamp");  // in the active scene, so in "town"

    Scenes::Unload("town");
    Scenes::Unload("town");  // already unloading: ignored
    EXPECT_NE(Scenes::Active().name, "town");
    EXPECT_FALSE(Scenes::FindObject("street"));
    EXPECT_TRUE(root) << "must exist until the end of the frame";
    FrameLoop::RunFrame();
    EXPECT_FALSE(root);
    EXPECT_FALSE(added);
    EXPECT_TRUE(other);
}

TEST(Transform, UsesALeftHandedCoordinateSystem) {
    auto object = SceneObject::Create("object");
    auto t = object->GetTransform();
    t->SetEuler({0, 90, 0});
    EXPECT_TRUE(Near(t->Forward(), Vec3(1, 0, 0)));  // a positive yaw turns right
    t->SetEuler({90, 0, 0});
    EXPECT_TRUE(Near(t->Forward(), Vec3(0, -1, 0)));  // a positive pitch turns down
    t->SetEuler({20, 250, 30});
    EXPECT_LT(glm::distance(t->Euler(), Vec3(20, 250, 30)), 0.01f);
    t->LookAt({0, 0, -10});
    EXPECT_LT(glm::distance(t->Forward(), Vec3(0, 0, -1)), 0.001f);
}

TEST(Transform, CanKeepItsWorldPositionAndRotationInANewParent) {
    auto parent = SceneObject::Create("parent"), child = SceneObject::Create("child");
    parent->GetTransform()->SetEuler({20, 250, 30});
    child->GetTransform()->SetPosition({5, 6, 7});
    child->GetTransform()->SetEuler({0, 90, 0});
    child->SetParent(parent.Get(), /*keepWorld=*/true);
    EXPECT_LT(glm::distance(child->GetTransform()->Position(), Vec3(5, 6, 7)), 0.001f);
    EXPECT_LT(glm::distance(child->GetTransform()->Forward(), Vec3(1, 0, 0)), 0.001f);
}

TEST(RectTransform, IsUpToDateRightAfterAChange) {
    auto panel = SceneObject::CreateRect("panel");
    auto bar = SceneObject::CreateRect("bar", panel.Get());
    panel->GetRect()->SetSizeDelta({400, 200});
    auto rect = bar->GetRect();
    // The panel is centred on the origin. The bar lies 5 below its top edge, and is 20 narrower than the
    // panel.
    rect->SetAnchorMin({0, 1});
    rect->SetAnchorMax({1, 1});
    rect->SetPivot({0.5f, 1});
    rect->SetSizeDelta({-20, 30});
    rect->SetAnchoredPosition({0, -5});
    EXPECT_EQ(rect->Size(), Vec2(380, 30));
    constexpr size_t topLeft = 1;
    EXPECT_TRUE(Near(rect->WorldCorners()[topLeft], Vec3(-190, 95, 0)));
    panel->GetRect()->SetSizeDelta({500, 200});
    EXPECT_EQ(rect->Size(), Vec2(480, 30));
    EXPECT_TRUE(Near(rect->WorldCorners()[topLeft], Vec3(-240, 95, 0)));
    // The anchored position is relative to the middle of the panel's top edge, which is at (0, 100).
    rect->SetPosition({10, 20, 0});
    EXPECT_TRUE(Near(rect->AnchoredPosition(), Vec2(10, -80)));
}

}  // namespace
