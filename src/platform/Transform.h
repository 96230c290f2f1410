#pragma once
#include <array>

#include "platform/Component.h"
#include "platform/Math.h"

namespace Platform {

// Position, rotation and scale of an object. LocalPosition, LocalEuler and LocalScale are relative to the
// parent; Position, Rotation and Euler are relative to the world. Euler angles are in degrees.
class Transform : public Component {
public:
    virtual Vec3 LocalPosition() const { return m_position; }
    virtual void SetLocalPosition(const Vec3& position);
    void SetLocalRotation(const Quaternion& rotation);
    Vec3 LocalEuler() const { return ToEuler(m_rotation); }
    void SetLocalEuler(const Vec3& degrees) { SetLocalRotation(FromEuler(degrees)); }
    Vec3 LocalScale() const { return m_scale; }
    void SetLocalScale(const Vec3& scale);

    Vec3 Position() const { return Vec3(LocalToWorld()[3]); }
    void SetPosition(const Vec3& position);
    Quaternion Rotation() const;
    void SetRotation(const Quaternion& rotation);
    Vec3 Euler() const { return ToEuler(Rotation()); }
    void SetEuler(const Vec3& degrees) { SetRotation(FromEuler(degrees)); }
    void SetPositionAndRotation(const Vec3& position, const Quaternion& rotation);

    Vec3 Forward() const { return Rotation() * Vec3(0, 0, 1); }
    Vec3 Right() const { return Rotation() * Vec3(1, 0, 0); }
    Vec3 Up() const { return Rotation() * Vec3(0, 1, 0); }
    void LookAt(const Vec3& point);
    void Translate(const Vec3& offset);  // along the object's own axes

    // In these conversions, "local" is the object's own space.
    Vec3 ToWorld(const Vec3& point) const { return Vec3(LocalToWorld() * Vec4(point, 1)); }
    Vec3 ToLocal(const Vec3& point) const;
    const Matrix& LocalToWorld() const;
    Matrix LocalToParent() const;
    // A counter that changes whenever the world matrix does, for caches that depend on the matrix.
    uint32_t MoveCount() const;
    // Returns the active transforms that have changed since the last call, without those that only moved
    // with an ancestor. The canvas calls this once a frame to update its vertices.
    static std::vector<Weak<Transform>> TakeMoved();

    virtual RectTransform* AsRect() { return nullptr; }  // null outside the canvas

    void VisitFields(FieldVisitor& fields) override;

protected:
    // Marks the world matrices of this object and its descendants as dirty. If the object is active, adds its
    // transform to the list for TakeMoved().
    void MarkMoved();
    const Transform* ParentTransform() const;

    Vec3 m_position{0};  // unused by RectTransform, which has m_anchoredPosition
    Vec3 m_scale{1};
    Quaternion m_rotation = noRotation;

private:
    friend class SceneObject;
    friend class RectTransform;

    void MarkMatricesDirty();

    mutable Matrix m_toWorld{1};
    mutable bool m_isMatrixDirty = true;
    mutable uint32_t m_moveCount = 0;
    bool m_isInMovedList = false;
};

// A rectangle on the canvas. The anchors are points of the parent's rectangle, and the pivot is a point of
// this one, as fractions of its size: 0 is left or bottom, 1 is right or top.
//
//     size = parent's size * (anchorMax - anchorMin) + sizeDelta
//     anchor point = parent's size * (anchorMin + (anchorMax - anchorMin) * pivot)
//     anchoredPosition = position of the pivot - anchor point, both from the parent's bottom left
//
// Size and position are computed when read, so they follow the parent at once.
class RectTransform final : public Transform {
public:
    Vec2 AnchorMin() const { return m_anchorMin; }
    Vec2 AnchorMax() const { return m_anchorMax; }
    Vec2 Pivot() const { return m_pivot; }
    Vec2 SizeDelta() const { return m_sizeDelta; }
    Vec3 AnchoredPosition3D() const { return m_anchoredPosition; }
    Vec2 AnchoredPosition() const { return Vec2(m_anchoredPosition); }
    void SetAnchorMin(const Vec2& anchor) { SetRectField(m_anchorMin, anchor); }
    void SetAnchorMax(const Vec2& anchor) { SetRectField(m_anchorMax, anchor); }
    void SetPivot(const Vec2& pivot) { SetRectField(m_pivot, pivot); }
    void SetSizeDelta(const Vec2& delta) { SetRectField(m_sizeDelta, delta); }
    void SetAnchoredPosition3D(const Vec3& position);
    void SetAnchoredPosition(const Vec2& p) { SetAnchoredPosition3D({p, m_anchoredPosition.z}); }
    void SetSize(const Vec2& size);      // by changing sizeDelta
    void SetSize(int axis, float size);  // 0 width, 1 height

    Vec2 Size() const;
    Rectangle Rect() const;  // relative to the pivot, y up
    // Bottom left, top left, top right, bottom right.
    std::array<Vec3, 4> WorldCorners() const;
    std::array<Vec3, 4> LocalCorners() const;  // relative to the pivot

    Vec3 LocalPosition() const override;
    void SetLocalPosition(const Vec3& position) override;
    RectTransform* AsRect() override { return this; }

    // Size of the whole canvas. Rectangles without a parent are anchored to it.
    static inline Vec2 canvasSize{1136, 640};
    // Called when a setter has resized a rectangle, but not when it follows its parent. Set by the layout.
    static inline void (*onSizeChanged)(SceneObject& object) = nullptr;

    void VisitFields(FieldVisitor& fields) override;

private:
    friend class SceneObject;

    // Sets a field that determines Rect(), and calls NotifyRectChanged() if Rect() has changed.
    void SetRectField(Vec2& field, const Vec2& value);
    // Calls OnRectChanged on the object's components and on those of descendants whose size follows it.
    void NotifyRectChanged();
    Rectangle ParentRect() const;
    Vec2 AnchorPoint() const;

    Vec2 m_anchorMin{0.5f}, m_anchorMax{0.5f}, m_pivot{0.5f}, m_sizeDelta{100};
    Vec3 m_anchoredPosition{0};
};

}  // namespace Platform
