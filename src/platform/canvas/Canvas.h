#pragma once
#include "platform/Component.h"
#include "platform/render/Camera.h"

namespace Platform {

struct CanvasCounts {
    int meshesBuilt = 0, layoutsRun = 0;
};

// Draws the graphics on its object and below. One below another draws in its parent's place, unless it sorts
// by itself: windows do.
class Canvas final : public Component {
public:
    bool overrideSorting = false;
    int sortingOrder = 0;
    int sortingLayer = 0;  // "Default", "Front"
    Weak<Camera> camera;   // of a root canvas

    void SetSortingOrder(int order);
    void SetOverrideSorting(bool sortsByItself);

    float ScaleFactor() const;  // screen pixels for one unit
    // The nearest canvas at or above an object that sorts by itself or is a root; none outside any canvas.
    static Weak<Canvas> Of(const SceneObject& object);

    // Lays out what is marked now, not at the end of the frame.
    static void UpdateAllNow();

    static inline CanvasCounts frame;  // of the frame under way, or the last one

    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;

private:
    friend class CanvasPainter;
    std::shared_ptr<class CanvasPicture> m_picture;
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
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    float m_alpha = 1;
};

// Without one on its canvas, a window's graphics are out of the pointer's reach.
class Raycaster final : public Component {};

}  // namespace Platform
