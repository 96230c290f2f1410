#include "platform/render/Camera.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>
#include <tuple>

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "platform/render/DrawMerger.h"
#include "platform/render/DrawSource.h"
#include "platform/render/DrawnFrames.h"

namespace Platform {

Vec2 Camera::ImageSize() const { return target ? Vec2(target->Width(), target->Height()) : screenSize; }

Matrix Camera::View() const {
    auto transform = GetTransform();
    Matrix toWorld = glm::mat4_cast(transform->Rotation());  // ignores the scale of the object
    toWorld[3] = Vec4(transform->Position(), 1);
    return glm::inverse(toWorld);
}

Matrix Camera::Projection() const {
    Vec2 size = ImageSize();
    float aspect = size.x / size.y;
    if (!orthographic) return glm::perspectiveLH(glm::radians(viewAngle), aspect, nearest, farthest);
    return glm::orthoLH(-halfHeight * aspect, halfHeight * aspect, -halfHeight, halfHeight, nearest,
                        farthest);
}

Vec3 Camera::WorldToScreen(const Vec3& point) const {
    Vec4 viewPoint = View() * Vec4(point, 1), clipPoint = Projection() * viewPoint;
    Vec2 shareOfImage = Vec2(clipPoint) / clipPoint.w * 0.5f + 0.5f;  // 0 to 1
    return {shareOfImage * ImageSize(), viewPoint.z};
}

Vec3 Camera::ScreenToWorld(const Vec3& point) const {
    Vec2 size = ImageSize(), normalised = Vec2(point) / size * 2.0f - 1.0f;  // normalised: -1 to 1
    float aspect = size.x / size.y;
    float halfVisibleHeight = orthographic ? halfHeight : std::tan(glm::radians(viewAngle) / 2) * point.z;
    Vec3 viewPoint(normalised.x * halfVisibleHeight * aspect, normalised.y * halfVisibleHeight, point.z);
    return Vec3(glm::inverse(View()) * Vec4(viewPoint, 1));
}

void Camera::CopyFrom(const Camera& other) {
    orthographic = other.orthographic;
    viewAngle = other.viewAngle;
    halfHeight = other.halfHeight;
    nearest = other.nearest;
    farthest = other.farthest;
    visibleLayers = other.visibleLayers;
    depth = other.depth;
    clear = other.clear;
    background = other.background;
    target = other.target;
}

Ray Camera::ScreenToRay(const Vec2& point) const {
    Vec3 from = ScreenToWorld({point, nearest}), to = ScreenToWorld({point, nearest + 1});
    return {from, glm::normalize(to - from)};
}

Frustum Camera::Frustum() const {
    // Visible points have x, y and z between -w and w in clip space: two planes for each axis.
    Matrix rows = glm::transpose(Projection() * View());
    return {{rows[3] + rows[0], rows[3] - rows[0], rows[3] + rows[1], rows[3] - rows[1], rows[3] + rows[2],
             rows[3] - rows[2]}};
}
bool Frustum::Sees(const Box& box) const {
    return std::all_of(planes.begin(), planes.end(), [&](const Vec4& plane) {
        // The corner of the box that is farthest on the inner side of the plane.
        Vec3 corner(plane.x > 0 ? box.max.x : box.min.x, plane.y > 0 ? box.max.y : box.min.y,
                    plane.z > 0 ? box.max.z : box.min.z);
        return glm::dot(Vec3(plane), corner) + plane.w >= 0;
    });
}

static std::vector<Camera*> activeCameras;

void Camera::OnEnable() { activeCameras.push_back(this); }
void Camera::OnDisable() { std::erase(activeCameras, this); }

Weak<Camera> Camera::Main() {
    for (auto* camera : activeCameras) {
        auto& object = *camera->Owner();
        if (object.Tag() == "MainCamera" && !object.GetScene()->IsUnloading()) return camera;
    }
    return {};
}

std::vector<Weak<Camera>> Camera::AllEnabled() {
    std::vector<Weak<Camera>> cameras(activeCameras.begin(), activeCameras.end());
    std::stable_sort(cameras.begin(), cameras.end(), [](auto& a, auto& b) { return a->depth < b->depth; });
    return cameras;
}

void Camera::VisitFields(FieldVisitor& fields) {
    fields("orthographic", orthographic);
    fields("viewAngle", viewAngle);
    fields("halfHeight", halfHeight);
    fields("nearest", nearest);
    fields("farthest", farthest);
    fields("mask", visibleLayers);
    fields("depth", depth);
    fields("clear", clear);
    fields("background", background);
}
REGISTER_COMPONENT(Camera)

// How a frame is drawn: DrawFrame() draws one camera after another, each over the images of earlier ones. For
// each, a CameraDrawer collects the draw calls of all sources, sorts them and sends them to the device. If
// the camera's object has an ImageHook, the hook gets the finished image and applies effects to it.

namespace {

// The functions of a DrawSource, which adds the draw calls for one kind of object.
struct Source {
    DrawSource::Add add;
    DrawSource::CoversAll coversImage;  // whether a call covers the whole image; can be null
};
auto& Sources() {
    static std::vector<Source> sources;
    return sources;
}

// Sort key of a draw call. Opaque calls come first. Transparent ones follow by sorting layer, sorting order
// and render queue, and then from back to front.
struct SortKey {
    bool transparent;
    int layer, order, queue;
    uint64_t batchKey;
    float distance;
    uint32_t index;

