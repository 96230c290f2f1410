#include "main/Misfits.h"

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

constexpr float slack = 2;  // smaller overlaps can't be seen; in canvas units

// The visible part of a graphic, in canvas units on the screen.
struct Seen {
    SceneObject* object;
    Text* text;  // null for pictures
    const SceneObject* window;
    Rectangle rect;
    std::vector<Rectangle> lines;  // bounds of each line of a text
    Rectangle ink;                 // bounds of the whole text
};

float Depth(const Rectangle& shared) { return std::min(shared.width, shared.height); }
// The largest distance by which the inner rectangle sticks out of the outer one; negative if it lies inside.
float Beyond(const Rectangle& inner, const Rectangle& outer) {
    return std::max(
        {outer.x - inner.x, outer.y - inner.y, inner.Right() - outer.Right(), inner.Top() - outer.Top()});
}

Rectangle OnScreen(const RectTransform& rect, const Rectangle& part, const Camera& camera) {
    std::optional<Rectangle> all;
    for (Vec2 corner : {Vec2(part.x, part.y), Vec2(part.x, part.Top()), Vec2(part.Right(), part.y),
                        Vec2(part.Right(), part.Top())}) {
        Vec2 at = Vec2(camera.WorldToScreen(rect.ToWorld(Vec3(corner, 0)))) / Canvas::ScaleFactor();
        all = all ? Around(*all, {at.x, at.y, 0, 0}) : Rectangle{at.x, at.y, 0, 0};
    }
    return *all;
}

std::optional<Seen> Look(const Canvas::Shown& shown) {
    auto& graphic = *shown.graphic;
    if (dynamic_cast<KXGUI::RadarImage*>(&graphic)) return {};  // draws only a small part of its rectangle
    auto& rect = *graphic.GetRect();
    auto* object = graphic.Owner().Get();
    Seen seen{object, dynamic_cast<Text*>(&graphic), object, OnScreen(rect, rect.Rect(), *shown.camera)};
    if (seen.text)
        for (auto& line : seen.text->Inked()) seen.lines.push_back(OnScreen(rect, line, *shown.camera));
    float alpha = graphic.GetColour().a;
    for (auto* o = object; o; o = o->Parent().Get()) {
        alpha *= CanvasGroup::AlphaOf(*o);
        if (o->Parent()) seen.window = o;
        auto* mask = o->Get<Mask>().Get();
        if (!mask || !mask->IsActive()) continue;
        if (o == object && !mask->showGraphic) return {};
        if (o == object) continue;
        auto hole = OnScreen(*o->GetRect(), o->GetRect()->Rect(), *shown.camera);
        if (Depth(Shared(hole, seen.rect)) <= slack) return {};
        // Only the part of a line that a list shows counts.
        for (auto& line : seen.lines) line = Shared(line, hole);
    }
    std::erase_if(seen.lines, [](auto& line) { return Depth(line) <= 0; });
    bool isClear = alpha >= 0.5f;
    if (!isClear || (seen.text && seen.lines.empty())) return {};
    for (auto& line : seen.lines) seen.ink = &line == &seen.lines[0] ? line : Around(seen.ink, line);
    return seen;
}

std::string PathBelow(const SceneObject* window, const SceneObject& object) {
    std::string path = object.Name();
    for (auto* o = object.Parent().Get(); o && o != window; o = o->Parent().Get())
        path = o->Name() + ":" + path;
    return path;
}

// True if a picture in front of a graphic covers the given part. One picture can be excluded.
bool IsHidden(const std::vector<Seen>& all, size_t index, const Rectangle& part, size_t but) {
    for (size_t i = index + 1; i < all.size(); ++i)
        if (!all[i].text && i != but && Beyond(part, all[i].rect) <= slack) return true;
    return false;
}

// How far a label overlaps another label or a picture, where that is visible.
float DepthOn(const std::vector<Seen>& all, size_t label, size_t other) {
    float depth = 0;
    for (auto& line : all[label].lines)
        for (auto& part : all[other].text ? all[other].lines : std::vector{all[other].rect})
            if (auto shared = Shared(line, part); !IsHidden(all, std::min(label, other), shared, other))
                depth = std::max(depth, Depth(shared));
    return depth;
}

using Complain = std::function<void(const std::string& what, float by)>;

void Compare(const Seen& label, const Seen& other, float depth, const Complain& complain) {
    auto name = PathBelow(label.window, *other.object);
    if (other.text) {
        complain("lies on " + name, depth);
    } else if (other.rect.Contains(label.ink.Centre())) {
        float by = Beyond(label.ink, other.rect);
        if (Beyond(label.rect, other.rect) < by - slack) complain("leaves " + name, by);
    } else if (Beyond(other.rect, label.ink) > slack) {
        if (Depth(Shared(label.rect, other.rect)) < depth - slack) complain("touches " + name, depth);
    }
}

}  // namespace

std::vector<std::string> Misfits() {
    Canvas::UpdateAllNow();
    std::vector<Seen> all;  // back to front
    for (auto& shown : Canvas::AllShown())
        if (auto seen = Look(shown)) all.push_back(*seen);

    std::vector<std::string> found;
    Rectangle screen{0, 0, RectTransform::canvasSize.x, RectTransform::canvasSize.y};
    for (size_t i = 0; i < all.size(); ++i) {
        auto& label = all[i];
        if (!label.text || IsHidden(all, i, label.ink, i)) continue;
        auto complain = [&](const std::string& what, float by) {
            if (by > slack)
                found.push_back(Join(label.window->Name(), " ", PathBelow(label.window, *label.object), ": ",
                                     what, " by ", std::lround(by), ": ", label.text->GetText()));
        };
        complain("larger than its place", Beyond(label.ink, label.rect));
        if (!label.object->GetAbove<ScrollRect>() && Depth(Shared(label.ink, screen)) > slack)
            complain("leaves the screen", Beyond(label.ink, screen));
        for (size_t j = 0; j < all.size(); ++j) {
            auto& other = all[j];
            if (other.window != label.window || j == i || (other.text && j > i)) continue;
            if (float depth = DepthOn(all, i, j); depth > slack) Compare(label, other, depth, complain);
        }
    }
    return found;
}

}  // namespace QuarinGame
