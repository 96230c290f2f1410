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

Vec2 Camera::PixelSize() const { return target ? Vec2(target->Width(), target->Height()) : screenSize; }

Matrix Camera::View() const {
    auto t = GetTransform();
    Matrix place = glm::mat4_cast(t->Rotation());
    place[3] = Vec4(t->Position(), 1);
    return glm::inverse(place);
}

Matrix Camera::Projection() const {
    Vec2 size = PixelSize();
    float aspect = size.x / size.y;
    if (!orthographic) return glm::perspectiveLH(glm::radians(viewAngle), aspect, nearest, farthest);
    return glm::orthoLH(-halfHeight * aspect, halfHeight * aspect, -halfHeight, halfHeight, nearest,
                        farthest);
}

Vec3 Camera::WorldToScreen(const Vec3& point) const {
    Vec4 seen = View() * Vec4(point, 1), clip = Projection() * seen;
    Vec2 share = Vec2(clip) / clip.w * 0.5f + 0.5f;
    return {share * PixelSize(), seen.z};
}

Vec3 Camera::ScreenToWorld(const Vec3& point) const {
    Vec2 size = PixelSize(), share = Vec2(point) / size * 2.0f - 1.0f;
    float aspect = size.x / size.y;
    float half = orthographic ? halfHeight : std::tan(glm::radians(viewAngle) / 2) * point.z;
    Vec3 seen(share.x * half * aspect, share.y * half, point.z);
    return Vec3(glm::inverse(View()) * Vec4(seen, 1));
}

void Camera::CopyFrom(const Camera& other) {
    orthographic = other.orthographic;
    viewAngle = other.viewAngle;
    halfHeight = other.halfHeight;
    nearest = other.nearest;
    farthest = other.farthest;
    mask = other.mask;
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
    Matrix m = glm::transpose(Projection() * View());
    return {{m[3] + m[0], m[3] - m[0], m[3] + m[1], m[3] - m[1], m[3] + m[2], m[3] - m[2]}};
}
bool Frustum::Sees(const Box& box) const {
    return std::all_of(planes.begin(), planes.end(), [&](const Vec4& plane) {
        Vec3 deepest(plane.x > 0 ? box.max.x : box.min.x, plane.y > 0 ? box.max.y : box.min.y,
                     plane.z > 0 ? box.max.z : box.min.z);
        return glm::dot(Vec3(plane), deepest) + plane.w >= 0;
    });
}

static std::vector<Camera*> active;

void Camera::OnEnable() { active.push_back(this); }
void Camera::OnDisable() { std::erase(active, this); }

Weak<Camera> Camera::Main() {
    for (auto* camera : active) {
        auto& object = *camera->Owner();
        if (object.Tag() == "MainCamera" && !object.GetScene()->IsUnloading()) return camera;
    }
    return {};
}

std::vector<Weak<Camera>> Camera::AllEnabled() {
    std::vector<Weak<Camera>> cameras(active.begin(), active.end());
    std::stable_sort(cameras.begin(), cameras.end(), [](auto& a, auto& b) { return a->depth < b->depth; });
    return cameras;
}

void Camera::VisitFields(FieldVisitor& fields) {
    fields("orthographic", orthographic);
    fields("viewAngle", viewAngle);
    fields("halfHeight", halfHeight);
    fields("nearest", nearest);
    fields("farthest", farthest);
    fields("mask", mask);
    fields("depth", depth);
    fields("clear", clear);
    fields("background", background);
}
REGISTER_COMPONENT(Camera)

namespace {

struct Source {
    DrawSource::Add add;
    DrawSource::HidesAll coversAll;
};
auto& Sources() {
    static std::vector<Source> sources;
    return sources;
}

// Sort key of a draw call.
struct Rank {
    bool transparent;
    int layer, order, queue;
    uint64_t look;
    float distance;
    uint32_t index;

