#pragma once
#include <array>

#include "platform/Component.h"
#include "platform/Math.h"

namespace Platform {

// Where an object stands, relative to its parent and in the world.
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

    Vec3 ToWorld(const Vec3& point) const { return Vec3(LocalToWorld() * Vec4(point, 1)); }
    Vec3 ToLocal(const Vec3& point) const;
    const Matrix& LocalToWorld() const;
    Matrix LocalToParent() const;
    // Counts the changes of its place in the world.
    uint32_t Moves() const;
    // The active ones that were moved by themselves, not with something above them, since the last call. For
    // the canvas.
    static std::vector<Weak<Transform>> TakeMoved();

    virtual RectTransform* AsRect() { return nullptr; }  // none outside the canvas

    void VisitFields(FieldVisitor& fields) override;

protected:
    // Its matrix, and that of all below it, has to be worked out again.
    void MarkMoved();
    const Transform* ParentTransform() const;

    Vec3 m_position{0}, m_scale{1};
    Quaternion m_rotation = noRotation;

private:
    friend class SceneObject;
    friend class RectTransform;

    void MarkMatrices();

    mutable Matrix m_toWorld{1};
    mutable bool m_moved = true;
    mutable uint32_t m_moves = 0;
    bool m_told = false;
};

// A rectangle on the canvas. Its size is the parent's size x (anchorMax - anchorMin) + sizeDelta; its pivot
// sits at anchoredPosition from the anchors. All of it is up to date as soon as it is read.
class RectTransform final : public Transform {
public:
    Vec2 AnchorMin() const { return m_anchorMin; }
    Vec2 AnchorMax() const { return m_anchorMax; }
    Vec2 Pivot() const { return m_pivot; }
    Vec2 SizeDelta() const { return m_sizeDelta; }
    Vec3 AnchoredPosition3() const { return m_anchoredPosition; }
    Vec2 AnchoredPosition() const { return Vec2(m_anchoredPosition); }
    void SetAnchorMin(const Vec2& anchor) { Change(m_anchorMin, anchor); }
    void SetAnchorMax(const Vec2& anchor) { Change(m_anchorMax, anchor); }
    void SetPivot(const Vec2& pivot) { Change(m_pivot, pivot); }
    void SetSizeDelta(const Vec2& size) { Change(m_sizeDelta, size); }
    void SetAnchoredPosition3(const Vec3& position);
    void SetAnchoredPosition(const Vec2& p) { SetAnchoredPosition3({p, m_anchoredPosition.z}); }
    void SetSize(const Vec2& size);      // whatever the anchors
    void SetSize(int axis, float size);  // 0 width, 1 height

    Vec2 Size() const;
    Rectangle Rect() const;  // relative to the pivot, y up
    // Bottom left, top left, top right, bottom right.
    std::array<Vec3, 4> WorldCorners() const;
    std::array<Vec3, 4> LocalCorners() const;

    Vec3 LocalPosition() const override;
    void SetLocalPosition(const Vec3& position) override;
    RectTransform* AsRect() override { return this; }

    // The size that a rectangle without a parent takes for its parent's: the whole canvas.
    static inline Vec2 canvasSize{1136, 640};
    // Told when a rectangle was given another size. For the layout.
    static inline void (*onSizeChanged)(SceneObject& object) = nullptr;

    void VisitFields(FieldVisitor& fields) override;

private:
    friend class SceneObject;

    void Change(Vec2& field, const Vec2& value);
    void TellRectChanged();
    Rectangle ParentRect() const;
    Vec2 AnchorPoint() const;

    Vec2 m_anchorMin{0.5f}, m_anchorMax{0.5f}, m_pivot{0.5f}, m_sizeDelta{100};
    Vec3 m_anchoredPosition{0};
};

}  // namespace Platform
