#pragma once
#include <array>
#include <vector>

#include "platform/Component.h"
#include "platform/render/RenderTexture.h"

namespace Platform {

// All that a camera can see lies between its six planes.
struct Frustum {
    std::array<Vec4, 6> planes;       // inside, the product with a point is positive
    bool Sees(const Box& box) const;  // inside, or crossing the edge
};

// Looks at the scene and draws what it sees. Cameras draw in rising order of depth; what later ones hide
// wholly isn't drawn.
class Camera final : public Component {
public:
    Camera();
    ~Camera() override;

    enum class Clear { Colour, Depth, Nothing };

    bool orthographic = false;
    float viewAngle = 60;  // degrees, from the bottom to the top
    float halfHeight = 5;  // when orthographic
    float nearest = 0.3f, farthest = 1000;
    LayerMask mask;
    float depth = 0;
    Clear clear = Clear::Colour;
    Colour background{0, 0, 0, 1};
    Ref<RenderTexture> target;  // none: the window

    Vec2 PixelSize() const;
    Matrix View() const;
    Matrix Projection() const;

    void CopyFrom(const Camera& other);  // all its settings

    void Draw();  // what it sees, now
    static Weak<Camera> BeingDrawn();

    // Screen points are pixels from the bottom left; z is the distance from the camera.
    Vec3 WorldToScreen(const Vec3& point) const;
    Vec3 ScreenToWorld(const Vec3& point) const;
    Ray ScreenToRay(const Vec2& point) const;
    Platform::Frustum Frustum() const;
    bool Sees(const Box& box) const { return Frustum().Sees(box); }

    // The first active one on an object tagged "MainCamera"; looked up at each call.
    static Weak<Camera> Main();
    static std::vector<Weak<Camera>> AllEnabled();  // in rising order of depth

    // The game's screen, in pixels: as large as the window was at the start.
    static inline Vec2 screenSize{1136, 640};

    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    const std::unique_ptr<class CameraPicture> m_picture;
};
constexpr std::array<const char*, 3> NamesOf(Camera::Clear) { return {"colour", "depth", "nothing"}; }

// Beside a camera: gets its picture, with its depth, and draws it on.
struct ImageHook {
    virtual void OnImage(RenderTexture& picture, RenderTexture* to) = 0;  // none: the window
    virtual bool NeedsImage() const { return true; }  // false: the camera draws as if there were no hook
    // Whether it would make the same as last time out of the same picture: then the camera keeps the result.
    virtual bool IsStill() const { return false; }
};

}  // namespace Platform
