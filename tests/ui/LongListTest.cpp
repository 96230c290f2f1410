#include <gtest/gtest.h>

#include "engine/kernel/GameObjectUtil.h"
#include "platform/assets/Prefab.h"
#include "platform/canvas/Layout.h"
#include "support/Stage.h"
#include "ui/toolkit/LayoutHelpers.h"
#include "ui/windows/AdvancedScrollRect.h"

using namespace Platform;
using namespace EngineCore;

namespace {

// A list of 300 x 200 pixels that scrolls vertically. Each item is shown by a cell, an object that exists
// only while it is visible. A row has three cells of 90 x 40 pixels, with gaps of 10. At most five rows are
// visible at once, so 15 cells. The cells are children of the content, which moves when the list scrolls.
// RefillCells(item) scrolls to the row of an item, by default the first, and creates all cells again.
// Normalized positions are 1 at the top and 0 at the bottom. The y axis points up.
struct LongList : testing::Test {
    Stage stage;
    Ref<SceneObject> window = stage.CreateWindowPrefab("list", /*order=*/1);
    Weak<AdvancedVerticalScrollRect> list = Build();
    std::map<int, Weak<SceneObject>> cells;  // the existing ones, by the index of their item

    Weak<AdvancedVerticalScrollRect> Build() {
        auto view = AddObject<Image, AdvancedVerticalScrollRect>(*window, "view", {0, 0, 300, 200});
        auto content = AddObject<GridLayout>(*view, "content", {0, 0, 300, 0});
        content->GetRect()->SetPivot({0.5f, 1});
        auto grid = content->Get<GridLayout>();
        grid->cellSize = {90, 40};
        grid->spacing = {10, 10};
        grid->constraint = GridLayout::Constraint::FixedColumns;
        grid->count = 3;
        AddObject<Image>(*content, "Template");  // The list copies it for each cell.
        auto scrollRect = view->Get<AdvancedVerticalScrollRect>();
        scrollRect->SetContent(content);
        scrollRect->OnAddChildItem = Bind([this](int item, Weak<SceneObject> cell) { cells[item] = cell; });
        scrollRect->OnDeleteChildItem = Bind([this](int item, Weak<SceneObject>) { cells.erase(item); });
        GameObjectUtil::SetLayer(window, LayerDefine::UIShowLayer);  // the layer of visible windows
        window->JoinScene();
        scrollRect->OnInit();
        return scrollRect;
    }
};

TEST_F(LongList, CreatesOnlyVisibleCells) {
    list->SetTotalCount(10'000);
    list->RefillCells();
    stage.Frame();
    EXPECT_EQ(cells.begin()->first, 0);
    EXPECT_LE(cells.size(), 15u);
    list->SetNormalizedPosition({0, 0});
    stage.Frame();
    EXPECT_EQ(cells.rbegin()->first, 9'999);
    EXPECT_LE(cells.size(), 15u);
    list->RefillCells(5'000);  // Its row starts with item 4,998.
    stage.Frame();
    EXPECT_LE(cells.begin()->first, 5'000);
    EXPECT_TRUE(list->GetChildByRealIndex(5'000));
    list->SetTotalCount(4);
    list->RefillCells();
    stage.Frame();
    EXPECT_EQ(cells.size(), 4u);
    list->ClearCells();
    EXPECT_TRUE(cells.empty());
    EXPECT_EQ(list->NormalizedPosition(), Vec2(0.5f)) << "empty lists must report the middle";
}

TEST_F(LongList, ReportsDragsThatLeaveTheList) {
    list->SetTotalCount(30);
    stage.Frame();
    EXPECT_TRUE(list->IsMoveToStart());
    EXPECT_FALSE(list->IsMoveToEnd());
    std::string calls;
    list->OnMouseStateChanged = Bind([&](ScrollRectMouseStatus state, const PointerRecord&) {
        // In the order of ScrollRectMouseStatus. "drag" is never reported: see OnScrollRectDragging.
        constexpr const char* names[]{"none", "begin", "drag", "re-enter", "exit", "end"};
        calls += names[static_cast<int>(state)] + std::string(" ");
    });
    list->OnScrollRectDragging = Bind([&] { calls += "inside "; });
    list->OnMouseExitScrollRectAndDragging =
        Bind([&] { calls += "outside:" + std::to_string(list->OnDraggingItemIndex()) + " "; });
    list->OnDragItem =
        Bind([&](int item, Weak<SceneObject>) { calls += "item:" + std::to_string(item) + " "; });

    // Moves the finger to this offset from the centre of the list. Returns the calls that this causes.
    auto callsOfMoveTo = [&](Vec2 offset) {
        stage.Move(stage.CentreOf(*list->Owner()) + offset);
        return std::exchange(calls, {});
    };
    stage.Press(stage.CentreOf(*cells[4]));
    EXPECT_EQ(callsOfMoveTo({0, 0}), "begin item:4 inside ");  // from the cell to the centre of the list
    EXPECT_EQ(callsOfMoveTo({0, 50}), "inside ");
    EXPECT_EQ(callsOfMoveTo({300, 0}), "exit ");  // leaves the list
    EXPECT_EQ(callsOfMoveTo({310, 90}), "outside:4 ");
    EXPECT_EQ(callsOfMoveTo({0, 55}), "re-enter inside ");
    stage.Release();
    EXPECT_EQ(calls, "end ");
    EXPECT_FALSE(list->OnDraggingGameObject()) << "must be null after the drag";
    list->SetNormalizedPosition({0, 0});
    EXPECT_TRUE(list->IsMoveToEnd());
}

TEST_F(LongList, RubberScaleMultipliesHowFarListsMoveBeyondTheirStart) {
    list->SetTotalCount(30);
    // Drags the list down from its start. Returns the gap that this opens above the first row.
    auto gapWith = [&](float scale) {
        list->rubberScale = scale;
        list->RefillCells();
        stage.Frame();
        Vec2 start = list->Content()->AnchoredPosition(), middle = stage.CentreOf(*list->Owner());
        stage.Press(middle);
        for (float distance : {20.0f, 60.0f})  // The first movement only begins the drag.
            stage.Move(middle - Vec2(0, distance));
        float gap = start.y - list->Content()->AnchoredPosition().y;
        stage.Release();
        return gap;
    };
    EXPECT_NEAR(gapWith(0), 0, 0.01f);
    float normalGap = gapWith(1);
    EXPECT_GT(normalGap, 5);
    EXPECT_NEAR(gapWith(1.5f), 1.5f * normalGap, 0.1f);
}

TEST_F(LongList, RefillCellsResetsSidewaysScrolling) {
    list->horizontal = true;  // a vertical list that can also be scrolled sideways
    constexpr float viewWidth = 300, contentWidth = 600, initialX = 40;
    list->Content()->SetSize(/*axis=*/0, contentWidth);
    list->Content()->SetAnchoredPosition({initialX, 0});
    list->OnInit();
    list->SetTotalCount(60);
    // In vertical lists, RefillCells() sets x to 0 if directionSign is 1, otherwise to the initial x. The
    // value -1 is meant for horizontal lists, where it sets y to 0.
    for (auto [directionSign, expectedX] : {std::pair(0, initialX), {1, 0.0f}, {-1, initialX}}) {
        list->directionSign = directionSign;
        list->SetNormalizedPosition({1, 0});
        // x is the middle of the content, relative to the middle of the view.
        EXPECT_NEAR(list->Content()->AnchoredPosition().x, (viewWidth - contentWidth) / 2, 0.1f)
            << "must be scrolled to the right";
        list->RefillCells(6);
        EXPECT_NEAR(list->Content()->AnchoredPosition().x, expectedX, 0.1f)
            << "directionSign " << directionSign;
        EXPECT_TRUE(list->GetChildByRealIndex(6));
    }
}

TEST_F(LongList, AppliesThePaddingAndAlignmentOfItsLayout) {
    auto grid = list->Content()->Get<GridLayout>();
    grid->padding = {.left = 0, .right = 10, .top = 15, .bottom = 25};
    grid->alignment = Text::Alignment::UpperRight;
    list->SetTotalCount(30);
    list->RefillCells();
    stage.Frame();
    // Item 2 ends the first row. Position() is the pivot: a cell's upper left corner, but the list's centre.
    Vec2 corner(cells[2]->GetRect()->Position() - list->GetRect()->Position());
    EXPECT_NEAR(corner.x, 300 / 2 - grid->padding.right - grid->cellSize.x, 0.1f);
    EXPECT_NEAR(corner.y, 200 / 2 - grid->padding.top, 0.1f);
    constexpr float tenRows = 10 * 40 + 9 * 10;  // with the gaps
    EXPECT_EQ(list->Content()->Size().y, tenRows + grid->padding.top + grid->padding.bottom);
}

TEST_F(LongList, ReversedListsStartAtTheBottom) {
    list->reverseDirection = true;
    list->SetTotalCount(30);
    list->RefillCells();
    stage.Frame();
    EXPECT_TRUE(list->IsMoveToStart());
    ASSERT_TRUE(cells.contains(0));
    EXPECT_LT(stage.CentreOf(*cells[0]).y, stage.CentreOf(*cells[3]).y)
        << "the second row must be above the first";
    EXPECT_LT(stage.CentreOf(*cells[0]).y, stage.CentreOf(*list->Owner()).y);
    list->SetNormalizedPosition({0, 1});  // the top, where reversed lists end
    stage.Frame();
    EXPECT_TRUE(cells.contains(29));
    EXPECT_TRUE(list->IsMoveToEnd());
}

TEST_F(LongList, EndlessListsScrollBothWaysDuringADrag) {
    list->SetTotalCount(-1);  // endless
    stage.Frame();
    EXPECT_EQ(cells.begin()->first, 0);
    // Drag the list 20 times down, then 20 times up.
    for (float distance : {-80.0f, 80.0f}) {
        int firstItem = cells.begin()->first;
        for (int i = 0; i < 20; ++i) {
            Vec2 from = stage.CentreOf(*list->Owner()) - Vec2(0, distance);
            stage.Press(from);
            stage.Move(from + Vec2(0, distance), /*seconds=*/0.2f);
            stage.Move(from + Vec2(0, 2 * distance), /*seconds=*/0.2f);
            auto cell = cells.begin()->second;
            Vec2 position = stage.CentreOf(*cell);
            stage.WaitSeconds(0.2f);
            EXPECT_TRUE(Near(stage.CentreOf(*cell), position))
                << "cells must not move while the finger rests";
            stage.Release();
            stage.WaitSeconds(0.1f);
        }
        EXPECT_GT(std::abs(cells.begin()->first - firstItem), 100) << "must scroll by more than 100 items";
        EXPECT_LE(cells.size(), 18u) << "only cells in the view may exist, and one more row at most";
    }
}

TEST_F(LongList, SupportsCustomCellsOfDifferentSizes) {
    DestroyNow(list->Content()->Get<GridLayout>());  // Without a grid, each row has one cell, and no gaps.
    std::vector<Ref<SceneObject>> created;
    int deleted = 0;
    list->CreateGameObjectHandler = Bind([&]() -> Weak<SceneObject> {
        // Despite its name, CreateTemplate() creates the cell itself. The list then adds it to the scene.
        created.push_back(SceneObject::CreateTemplate("cell", /*hasRect=*/true).Get());
        return created.back();
    });
    list->DeleteGameObjectHandler = Bind([&](Weak<SceneObject> cell) {
        ++deleted;
        DestroyNow(cell);
    });
    auto heightOf = [](int item) { return item % 2 ? 70.0f : 30.0f; };
    list->OnAddChildItem = Bind([&](int item, Weak<SceneObject> cell) {
        cell->GetRect()->SetSizeDelta({100, heightOf(item)});
        cells[item] = cell;
    });
    list->OnInit();
    list->SetTotalCount(100);
    int moves = 0;
    list->OnContentAnchoredPositionChanged = stage.CountCalls(moves);
    for (float position : {1.0f, 0.7f, 0.71f, 0.2f, 0.0f, 0.05f}) {  // far and near, up and down
        list->SetNormalizedPosition({0, position});
        stage.Frame();
        float previousTop = 0;
        for (auto& [item, cell] : cells) {
            float top = cell->GetRect()->Position().y;
            if (item != cells.begin()->first) {
                EXPECT_NEAR(previousTop - top, heightOf(item - 1), 0.1f)
                    << "item " << item << " must be directly below the previous one";
            }
            previousTop = top;
        }
        EXPECT_LE(cells.size(), 6u) << "only visible cells may exist";
    }
    EXPECT_GT(moves, 3) << "the list must report changes of its position";
    EXPECT_EQ(deleted + cells.size(), created.size()) << "cells that aren't shown must be deleted";
}

TEST(ScrollPage, SnapsToTheNearestPageAndSelectsItsDot) {
    Stage stage;
    // The content consists of three pages of 300, with gaps of 20. ScrollPage copies "dot" for each.
    auto prefab = ParseSourceJson("pages", R"({ "name": "pages", "rect": {}, "children": [
        { "name": "view", "rect": { "sizeDelta": [300, 100] }, "components": [
            { "ScrollRect": { "content": "content" } }, { "ScrollPage": { "page": "../dots/dot" } } ],
          "children": [ { "name": "content", "rect": { "sizeDelta": [940, 100] },
            "components": [ { "GridLayout": { "cellSize": [300, 100], "spacing": [20, 0] } } ] } ] },
        { "name": "dots", "rect": {}, "components": [ { "ToggleGroup": {} } ], "children": [
            { "name": "dot", "rect": {}, "active": false, "components": [ { "Toggle": { "isOn": true } } ] } ] } ] })");
    auto window = Instantiate(*BuildPrefab(*prefab, /*find=*/{}));  // It has no assets to find.
    auto view = window->Find("view");
    auto dots = window->Find("dots");
    stage.WaitSeconds(0.5f);
    ASSERT_EQ(dots->ChildCount(), 4u) << "must be the template and a dot for each page";
    EXPECT_TRUE(dots->Child(1)->Get<Toggle>()->IsOn());
    // The normalized positions of the pages are 0, 0.5 and 1. The end of a drag snaps to the nearest one.
    view->Get<ScrollRect>()->SetNormalizedPosition({0.7f, 0});
    view->Get<KXGUI::ScrollPage>()->OnEndDrag({});
    stage.WaitSeconds(3);
    EXPECT_NEAR(view->Get<ScrollRect>()->NormalizedPosition().x, 0.5f, 0.01f);
    EXPECT_TRUE(dots->Child(2)->Get<Toggle>()->IsOn());
    // If the window closes during a drag, the view snaps to a page when it opens again.
    view->Get<KXGUI::ScrollPage>()->OnBeginDrag({});
    view->Get<ScrollRect>()->SetNormalizedPosition({0.6f, 0});
    window->SetActive(false);
    window->SetActive(true);
    stage.WaitSeconds(3);
    EXPECT_NEAR(view->Get<ScrollRect>()->NormalizedPosition().x, 0.5f, 0.01f);
    view->Get<KXGUI::ScrollPage>()->Init();  // returns to the first page
    EXPECT_EQ(view->Get<ScrollRect>()->NormalizedPosition().x, 0);
}

}  // namespace
