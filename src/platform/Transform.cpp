#include "platform/Transform.h"

#include "platform/Log.h"
#include "platform/SceneObject.h"

namespace Platform {

const Transform* Transform::ParentTransform() const {
    auto* owner = Owner().Get();
    auto* parent = owner ? owner->Parent().Get() : nullptr;
    return parent ? parent->GetTransform().Get() : nullptr;
}

// The canvas, which draws the user interface, takes this list once a frame. It then updates the vertices of
// these objects and their descendants. Inactive objects aren't listed: the canvas adds them anew when they
// become active.
static std::vector<Weak<Transform>> movedTransforms;

std::vector<Weak<Transform>> Transform::TakeMoved() {
    for (auto& transform : movedTransforms)
        if (transform) transform->m_isInMovedList = false;
    return std::exchange(movedTransforms, {});
}

void Transform::MarkMoved() {
    auto* owner = Owner().Get();
    if (!m_isInMovedList && owner && owner->IsActive()) {
        m_isInMovedList = true;
        movedTransforms.emplace_back(this);
    }
    MarkMatricesDirty();
}

void Transform::MarkMatricesDirty() {
    // If this matrix is dirty, those of all descendants are dirty as well.
    if (m_isMatrixDirty) return;
    m_isMatrixDirty = true;
    if (auto* owner = Owner().Get())
        for (auto& child : owner->Children())
            if (child) child->m_transform->MarkMatricesDirty();
}

Matrix Transform::LocalToParent() const {
    Matrix local = glm::mat4_cast(m_rotation);
    for (int i = 0; i < 3; ++i) local[i] *= m_scale[i];
    local[3] = Vec4(LocalPosition(), 1);
    return local;
}

const Matrix& Transform::LocalToWorld() const {
    if (!m_isMatrixDirty) return m_toWorld;
    auto* parent = ParentTransform();
    Matrix toWorld = parent ? parent->LocalToWorld() * LocalToParent() : LocalToParent();
    m_isMatrixDirty = false;
    if (toWorld != m_toWorld) {
        m_toWorld = toWorld;
        ++m_moveCount;
    }
    return m_toWorld;
}

uint32_t Transform::MoveCount() const {
    LocalToWorld();  // updates m_moveCount
    return m_moveCount;
}

void Transform::SetLocalPosition(const Vec3& position) {
    if (m_position == position) return;
    m_position = position;
    MarkMoved();
}
void Transform::SetLocalRotation(const Quaternion& rotation) {
    if (m_rotation == rotation) return;
    m_rotation = rotation;
    MarkMoved();
}
void Transform::SetLocalScale(const Vec3& scale) {
    if (m_scale == scale) return;
    m_scale = scale;
    MarkMoved();
}

void Transform::SetPosition(const Vec3& position) {
    auto* parent = ParentTransform();
    SetLocalPosition(parent ? parent->ToLocal(position) : position);
}

Quaternion Transform::Rotation() const {
    auto* parent = ParentTransform();
    return parent ? parent->Rotation() * m_rotation : m_rotation;
}
void Transform::SetRotation(const Quaternion& rotation) {
    auto* parent = ParentTransform();
    SetLocalRotation(parent ? glm::inverse(parent->Rotation()) * rotation : rotation);
}
void Transform::SetPositionAndRotation(const Vec3& position, const Quaternion& rotation) {
    SetPosition(position);
    SetRotation(rotation);
}

void Transform::LookAt(const Vec3& point) {
    Vec3 direction = point - Position();
    if (Near(direction, Vec3(0))) return;
    direction = glm::normalize(direction);
    // The up vector must not be parallel to the direction.
    Vec3 up = std::abs(direction.y) > 0.99999f ? Vec3(0, 0, 1) : Vec3(0, 1, 0);
    SetRotation(glm::quatLookAtLH(direction, up));
}
void Transform::Translate(const Vec3& offset) { SetPosition(Position() + Rotation() * offset); }

Vec3 Transform::ToLocal(const Vec3& point) const {
    return Vec3(glm::inverse(LocalToWorld()) * Vec4(point, 1));
}

void Transform::VisitFields(FieldVisitor& fields) {
    fields("position", m_position);
    fields.Angles("rotation", m_rotation);
    fields("scale", m_scale);
    MarkMoved();  // the visitor may have changed the fields
}

void RectTransform::VisitFields(FieldVisitor& fields) {
    fields("anchorMin", m_anchorMin);
    fields("anchorMax", m_anchorMax);
    fields("pivot", m_pivot);
    fields("anchoredPosition", m_anchoredPosition);
    fields("sizeDelta", m_sizeDelta);  // the size minus the distance between the anchors
    fields.Angles("rotation", m_rotation);
    fields("scale", m_scale);
    MarkMoved();  // the visitor may have changed the fields
}

Rectangle RectTransform::ParentRect() const {
    if (auto* parent = Owner() ? Owner()->Parent().Get() : nullptr) {
        auto* rectTransform = parent->GetRect().Get();
        return rectTransform ? rectTransform->Rect() : Rectangle{};  // a plain Transform has no size
    }
    return {-canvasSize.x / 2, -canvasSize.y / 2, canvasSize.x, canvasSize.y};  // no parent: the whole canvas
}

Vec2 RectTransform::Size() const {
    if (m_anchorMin == m_anchorMax) return m_sizeDelta;
    auto parent = ParentRect();
    return Vec2(parent.width, parent.height) * (m_anchorMax - m_anchorMin) + m_sizeDelta;
}
Rectangle RectTransform::Rect() const {
    Vec2 size = Size();
    return {-size.x * m_pivot.x, -size.y * m_pivot.y, size.x, size.y};
}

std::array<Vec3, 4> RectTransform::LocalCorners() const {
    auto r = Rect();
    return {Vec3(r.x, r.y, 0), Vec3(r.x, r.Top(), 0), Vec3(r.Right(), r.Top(), 0), Vec3(r.Right(), r.y, 0)};
}
std::array<Vec3, 4> RectTransform::WorldCorners() const {
    auto corners = LocalCorners();
    for (auto& c : corners) c = ToWorld(c);
    return corners;
}

// Position of the pivot in the parent's coordinates when anchoredPosition is 0.
Vec2 RectTransform::AnchorPoint() const {
    auto parent = ParentRect();
    return Vec2(parent.x, parent.y) +
           Vec2(parent.width, parent.height) * glm::mix(m_anchorMin, m_anchorMax, m_pivot);
}
Vec3 RectTransform::LocalPosition() const { return m_anchoredPosition + Vec3(AnchorPoint(), 0); }
void RectTransform::SetLocalPosition(const Vec3& position) {
    SetAnchoredPosition3D(position - Vec3(AnchorPoint(), 0));
}
void RectTransform::SetAnchoredPosition3D(const Vec3& position) {
    if (m_anchoredPosition == position) return;
    m_anchoredPosition = position;
    MarkMoved();
}

void RectTransform::SetSize(const Vec2& size) {
    auto parent = ParentRect();
    SetSizeDelta(size - Vec2(parent.width, parent.height) * (m_anchorMax - m_anchorMin));
}
void RectTransform::SetSize(int axis, float size) {
    Vec2 newSize = Size();
    newSize[axis] = size;
    SetSize(newSize);
}

void RectTransform::SetRectField(Vec2& field, const Vec2& value) {
    if (field == value) return;
    Rectangle before = Rect();
    field = value;
    MarkMoved();
    Rectangle after = Rect();
    if (after == before) return;
    NotifyRectChanged();
    auto* owner = Owner().Get();
    if (owner && onSizeChanged && (after.width != before.width || after.height != before.height))
        onSizeChanged(*owner);  // the layout's callback, the same for all rectangles
}

void RectTransform::NotifyRectChanged() {
    auto* owner = Owner().Get();
    if (!owner) return;
    for (auto& c : std::vector(owner->Components()))  // a copy, since OnRectChanged() may add some
        if (c && c->m_awake) Guarded(owner->Name(), [&] { c->OnRectChanged(); });  // logs exceptions
    for (auto& child : owner->Children()) {
        auto* childRect = child ? child->GetRect().Get() : nullptr;
        if (!childRect) continue;
        childRect->MarkMatricesDirty();  // its position depends on this rectangle
        bool isSizeRelative = childRect->m_anchorMin != childRect->m_anchorMax;
        if (isSizeRelative) childRect->NotifyRectChanged();
    }
}

}  // namespace Platform
