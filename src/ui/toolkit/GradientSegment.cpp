#include "ui/toolkit/GradientSegment.h"

#include <algorithm>

#include "platform/Transform.h"

namespace KXGUI {

using namespace Platform;

void GradientSegment::ModifyMesh(MeshBuilder& mesh) {
    // A label without a text can have no size yet.
    if (segmentCount <= 0 || mesh.vertices.empty()) return;
    int axis = gradientType == GradientType::Top2Bottom ? 1 : 0;  // y or x
    constexpr float margin = 5;  // The letters of a label don't reach the edges of its rectangle.
    if (limitDistance == 0) limitDistance = GetRect()->Size()[axis] - margin;

    // The colour changes from the start of segment fromStartsegment to the end of segment toEndsegment.
    // Segments are counted downwards or to the left. Coordinates grow in the opposite direction, from 0 at
    // the centre, so `start` is larger than `end`.
    float segmentSize = limitDistance / segmentCount;
    float start = limitDistance / 2 - segmentSize * (fromStartsegment - 1);
    float end = segmentSize * (segmentCount - toEndsegment) - limitDistance / 2;
    float length = segmentSize * (std::abs(toEndsegment - fromStartsegment) + 1);
    for (auto& vertex : mesh.vertices) {
        float position = vertex.position[axis];
        float fromWeight = position < end     ? 0
                           : position > start ? 1
                                              : std::clamp((position - end) / length, 0.0f, 1.0f);
        float tint[] = {
            std::lerp(toColor.r, fromColor.r, fromWeight), std::lerp(toColor.g, fromColor.g, fromWeight),
            std::lerp(toColor.b, fromColor.b, fromWeight), std::lerp(toColor.a, fromColor.a, fromWeight)};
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
