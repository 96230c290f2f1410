#include <gtest/gtest.h>

#include "platform/assets/Prefab.h"
#include "platform/canvas/Layout.h"
#include "support/Stage.h"
#include "ui/toolkit/LayoutHelpers.h"
#include "ui/windows/AdvancedScrollRect.h"

using namespace Platform;
using namespace EngineCore;
using QuarinGame::AutoPlayer;

namespace {

// A view of 300 x 200 on cells of 90 x 40, three in a line.
struct LongList : testing::Test {
    Stage stage;
    Ref<SceneObject> window = stage.Window("list", 1);
    Weak<AdvancedVerticalScrollRect> list = Build();
    std::map<int, Weak<SceneObject>> shown;

    Weak<AdvancedVerticalScrollRect> Build() {
        auto view = Put<Image, AdvancedVerticalScrollRect>(*window, "view", {0, 0, 300, 200});
        auto content = Put<GridLayout>(*view, "content", {0, 0, 300, 0});
        content->GetRect()->SetPivot({0.5f, 1});
        auto grid = content->Get<GridLayout>();
        grid->cellSize = {90, 40};
        grid->spacing = {10, 10};
        grid->constraint = GridLayout::Constraint::FixedColumns;
        grid->count = 3;
        Put<Image>(*content, "Template");
        auto made = view->Get<AdvancedVerticalScrollRect>();
        made->SetContent(content);
        made->OnAddChildItem = Bind(nullptr, [this](int item, Weak<SceneObject> row) { shown[item] = row; });
        made->OnDeleteChildItem = Bind(nullptr, [this](int item, Weak<SceneObject>) { shown.erase(item); });
        window->SetLayerOfAll(Layers::ui);
        window->JoinScene();
        made->OnInit();
        return made;
    }
};

TEST_F(LongList, HasOnlyTheRowsThatAreSeen) {
    list->SetTotalCount(10'000);
    list->RefillCells();
    stage.Frame();
    EXPECT_EQ(shown.begin()->first, 0);
    EXPECT_LE(shown.size(), 15u);
    list->SetNormalisedPosition({0, 0});
    stage.Frame();
    EXPECT_EQ(shown.rbegin()->first, 9'999);
    EXPECT_LE(shown.size(), 15u);
    list->RefillCells(5'000);
    stage.Frame();
    EXPECT_LE(shown.begin()->first, 5'000);
    EXPECT_TRUE(list->GetChildByRealIndex(5'000));
    list->SetTotalCount(4);
    list->RefillCells();
    stage.Frame();
    EXPECT_EQ(shown.size(), 4u);
    list->ClearCells();
    EXPECT_TRUE(shown.empty());
}

TEST_F(LongList, AnItemCanBeDraggedOutOfIt) {
    list->SetTotalCount(30);
    stage.Frame();
    EXPECT_TRUE(list->IsMoveToStart());
    EXPECT_FALSE(list->IsMoveToEnd());
    std::string heard;
    list->OnMouseStateChanged = Bind(nullptr, [&](ScrollRectMouseStatus state, const PointerRecord&) {
        heard += std::to_string(static_cast<int>(state));
    });
    list->OnScrollRectDragging = Bind(nullptr, [&] { heard += '.'; });
    list->OnMouseExitScrollRectAndDragging = Bind(nullptr, [&] { heard += '!'; });
    list->OnDragItem = Bind(nullptr, [&](int item, Weak<SceneObject>) { heard += char('a' + item); });

    auto view = AutoPlayer::CentreOf(*list->Owner());
    stage.Press(AutoPlayer::CentreOf(*shown[4]));
    // Twice on its view, twice beside it, and back.
    for (auto way : {Vec2(0, 0), Vec2(0, 50), Vec2(300, 0), Vec2(310, 90), Vec2(0, 55)})
        stage.Move(view + way);
    stage.Release();
    EXPECT_EQ(heard, "1e..4!3.5");
    list->SetNormalisedPosition({0, 0});
    EXPECT_TRUE(list->IsMoveToEnd());
}

TEST(ScrollPage, RestsAtTheNearestPageAndShowsItsDot) {
    Stage stage;
    auto prefab = ReadAuthored("pages", R"({ "name": "pages", "rect": {}, "children": [
        { "name": "view", "rect": { "sizeDelta": [300, 100] }, "components": [
            { "ScrollRect": { "content": "content" } }, { "ScrollPage": { "page": "../dots/dot" } } ],
          "children": [ { "name": "content", "rect": { "sizeDelta": [1000, 100] },
            "components": [ { "GridLayout": { "cellSize": [300, 100], "spacing": [20, 0] } } ] } ] },
        { "name": "dots", "rect": {}, "components": [ { "ToggleGroup": {} } ], "children": [
            { "name": "dot", "rect": {}, "active": false, "components": [ { "Toggle": { "isOn": true } } ] } ] } ] })");
    auto window = Instantiate(*BuildPrefab(*prefab, {}));
    auto view = window->Find("view");
    auto dots = window->Find("dots");
    stage.Run(0.5f);
    ASSERT_EQ(dots->ChildCount(), 4u);
    EXPECT_TRUE(dots->Child(1)->Get<Toggle>()->IsOn());
    view->Get<ScrollRect>()->SetNormalisedPosition({0.7f, 0});
    view->Get<KXGUI::ScrollPage>()->OnEndDrag({});
    stage.Run(3);
    EXPECT_NEAR(view->Get<ScrollRect>()->NormalisedPosition().x, 0.5f, 0.01f);
    EXPECT_TRUE(dots->Child(2)->Get<Toggle>()->IsOn());
}

}  // namespace
