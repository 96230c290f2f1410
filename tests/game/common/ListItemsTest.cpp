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

const std::string sheet = "kit_lists";

class KitListsUILogic final : public UILogicBase {};
REGISTER_WINDOW(KitListsUILogic, "kit_lists.prefab")

// Opens a window that has one prefab for each of the widgets.
struct ListItems : testing::Test {
    Stage stage;
    Weak<UILogicBase> window = Open();
    std::vector<std::string> heard;

    Weak<UILogicBase> Open() {
        EngineCoreEvents::UIEvent::ShowUIEvent("kit_lists.prefab");
        stage.WaitFor(sheet);
        stage.Run(0.5f);
        return FrameMgr::Instance().GetFrame("kit_lists.prefab")->LogicHandler();
    }
    ItemCallback Record(const std::string& what) {
        return Bind(nullptr, [this, what](bool on, int32_t id) {
            heard.push_back(what + (on ? " on " : " off ") + std::to_string(id));
        });
    }
    bool Shows(const std::string& id) { return stage.Find(sheet, id)->IsActive(); }
};

TEST_F(ListItems, APictureReportsTapsAndLongPresses) {
    auto item = window->Make<ButtonIconItem>("Choice");
    item->Refresh(4, "prop_magnifier.png", "", false, Record("choose"), Record("hold"));
    EXPECT_TRUE(heard.empty() && !Shows("Choice:Background:Checkmark"));
    stage.Run(0.2f);
    stage.Tap(sheet, "Choice:Background:Icon");
    EXPECT_TRUE(Shows("Choice:Background:Checkmark"));
    item->UnChecked();
    EXPECT_FALSE(Shows("Choice:Background:Checkmark"));

    stage.Press(*stage.Find(sheet, "Choice:Background:Icon"));
    stage.Run(0.6f);
    stage.Release();
    EXPECT_THAT(heard, ElementsAre("choose on 4", "hold on 4", "hold off 4"));
    item->Refresh(5, "prop_magnifier.png", "", true, Record("first"), {});
    EXPECT_EQ(heard.back(), "first on 5");
}

TEST_F(ListItems, ASectionShowsItsArrowWhileItIsOpen) {
    auto section = window->Make<ToggleWithArrowTween>("Section");
    section->Refresh(2, "Gifts", false, Record("section"));
    EXPECT_EQ(stage.Text(sheet, "Section:Text"), "Gifts");
    EXPECT_FALSE(Shows("Section:Arrow"));
    stage.Tap(sheet, "Section");
    EXPECT_TRUE(Shows("Section:Arrow"));
    stage.Run(0.5f);
    stage.Tap(sheet, "Section");
    EXPECT_FALSE(Shows("Section:Arrow"));
    EXPECT_THAT(heard, ElementsAre("section on 2", "section off 2"));
}

TEST_F(ListItems, AHintOpensItsTab) {
    auto hear = [this](const char* who) {
        return Bind(nullptr, [this, who](const std::string& name) { heard.push_back(who + name); });
    };
    GameEvents::UIEvents::UI_GameEntry_Event::OnOpenPanel += hear("open ");
    auto hint = window->Make<UpgradeTipsItem>("Hint");
    hint->Refresh("tab_officers.png", "no_such_key", "UI_bag_1.prefab", hear("leave for "));
    hint->Refresh("tab_officers.png", "no_such_key", "UI_Police.prefab", {});
    stage.Tap(sheet, "Hint:Image");
    EXPECT_THAT(heard, ElementsAre("leave for UI_Police.prefab", "open UI_Police.prefab"));
}

TEST_F(ListItems, AnOfficersPortraitCanBeGreyForATime) {
    auto card = window->Make<CustomPoliceItem>("Officer");
    auto face = [&] { return card->Police_head_tex()->RawImage()->GetTexture(); };
    auto finch = face();
    card->InitTex("officer_pike.png");
    card->InitMaterial();
    stage.Run(0.5f);
    auto portrait = card->Police_head_tex();
    EXPECT_NE(face(), finch);
    auto sharp = portrait->RawImage()->GetMaterial();
    portrait->SetGray(true);
    EXPECT_NE(portrait->RawImage()->GetMaterial(), sharp);
    portrait->SetGray(false);
    EXPECT_EQ(portrait->RawImage()->GetMaterial(), sharp);
}

}  // namespace
