#include "ui/toolkit/Helpers.h"

#include <gtest/gtest.h>

#include "platform/assets/Prefab.h"
#include "platform/pointer/InputField.h"
#include "platform/render/Device.h"
#include "support/Stage.h"
#include "ui/toolkit/ButtonEffects.h"
#include "ui/toolkit/ParticleEffects.h"

using namespace Platform;
using namespace KXGUI;

namespace {

// Builds a prefab that uses no assets.
Ref<SceneObject> Build(const char* json) { return BuildPrefab(*ParseSourceJson("test", json), /*find=*/{}); }

// On a label, TextMutilLanguage (sic) replaces a key, such as "door", by the localized text.
TEST(TextMutilLanguageTest, LocalizesOnlyTheTextOfThePrefab) {
    Stage stage;
    TextOfKey = Bind([](const std::string& key) { return key == "door" ? "Tür" : key; });
    // Each \r is removed, since prefabs can contain Windows line breaks (\r\n). "Who knocks?" is no key.
    for (auto [text, shown] : {std::pair{"door\r", "Tür"}, {"Who\r\n knocks?", "Who\n knocks?"}}) {
        auto label = SceneObject::CreateTemplate("label", /*hasRect=*/true);  // outside the scene
        label->Add<Text>()->SetText(text);
        label->Add<TextMutilLanguage>();
        label->JoinScene();  // localizes the text
        EXPECT_EQ(label->Get<Text>()->GetText(), shown);
        label->Get<Text>()->SetText("door");  // set after the label was created, so it isn't localized
        stage.Frame();
        EXPECT_EQ(label->Get<Text>()->GetText(), "door");
    }
}

TEST(InputFieldPlaceTest, HidesThePlaceholderWhileTheFieldIsSelectedOrFilled) {
    Stage stage;
    auto object = Instantiate(*Build(R"({ "name": "field", "components": [
        { "InputField": { "placeholder": "hint" } }, { "InputFieldPlace": {} } ],
        "children": [ { "name": "hint" } ] })"));
    auto system = EventSystem::Current();
    auto hint = object->Find("hint");
    system->Select(object.Get());
    EXPECT_FALSE(hint->IsActive());
    system->Select(nullptr);
    EXPECT_TRUE(hint->IsActive());
    system->Select(object.Get());
    object->Get<InputField>()->SetText("Finch");
    system->Select(nullptr);
    EXPECT_FALSE(hint->IsActive());
}

// The windows of the game need a canvas of at least 1136 x 640. A CanvasScaler makes the canvas either 1136
// wide or 640 high, and derives the other side from the screen. UIFitScaler chooses which.
TEST(UIFitScalerTest, TheCanvasIsNeverSmallerThanTheWindowsNeed) {
    Stage stage;
    constexpr float matchWidth = 0, matchHeight = 1;
    for (auto [screen, match] : {std::pair{Vec2(2000, 640), matchHeight}, {Vec2(1136, 900), matchWidth}}) {
        Camera::screenSize = screen;
        auto root = SceneObject::CreateRect("root");
        root->Add<Canvas>();
        root->Add<CanvasScaler>();
        root->Add<UIFitScaler>();
        EXPECT_EQ(root->Get<CanvasScaler>()->match, match);
        EXPECT_GE(RectTransform::canvasSize.x, 1136);
        EXPECT_GE(RectTransform::canvasSize.y, 640);
    }
}

TEST(UIUpdatePositionFromWorldTest, IconsFollowTheirObjectOnEveryScreenSize) {
    Stage stage;
    auto mainCamera = SceneObject::Create("mainCamera")->Add<Camera>();
    mainCamera->Owner()->SetTag("MainCamera");
    mainCamera->viewAngle = 90;
    mainCamera->GetTransform()->SetPosition({0, 0, -10});
    // The icon follows the object that is three levels above it.
    auto house = Instantiate(*Build(R"({ "name": "house", "children": [ { "name": "icons", "children": [
        { "name": "canvas", "rect": { "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0] },
          "components": [ { "Canvas": {} } ], "children": [
            { "name": "icon", "rect": { "anchorMin": [0, 0], "anchorMax": [0, 0] },
              "components": [ { "UIUpdatePositionFromWorld": {} } ] } ] } ] } ] })"));
    auto icon = house->Find("icons")->Find("canvas")->Find("icon");
    for (Vec2 screen : {Vec2(1136, 640), Vec2(1600, 640)})
        for (Vec3 position : {Vec3(0), Vec3(6, -5, 0)}) {
            Camera::screenSize = RectTransform::canvasSize = screen;
            house->GetTransform()->SetPosition(position);
            stage.WaitSeconds(0.1f);
            Vec2 expected(mainCamera->WorldToScreen(position));
            EXPECT_LT(glm::distance(stage.CentreOf(*icon), expected), 1)
                << "screen width " << screen.x << ", house at x = " << position.x;
        }
}

// A RadarImage is a chart with four corners, one for each value. The larger a value, the farther its corner
// is from the centre.
TEST(RadarImageTest, DrawsEachCornerAtTheDistanceOfItsValue) {
    Stage stage(/*draws=*/true);
    auto chart =
        AddObject<RadarImage>(*Scenes::FindObject("UIRoot"), "chart", {0, 0, 200, 200})->Get<RadarImage>();
    auto picture = stage.Picture();
    // Whether the white chart covers this point, relative to the centre of the screen. Reads the red value of
    // the pixel, which has four bytes. The rows of the picture start at the bottom.
    auto isFilled = [&](int x, int y) {
        return picture.bytes[((picture.height / 2 + y) * picture.width + picture.width / 2 + x) * 4] > 200;
    };
    EXPECT_FALSE(isFilled(-50, 0)) << "the chart must be empty until it has values";
    // The values of the lower left, lower right, upper right and upper left corner. With 1000, a corner is
    // 100 pixels from the centre in both directions.
    chart->SetPropList({1000, 500, 0, 1000});
    chart->SetPropList({1, 2, 3});  // ignored: not enough values
    picture = stage.Picture();
    struct Case {
        const char* corner;
        int x, y;
        bool expected;
    };
    for (auto [corner, x, y, expected] : {Case{"upper left", -90, 80, true},
                                          {"lower left", -90, -80, true},
                                          {"lower right, within its value", 20, -40, true},
                                          {"lower right, beyond its value", 60, -60, false},
                                          {"upper right", 20, 20, false}})
        EXPECT_EQ(isFilled(x, y), expected) << corner;
}

TEST(HelpersTest, PrefabsCanHideObjectsAfterATweenAndShowThemByAButton) {
    Stage stage;
    // The curtain fades out, and then SetActiveFalse() hides it. The switch shows the lamp.
    auto root = Instantiate(*Build(R"({ "name": "root", "children": [
        { "name": "curtain", "components": [ { "Image": {} }, { "GameBaseFunction": {} }, { "TweenAlpha": {
            "to": 0, "duration": 0.2, "onFinished": [ { "mTarget": ".", "mMethodName": "SetActiveFalse" } ] } } ] },
        { "name": "lamp", "active": false },
        { "name": "switch", "components": [ { "UIButtonActivate": { "target": "../lamp" } } ] } ] })"));
    stage.WaitSeconds(0.1f);
    EXPECT_TRUE(root->Find("curtain")->IsActive());
    stage.WaitSeconds(0.2f);
    EXPECT_FALSE(root->Find("curtain")->IsActive());
    root->Find("switch")->Get<UIButtonActivate>()->OnPointerClick({});
    EXPECT_TRUE(root->Find("lamp")->IsActive());
}

}  // namespace
