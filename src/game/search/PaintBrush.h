#pragma once
#include "platform/SceneObject.h"
#include "platform/render/Material.h"

namespace QuarinGame {

// Paints white on the drawing board, where it is moved; what it painted fades out, and then it can be taken
// again. Times are seconds of the game's clock.
class PaintBrush : public Platform::Object {
public:
    enum class BrushType { TRAIL_RENDERER_BRUSH, ONETIME_BRUSH };
    const BrushType PaintBrushType;
    const Platform::Ref<Platform::SceneObject>& BrushObject() const { return m_brushObject; }

    enum class BrushStatus { WAITING, PAINTING, FADING, FADEEND };
    BrushStatus Status() const { return m_brushStatus; }
    double BrushStartTime() const { return m_brushStartTime; }  // when it was taken

    void InitBrush(float fadeTime);
    void MoveTo(const Platform::Vec3& place);
    void ForceBeginFade();
    virtual void Tick();
    void ResumeBrush(double seconds);  // by a pause

protected:
    // The object lies below the board, with the board's layer.
    PaintBrush(BrushType type, const char* name, const char* shader, Platform::SceneObject& board);

    Platform::Ref<Platform::SceneObject> m_brushObject;
    Platform::Ref<Platform::Material> m_brushMaterial;

private:
    void ForceEnd();

    BrushStatus m_brushStatus = BrushStatus::WAITING;
    double m_brushStartTime = 0, m_brushFadeStartTime = 0;
    float m_brushFadeTime = 0;
};

// Draws the way that a finger takes. It fades from the moment it begins.
class TrailPaintBrush final : public PaintBrush {
public:
    explicit TrailPaintBrush(Platform::SceneObject& board);
    void Tick() override;
};

// The light of a torch around the finger. It fades when the finger leaves.
class OneTimeBrush final : public PaintBrush {
public:
    explicit OneTimeBrush(Platform::SceneObject& board);
};

}  // namespace QuarinGame
