#pragma once
#include <vector>

#include "platform/render/Device.h"

namespace Platform {

class Camera;

// A draw call with the values that decide when it is drawn. Opaque calls come first, from front to back.
// Transparent ones follow by sorting layer, sorting order and render queue, and then from back to front.
struct SortableCall {
    int sortingLayer = 0, sortingOrder = 0;
    float distance = 0;
    DrawCall call;
    bool coversAll = false;  // it is opaque and covers the whole image, so that earlier calls can be skipped
};
// Adds draw calls for what a camera sees. Define it as a static object next to its functions.
class DrawSource {
public:
    using Add = void (*)(const Camera& camera, std::vector<SortableCall>& calls);
    // Returns whether one of these calls covers everything drawn before, also by other cameras.
    using CoversAll = bool (*)(const Camera& camera);

    explicit DrawSource(Add add, CoversAll coversAll = nullptr);
};

}  // namespace Platform
