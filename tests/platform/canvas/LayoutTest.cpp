#include <gmock/gmock.h>

#include "engine/kernel/GameObjectUtil.h"
#include "platform/canvas/CanvasScene.h"

using namespace Platform;
using testing::ElementsAre;

namespace {

constexpr int horizontal = 0, vertical = 1;  // axes

// Position and size of each active child: from the left edge of the parent, or downwards from its upper edge.
std::vector<std::pair<float, float>> Spans(const SceneObject& parent, int axis) {
    std::vector<std::pair<float, float>> spans;
    auto outer = parent.GetRect()->Rect();
    for (auto& child : parent.Children()) {
        if (!child->IsActive()) continue;
        auto rect = child->GetRect()->Rect();
        Vec2 at(child->GetRect()->LocalPosition());
        spans.push_back(axis == vertical ? std::pair(outer.Top() - (at.y + rect.Top()), rect.height)
                                         : std::pair(at.x + rect.x - outer.x, rect.width));
    }
    return spans;
}

TEST(Layout, LineLayoutsDistributeFreeSpace) {
    CanvasScene scene;
    auto& row = scene.AddObject("row", {0, 0, 500, 100});
    for (int i = 0; i < 3; ++i) scene.AddObject("item", {0, 0, 100, 20}, &row);
    auto line = row.Add<HorizontalLayout>();
    line->spacing = 10;
    line->padding.left = 20;
    // Sets what a child requests: width and height; -1: not set.
    auto setSizes = [&](int child, Vec2 min, Vec2 preferred, Vec2 flexible = Vec2(-1)) {
        auto element = EngineCore::GameObjectUtil::GetOrAddComponent<LayoutElement>(row.Child(child));
        element->min = min;
        element->preferred = preferred;
        element->flexible = flexible;
    };
    auto layOut = [&] {
        line->MarkDirty();
        Canvas::RunLayoutNow();
    };

    struct Case {
        const char* name;
        bool controlWidth, expandWidth;
        Text::Alignment alignment;
        std::vector<std::pair<float, float>> expected;  // left edge and width of each child
    };
    setSizes(0, {50, 0}, {100, 30});
    setSizes(1, {50, 0}, {150, 30}, {2, -1});
    setSizes(2, {50, 0}, {80, 30});
    for (auto& c : std::vector<Case>{
             {"children keep their sizes",
              false,
              false,
              Text::Alignment::UpperLeft,
              {{20, 100}, {130, 100}, {240, 100}}},
             {"the same, aligned to the right",
              false,
              false,
              Text::Alignment::UpperRight,
              {{180, 100}, {290, 100}, {400, 100}}},
             {"the flexible child takes all free space",
              true,
              false,
              Text::Alignment::UpperLeft,
              {{20, 100}, {130, 280}, {420, 80}}},
             {"all children share the free space, the flexible one with weight 2",
              true,
              true,
              Text::Alignment::UpperLeft,
              {{20, 132.5f}, {162.5f, 215}, {387.5f, 112.5f}}},
         }) {
        SCOPED_TRACE(c.name);
        line->controlWidth = c.controlWidth;
        line->expandWidth = c.expandWidth;
        line->alignment = c.alignment;
        layOut();
        EXPECT_EQ(Spans(row, horizontal), c.expected);
    }

    // If space is short, all children shrink from their preferred towards their minimum width. Here they get
    // 240 units in total, halfway between the sums of both (330 and 150), so each child ends up halfway, too.
    line->expandWidth = false;
    row.GetRect()->SetSize(horizontal, 280);
    layOut();
    EXPECT_EQ(Spans(row, horizontal),
              (std::vector<std::pair<float, float>>{{20, 75}, {105, 100}, {215, 65}}));
}

TEST(Layout, GridsPlaceChildrenInCells) {
    CanvasScene scene;
    auto& grid = scene.AddObject("grid", {0, 0, 250, 200});
    for (int i = 0; i < 5; ++i) scene.AddObject("cell", {0, 0, 10, 10}, &grid);
    grid.Child(3)->SetActive(false);  // takes up no cell
    auto layout = grid.Add<GridLayout>();
    layout->cellSize = {100, 50};
    layout->spacing = {10, 5};
    auto corners = [&] {
        layout->MarkDirty();
        Canvas::RunLayoutNow();
        std::vector<std::pair<float, float>> upperLeft;
        auto across = Spans(grid, horizontal), down = Spans(grid, vertical);
        for (size_t i = 0; i < across.size(); ++i) upperLeft.emplace_back(across[i].first, down[i].first);
        return upperLeft;
    };
    using Corners = std::vector<std::pair<float, float>>;
    EXPECT_EQ(corners(), (Corners{{0, 0}, {110, 0}, {0, 55}, {110, 55}}));
    layout->constraint = GridLayout::Constraint::FixedColumns;
    layout->count = 3;
    EXPECT_EQ(corners(), (Corners{{0, 0}, {110, 0}, {220, 0}, {0, 55}}));
    layout->constraint = GridLayout::Constraint::FixedRows;
    layout->columnByColumn = true;
    EXPECT_EQ(corners(), (Corners{{0, 0}, {0, 55}, {0, 110}, {110, 0}}));
    EXPECT_EQ(Layout::PreferredSize(grid, horizontal), 210);  // two columns
    EXPECT_EQ(Layout::PreferredSize(grid, vertical), 160);    // three rows
}

// A speech bubble in a list. The list sets its width, which determines its height.
TEST(Layout, TextHeightFollowsTheWidthSetByTheGroup) {
    CanvasScene scene;
    auto& list = scene.AddObject("list", {0, 0, 200, 10});
    auto column = list.Add<VerticalLayout>();
    column->controlWidth = column->controlHeight = column->expandWidth = true;
    list.Add<SizeFitter>()->SetFit(vertical, SizeFitter::Fit::Preferred);
    auto& bubble = scene.AddObject("bubble", {}, &list);
    auto padded = bubble.Add<VerticalLayout>();
    padded->controlWidth = padded->controlHeight = true;
    padded->padding = {10, 10, 10, 10};
    auto text = scene.AddWidget<Text>("text", {}, &bubble);
    text->SetText("one two three four five six seven eight nine ten");
    FrameLoop::RunFrame();
    constexpr float fontSize = 24, padding = 20;  // padding: both sides together
    EXPECT_EQ(text->GetRect()->Size().x, 200 - padding);
    EXPECT_GE(text->PreferredHeight(), 3 * fontSize) << "the text must take at least three lines";
    EXPECT_FLOAT_EQ(list.GetRect()->Size().y, text->PreferredHeight() + padding);

    list.GetRect()->SetSize(horizontal, 1000);  // room for the text in one line
    FrameLoop::RunFrame();
    EXPECT_FLOAT_EQ(list.GetRect()->Size().y, fontSize * Font::Default()->LineHeight() + padding);
}

// A scrolling list of items, with as many columns as fit into its width.
TEST(Layout, GridHeightFollowsItsWidth) {
    CanvasScene scene;
    auto& grid = scene.AddObject("grid", {0, 0, 400, 0});
    for (int i = 0; i < 8; ++i) scene.AddObject("cell", {}, &grid);
    grid.Add<GridLayout>()->cellSize = {100, 50};
    grid.Add<SizeFitter>()->SetFit(vertical, SizeFitter::Fit::Preferred);
    for (auto [width, height] : {std::pair{400.0f, 100.0f}, {210, 200}, {800, 50}}) {
        grid.GetRect()->SetSize(horizontal, width);
        FrameLoop::RunFrame();
        EXPECT_EQ(grid.GetRect()->Size().y, height);
        EXPECT_EQ(Spans(grid, vertical).back().first, height - 50) << "the last row must end at the bottom";
    }
}

TEST(Layout, RunsOnlyAffectedGroups) {
    CanvasScene scene;
    auto& list = scene.AddObject("list", {0, 0, 200, 600});
    auto column = list.Add<VerticalLayout>();
    column->controlHeight = true;
    for (int i = 0; i < 3; ++i) {
        auto& row = scene.AddObject("row", {0, 0, 200, 50}, &list);
        row.Add<HorizontalLayout>()->controlWidth = true;
        row.Add<LayoutElement>()->SetPreferred(vertical, 50);
        scene.AddWidget<Text>("label", {}, &row)->SetText("A");
    }
    FrameLoop::RunFrame();  // lays out everything
    FrameLoop::RunFrame();  // has nothing to do
    EXPECT_EQ(Canvas::frameCounts.layoutsRun, 0) << "a frame without changes must run no layout";

    auto label = list.Child(1)->Child(0);
    float before = label->GetRect()->Size().x;
    label->Get<Text>()->SetText("much longer");
    FrameLoop::RunFrame();
    EXPECT_GT(label->GetRect()->Size().x, before);
    EXPECT_LE(Canvas::frameCounts.layoutsRun, 2);  // the row's layout, once per axis

    // A tween may move a row: the list doesn't move it back until its own layout changes.
    list.Child(1)->GetRect()->SetAnchoredPosition({500, 0});
    FrameLoop::RunFrame();
    EXPECT_EQ(list.Child(1)->GetRect()->AnchoredPosition().x, 500);
    list.Child(2)->SetActive(false);
    FrameLoop::RunFrame();
    EXPECT_NE(list.Child(1)->GetRect()->AnchoredPosition().x, 500);
}

}  // namespace
