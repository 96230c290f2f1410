#include "platform/canvas/Canvas.h"

#include <algorithm>
#include <cmath>

#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "platform/canvas/CanvasBatcher.h"
#include "platform/canvas/Layout.h"
#include "platform/canvas/Mask.h"
#include "platform/canvas/RoundTarget.h"
#include "platform/canvas/ScreenPoints.h"

namespace Platform {

REGISTER_COMPONENT(Canvas)
REGISTER_COMPONENT(CanvasScaler)
REGISTER_COMPONENT(CanvasGroup)
REGISTER_COMPONENT(Raycaster)

namespace {
std::vector<Weak<Canvas>> activeCanvases;

// The path from the scene's root to the object.
std::vector<const SceneObject*> PathTo(const SceneObject& object) {
    std::vector<const SceneObject*> path;
    for (auto* o = &object; o; o = o->Parent().Get()) path.insert(path.begin(), o);
    return path;
}
// Whether a is drawn before b: scenes in the order of Scenes::All(), parents before their children, siblings
// by index.
bool ComesBefore(const SceneObject& a, const SceneObject& b) {
    auto pathA = PathTo(a), pathB = PathTo(b);
    size_t i = 0;
    while (i < pathA.size() && i < pathB.size() && pathA[i] == pathB[i]) ++i;
    if (i == pathA.size() || i == pathB.size()) return pathA.size() < pathB.size();
    if (i == 0 && a.GetScene() != b.GetScene()) {
        for (auto& scene : Scenes::All())
            if (scene.get() == a.GetScene() || scene.get() == b.GetScene())
                return scene.get() == a.GetScene();
    }
    return pathA[i]->SiblingIndex() < pathB[i]->SiblingIndex();
}
}  // namespace

// Updates and draws all canvases, once per frame. Outermost canvases and those with overrideSorting have a
// CanvasBatcher. It makes the draw calls of its canvas and of the canvases inside that have no batcher.
class CanvasPainter {
public:
    static void BeginFrame() { Canvas::frameCounts = {}; }  // frameCounts: work of one frame, for tests

    static void Update() {
        Layout::UpdateDirty();
        for (auto& canvas : activeCanvases) CreateOrRemoveBatcher(*canvas);
        UpdateAllMoved();
        for (auto& canvas : activeCanvases)
            if (canvas->m_batcher) canvas->m_batcher->Update();
    }

    static void UpdateAllMoved() {
        for (auto& moved : Transform::TakeMoved())
            if (moved) UpdateMatrixAndAlpha(*moved->Owner());
    }
    // Call when an object was moved or its alpha changed. Updates the object and all descendants.
    static void UpdateMatrixAndAlpha(SceneObject& object) {
        if (auto* batcher = CanvasBatcher::Of(object)) batcher->UpdateMatrixAndAlpha(object);
    }

    // Visits the canvases that have a batcher, in the order of the object tree. The drawing order depends on
    // sortingLayer, then sortingOrder, and only then on the tree: callers that need it must sort the results.
    template <class Visit>
    static void EachCanvasWithBatcher(Visit visit) {
        std::vector<Canvas*> roots;
        for (auto& canvas : activeCanvases)
            if (canvas->m_batcher && !CanvasOfParent(*canvas)) roots.push_back(canvas.Get());
        if (roots.size() > 1)
            std::sort(roots.begin(), roots.end(),
                      [](auto* a, auto* b) { return ComesBefore(*a->Owner(), *b->Owner()); });
        for (auto* root : roots) EachWithNested(*root, visit);
    }

    // Visits the batchers of the canvases that a camera draws. Each comes with its alpha: the product of the
    // CanvasGroups on the canvas's object and its ancestors.
    template <class Visit>
    static void EachBatcherFor(const Camera& camera, Visit visit) {
        EachCanvasWithBatcher([&](Canvas& canvas) {
            auto* drawingCamera = canvas.DrawingCamera().Get();
            if (drawingCamera && drawingCamera != &camera) return;  // null: all cameras draw the canvas
            float alpha = 1;
            for (auto* o = canvas.Owner().Get(); o; o = o->Parent().Get()) alpha *= CanvasGroup::AlphaOf(*o);
            visit(*canvas.m_batcher, alpha);
        });
    }
    static void AddCalls(const Camera& camera, std::vector<SortableCall>& calls) {
        EachBatcherFor(camera, [&](auto& batcher, float alpha) { batcher.AddCalls(camera, alpha, calls); });
    }
    // Whether a canvas covers everything that was drawn before it.
    static bool CoversAll(const Camera& camera) {
        bool covers = false;
        EachBatcherFor(camera, [&](auto& batcher, float alpha) {
            covers = covers || (alpha == 1 && batcher.CoversAll(camera));
        });
        return covers;
    }

