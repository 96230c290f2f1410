#include "platform/canvas/Canvas.h"

#include <algorithm>
#include <cmath>

#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "platform/canvas/CanvasPicture.h"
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
std::vector<Weak<Canvas>> active;

// The path from the scene's root to the object.
std::vector<const SceneObject*> PathTo(const SceneObject& object) {
    std::vector<const SceneObject*> path;
    for (auto* o = &object; o; o = o->Parent().Get()) path.insert(path.begin(), o);
    return path;
}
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

// Updates and draws all canvases, once per frame.
class CanvasPainter {
public:
    static void BeginFrame() { Canvas::frame = {}; }

    static void Update() {
        Layout::RunMarked();
        for (auto& canvas : active) CreateOrRemovePicture(*canvas);
        UpdateAllMoved();
        for (auto& canvas : active)
            if (canvas->m_picture) canvas->m_picture->Update();
    }

    static void UpdateAllMoved() {
        for (auto& moved : Transform::TakeMoved())
            if (moved) OnMoved(*moved->Owner());
    }
    // Updates the position and the alpha of an object and all descendants on their canvas.
    static void OnMoved(SceneObject& object) {
        if (auto* picture = CanvasPicture::Of(object)) picture->UpdateMoved(object);
    }

    // Visits the canvases that have render data of their own, in the order of the object tree.
    template <class Visit>
    static void EachPicture(Visit visit) {
        std::vector<Canvas*> roots;
        for (auto& canvas : active)
            if (canvas->m_picture && !Above(*canvas)) roots.push_back(canvas.Get());
        if (roots.size() > 1)
            std::sort(roots.begin(), roots.end(),
                      [](auto* a, auto* b) { return ComesBefore(*a->Owner(), *b->Owner()); });
        for (auto* root : roots) Each(*root, visit);
    }

    // The same for the canvases that a camera draws. Also passes the total alpha of object and ancestors.
    template <class Visit>
    static void EachPictureFor(const Camera& camera, Visit visit) {
        EachPicture([&](Canvas& canvas) {
            auto* own = canvas.DrawingCamera().Get();
            if (own && own != &camera) return;
            float alpha = 1;
            for (auto* o = canvas.Owner().Get(); o; o = o->Parent().Get()) alpha *= CanvasGroup::AlphaOf(*o);
            visit(*canvas.m_picture, alpha);
        });
    }
    static void AddCalls(const Camera& camera, std::vector<SortedCall>& calls) {
        EachPictureFor(camera, [&](auto& picture, float alpha) { picture.AddCalls(camera, alpha, calls); });
    }
    static bool HidesAll(const Camera& camera) {
        bool hides = false;
        EachPictureFor(camera, [&](auto& picture, float alpha) {
            hides = hides || (alpha == 1 && picture.HidesAll(camera));
        });
        return hides;
    }

    static Canvas* Above(const Canvas& canvas) {
        auto* parent = canvas.Owner()->Parent().Get();
        return parent ? Canvas::Of(*parent).Get() : nullptr;
    }

private:
    // Only topmost canvases and those with overrideSorting have render data of their own.
    static void CreateOrRemovePicture(Canvas& canvas) {
        auto* above = Above(canvas);
        bool needsPicture = canvas.overrideSorting || !above;
        if (needsPicture == bool(canvas.m_picture)) return;
        canvas.m_picture = needsPicture ? std::make_unique<CanvasPicture>(canvas) : nullptr;
        if (above && above->m_picture) above->m_picture->MarkOrder();
    }

    template <class Visit>
    static void Each(Canvas& canvas, Visit visit) {
        visit(canvas);
        for (auto& nested : canvas.m_picture->Nested())
            if (nested && nested->m_picture) Each(*nested, visit);
    }
};

namespace {
const FrameStep begin(FramePhase::Events, CanvasPainter::BeginFrame);
const FrameStep update(FramePhase::Layout, CanvasPainter::Update);
const DrawSource source(CanvasPainter::AddCalls, CanvasPainter::HidesAll);
}  // namespace

Canvas::Canvas() = default;
Canvas::~Canvas() = default;

void Canvas::OnEnable() {
    active.emplace_back(this);
    OnParentChanged();
}
void Canvas::OnDisable() {
    std::erase_if(active, [this](auto& canvas) { return !canvas || canvas == this; });
    m_picture = nullptr;
    OnParentChanged();
}
void Canvas::OnRectChanged() {
    if (m_picture) m_picture->MarkOrder();  // graphics that are anchored to its edges have moved
}
void Canvas::OnParentChanged() {
    if (auto* above = CanvasPainter::Above(*this); above && above->m_picture) above->m_picture->MarkOrder();
    if (m_picture) m_picture->MarkOrder();
}

Weak<Canvas> Canvas::Of(const SceneObject& object) {
    Canvas* topmost = nullptr;
    for (auto* o = &object; o; o = o->Parent().Get())
        if (auto* canvas = o->Get<Canvas>().Get(); canvas && canvas->IsActive()) {
            topmost = canvas;
            if (canvas->overrideSorting) break;
        }
    return topmost;
}

Weak<Camera> Canvas::DrawingCamera() const {
    for (auto* o = Owner().Get(); o; o = o->Parent().Get())
        if (auto* canvas = o->Get<Canvas>().Get(); canvas && canvas->camera) return canvas->camera;
    return {};
}

void Canvas::MarkTree(const SceneObject& object) {
    if (auto* picture = CanvasPicture::Of(object)) picture->MarkOrder();
}

float Canvas::ScaleFactor() { return Camera::screenSize.y / RectTransform::canvasSize.y; }