    Rank(const Sorted& sorted, uint32_t i) : index(i) {
        constexpr int firstTransparent = 2500;
        queue = sorted.call.material ? sorted.call.material->Queue() : 3000;
        transparent = queue < 0 || queue >= firstTransparent;
        // Opaque objects are drawn front to back, so that hidden pixels are skipped.
        layer = transparent ? sorted.sortingLayer : 0;
        order = transparent ? sorted.sortingOrder : 0;
        distance = transparent ? -sorted.distance : sorted.distance;
        // Puts small meshes with equal materials next to each other, so that they
        // can be merged into one draw call.
        look = !transparent && sorted.call.merges ? sorted.call.material->Look() : 0;
    }
    bool operator<(const Rank& o) const {
        return std::tie(transparent, layer, order, queue, look, distance, index) <
               std::tie(o.transparent, o.layer, o.order, o.queue, o.look, o.distance, o.index);
    }
};

bool HidesAll(const Camera& camera) {
    return camera.clear == Camera::Clear::Colour ||
           std::any_of(Sources().begin(), Sources().end(),
                       [&](auto& source) { return source.coversAll && source.coversAll(camera); });
}

bool isWindowHidden = false;  // a later camera covers everything that the current one draws

void DrawFrame() {
    if (!drawsEachFrame) return;
    auto& device = Device::Get();
    device.BeginFrame();
    auto cameras = Camera::AllEnabled();
    auto lastToHideAll = std::find_if(cameras.rbegin(), cameras.rend(),
                                      [](auto& camera) { return !camera->target && HidesAll(*camera); });
    auto firstSeen = lastToHideAll == cameras.rend() ? cameras.begin() : lastToHideAll.base() - 1;
    for (auto camera = cameras.begin(); camera != cameras.end(); ++camera) {
        isWindowHidden = camera < firstSeen;
        (*camera)->Draw();
    }
}
const FrameStep draw(FramePhase::Draw, DrawFrame);

}  // namespace

DrawSource::DrawSource(Add add, HidesAll coversAll) { Sources().push_back({add, coversAll}); }

// Draws what a camera sees. A texture that would get the same image again isn't drawn again.
class CameraPicture {
public:
    void Draw(Camera& camera, ImageHook* hook);

private:
    // Everything that the drawn image depends on.
    struct Look {
        Colour background;
        Matrix toClip;
        struct Call {
            uint32_t mesh, firstIndex, indexCount;
            uint64_t material, textures;  // their change counters
            Matrix toWorld, toMask;
            Stencil stencil;
            float alpha;
            int pass;
            Vec4 lightmapOffsetScale;
            friend bool operator==(const Call&, const Call&) = default;
        };
        std::vector<Call> calls;
        friend bool operator==(const Look&, const Look&) = default;
    };
    Look LookOf(const Camera& camera) const;

    void Collect(const Camera& camera);
    void DrawInto(const Camera& camera, RenderTexture* target);
    void DrawThrough(ImageHook& hook, const Camera& camera, RenderTexture* target);

    size_t m_known = 0;  // the number of draw calls in the previous frame
    Look m_drawn;
    uint32_t m_targetChanges = 0;  // target->Changes() after the last drawing
    Ref<RenderTexture> m_kept;     // the result of the image hook; null until two images in a row are equal

    std::vector<Sorted> m_calls;
    std::vector<Rank> m_ranks;
    DrawMerger m_merger;
};

void CameraPicture::Collect(const Camera& camera) {
    m_calls.clear();
    m_ranks.clear();
    for (auto& source : Sources()) Guarded("drawing", [&] { source.add(camera, m_calls); });
    for (auto& sorted : m_calls) m_ranks.emplace_back(sorted, m_ranks.size());
    if (!std::is_sorted(m_ranks.begin(), m_ranks.end())) std::sort(m_ranks.begin(), m_ranks.end());
    auto lastToHideAll = std::find_if(m_ranks.rbegin(), m_ranks.rend(),
                                      [&](auto& rank) { return m_calls[rank.index].coversAll; });
    if (lastToHideAll != m_ranks.rend()) m_ranks.erase(m_ranks.begin(), lastToHideAll.base() - 1);
}

// Takes a temporary texture of the size of the camera's image.
static Ref<RenderTexture> TakeFor(const Camera& camera, bool withDepth = false) {
    Vec2 size = camera.PixelSize();
    return RenderTexture::Take(static_cast<int>(size.x), static_cast<int>(size.y), withDepth);
}

