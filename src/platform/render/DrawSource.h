#pragma once
#include <vector>

#include "platform/render/Device.h"

namespace Platform {

class Camera;

// One thing that a camera shall draw, and its place in the order: opaque before transparent; then by sorting
// layer, sorting order, distance (the farthest first), and in the order of adding.
struct Sorted {
    int sortingLayer = 0, sortingOrder = 0;
    float distance = 0;
    DrawCall call;
    bool hidesAll = false;  // what was drawn before it: it is opaque, and as large as the camera's picture
};
// Adds what a camera sees. Made beside its functions, as a static object.
class DrawSource {
public:
    using Add = void (*)(const Camera& camera, std::vector<Sorted>& calls);
    // Whether something among them hides all that was drawn before, also by other cameras.
    using HidesAll = bool (*)(const Camera& camera);

    explicit DrawSource(Add add, HidesAll hidesAll = nullptr);
};

}  // namespace Platform