    // The canvas that draws the parent of this canvas's object; null if there is none.
    static Canvas* CanvasOfParent(const Canvas& canvas) {
        auto* parent = canvas.Owner()->Parent().Get();
        return parent ? Canvas::DrawingCanvas(*parent).Get() : nullptr;
    }

private:
    static void CreateOrRemoveBatcher(Canvas& canvas) {
        auto* outer = CanvasOfParent(canvas);
        bool needsBatcher = canvas.overrideSorting || !outer;
        if (needsBatcher == bool(canvas.m_batcher)) return;
        canvas.m_batcher = needsBatcher ? std::make_unique<CanvasBatcher>(canvas) : nullptr;
        // The outer batcher must list its graphics again: it gains or loses those of this canvas.
        if (outer && outer->m_batcher) outer->m_batcher->MarkTreeDirty();
    }

    template <class Visit>
    static void EachWithNested(Canvas& canvas, Visit visit) {
        visit(canvas);
        for (auto& nested : canvas.m_batcher->NestedWithBatcher())
            if (nested && nested->m_batcher) EachWithNested(*nested, visit);
    }
};

namespace {
const FrameStep begin(FramePhase::Events, CanvasPainter::BeginFrame);
const FrameStep update(FramePhase::Layout, CanvasPainter::Update);
const DrawSource registration(CanvasPainter::AddCalls, CanvasPainter::CoversAll);
}  // namespace

Canvas::Canvas() = default;
Canvas::~Canvas() = default;

void Canvas::OnEnable() {
    activeCanvases.emplace_back(this);
    OnParentChanged();
}
void Canvas::OnDisable() {
    std::erase_if(activeCanvases, [this](auto& canvas) { return !canvas || canvas == this; });
    m_batcher = nullptr;
    OnParentChanged();
}
void Canvas::OnRectChanged() {
    // Graphics that are anchored to the canvas's edges have moved.
    if (m_batcher) m_batcher->MarkTreeDirty();
}
void Canvas::OnParentChanged() {
    if (auto* outer = CanvasPainter::CanvasOfParent(*this); outer && outer->m_batcher)
        outer->m_batcher->MarkTreeDirty();
    if (m_batcher) m_batcher->MarkTreeDirty();
}

Weak<Canvas> Canvas::DrawingCanvas(const SceneObject& object) {
    Canvas* drawnBy = nullptr;
    for (auto* o = &object; o; o = o->Parent().Get())
        if (auto* canvas = o->Get<Canvas>().Get(); canvas && canvas->IsActive()) {
            drawnBy = canvas;
            if (canvas->overrideSorting) break;  // drawn by itself, not as a part of an outer canvas
        }
    return drawnBy;
}

Weak<Camera> Canvas::DrawingCamera() const {
    for (auto* o = Owner().Get(); o; o = o->Parent().Get())
        if (auto* canvas = o->Get<Canvas>().Get(); canvas && canvas->camera) return canvas->camera;
    return {};
}

void Canvas::MarkTreeDirty(const SceneObject& object) {
    if (auto* batcher = CanvasBatcher::Of(object)) batcher->MarkTreeDirty();
}

float Canvas::ScaleFactor() { return Camera::screenSize.y / RectTransform::canvasSize.y; }

void Canvas::RunLayoutNow() { Layout::UpdateDirty(); }

// `screenPoint` only makes hit tests faster: the filter isn't called for most graphics that are elsewhere.
std::vector<Canvas::ShownGraphic> Canvas::ShownGraphics(const std::function<bool(Graphic&, Camera&)>& filter,
                                                        const Vec2* screenPoint) {
    struct InOrder {
        int sortingLayer, sortingOrder;
        ShownGraphic shown;
    };
    std::vector<InOrder> all;
    auto cameras = Camera::AllEnabled();
    CanvasPainter::EachCanvasWithBatcher([&](Canvas& canvas) {
        auto drawingCamera = canvas.DrawingCamera();
        // Returns the camera that sees a canvas: this one or a nested one that the same batcher draws. If
        // several cameras have the layer of the canvas's object, the last one is in front.
        auto cameraFor = [&](const SceneObject& canvasObject) {
            auto last = std::find_if(cameras.rbegin(), cameras.rend(), [&](auto& camera) {
                return (!drawingCamera || drawingCamera == camera) &&
                       camera->visibleLayers.Has(canvasObject.Layer());
            });
            return last == cameras.rend() ? nullptr : last->Get();
        };
        canvas.m_batcher->EachGraphic(cameraFor, screenPoint, [&](Graphic& graphic, Camera& camera) {
            if (!filter || filter(graphic, camera))
                all.push_back({canvas.sortingLayer, canvas.sortingOrder, {&graphic, &canvas, &camera}});
        });
    });
    std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) {
        return std::tie(a.sortingLayer, a.sortingOrder) < std::tie(b.sortingLayer, b.sortingOrder);
    });
    std::vector<ShownGraphic> shown;
    for (auto& entry : all) shown.push_back(entry.shown);
    return shown;
}