// Grows whenever one of the call's textures changes.
static uint64_t ChangesOfTextures(const DrawCall& call) {
    uint64_t changes = call.texture ? call.texture->Changes() : 0;
    if (call.material && call.material->GetShader())
        for (auto& [name, standard] : call.material->GetShader()->defaults)
            if (std::holds_alternative<Ref<Texture>>(standard))
                if (auto texture = call.material->GetTexture(name)) changes += texture->Changes();
    return changes;
}

void CameraPicture::DrawInto(const Camera& camera, RenderTexture* target) {
    auto& device = Device::Get();
    device.SetTarget(target);
    if (camera.clear != Camera::Clear::Nothing)
        device.Clear(camera.clear == Camera::Clear::Colour, true, camera.background);
    device.SetView(camera.View(), camera.Projection());

    static std::vector<const DrawCall*> alike;
    m_merger.BeginFrame();
    for (size_t i = 0; i < m_ranks.size(); i += alike.size()) {
        alike = {&m_calls[m_ranks[i].index].call};
        while (i + alike.size() < m_ranks.size()) {
            auto* next = &m_calls[m_ranks[i + alike.size()].index].call;
            if (!DrawMerger::LookAlike(*alike[0], *next)) break;
            alike.push_back(next);
        }
        device.Draw(alike.size() == 1 ? *alike[0] : m_merger.Merge(alike));
    }
}

void CameraPicture::DrawThrough(ImageHook& hook, const Camera& camera, RenderTexture* target) {
    auto picture = TakeFor(camera, true);
    DrawInto(camera, picture.Get());
    if (!Guarded("image hook", [&] { hook.OnImage(*picture, target); })) Device::Get().Blit(*picture, target);
    RenderTexture::GiveBack(picture);
}

CameraPicture::Look CameraPicture::LookOf(const Camera& camera) const {
    Look look{camera.background, camera.Projection() * camera.View(), {}};
    for (auto& rank : m_ranks) {
        auto& call = m_calls[rank.index].call;
        look.calls.push_back({call.mesh->Changes(), call.firstIndex, call.indexCount,
                              call.material ? call.material->Changes() : 0, ChangesOfTextures(call),
                              call.toWorld, call.window ? *call.window : Matrix(0), call.stencil, call.alpha,
                              call.pass, call.lightmapOffsetScale});
    }
    return look;
}

void CameraPicture::Draw(Camera& camera, ImageHook* hook) {
    Collect(camera);
    auto* target = camera.target.Get();
    // New content is drawn even if a later camera covers it. It is then uploaded now, and doesn't delay
    // the frame that first shows it.
    bool isKnown = std::exchange(m_known, m_calls.size()) == m_calls.size();
    if (isKnown && isWindowHidden && !target) return;
    if (hook && !hook->NeedsImage()) hook = nullptr;
    if (!hook) RenderTexture::GiveBack(std::exchange(m_kept, {}));
    if (!hook && !target) return DrawInto(camera, nullptr);

    auto look = LookOf(camera);
    bool isSame = camera.clear == Camera::Clear::Colour && look == m_drawn;
    m_drawn = std::move(look);
    if (!hook) {
        if (isSame && target->Changes() == m_targetChanges) return;
        DrawInto(camera, target);
        m_targetChanges = target->Changes();
    } else if (isSame && hook->IsStill()) {
        if (!m_kept) DrawThrough(*hook, camera, (m_kept = TakeFor(camera)).Get());
        Device::Get().Blit(*m_kept, target);
    } else {
        RenderTexture::GiveBack(std::exchange(m_kept, {}));
        DrawThrough(*hook, camera, target);
    }
}

Camera::Camera() : m_picture(std::make_unique<CameraPicture>()) {}
Camera::~Camera() = default;

static Weak<Camera> beingDrawn;
Weak<Camera> Camera::BeingDrawn() { return beingDrawn; }

void Camera::Draw() {
    Weak<Camera> outer = std::exchange(beingDrawn, this);  // the image hook may draw another camera
    ImageHook* hook = nullptr;
    for (auto& component : Owner()->Components())
        if (component->IsActive() && !hook) hook = dynamic_cast<ImageHook*>(component.Get());
    m_picture->Draw(*this, hook);
    beingDrawn = outer;
}

}  // namespace Platform
