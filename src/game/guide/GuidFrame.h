#pragma once
#include "platform/Component.h"
#include "platform/Math.h"

namespace QuarinGame {

// A frame around a hole of the guide's mask. Its parent is scaled to the size of the hole. This component
// gives the frame that size instead of the scale, so that its line keeps its thickness.
class GuidFrame final : public Platform::Component {
public:
    Platform::Vec2 size{100};  // of the frame while its parent has a scale of 1
    bool isTall = false;       // the x scale stands for the height, and the y scale for the width

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override { ConvertScaleToSize(); }
    void Update() override { ConvertScaleToSize(); }

private:
    void ConvertScaleToSize();
};

}  // namespace QuarinGame
