#include "platform/Math.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace Platform {

Quaternion FromEuler(const Vec3& degrees) {
    Vec3 radians = glm::radians(degrees);
    return glm::angleAxis(radians.y, Vec3(0, 1, 0)) * glm::angleAxis(radians.x, Vec3(1, 0, 0)) *
           glm::angleAxis(radians.z, Vec3(0, 0, 1));
}

Vec3 ToEuler(const Quaternion& q) {
    glm::mat3 m = glm::mat3_cast(q);  // m[column][row]
    Vec3 angles;                      // pitch, yaw and roll
    float sinPitch = std::clamp(-m[2][1], -1.0f, 1.0f);
    angles.x = std::asin(sinPitch);
    if (std::abs(sinPitch) < 0.99999f) {
        angles.y = std::atan2(m[2][0], m[2][2]);
        angles.z = std::atan2(m[0][1], m[1][1]);
    } else {  // looking straight up or down: yaw and roll turn about the same axis, so the roll can be 0
        angles.y = std::atan2(-m[0][2], m[0][0]);
        angles.z = 0;
    }
    angles = glm::degrees(angles);
    for (int i = 0; i < 3; ++i) {
        if (angles[i] < 0) angles[i] += 360;
        if (angles[i] >= 360) angles[i] = 0;  // the sum was rounded up to 360
    }
    return angles;
}

Box TransformedBox(const Box& box, const Matrix& matrix) {
    Vec3 centre(matrix * Vec4(box.Centre(), 1)), halfSize = box.Size() * 0.5f, newHalfSize(0);
    // A matrix column is a transformed axis of the old box. Each axis adds its extent along x, y and z.
    for (int axis = 0; axis < 3; ++axis) newHalfSize += glm::abs(Vec3(matrix[axis])) * halfSize[axis];
    return {centre - newHalfSize, centre + newHalfSize};
}

std::array<uint8_t, 4> Colour::Bytes() const {
    auto byte = [](float f) { return static_cast<uint8_t>(std::lround(std::clamp(f, 0.0f, 1.0f) * 255)); };
    return {byte(r), byte(g), byte(b), byte(a)};
}

std::optional<Colour> ParseColour(std::string_view text) {
    uint32_t bits = 0;  // 0xRRGGBBAA
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return {};
    auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), bits, 16);
    if (error != std::errc() || end != text.data() + text.size()) return {};
    if (text.size() == 7) bits = bits << 8 | 0xFF;  // no alpha: opaque
    auto channel = [bits](int shift) { return static_cast<float>(bits >> shift & 0xFF) / 255; };
    return Colour{channel(24), channel(16), channel(8), channel(0)};
}

Colour Mix(const Colour& from, const Colour& to, float share) {
    return {from.r + (to.r - from.r) * share, from.g + (to.g - from.g) * share,
            from.b + (to.b - from.b) * share, from.a + (to.a - from.a) * share};
}

}  // namespace Platform