std::vector<Canvas::ShownGraphic> Canvas::HitsAt(const Vec2& screenPoint) {
    Camera* rayCamera = nullptr;
    Ray ray;  // through the point, for rayCamera
    auto isHit = [&](Graphic& graphic, Camera& camera) {
        if (!graphic.IsRayTarget()) return false;
        if (std::exchange(rayCamera, &camera) != &camera) ray = RayThrough(screenPoint, &camera);
        auto* object = graphic.Owner().Get();
        if (!RectIsHit(*object->GetRect(), ray)) return false;
        if (auto round = object->Get<RoundTarget>(); round && !round->Contains(screenPoint, camera))
            return false;
        // Look for masks that clip the graphic at this point, and for its Raycaster.
        bool hasRaycaster = false;
        for (auto* o = object; o; o = o->Parent().Get()) {
            auto* mask = o->Get<Mask>().Get();
            if (o != object && mask && mask->IsActive() && o->GetRect() && !RectIsHit(*o->GetRect(), ray))
                return false;
            auto* canvas = o->Get<Canvas>().Get();
            if (!canvas || !canvas->IsActive()) continue;
            // The nearest canvas must have a Raycaster, even if an outer canvas draws its graphics.
            auto* raycaster = o->Get<Raycaster>().Get();
            if (!hasRaycaster && !(raycaster && raycaster->IsActive())) return false;
            hasRaycaster = true;
            if (canvas->overrideSorting) break;  // masks above such a canvas don't clip it
        }
        return hasRaycaster;
    };
    CanvasPainter::UpdateAllMoved();
    auto hits = ShownGraphics(isHit, &screenPoint);
    std::reverse(hits.begin(), hits.end());
    return hits;
}

uint32_t Canvas::HitTestRevision() {
    // The revision must change whenever hit tests may have other results. Batchers increment it when their
    // graphics change. Changes of the values below are found by comparing them with those of the last call.
    struct CameraState {
        const Camera* camera;
        Matrix toClip;
        LayerMask mask;
        bool operator==(const CameraState&) const = default;
    };
    struct CanvasState {
        const Canvas* canvas;
        const Camera* camera;
        uint32_t moveCount;
        int layer, sortingLayer, sortingOrder;
        bool operator==(const CanvasState&) const = default;
    };
    static std::vector<CameraState> cameras, camerasBefore;
    static std::vector<CanvasState> canvases, canvasesBefore;
    cameras.clear();
    for (auto& camera : Camera::AllEnabled())
        cameras.push_back({camera.Get(), camera->Projection() * camera->View(), camera->visibleLayers});
    canvases.clear();
    for (auto& canvas : activeCanvases)
        canvases.push_back({canvas.Get(), canvas->camera.Get(), canvas->GetTransform()->MoveCount(),
                            canvas->Owner()->Layer(), canvas->sortingLayer, canvas->sortingOrder});
    if (cameras != camerasBefore || canvases != canvasesBefore) ++CanvasBatcher::hitTestRevision;
    std::swap(cameras, camerasBefore);
    std::swap(canvases, canvasesBefore);
    return CanvasBatcher::hitTestRevision;
}

void Canvas::VisitFields(FieldVisitor& fields) {
    fields("overrideSorting", overrideSorting);
    fields("sortingOrder", sortingOrder);
    fields("sortingLayer", sortingLayer);
    fields("camera", camera);
}

// A raycaster isn't drawn, but hit tests have other results now: a dirty tree changes HitTestRevision().
void Raycaster::OnEnable() { Canvas::MarkTreeDirty(*Owner()); }
void Raycaster::OnDisable() { Canvas::MarkTreeDirty(*Owner()); }

void CanvasScaler::SetMatch(float m) {
    match = m;
    Apply();
}

void CanvasScaler::Apply() {
    // scales.x fits the canvas to the screen's width, scales.y to its height. `match` blends both.
    Vec2 scales = Camera::screenSize / referenceResolution;
    float scale = std::lerp(scales.x, scales.y, match);
    RectTransform::canvasSize = Camera::screenSize / scale;
    if (auto* rect = GetRect().Get()) rect->SetSize(RectTransform::canvasSize);
    auto* canvas = Get<Canvas>().Get();
    auto camera = canvas && canvas->camera ? canvas->camera : Owner()->GetBelow<Camera>();
    if (camera) camera->halfHeight = RectTransform::canvasSize.y / 2;  // shows exactly the canvas
    // Glyphs are drawn for the screen's resolution, which may have changed.
    for (auto& label : Owner()->GetAllBelow<Text>()) label->MarkVerticesDirty();
}

void CanvasScaler::Awake() { Apply(); }
void CanvasScaler::VisitFields(FieldVisitor& fields) {
    fields("referenceResolution", referenceResolution);
    fields("match", match);
}

void CanvasGroup::SetAlpha(float alpha) {
    if (std::exchange(m_alpha, alpha) != alpha && IsActive()) CanvasPainter::UpdateMatrixAndAlpha(*Owner());
}
float CanvasGroup::AlphaOf(const SceneObject& object) {
    auto* group = object.Get<CanvasGroup>().Get();
    return group && group->IsActive() ? std::clamp(group->m_alpha, 0.0f, 1.0f) : 1;
}
void CanvasGroup::OnEnable() { CanvasPainter::UpdateMatrixAndAlpha(*Owner()); }
void CanvasGroup::OnDisable() { CanvasPainter::UpdateMatrixAndAlpha(*Owner()); }
void CanvasGroup::VisitFields(FieldVisitor& fields) { fields("alpha", m_alpha); }

}  // namespace Platform