    SortKey(const SortableCall& sortable, uint32_t i) : index(i) {
        constexpr int firstTransparent = 2500, defaultQueue = 3000;
        queue = sortable.call.material ? sortable.call.material->Queue() : defaultQueue;
        transparent = queue < 0 || queue >= firstTransparent;  // below 0: uses the transparent UI/Default
        layer = transparent ? sortable.sortingLayer : 0;
        order = transparent ? sortable.sortingOrder : 0;
        // Opaque objects are drawn front to back, so that hidden pixels are skipped.
        distance = transparent ? -sortable.distance : sortable.distance;
        // Puts small meshes with equal materials next to each other, so that they can be merged into one draw
        // call. Transparent objects must keep their order.
        batchKey = !transparent && sortable.call.canMerge ? sortable.call.material->BatchKey() : 0;
    }
    bool operator<(const SortKey& o) const {
        return std::tie(transparent, layer, order, queue, batchKey, distance, index) <
               std::tie(o.transparent, o.layer, o.order, o.queue, o.batchKey, o.distance, o.index);
    }
};

// Whether the camera covers everything that earlier cameras drew.
bool HidesEarlier(const Camera& camera) {
    return camera.clear == Camera::Clear::Colour ||
           std::any_of(Sources().begin(), Sources().end(),
                       [&](auto& source) { return source.coversImage && source.coversImage(camera); });
}

bool isImageHidden = false;  // whether a later camera covers all that the current one draws

void DrawFrame() {
    if (!drawsEachFrame) return;  // false in scripted runs, which are faster without drawing
    auto& device = Device::Get();
    device.BeginFrame();
    auto cameras = Camera::AllEnabled();
    // Cameras before the last one that covers the window aren't visible.
    auto lastCovering = std::find_if(cameras.rbegin(), cameras.rend(),
                                     [](auto& camera) { return !camera->target && HidesEarlier(*camera); });
    auto firstVisible = lastCovering == cameras.rend() ? cameras.begin() : lastCovering.base() - 1;
    for (auto camera = cameras.begin(); camera != cameras.end(); ++camera) {
        isImageHidden = camera < firstVisible;
        (*camera)->Draw();
    }
}
const FrameStep draw(FramePhase::Draw, DrawFrame);

}  // namespace

DrawSource::DrawSource(Add add, CoversAll coversAll) { Sources().push_back({add, coversAll}); }

// Draws what a camera sees. An unchanged image isn't drawn again if it goes to a texture or an image hook.
class CameraDrawer {
public:
    void Draw(Camera& camera, ImageHook* hook);  // hook: null if there is none

private:
    // Everything that the drawn image depends on. Revisions are numbers that change with the content.
    struct ImageState {
        Colour background;
        Matrix toClip;
        struct Call {
            uint32_t meshRevision, firstIndex, indexCount;
            uint64_t materialRevision, textureRevisions;
            Matrix toWorld, toSpriteMask;  // toSpriteMask: to the rectangle that clips particles
            Stencil stencil;
            float alpha;
            int pass;
            Vec4 lightmapScaleOffset;
            friend bool operator==(const Call&, const Call&) = default;
        };
        std::vector<Call> calls;
        friend bool operator==(const ImageState&, const ImageState&) = default;
    };
    ImageState StateOf(const Camera& camera) const;

    void Collect(const Camera& camera);
    void DrawInto(const Camera& camera, RenderTexture* target);
    void DrawWithHook(ImageHook& hook, const Camera& camera, RenderTexture* target);

    size_t m_callCount = 0;  // the number of draw calls in the previous frame
    ImageState m_drawnState;
    // target->Revision() after the last drawing. It changes if something else draws into the target.
    uint32_t m_targetRevision = 0;
    // The output of the image hook, reused while the image stays the same. Null until two images in a row are
    // equal.
    Ref<RenderTexture> m_hookResult;

