#pragma once
#include "platform/SceneObject.h"
#include "platform/render/Material.h"

namespace QuarinGame {

// Paints a white shape into the mask of ScreenDrawer, where it removes the fog or the darkness. InitBrush()
// begins a new shape, MoveTo() paints it, and ForceBeginFade() lets it fade. Then the brush can be reused.
class PaintBrush : public Platform::Object {
public:
    enum class BrushType { TRAIL_RENDERER_BRUSH, ONETIME_BRUSH };
    const BrushType PaintBrushType;
    const Platform::Ref<Platform::SceneObject>& BrushObject() const { return m_brushObject; }

    // WAITING: not used yet. FADEEND: the shape has faded, so the brush can be reused.
    enum class BrushStatus { WAITING, PAINTING, FADING, FADEEND };
    BrushStatus Status() const { return m_brushStatus; }
    double BrushStartTime() const { return m_brushStartTime; }  // Clock::Time() at InitBrush()

    void InitBrush(float fadeSeconds);            // fadeSeconds: how long the shape will take to fade
    void MoveTo(const Platform::Vec3& position);  // can also be called while the shape fades
    void ForceBeginFade();                        // has no effect if the shape is already fading
    virtual void Tick();                          // call in each frame, except during a pause
    void ResumeBrush(double pausedSeconds);  // call after a pause, to continue the fading where it stopped

protected:
    // Creates the brush's object as a child of `board`, the scene object that has the ScreenDrawer.
    PaintBrush(BrushType type, const char* name, const char* shader, Platform::SceneObject& board);

    Platform::Ref<Platform::SceneObject> m_brushObject;
    Platform::Ref<Platform::Material> m_brushMaterial;

private:
    void ForceEnd();  // hides the shape when it has faded

    BrushStatus m_brushStatus = BrushStatus::WAITING;
    double m_brushStartTime = 0, m_brushFadeStartTime = 0;
    float m_fadeSeconds = 0;
};

// Draws a trail along the swipe. The trail starts to fade at once, while the player still swipes.
class TrailPaintBrush final : public PaintBrush {
public:
    explicit TrailPaintBrush(Platform::SceneObject& board);
    void Tick() override;
};

// The light of a torch: a disc that follows the finger, and fades at the end of the swipe. "One time" means
// that it is drawn only once, at its last position, instead of as a trail.
class OneTimeBrush final : public PaintBrush {
public:
    explicit OneTimeBrush(Platform::SceneObject& board);
};

}  // namespace QuarinGame
