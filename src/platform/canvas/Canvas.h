#pragma once
#include "platform/Component.h"
#include "platform/render/Camera.h"

namespace Platform {

class Graphic;

struct CanvasCounts {
    int meshesBuilt = 0, layoutsRun = 0;
};

// Draws the graphics on its object and below. One below another draws in its parent's place, unless it sorts
// by itself: windows do. It is seen by cameras that see the layer of its own object.
class Canvas final : public Component {
public:
    Canvas();
    ~Canvas() override;

    bool overrideSorting = false;
    int sortingOrder = 0;
    int sortingLayer = 0;  // "Default", "Front"
    Weak<Camera> camera;   // none: that of the canvas above, or else every camera

    void SetSortingOrder(int order) { sortingOrder = order; }
    void SetOverrideSorting(bool sortsByItself) { overrideSorting = sortsByItself; }

    Weak<Camera> DrawingCamera() const;
    static float ScaleFactor();  // screen pixels for one unit
    // The nearest canvas at or above an object that sorts by itself or is a root; none outside any canvas.
    static Weak<Canvas> Of(const SceneObject& object);

    // Something that a canvas draws in the tree's order came or went.
    static void MarkTree(const SceneObject& object);

    // Lays out what is marked now, not at the end of the frame.
    static void UpdateAllNow();

    // What cameras see, from the back to the front.
    struct Shown {
        Weak<Graphic> graphic;
        Weak<Canvas> canvas;  // on which it is drawn
        Weak<Camera> camera;
    };
    static std::vector<Shown> AllShown(const std::function<bool(Graphic&, Camera&)>& counts = {}) {
        return AllShown(counts, nullptr);
    }
    // The ray targets under a screen point that no mask cuts away there and that a Raycaster puts within the
    // pointer's reach. The front-most comes first.
    static std::vector<Shown> HitsAt(const Vec2& screen);
    // Another number once a pointer that rests may meet something else.
    static uint32_t Changes();

    static inline CanvasCounts frame;  // of the frame under way, or the last one

    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void OnRectChanged() override;

private:
    friend class CanvasPicture;
    friend class CanvasPainter;
    // With a screen point: without those that surely lie elsewhere.
    static std::vector<Shown> AllShown(const std::function<bool(Graphic&, Camera&)>& counts,
                                       const Vec2* screen);
    std::unique_ptr<class CanvasPicture> m_picture;  // none while it draws in another's place
};

// Fits the reference size to the screen by its width (0) or its height (1), and sizes its canvas and camera.
class CanvasScaler final : public Component {
public:
    Vec2 referenceResolution{1136, 640};
    float match = 0;

    void SetMatch(float match);
    void Apply();
    void VisitFields(FieldVisitor& fields) override;

protected:
    void Awake() override;
};

// Makes everything below it more transparent.
class CanvasGroup final : public Component {
public:
    float Alpha() const { return m_alpha; }
    void SetAlpha(float alpha);
    // Of the group on an object; 1 without one.
    static float AlphaOf(const SceneObject& object);
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    float m_alpha = 1;
};

// Without one on its canvas, a window's graphics are out of the pointer's reach.
class Raycaster final : public Component {
public:
    bool answers = true;  // otherwise it only covers what lies behind it

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Platform
