#include "game/guide/GuidCoverage.h"

#include <algorithm>

#include "platform/canvas/Canvas.h"
#include "platform/canvas/Text.h"
#include "ui/toolkit/LazyLoad.h"

namespace QuarinGame {

using namespace Platform;

static bool IsCovered(const Canvas::Shown& text, const Corners& line) {
    Vec2 middle(KXGUI::KXGUITools::UICamera->WorldToScreen(Vec3((line[0] + line[2]) / 2.f, 0)));
    auto front = GuidTools::FrontGraphicBehindGuide(middle);
    return front && front->canvas->sortingOrder > text.canvas->sortingOrder;
}

GuidCoverage::Rectangles GuidCoverage::VisibleText(const Transform& space) {
    auto isText = [](Graphic& graphic, Camera& camera) {
        return &camera == KXGUI::KXGUITools::UICamera.Get() && dynamic_cast<Text*>(&graphic);
    };
    Rectangles words;
    for (auto& shown : Canvas::AllShown(isText)) {
        if (!GuidTools::IsBehindGuide(*shown.canvas)) continue;
        auto& own = *shown.graphic->GetRect();
        auto toWorld = [&](float x, float y) { return Vec2(own.ToWorld(Vec3(x, y, 0))); };
        for (auto& line : static_cast<Text&>(*shown.graphic).LineBounds()) {
            Corners corners{toWorld(line.x, line.y), toWorld(line.x, line.Top()),
                            toWorld(line.Right(), line.Top()), toWorld(line.Right(), line.y)};
            if (IsCovered(shown, corners)) continue;
            auto [centre, size] = *GuidNewTools::GetEmptyPos(corners, space);
            words.push_back({centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y});
        }
    }
    return words;
}

float GuidCoverage::CoveredArea(const Rectangles& parts, const Rectangle& by) {
    float area = 0;
    for (auto& part : parts) {
        float width = std::min(part.Right(), by.Right()) - std::max(part.x, by.x);
        float height = std::min(part.Top(), by.Top()) - std::max(part.y, by.y);
        if (width > 0 && height > 0) area += width * height;
    }
    return area;
}

static Vec2 SideAt(float rotation) {
    float angle = glm::radians(rotation);
    return {std::sin(angle), -std::cos(angle)};
}

Rectangle GuidCoverage::Hand::Bounds() const {
    constexpr float width = 68, length = 118;
    constexpr float offsetFromFinger = 19;  // distance of the hand's centre line from the pointing finger
    auto side = SideAt(rotation);
    Vec2 centre = tip + side * length / 2.f + Vec2(-side.y, side.x) * offsetFromFinger;
    Vec2 size = glm::abs(side.y) > glm::abs(side.x) ? Vec2(width, length) : Vec2(length, width);
    return {centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y};
}

}  // namespace QuarinGame
