#include <gtest/gtest.h>

#include "platform/canvas/Layout.h"
#include "support/Stage.h"
#include "ui/toolkit/LayoutHelpers.h"
#include "ui/windows/AdvancedScrollRect.h"

using namespace Platform;
using namespace EngineCore;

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

TEST(ScrollPage, RestsAtTheNearestPage) {
    Stage stage;
    auto window = stage.Window("pages", 1);
    auto view = Put<Image, ScrollRect>(*window, "view", {0, 0, 300, 100});
    auto content = Put<GridLayout>(*view, "content", {0, 0, 1000, 100});
    content->Get<GridLayout>()->cellSize = {300, 100};
    content->Get<GridLayout>()->spacing = {20, 0};
    view->Get<ScrollRect>()->SetContent(content);
    auto pages = view->Add<KXGUI::ScrollPage>();
    window->JoinScene();
    stage.Run(0.5f);
    ASSERT_EQ(pages->PageCount(), 3u);
    view->Get<ScrollRect>()->SetNormalisedPosition({0.7f, 0});
    pages->OnEndDrag({});
    stage.Run(3);
    EXPECT_NEAR(view->Get<ScrollRect>()->NormalisedPosition().x, 0.5f, 0.01f);
}

}  // namespace