void Canvas::UpdateAllNow() { Layout::RunMarked(); }

std::vector<Canvas::Shown> Canvas::AllShown(const std::function<bool(Graphic&, Camera&)>& filter,
                                            const Vec2* screen) {
    struct InOrder {
        int layer, order;
        Shown shown;
    };
    std::vector<InOrder> all;
    auto cameras = Camera::AllEnabled();
    CanvasPainter::EachPicture([&](Canvas& canvas) {
        auto own = canvas.DrawingCamera();
        auto seenBy = [&](const SceneObject& layerOwner) {
            auto last = std::find_if(cameras.rbegin(), cameras.rend(), [&](auto& camera) {
                return (!own || own == camera) && camera->mask.Has(layerOwner.Layer());
            });
            return last == cameras.rend() ? nullptr : last->Get();
        };
        canvas.m_picture->EachGraphic(seenBy, screen, [&](Graphic& graphic, Camera& camera) {
            if (!filter || filter(graphic, camera))
                all.push_back({canvas.sortingLayer, canvas.sortingOrder, {&graphic, &canvas, &camera}});
        });
    });
    std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) {
        return std::tie(a.layer, a.order) < std::tie(b.layer, b.order);
    });
    std::vector<Shown> shown;
    for (auto& one : all) shown.push_back(one.shown);
    return shown;
}

std::vector<Canvas::Shown> Canvas::HitsAt(const Vec2& screen) {
    Camera* last = nullptr;
    Ray ray;
    auto canReach = [&](Graphic& graphic, Camera& camera) {
        if (!graphic.IsRayTarget()) return false;
        if (std::exchange(last, &camera) != &camera) ray = RayThrough(screen, &camera);
        auto* object = graphic.Owner().Get();
        if (!RectIsHit(*object->GetRect(), ray)) return false;
        if (auto round = object->Get<RoundTarget>(); round && !round->Contains(screen, camera)) return false;
        bool raycast = false;
        for (auto* o = object; o; o = o->Parent().Get()) {
            auto* mask = o->Get<Mask>().Get();
            if (o != object && mask && mask->IsActive() && o->GetRect() && !RectIsHit(*o->GetRect(), ray))
                return false;
            auto* canvas = o->Get<Canvas>().Get();
            if (!canvas || !canvas->IsActive()) continue;
            // The nearest canvas needs a Raycaster, even if another canvas draws its graphics.
            auto* raycaster = o->Get<Raycaster>().Get();
            if (!raycast && !(raycaster && raycaster->IsActive())) return false;
            raycast = true;
            if (canvas->overrideSorting) break;
        }
        return raycast;
    };
    CanvasPainter::UpdateAllMoved();
    auto hits = AllShown(canReach, &screen);
    std::reverse(hits.begin(), hits.end());
    return hits;
}

uint32_t Canvas::Changes() {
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
        cameras.push_back({camera.Get(), camera->Projection() * camera->View(), camera->mask});
    canvases.clear();
    for (auto& canvas : active)
        canvases.push_back({canvas.Get(), canvas->camera.Get(), canvas->GetTransform()->MoveCount(),
                            canvas->Owner()->Layer(), canvas->sortingLayer, canvas->sortingOrder});
    if (cameras != camerasBefore || canvases != canvasesBefore) ++CanvasPicture::changes;
    std::swap(cameras, camerasBefore);
    std::swap(canvases, canvasesBefore);
    return CanvasPicture::changes;
}

void Canvas::VisitFields(FieldVisitor& fields) {
    fields("overrideSorting", overrideSorting);
    fields("sortingOrder", sortingOrder);
    fields("sortingLayer", sortingLayer);
    fields("camera", camera);
}

void Raycaster::OnEnable() { Canvas::MarkTree(*Owner()); }
void Raycaster::OnDisable() { OnEnable(); }

void CanvasScaler::SetMatch(float m) {
    match = m;
    Apply();
}

void CanvasScaler::Apply() {
    Vec2 perUnit = Camera::screenSize / referenceResolution;
    float scale = std::lerp(perUnit.x, perUnit.y, match);
    RectTransform::canvasSize = Camera::screenSize / scale;
    if (auto* rect = GetRect().Get()) rect->SetSize(RectTransform::canvasSize);
    auto* canvas = Get<Canvas>().Get();
    auto camera = canvas && canvas->camera ? canvas->camera : Owner()->GetBelow<Camera>();
    if (camera) camera->halfHeight = RectTransform::canvasSize.y / 2;
    // Glyphs are drawn for the screen's resolution, which may have changed.
    for (auto& label : Owner()->GetAllBelow<Text>()) label->MarkVertices();
}

void CanvasScaler::Awake() { Apply(); }
void CanvasScaler::VisitFields(FieldVisitor& fields) {
    fields("referenceResolution", referenceResolution);
    fields("match", match);
}

void CanvasGroup::SetAlpha(float alpha) {
    if (std::exchange(m_alpha, alpha) != alpha && IsActive()) CanvasPainter::OnMoved(*Owner());
}
float CanvasGroup::AlphaOf(const SceneObject& object) {
    auto* group = object.Get<CanvasGroup>().Get();
    return group && group->IsActive() ? group->m_alpha : 1;
}
void CanvasGroup::OnEnable() { CanvasPainter::OnMoved(*Owner()); }
void CanvasGroup::OnDisable() { CanvasPainter::OnMoved(*Owner()); }
void CanvasGroup::VisitFields(FieldVisitor& fields) { fields("alpha", m_alpha); }

}  // namespace Platform
