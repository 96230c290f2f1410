#include "game/common/ListItems.h"

#include <gmock/gmock.h>

#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "game/common/UpgradeTipsItem.h"
#include "support/Stage.h"

using namespace QuarinGame;
using namespace EngineCore;
using Platform::Bind;
using testing::ElementsAre;

namespace {

// List items: small widgets that several windows show in lists. This test's window has one of each kind.
const std::string testWindow = "kit_lists";
class TestWindowLogic final : public UILogicBase {};
REGISTER_WINDOW(TestWindowLogic, "kit_lists.prefab")

struct ListItems : testing::Test {
    Stage stage;
    Weak<UILogicBase> window = Open();
    std::vector<std::string> events;  // recorded calls of callbacks

    Weak<UILogicBase> Open() {
        EngineCoreEvents::UIEvent::ShowUIEvent("kit_lists.prefab");
        stage.WaitFor(testWindow);
        stage.WaitSeconds(0.5f);
        return FrameMgr::Instance().GetFrame("kit_lists.prefab")->LogicHandler();
    }
    // Records each call as its name and its arguments, such as "select true 4" for item 4.
    ItemCallback Record(const std::string& name) {
        return Bind([this, name](bool on, int32_t id) {
            events.push_back(name + (on ? " true " : " false ") + std::to_string(id));
        });
    }
    bool IsActive(const std::string& id) { return stage.Find(testWindow, id)->IsActive(); }
};

// The item reports when it is selected, but not when the list unchecks it. Of a long press, which doesn't
// select it, it reports the begin (true) and the end (false).
TEST_F(ListItems, APictureReportsSelectionsAndLongPresses) {
    auto item = window->Make<ButtonIconItem>("Choice");
    item->Refresh(4, "prop_magnifier.png", /*info=*/"", /*checked=*/false, Record("select"),
                  Record("long press"));
    EXPECT_TRUE(events.empty() && !IsActive("Choice:Background:Checkmark"));
    stage.WaitSeconds(0.2f);
    stage.Tap(testWindow, "Choice:Background:Icon");
    EXPECT_TRUE(IsActive("Choice:Background:Checkmark"));
    item->UnChecked();
    EXPECT_FALSE(IsActive("Choice:Background:Checkmark"));

    stage.Press(*stage.Find(testWindow, "Choice:Background:Icon"));
    stage.WaitSeconds(0.6f);  // long enough for a long press
    stage.Release();
    EXPECT_THAT(events, ElementsAre("select true 4", "long press true 4", "long press false 4"));

    item->Refresh(5, "prop_magnifier.png", /*info=*/"", /*checked=*/true, Record("select"), {});
    EXPECT_EQ(events.back(), "select true 5") << "an item that starts as checked must report that";
}

TEST_F(ListItems, ASectionShowsItsArrowWhileItIsOpen) {
    auto section = window->Make<ToggleWithArrowTween>("Section");
    section->Refresh(2, "Gifts", /*checked=*/false, Record("open"));
    EXPECT_EQ(stage.Text(testWindow, "Section:Text"), "Gifts");
    EXPECT_FALSE(IsActive("Section:Arrow"));
    stage.Tap(testWindow, "Section");
    EXPECT_TRUE(IsActive("Section:Arrow"));
    stage.WaitSeconds(0.5f);
    stage.Tap(testWindow, "Section");
    EXPECT_FALSE(IsActive("Section:Arrow"));
    EXPECT_THAT(events, ElementsAre("open true 2", "open false 2"));
}

// After losing a round, the player gets hints on what to upgrade. A hint's button first calls its action, the
// callback with which the window closes itself, and then opens a tab of the main screen.
TEST_F(ListItems, AnUpgradeHintCallsItsActionAndThenOpensItsTab) {
    auto recordCall = [this](const char* name) {
        return Bind([this, name](const std::string& tabWindow) { events.push_back(name + tabWindow); });
    };
    GameEvents::UIEvents::UI_GameEntry_Event::OnOpenPanel += recordCall("open tab ");
    auto hint = window->Make<UpgradeTipsItem>("Hint");
    const std::string anyTextKey = "no_such_key";
    hint->Refresh("tab_officers.png", anyTextKey, "UI_bag_1.prefab", recordCall("action "));
    // Without a new action, the hint keeps the old one.
    hint->Refresh("tab_officers.png", anyTextKey, "UI_Police.prefab", {});
    stage.Tap(testWindow, "Hint:Image");
    EXPECT_THAT(events, ElementsAre("action UI_Police.prefab", "open tab UI_Police.prefab"));
}

TEST_F(ListItems, AnOfficersPortraitCanBeReplaced) {
    auto card = window->Make<CustomPoliceItem>("Officer");
    auto picture = card->Police_head_tex()->RawImage();
    auto oldTexture = picture->GetTexture();
    card->InitTex("officer_pike.png");
    stage.WaitSeconds(0.5f);
    EXPECT_NE(picture->GetTexture(), oldTexture);
}

TEST_F(ListItems, AnOfficersPortraitCanTurnGreyAndBack) {
    auto card = window->Make<CustomPoliceItem>("Officer");
    card->InitMaterial();  // sets the coloured material, which SetGray(false) restores
    auto picture = card->Police_head_tex()->RawImage();
    auto colouredMaterial = picture->GetMaterial();
    card->Police_head_tex()->SetGray(true);
    EXPECT_NE(picture->GetMaterial(), colouredMaterial);
    card->Police_head_tex()->SetGray(false);
    EXPECT_EQ(picture->GetMaterial(), colouredMaterial);
}

}  // namespace
