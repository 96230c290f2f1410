#pragma once
#include "platform/Component.h"
#include "platform/render/Camera.h"

namespace Platform {

class Graphic;

// Amount of work that a frame took, for tests.
struct CanvasCounts {
    int meshesBuilt = 0, layoutsRun = 0;
};

// Draws the graphics on its object and all descendants, for cameras whose mask has the layer of its object.
// A nested canvas is drawn as a part of the outer one, unless it has overrideSorting, as windows do.
class Canvas final : public Component {
public:
    Canvas();
    ~Canvas() override;

    bool overrideSorting = false;  // true: a nested canvas is drawn by itself, sorted by the next two fields
    int sortingOrder = 0;          // within the sorting layer; the highest is in front
    int sortingLayer = 0;          // 0 "Default", 1 "Front"
    Weak<Camera> camera;  // null: the camera of the nearest canvas above that has one, or else every camera

    void SetSortingOrder(int order) { sortingOrder = order; }
    void SetOverrideSorting(bool overrides) { overrideSorting = overrides; }

    Weak<Camera> DrawingCamera() const;
    static float ScaleFactor();  // screen pixels per canvas unit
    // The canvas that draws an object: the nearest with overrideSorting, else the topmost; null if none.
    static Weak<Canvas> Of(const SceneObject& object);

    // Call when an object gets or loses something that a canvas draws or that affects its hit tests.
    static void MarkTreeDirty(const SceneObject& object);

    // Updates dirty layout groups now, instead of at the end of the frame.
    static void RunLayoutNow();

    // A graphic on a layer that a camera sees. Other graphics may cover it.
    struct Shown {
        Weak<Graphic> graphic;
        Weak<Canvas> canvas;  // the one that draws it
        Weak<Camera> camera;
    };
    // All such graphics that the filter accepts, back to front.
    static std::vector<Shown> AllShown(const std::function<bool(Graphic&, Camera&)>& filter = {}) {
        return AllShown(filter, nullptr);
    }
    // Hit test: the graphics with IsRayTarget() at a screen point, front to back. Skips those that a mask
    // clips there, and those whose canvas has no Raycaster.
    static std::vector<Shown> HitsAt(const Vec2& screen);
    // A number that changes between two calls if hit tests may have other results than before.
    static uint32_t Revision();

    static inline CanvasCounts frame;  // of the current frame; between frames, of the last one

    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void OnRectChanged() override;

private:
    friend class CanvasBatcher;
    friend class CanvasPainter;
    // If `screen` isn't null, skips most graphics that don't contain this point. The filter must check the
    // graphics that remain.
    static std::vector<Shown> AllShown(const std::function<bool(Graphic&, Camera&)>& filter,
                                       const Vec2* screen);
    std::unique_ptr<class CanvasBatcher> m_batcher;  // null while another canvas draws its graphics
};

// Scales the canvas so that the reference resolution fits the screen's width (match 0) or height (match 1).
// Values in between blend both scales.
class CanvasScaler final : public Component {
public:
    Vec2 referenceResolution{1136, 640};
    float match = 0;

    void SetMatch(float match);
    void Apply();  // call after changing the fields
    void VisitFields(FieldVisitor& fields) override;

protected:
    void Awake() override;
};

// Multiplies the alpha of everything on its object and all descendants.
class CanvasGroup final : public Component {
public:
    float Alpha() const { return m_alpha; }
    void SetAlpha(float alpha);
    // Alpha of the group on this object alone; 1 without one.
    static float AlphaOf(const SceneObject& object);
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    float m_alpha = 1;
};

// Lets pointers hit the graphics of the canvas on the same object.
class Raycaster final : public Component {
public:
    bool sendsEvents = true;  // false: blocks pointers, but sends no events to its objects

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Platform
