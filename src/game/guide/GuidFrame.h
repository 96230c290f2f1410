#pragma once
#include "platform/Component.h"
#include "platform/Math.h"

namespace QuarinGame {

// A frame around a hole of the guide's mask. Callers scale its parent to the size of the hole. This component
// turns that into a size, so that the line keeps its thickness.
class GuidFrame final : public Platform::Component {
public:
    Platform::Vec2 size{100};  // at scale 1
    bool isTall = false;       // the x scale stands for the height, and the y scale for the width

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override { Fit(); }
    void Update() override { Fit(); }

private:
    void Fit();
};

}  // namespace QuarinGame
