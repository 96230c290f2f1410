#pragma once
#include "platform/SceneObject.h"
#include "platform/render/Material.h"

namespace QuarinGame {

// Paints a white shape into the mask of ScreenDrawer, where it removes the fog or the darkness. When the
// shape has faded, ScreenDrawer keeps the brush for reuse. Times are in seconds of Clock::Time().
class PaintBrush : public Platform::Object {
public:
    enum class BrushType { TRAIL_RENDERER_BRUSH, ONETIME_BRUSH };
    const BrushType PaintBrushType;
    const Platform::Ref<Platform::SceneObject>& BrushObject() const { return m_brushObject; }

    enum class BrushStatus { WAITING, PAINTING, FADING, FADEEND };  // WAITING: not used yet
    BrushStatus Status() const { return m_brushStatus; }
    double BrushStartTime() const { return m_brushStartTime; }  // when InitBrush was called

    void InitBrush(float fadeTime);               // call before each use, also when a brush is reused
    void MoveTo(const Platform::Vec3& position);  // paints there
    void ForceBeginFade();
    virtual void Tick();                     // call in each frame
    void ResumeBrush(double pausedSeconds);  // Call after a pause, so that its time doesn't count.

protected:
    // Creates the brush's object as a child of `board`, the scene object that has the ScreenDrawer.
    PaintBrush(BrushType type, const char* name, const char* shader, Platform::SceneObject& board);

    Platform::Ref<Platform::SceneObject> m_brushObject;
    Platform::Ref<Platform::Material> m_brushMaterial;

private:
    void ForceEnd();

    BrushStatus m_brushStatus = BrushStatus::WAITING;
    double m_brushStartTime = 0, m_brushFadeStartTime = 0;
    float m_brushFadeTime = 0;
};

// Draws a trail along the swipe. The trail starts to fade at once, while the player still swipes.
class TrailPaintBrush final : public PaintBrush {
public:
    explicit TrailPaintBrush(Platform::SceneObject& board);
    void Tick() override;
};

// A disc around the finger: the light of a torch. It starts to fade at the end of the swipe.
class OneTimeBrush final : public PaintBrush {
public:
    explicit OneTimeBrush(Platform::SceneObject& board);
};

}  // namespace QuarinGame
