#include "main/TextOverflows.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

#include "platform/Log.h"
#include "platform/Rectangles.h"
#include "platform/SceneObject.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Mask.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/ScrollRect.h"
#include "ui/toolkit/Helpers.h"

namespace QuarinGame {

using namespace Platform;

namespace {

// A label is a widget with a text, which can be larger than the widget, for example in a translation. Where
// the widget itself overlaps a picture, that is intended, and only a text that goes further is reported.

constexpr float tolerance = 2;  // smaller overlaps aren't noticeable; in canvas units

// A graphic on the screen: a label, which has text, or a picture. Rectangles are in canvas units.
struct VisibleGraphic {
    SceneObject* object;
    Text* text;                    // null for pictures
    const SceneObject* window;     // contains the graphic; a child of the root
    Rectangle widgetRect;          // the whole widget, even where masks hide it
    std::vector<Rectangle> lines;  // visible part of each line of a text
    Rectangle textBounds;          // contains all these lines
};

// How far two rectangles overlap, given their intersection.
float Depth(const Rectangle& intersection) { return std::min(intersection.width, intersection.height); }
// The largest distance by which the inner rectangle sticks out of the outer one; negative if it lies inside.
float Overhang(const Rectangle& inner, const Rectangle& outer) {
    return std::max(
        {outer.x - inner.x, outer.y - inner.y, inner.Right() - outer.Right(), inner.Top() - outer.Top()});
}

// Converts a part of a widget from the widget's coordinates to canvas units on the screen.
Rectangle OnScreen(const RectTransform& rect, const Rectangle& part, const Camera& camera) {
    std::optional<Rectangle> bounds;
    for (Vec2 corner : {Vec2(part.x, part.y), Vec2(part.x, part.Top()), Vec2(part.Right(), part.y),
                        Vec2(part.Right(), part.Top())}) {
        Vec2 at = Vec2(camera.WorldToScreen(rect.ToWorld(Vec3(corner, 0)))) / Canvas::ScaleFactor();
        bounds = bounds ? BoundingRectangle(*bounds, {at.x, at.y, 0, 0}) : Rectangle{at.x, at.y, 0, 0};
    }
    return *bounds;
}

// Empty if the graphic is transparent, or if masks hide it completely.
std::optional<VisibleGraphic> VisiblePart(const Canvas::ShownGraphic& shown) {
    auto& graphic = *shown.graphic;
    if (dynamic_cast<KXGUI::RadarImage*>(&graphic)) return {};  // draws only a small part of its rectangle
    auto& rect = *graphic.GetRect();
    auto* object = graphic.Owner().Get();
    VisibleGraphic visible{.object = object,
                           .text = dynamic_cast<Text*>(&graphic),
                           .window = object,
                           .widgetRect = OnScreen(rect, rect.Rect(), *shown.camera)};
    if (visible.text)
        for (auto& line : visible.text->LineBounds())
            visible.lines.push_back(OnScreen(rect, line, *shown.camera));
    float alpha = graphic.GetColour().a;
    for (auto* o = object; o; o = o->Parent().Get()) {
        alpha *= CanvasGroup::AlphaOf(*o);
        if (o->Parent()) visible.window = o;
        auto* mask = o->Get<Mask>().Get();
        if (!mask || !mask->IsActive()) continue;
        if (o == object && !mask->showGraphic) return {};
        if (o == object) continue;  // A mask doesn't clip its own picture.
        auto maskRect = OnScreen(*o->GetRect(), o->GetRect()->Rect(), *shown.camera);
        if (Depth(Intersection(maskRect, visible.widgetRect)) <= tolerance) return {};
        // The mask clips the lines of a text, for example in a scrolling list.
        for (auto& line : visible.lines) line = Intersection(line, maskRect);
    }
    std::erase_if(visible.lines, [](auto& line) { return line.width <= 0 || line.height <= 0; });
    constexpr float minAlpha = 0.5f;  // Fainter graphics don't disturb.
    if (alpha < minAlpha || (visible.text && visible.lines.empty())) return {};
    for (auto& line : visible.lines)
        visible.textBounds = &line == &visible.lines[0] ? line : BoundingRectangle(visible.textBounds, line);
    return visible;
}

std::string PathBelow(const SceneObject* window, const SceneObject& object) {
    std::string path = object.Name();
    for (auto* o = object.Parent().Get(); o && o != window; o = o->Parent().Get())
        path = o->Name() + ":" + path;
    return path;
}

// Whether any picture but the ignored one hides this part of a graphic. Higher indexes are further forward.
bool IsHidden(const std::vector<VisibleGraphic>& all, size_t graphicIndex, const Rectangle& part,
              std::optional<size_t> ignoredIndex = {}) {
    for (size_t i = graphicIndex + 1; i < all.size(); ++i)
        if (!all[i].text && i != ignoredIndex && Overhang(part, all[i].widgetRect) <= tolerance) return true;
    return false;
}

// How far a label overlaps another label or a picture. Doesn't count places where a third graphic hides the
// one further back, as the overlap isn't visible there.
float OverlapDepth(const std::vector<VisibleGraphic>& all, size_t labelIndex, size_t otherIndex) {
    auto& other = all[otherIndex];
    size_t furtherBack = std::min(labelIndex, otherIndex);
    float depth = 0;
    for (auto& line : all[labelIndex].lines)
        for (auto& part : other.text ? other.lines : std::vector{other.widgetRect})
            if (auto shared = Intersection(line, part); !IsHidden(all, furtherBack, shared, otherIndex))
                depth = std::max(depth, Depth(shared));
    return depth;
}

// Whether a line ends inside a word, because the word is wider than the label.
bool SplitsWord(Text& label) {
    auto isLetter = [](char32_t c) {  // but not a Chinese one, after which a line may end
        return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= 0xc0 && c < 0x2000);
    };
    char32_t previous = 0;
    float previousY = 0;
    size_t byte = 0;
    for (char32_t letter : ToCodePoints(label.GetText())) {
        auto caret = label.CaretAt(byte);
        if (isLetter(previous) && isLetter(letter) && caret.y < previousY - caret.height / 2) return true;
        previous = letter;
        previousY = caret.y;
        byte += ToUtf8(std::u32string(1, letter)).size();
    }
    return false;
}

// Whether "…" replaces the end of the text. The carets of all missing letters are at the same place.
bool IsCutOff(Text& label) {
    auto letters = ToCodePoints(label.GetText());
    if (letters.size() < 2 || letters.back() == '\n' || letters.back() == '>') return false;
    size_t end = label.GetText().size(), last = end - ToUtf8(std::u32string(1, letters.back())).size();
    return label.CaretAt(last) == label.CaretAt(end);
}

using Report = std::function<void(const std::string& what, float by)>;

// Reports that the text of a label overlaps another text or a picture by this depth, unless that is intended.
void ReportOverlap(const VisibleGraphic& label, const VisibleGraphic& other, float depth,
                   const Report& report) {
    auto name = PathBelow(label.window, *other.object);
    if (other.text) return report("lies on " + name, depth);
    if (other.widgetRect.Contains(label.textBounds.Centre())) {  // The picture is the label's background.
        float by = Overhang(label.textBounds, other.widgetRect);
        bool isIntended = Overhang(label.widgetRect, other.widgetRect) >= by - tolerance;
        if (!isIntended) report("leaves " + name, by);
    } else {
        bool isIconBetweenWords = Overhang(other.widgetRect, label.textBounds) <= tolerance;
        bool isIntended = Depth(Intersection(label.widgetRect, other.widgetRect)) >= depth - tolerance;
        if (!isIconBetweenWords && !isIntended) report("touches " + name, depth);
    }
}

}  // namespace

