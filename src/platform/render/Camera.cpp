#include "platform/render/Camera.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

#include "platform/FrameLoop.h"
#include "platform/Scene.h"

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

Ray Camera::ScreenToRay(const Vec2& point) const {
    Vec3 from = ScreenToWorld({point, nearest}), to = ScreenToWorld({point, nearest + 1});
    return {from, glm::normalize(to - from)};
}

bool Camera::Sees(const Box& box) const {
    Matrix m = glm::transpose(Projection() * View());
    for (int i = 0; i < 6; ++i) {
        Vec4 plane = i % 2 ? m[3] - m[i / 2] : m[3] + m[i / 2];
        Vec3 farthestCorner(plane.x > 0 ? box.max.x : box.min.x, plane.y > 0 ? box.max.y : box.min.y,
                            plane.z > 0 ? box.max.z : box.min.z);
        if (glm::dot(Vec3(plane), farthestCorner) + plane.w < 0) return false;
    }
    return true;
}

Weak<Camera> Camera::Main() {
    for (auto& object : Scenes::FindAllWithTag("MainCamera"))
        for (auto& camera : object->GetAll<Camera>())
            if (camera->IsEnabled()) return camera;
    return {};
}

std::vector<Weak<Camera>> Camera::AllEnabled() {
    auto cameras = Scenes::FindAll<Camera>();
    std::erase_if(cameras, [](auto& c) { return !c->IsActive(); });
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

auto& Sources() {
    static std::vector<void (*)(const Camera&, std::vector<Sorted>&)> sources;
    return sources;
}

int QueueOf(const DrawCall& call) {
    if (!call.material) return 3000;
    return call.material->queue >= 0 || !call.material->GetShader() ? call.material->queue
                                                                    : call.material->GetShader()->queue;
}

bool DrawnBefore(const Sorted& a, const Sorted& b) {
    constexpr int firstTransparent = 2500;
    int queueA = QueueOf(a.call), queueB = QueueOf(b.call);
    bool opaqueA = queueA < firstTransparent, opaqueB = queueB < firstTransparent;
    if (opaqueA != opaqueB) return opaqueA;
    if (opaqueA) return queueA != queueB ? queueA < queueB : a.distance < b.distance;
    if (a.sortingLayer != b.sortingLayer) return a.sortingLayer < b.sortingLayer;
    if (a.sortingOrder != b.sortingOrder) return a.sortingOrder < b.sortingOrder;
    if (queueA != queueB) return queueA < queueB;
    return a.distance > b.distance;
}

void DrawFrame() {
    auto& device = Device::Get();
    device.BeginFrame();
    device.SetTarget(nullptr);
    device.Clear(true, true, {0, 0, 0, 1});
    for (auto& camera : Camera::AllEnabled()) camera->Draw();
}
const FrameStep draw(FramePhase::Draw, DrawFrame);

}  // namespace

DrawSource::DrawSource(void (*add)(const Camera&, std::vector<Sorted>&)) { Sources().push_back(add); }

void Camera::Draw() {
    auto& device = Device::Get();
    device.SetTarget(target.Get());
    if (clear != Clear::Nothing) device.Clear(clear == Clear::Colour, true, background);
    device.SetView(View(), Projection());
    std::vector<Sorted> calls;
    for (auto* add : Sources()) add(*this, calls);
    std::stable_sort(calls.begin(), calls.end(), DrawnBefore);
    for (auto& sorted : calls) device.Draw(sorted.call);
}

}  // namespace Platform
