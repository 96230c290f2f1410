#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <type_traits>
#include <vector>

#include "platform/Math.h"
#include "platform/Object.h"

namespace Platform {

// A set of layers, one bit each.
struct LayerMask {
    uint32_t bits = ~0u;

    bool Has(int layer) const { return bits >> layer & 1; }
    friend bool operator==(const LayerMask&, const LayerMask&) = default;
};

// Visits the fields of a component that are stored in prefabs and scenes. Subclasses load the fields from a
// file, copy them or describe them. A component lists its fields with their names:
//
//     void VisitFields(FieldVisitor& fields) override { fields("speed", speed); }
//
// Fields can be booleans, numbers, strings, colours, vectors, rectangles, layer masks, enumerations, structs
// with a VisitFields method, Weak references to objects and components of the same file (stored as paths),
// Ref references to assets (stored as names), and std::vector of all these.
//
// An enumeration is stored as a string. Its values count up from 0, and NamesOf lists their names:
//
//     enum class Direction { Left, Right };
//     constexpr std::array<const char*, 2> NamesOf(Direction) { return {"left", "right"}; }
class FieldVisitor {
public:
    using Names = std::span<const char* const>;

    virtual ~FieldVisitor() = default;

    // Visits one field. A visitor that loads or copies changes its value.
    template <class T>
    void operator()(const char* name, T& value) {
        if (!Enter(name)) return;
        Visit(value);
        Leave();
    }
    // A rotation that is stored as Euler angles in degrees.
    void Angles(const char* name, Quaternion& rotation) {
        Vec3 degrees = ToEuler(rotation);
        (*this)(name, degrees);
        rotation = FromEuler(degrees);
    }

protected:
    enum class ReferenceKind { Object, Component };
    using TypeCheck = bool (*)(Object*);  // true if the field's type allows a reference to this object

    // Called before and after each field. If Enter returns false, the field is skipped and keeps its value,
    // and Leave isn't called.
    virtual bool Enter(const char* name) = 0;
    virtual void Leave() = 0;
    // Takes the length of a list, and returns the length to which the list is then resized. Each item is
    // visited between EnterItem and LeaveItem.
    virtual size_t EnterList(size_t size) = 0;
    virtual void EnterItem(size_t index) = 0;
    virtual void LeaveItem() = 0;
    virtual void LeaveList() = 0;

    virtual void VisitBool(bool& value) = 0;
    virtual void VisitInteger(int64_t& value) = 0;
    virtual void VisitFloat(double& value) = 0;
    virtual void VisitText(std::string& value) = 0;
    virtual void VisitColour(Colour& value) = 0;
    virtual void VisitMask(LayerMask& value) = 0;
    virtual void VisitFloats(std::span<float> values) = 0;  // a vector or rectangle
    // An enumeration; the value is an index into the names.
    virtual void VisitChoice(int& value, Names names) = 0;
    // A Weak reference to an object or component.
    virtual void VisitReference(AnyWeak& target, ReferenceKind kind, TypeCheck fits) = 0;
    virtual void VisitAsset(AnyRef& asset, TypeCheck fits) = 0;  // a Ref to an asset

private:
    template <class T>
    void Visit(T& value);
    template <class T>
    void Visit(std::vector<T>& list) {
        list.resize(EnterList(list.size()));
        for (size_t i = 0; i < list.size(); ++i) {
            EnterItem(i);
            Visit(list[i]);
            LeaveItem();
        }
        LeaveList();
    }
    template <class T>
    void Visit(Weak<T>& target);
    template <class T>
    void Visit(Ref<T>& asset) {
        AnyRef any = asset;
        VisitAsset(any, [](Object* o) { return dynamic_cast<T*>(o) != nullptr; });
        asset = static_cast<T*>(any.Raw());
    }
    void Visit(bool& value) { VisitBool(value); }
    void Visit(std::string& value) { VisitText(value); }
    void Visit(Colour& value) { VisitColour(value); }
    void Visit(LayerMask& value) { VisitMask(value); }
    void Visit(Vec2& value) { VisitFloats({&value.x, 2}); }
    void Visit(Vec3& value) { VisitFloats({&value.x, 3}); }
    void Visit(Vec4& value) { VisitFloats({&value.x, 4}); }
    void Visit(Rectangle& value) { VisitFloats({&value.x, 4}); }
};

class SceneObject;

template <class T>
void FieldVisitor::Visit(T& value) {
    if constexpr (std::is_enum_v<T>) {
        static constexpr auto names = NamesOf(T{});
        int number = static_cast<int>(value);
        VisitChoice(number, names);
        value = static_cast<T>(number);
    } else if constexpr (std::is_integral_v<T>) {
        int64_t number = value;
        VisitInteger(number);
        value = static_cast<T>(number);
    } else if constexpr (std::is_floating_point_v<T>) {
        double number = value;
        VisitFloat(number);
        value = static_cast<T>(number);
    } else {
        value.VisitFields(*this);
    }
}

template <class T>
void FieldVisitor::Visit(Weak<T>& target) {
    AnyWeak any = target;
    VisitReference(any, std::is_same_v<T, SceneObject> ? ReferenceKind::Object : ReferenceKind::Component,
                   [](Object* o) { return dynamic_cast<T*>(o) != nullptr; });
    target = static_cast<T*>(any.Raw());
}

}  // namespace Platform