std::vector<std::string> FindTextOverflows() {
    Canvas::RunLayoutNow();
    std::vector<VisibleGraphic> all;  // back to front
    for (auto& shown : Canvas::ShownGraphics())
        if (auto visible = VisiblePart(shown)) all.push_back(*visible);

    std::vector<std::string> found;
    Rectangle screen{0, 0, RectTransform::canvasSize.x, RectTransform::canvasSize.y};
    for (size_t i = 0; i < all.size(); ++i) {
        auto& label = all[i];
        if (!label.text || IsHidden(all, i, label.textBounds)) continue;
        auto add = [&](const std::string& what) {
            found.push_back(Join(label.window->Name(), " ", PathBelow(label.window, *label.object), ": ",
                                 what, ": ", label.text->GetText()));
        };
        auto report = [&](const std::string& what, float by) {
            if (by > tolerance) add(Join(what, " by ", std::lround(by)));
        };
        if (SplitsWord(*label.text)) add("splits a word");
        if (IsCutOff(*label.text)) add("is cut off");
        report("larger than its widget", Overhang(label.textBounds, label.widgetRect));
        bool isPartlyVisible = Depth(Intersection(label.textBounds, screen)) > tolerance;
        if (isPartlyVisible && !label.object->GetAbove<ScrollRect>())
            report("leaves the screen", Overhang(label.textBounds, screen));
        for (size_t j = 0; j < all.size(); ++j) {
            auto& other = all[j];
            bool isReportedLater = other.text && j > i;  // each pair of texts only once
            if (other.window != label.window || j == i || isReportedLater) continue;
            if (float depth = OverlapDepth(all, i, j); depth > tolerance)
                ReportOverlap(label, other, depth, report);
        }
    }
    return found;
}

}  // namespace QuarinGame
