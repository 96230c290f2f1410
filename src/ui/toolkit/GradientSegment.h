#pragma once
#include "platform/canvas/Graphic.h"

namespace KXGUI {

// Multiplies the colours of a graphic by a gradient. The graphic is divided into equal segments, counted from
// 1 at the top or on the right. The colour changes only from fromStartsegment to toEndsegment.
class GradientSegment final : public Platform::MeshEffect {
public:
    enum class GradientType { Top2Bottom, Right2Left };

    Platform::Colour fromColor, toColor{0, 0, 0, 1};
    GradientType gradientType = GradientType::Top2Bottom;
    float segmentCount = 0, fromStartsegment = 1, toEndsegment = 0;

    void ModifyMesh(Platform::MeshBuilder& mesh) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    float limitDistance = 0;  // height or width of the graphic when it was first drawn
};
constexpr std::array<const char*, 2> NamesOf(GradientSegment::GradientType) {
    return {"top2Bottom", "right2Left"};
}

}  // namespace KXGUI
