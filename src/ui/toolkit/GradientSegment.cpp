#include "ui/toolkit/GradientSegment.h"

#include <algorithm>

#include "platform/Transform.h"

namespace KXGUI {

using namespace Platform;

void GradientSegment::ModifyMesh(MeshBuilder& mesh) {
    if (segmentCount <= 0) return;
    int axis = gradientType == GradientType::Top2Bottom ? 1 : 0;
    constexpr float margin = 5;  // The letters of a label don't reach the edges of its rectangle.
    if (limitDistance == 0) limitDistance = GetRect()->Size()[axis] - margin;

    float segment = limitDistance / segmentCount;
    // Positions relative to the centre. The colour is fromColor above `start` (or to its right), and toColor
    // below `end` (or to its left).
    float start = limitDistance / 2 - segment * (fromStartsegment - 1);
    float end = segment * (segmentCount - toEndsegment) - limitDistance / 2;
    float transition = segment * (std::abs(toEndsegment - fromStartsegment) + 1);
    for (auto& vertex : mesh.vertices) {
        float position = vertex.position[axis];
        float fromShare = position < end     ? 0  // of fromColor; the rest is toColor
                          : position > start ? 1
                                             : std::clamp((position - end) / transition, 0.0f, 1.0f);
        float tint[] = {
            std::lerp(toColor.r, fromColor.r, fromShare), std::lerp(toColor.g, fromColor.g, fromShare),
            std::lerp(toColor.b, fromColor.b, fromShare), std::lerp(toColor.a, fromColor.a, fromShare)};
        for (int i = 0; i < 4; ++i)
            vertex.colour[i] = static_cast<uint8_t>(static_cast<float>(vertex.colour[i]) * tint[i]);
    }
}

void GradientSegment::VisitFields(FieldVisitor& fields) {
    fields("fromColor", fromColor);
    fields("toColor", toColor);
    fields("gradientType", gradientType);
    fields("segmentCount", segmentCount);
    fields("fromStartsegment", fromStartsegment);
    fields("toEndsegment", toEndsegment);
}
REGISTER_COMPONENT(GradientSegment)

}  // namespace KXGUI
