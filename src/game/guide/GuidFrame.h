#pragma once
#include "platform/Component.h"
#include "platform/Math.h"

namespace QuarinGame {

// A frame around a hole of the guide's mask. Whoever shows it scales it to the hole; it grows and keeps its
// line as thin as it was drawn.
class GuidFrame final : public Platform::Component {
public:
    Platform::Vec2 size{100};  // at scale 1
    bool isTall = false;       // its scales are those of the height and the width, in this order

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override { Fit(); }
    void Update() override { Fit(); }

private:
    void Fit();
};

}  // namespace QuarinGame
