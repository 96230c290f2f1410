#include "game/guide/GuidCoverage.h"

#include <algorithm>

#include "platform/canvas/Canvas.h"
#include "platform/canvas/Text.h"
#include "ui/toolkit/LazyLoad.h"

namespace QuarinGame {

using namespace Platform;

// These functions help the tutorial ("guide" or "guid" in names) to place its talk bubble: it should cover
// neither the text of other windows nor the hand that points at what to tap.

// Whether another window hides the middle of a line of this text. The line's corners are in world space.
static bool IsHiddenByWindow(const Canvas::ShownGraphic& text, const Corners& line) {
    Vec2 middle(KXGUI::KXGUITools::UICamera->WorldToScreen(Vec3((line[0] + line[2]) / 2.f, 0)));
    auto frontmost = GuidTools::GraphicBehindGuide(middle);  // of all windows but the tutorial's
    return frontmost && frontmost->canvas->sortingOrder > text.canvas->sortingOrder;
}

// Returns all visible lines of text behind the tutorial's window, in the space of that window.
GuidCoverage::Rectangles GuidCoverage::VisibleText(const Transform& guideSpace) {
    auto isUIText = [](Graphic& graphic, Camera& camera) {
        return &camera == KXGUI::KXGUITools::UICamera.Get() && dynamic_cast<Text*>(&graphic);
    };
    Rectangles lines;
    for (auto& shown : Canvas::ShownGraphics(isUIText)) {
        if (!GuidTools::IsBehindGuide(*shown.canvas)) continue;
        auto& textSpace = *shown.graphic->GetRect();
        auto toWorld = [&](float x, float y) { return Vec2(textSpace.ToWorld(Vec3(x, y, 0))); };
        for (auto& line : static_cast<Text&>(*shown.graphic).LineBounds()) {
            Corners corners{toWorld(line.x, line.y), toWorld(line.x, line.Top()),
                            toWorld(line.Right(), line.Top()), toWorld(line.Right(), line.y)};
            if (IsHiddenByWindow(shown, corners)) continue;
            // Despite its name, GetEmptyPos() only converts the corners to the guide's space.
            auto [centre, size] = *GuidNewTools::GetEmptyPos(corners, guideSpace);
            lines.push_back({centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y});
        }
    }
    return lines;
}

// The part of these areas that `cover`, such as the talk bubble, would hide.
float GuidCoverage::CoveredArea(const Rectangles& areas, const Rectangle& cover) {
    float total = 0;
    for (auto& area : areas) {
        float width = std::min(area.Right(), cover.Right()) - std::max(area.x, cover.x);
        float height = std::min(area.Top(), cover.Top()) - std::max(area.y, cover.y);
        if (width > 0 && height > 0) total += width * height;
    }
    return total;
}

// At rotation 0 the hand's finger points up, so the wrist is below it. At 90 degrees it points to the left.
static Vec2 DirectionToWrist(float rotation) {
    float angle = glm::radians(rotation);
    return {std::sin(angle), -std::cos(angle)};
}

Rectangle GuidCoverage::Hand::Bounds() const {
    // The hand's picture, in canvas units. If the finger points up, the centre is centreOffset right of it.
    constexpr float width = 68, length = 118, centreOffset = 19;
    auto toWrist = DirectionToWrist(rotation);
    Vec2 centre = fingertip + toWrist * length / 2.f + Vec2(-toWrist.y, toWrist.x) * centreOffset;
    // The tutorial only uses multiples of 90 degrees. For other rotations, the result is approximate.
    bool isUpright = glm::abs(toWrist.y) > glm::abs(toWrist.x);
    Vec2 size = isUpright ? Vec2(width, length) : Vec2(length, width);
    return {centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y};
}

}  // namespace QuarinGame