    std::vector<SortableCall> m_calls;
    std::vector<SortKey> m_sortKeys;
    DrawMerger m_merger;
};

void CameraDrawer::Collect(const Camera& camera) {
    m_calls.clear();
    m_sortKeys.clear();
    for (auto& source : Sources()) Guarded("drawing", [&] { source.add(camera, m_calls); });  // logs errors
    for (auto& call : m_calls) m_sortKeys.emplace_back(call, m_sortKeys.size());
    if (!std::is_sorted(m_sortKeys.begin(), m_sortKeys.end()))
        std::sort(m_sortKeys.begin(), m_sortKeys.end());
    // Skip the calls before the last one that covers the whole image.
    auto lastCovering = std::find_if(m_sortKeys.rbegin(), m_sortKeys.rend(),
                                     [&](auto& key) { return m_calls[key.index].coversAll; });
    if (lastCovering != m_sortKeys.rend()) m_sortKeys.erase(m_sortKeys.begin(), lastCovering.base() - 1);
}

// Takes a temporary texture of the size of the camera's image.
static Ref<RenderTexture> TakeTextureFor(const Camera& camera, bool withDepth = false) {
    Vec2 size = camera.ImageSize();
    return RenderTexture::Take(static_cast<int>(size.x), static_cast<int>(size.y), withDepth);
}

// Grows whenever a texture of the call changes. The shader's `defaults` list all properties of the material.
static uint64_t RevisionOfTextures(const DrawCall& call) {
    uint64_t sum = call.texture ? call.texture->Revision() : 0;
    if (call.material && call.material->GetShader())
        for (auto& [name, value] : call.material->GetShader()->defaults)
            if (std::holds_alternative<Ref<Texture>>(value))
                if (auto texture = call.material->GetTexture(name)) sum += texture->Revision();
    return sum;
}

void CameraDrawer::DrawInto(const Camera& camera, RenderTexture* target) {
    auto& device = Device::Get();
    device.SetTarget(target);
    if (camera.clear != Camera::Clear::Nothing)
        device.Clear(/*colour=*/camera.clear == Camera::Clear::Colour, /*depth=*/true, camera.background);
    device.SetView(camera.View(), camera.Projection());

    static std::vector<const DrawCall*> batch;
    m_merger.BeginFrame();
    for (size_t i = 0; i < m_sortKeys.size(); i += batch.size()) {
        batch = {&m_calls[m_sortKeys[i].index].call};
        while (i + batch.size() < m_sortKeys.size()) {
            auto* next = &m_calls[m_sortKeys[i + batch.size()].index].call;
            if (!DrawMerger::CanMerge(*batch[0], *next)) break;
            batch.push_back(next);
        }
        device.Draw(batch.size() == 1 ? *batch[0] : m_merger.Merge(batch));
    }
}

void CameraDrawer::DrawWithHook(ImageHook& hook, const Camera& camera, RenderTexture* target) {
    auto picture = TakeTextureFor(camera, /*withDepth=*/true);
    DrawInto(camera, picture.Get());
    bool hasDrawn = Guarded("image hook", [&] { hook.OnImage(*picture, target); });
    if (!hasDrawn) Device::Get().Blit(*picture, target);  // after an error, show the image without the effect
    RenderTexture::GiveBack(picture);
}

CameraDrawer::ImageState CameraDrawer::StateOf(const Camera& camera) const {
    ImageState state{camera.background, camera.Projection() * camera.View(), {}};
    for (auto& key : m_sortKeys) {
        auto& call = m_calls[key.index].call;
        state.calls.push_back({call.mesh->Revision(), call.firstIndex, call.indexCount,
                               call.material ? call.material->Revision() : 0, RevisionOfTextures(call),
                               call.toWorld, call.toSpriteMask ? *call.toSpriteMask : Matrix(0), call.stencil,
                               call.alpha, call.pass, call.lightmapScaleOffset});
    }
    return state;
}

void CameraDrawer::Draw(Camera& camera, ImageHook* hook) {
    Collect(camera);
    auto* target = camera.target.Get();
    // A changed number of draw calls means new content. Draw it even if it is hidden: uploading its meshes
    // and textures now doesn't delay the frame that first shows them.
    bool callCountChanged = std::exchange(m_callCount, m_calls.size()) != m_calls.size();
    if (!callCountChanged && isImageHidden && !target) return;
    if (hook && !hook->NeedsImage()) hook = nullptr;  // its effects are off at present
    if (!hook) RenderTexture::GiveBack(std::exchange(m_hookResult, {}));
    if (!hook && !target) return DrawInto(camera, nullptr);

    auto state = StateOf(camera);
    // Without clearing, the image would also depend on what the target contained before.
    bool isSame = camera.clear == Camera::Clear::Colour && state == m_drawnState;
    m_drawnState = std::move(state);
    if (!hook) {
        if (isSame && target->Revision() == m_targetRevision) return;
        DrawInto(camera, target);
        m_targetRevision = target->Revision();
    } else if (isSame && hook->IsStill()) {  // the hook would give the same result again
        if (!m_hookResult) DrawWithHook(*hook, camera, (m_hookResult = TakeTextureFor(camera)).Get());
        Device::Get().Blit(*m_hookResult, target);
    } else {
        RenderTexture::GiveBack(std::exchange(m_hookResult, {}));
        DrawWithHook(*hook, camera, target);
    }
}

Camera::Camera() : m_drawer(std::make_unique<CameraDrawer>()) {}
Camera::~Camera() = default;

static Weak<Camera> beingDrawn;
Weak<Camera> Camera::BeingDrawn() { return beingDrawn; }

void Camera::Draw() {
    Weak<Camera> outer = std::exchange(beingDrawn, this);  // the image hook may draw another camera
    ImageHook* hook = nullptr;
    for (auto& component : Owner()->Components())
        if (component->IsActive() && !hook) hook = dynamic_cast<ImageHook*>(component.Get());
    m_drawer->Draw(*this, hook);
    beingDrawn = outer;
}

}  // namespace Platform
