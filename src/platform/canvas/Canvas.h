#pragma once
#include "platform/Component.h"
#include "platform/render/Camera.h"

namespace Platform {

class Graphic;

// Work that was done in a frame, for tests.
struct CanvasCounts {
    int graphicsRebuilt = 0, layoutsRun = 0;
};

// Draws the graphics on its object and all descendants. A camera sees them if its mask has the layer of the
// canvas's object. A nested canvas (on a descendant) is drawn as a part of the outer one, unless it has
// overrideSorting. The game's windows have that, so that they can be sorted.
class Canvas final : public Component {
public:
    Canvas();
    ~Canvas() override;

    bool overrideSorting = false;  // true: a nested canvas is drawn by itself, sorted by the next two fields
    int sortingOrder = 0;          // within the sorting layer; the highest is in front
    int sortingLayer = 0;          // 0 "Default", 1 "Front"
    // The camera that draws it. Null: that of the nearest outer canvas that has one, or else all cameras.
    Weak<Camera> camera;

    void SetSortingOrder(int order) { sortingOrder = order; }
    void SetOverrideSorting(bool overrides) { overrideSorting = overrides; }

    Weak<Camera> DrawingCamera() const;
    static float ScaleFactor();  // screen pixels per canvas unit
    // The canvas that draws an object. Of the canvases on the object and its ancestors, that is the nearest
    // with overrideSorting, or else the outermost. Null if there is none.
    static Weak<Canvas> DrawingCanvas(const SceneObject& object);

    // Call when an object gets or loses a graphic, renderer, mask or raycaster: the canvas lists them anew.
    static void MarkTreeDirty(const SceneObject& object);

    // Updates dirty layout groups now, instead of at the end of the frame.
    static void RunLayoutNow();

    // A graphic on a layer that a camera sees. Other graphics may cover it.
    struct ShownGraphic {
        Weak<Graphic> graphic;
        Weak<Canvas> canvas;  // the one that draws it
        Weak<Camera> camera;
    };
    // Those that the filter accepts, back to front.
    static std::vector<ShownGraphic> ShownGraphics(
        const std::function<bool(Graphic&, Camera&)>& filter = {}) {
        return ShownGraphics(filter, nullptr);
    }
    // Hit test: the graphics with IsRayTarget() at a screen point, front to back. Skips those that a mask
    // clips there, and those whose canvas has no Raycaster.
    static std::vector<ShownGraphic> HitsAt(const Vec2& screenPoint);
    // A number that changes whenever hit tests may have other results.
    static uint32_t HitTestRevision();

    static inline CanvasCounts frameCounts;  // of the current frame; between frames, of the last one

    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void OnRectChanged() override;

private:
    friend class CanvasBatcher;
    friend class CanvasPainter;
    // If `screenPoint` isn't null, skips most graphics elsewhere without calling the filter. This only saves
    // time: the filter must still check whether a graphic contains the point.
    static std::vector<ShownGraphic> ShownGraphics(const std::function<bool(Graphic&, Camera&)>& filter,
                                                   const Vec2* screenPoint);
    std::unique_ptr<class CanvasBatcher> m_batcher;  // null while another canvas draws its graphics
};

// Scales the canvas so that the reference resolution fits the screen's width (match 0) or height (match 1).
// Values in between blend both scales.
class CanvasScaler final : public Component {
public:
    Vec2 referenceResolution{1136, 640};
    float match = 0;

    void SetMatch(float match);  // also calls Apply()
    void Apply();                // call after changing the fields directly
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
