#pragma once
#include <vector>

#include "platform/render/Device.h"

namespace Platform {

class Camera;

// A draw call with its sort key. Opaque calls are drawn first, from front to back. Transparent ones follow by
// sorting layer, sorting order, render queue and distance, from back to front.
struct SortedCall {
    int sortingLayer = 0, sortingOrder = 0;
    float distance = 0;
    DrawCall call;
    bool coversAll = false;  // it is opaque and covers the whole image, so that earlier calls can be skipped
};
// Adds draw calls for what a camera sees. Define it as a static object next to its functions.
class DrawSource {
public:
    using Add = void (*)(const Camera& camera, std::vector<SortedCall>& calls);
    // Returns whether one of these calls covers everything drawn before, also by other cameras.
    using HidesAll = bool (*)(const Camera& camera);

    explicit DrawSource(Add add, HidesAll hidesAll = nullptr);
};

}  // namespace Platform
