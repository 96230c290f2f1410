#pragma once
#include <array>
#include <vector>

#include "platform/Component.h"
#include "platform/render/RenderTexture.h"

namespace Platform {

// The visible space of a camera, enclosed by six planes.
struct Frustum {
    // For points inside, dot(plane, (x, y, z, 1)) is positive.
    std::array<Vec4, 6> planes;
    bool Sees(const Box& box) const;  // true if at least a part of the box is inside
};

// Draws the scene. Each frame draws all enabled cameras, in ascending order of `depth`. A camera is skipped
// if a later one covers all of its image.
class Camera final : public Component {
public:
    Camera();
    ~Camera() override;

    // What is cleared before drawing. Colour also clears the depth buffer; Depth clears only that.
    enum class Clear { Colour, Depth, Nothing };

    bool orthographic = false;
    float viewAngle = 60;                   // vertical, in degrees
    float halfHeight = 5;                   // if orthographic: half the height of the visible area, in units
    float nearest = 0.3f, farthest = 1000;  // visible distances from the camera
    LayerMask visibleLayers;
    float depth = 0;  // position in the drawing order, not the depth buffer
    Clear clear = Clear::Colour;
    Colour background{0, 0, 0, 1};
    Ref<RenderTexture> target;  // null: the window

    Vec2 ImageSize() const;     // in pixels
    Matrix View() const;        // from world space to the camera's space
    Matrix Projection() const;  // from the camera's space to clip space

    void CopyFrom(const Camera& other);  // copies all settings

    void Draw();                       // draws the camera's image now
    static Weak<Camera> BeingDrawn();  // null outside Draw()

    // Screen points are pixels from the bottom left; z is the distance from the camera.
    Vec3 WorldToScreen(const Vec3& point) const;
    Vec3 ScreenToWorld(const Vec3& point) const;
    Ray ScreenToRay(const Vec2& point) const;
    Platform::Frustum Frustum() const;
    bool Sees(const Box& box) const { return Frustum().Sees(box); }

    // The first enabled camera on an object with the tag "MainCamera". Each call searches again.
    static Weak<Camera> Main();
    static std::vector<Weak<Camera>> AllEnabled();  // in ascending order of depth

    // Size of the game's screen in pixels. Set when the window opens.
    static inline Vec2 screenSize{1136, 640};

    void VisitFields(FieldVisitor& fields) override;  // the fields that prefabs and scenes store

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    const std::unique_ptr<class CameraDrawer> m_drawer;
};
// The names of the values in prefabs.
constexpr std::array<const char*, 3> NamesOf(Camera::Clear) { return {"colour", "depth", "nothing"}; }

// For effects on the image of a camera. Implemented by a component on the same object as the camera.
struct ImageHook {
    // Must draw `picture`, the camera's image with its depth buffer, to the target (null: the window).
    virtual void OnImage(RenderTexture& picture, RenderTexture* target) = 0;
    virtual bool NeedsImage() const { return true; }  // false: the camera draws as if there were no hook
    // True if an unchanged image gives the same result as last time. The camera then reuses that result.
    virtual bool IsStill() const { return false; }
};

}  // namespace Platform
