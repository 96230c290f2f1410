#pragma once
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <stdexcept>
#include <string>
#include <typeinfo>
#include <utility>

namespace Platform {

// Base class of reference-counted objects. For the main thread only. Create them with Make, never with new.
//
// Ref<T> keeps an object in memory, Weak<T> doesn't: when the last Ref is gone, the object is deleted. Before
// that, it can be put out of use:
// - Retired: callbacks that are bound to the object skip it, but all references to it still work.
// - Destroyed: in addition, its references behave as null. Only Raw() still returns the object.
class Object {
public:
    Object() : m_block(new ControlBlock{this, 1}) { ++objectCount; }
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object() {
        --objectCount;
        m_block->object = nullptr;
        ReleaseBlock(m_block);
    }
    void Retire() { m_retired = true; }
    bool IsRetired() const { return m_retired; }
    bool IsAlive() const { return !m_destroyed; }  // also true for a retired object
    void MarkDestroyed() { m_destroyed = m_retired = true; }
    static inline int objectCount = 0;  // number of existing objects, for leak tests

private:
    friend class AnyRef;
    friend class AnyWeak;
    template <class T, class... A>
    friend auto Make(A&&... a);
    // Tells Weak references whether the object still exists. Is deleted after the last of them.
    struct ControlBlock {
        Object* object;  // null as soon as the deletion begins
        int references;  // Weak references, and one for the object while it exists
    };
    static void ReleaseBlock(ControlBlock* b) {
        if (b && --b->references == 0) delete b;
    }
    ControlBlock* m_block;
    int m_refCount = 1;  // number of Refs; Make holds the first count until it has created a Ref
    bool m_destroyed = false, m_retired = false;
};

// A faster dynamic_cast: caches for each class whether it derives from T, and at which offset it contains T.
template <class T>
T* As(Object* object) {
    if (!object) return nullptr;
    // The index is a hash of the class. Classes with the same index replace each other's entry.
    struct {
        const std::type_info* type;
        bool isT;
        std::ptrdiff_t offset;
    } static cache[64]{};
    auto& type = typeid(*object);
    auto* start = reinterpret_cast<char*>(object);
    auto& entry = cache[reinterpret_cast<std::uintptr_t>(&type) / alignof(std::type_info) % std::size(cache)];
    if (entry.type != &type) {
        auto* cast = dynamic_cast<T*>(object);
        entry = {&type, cast != nullptr, cast ? reinterpret_cast<char*>(cast) - start : 0};
    }
    return entry.isT ? reinterpret_cast<T*>(start + entry.offset) : nullptr;
}

// Thrown when a null Ref or Weak is dereferenced.
struct NullReferenceError : std::runtime_error {
    using runtime_error::runtime_error;
};

// AnyRef and AnyWeak are the bases of Ref<T> and Weak<T>, defined below. They don't depend on T, so that
// headers can use Ref<T> and Weak<T> with a forward declaration of T.
class AnyRef {
public:
    AnyRef() = default;
    AnyRef(Object* o) : m_object(o) {
        if (o) ++o->m_refCount;
    }
    AnyRef(const AnyRef& o) : AnyRef(o.m_object) {}
    AnyRef& operator=(AnyRef o) {
        std::swap(m_object, o.m_object);
        return *this;
    }
    ~AnyRef() {
        if (!m_object || --m_object->m_refCount > 0) return;
        m_object->m_block->object = nullptr;  // Weak references are null during the destructor
        delete m_object;
    }
    explicit operator bool() const { return m_object && m_object->IsAlive(); }
    Object* Raw() const { return m_object; }  // also returns a destroyed object, unlike Get()

protected:
    Object* m_object = nullptr;
};
class AnyWeak {
public:
    AnyWeak() = default;
    AnyWeak(Object* o) : m_block(o ? o->m_block : nullptr) {
        if (m_block) ++m_block->references;
    }
    AnyWeak(const AnyWeak& o) : m_block(o.m_block) {
        if (m_block) ++m_block->references;
    }
    AnyWeak& operator=(AnyWeak o) {
        std::swap(m_block, o.m_block);
        return *this;
    }
    ~AnyWeak() { Object::ReleaseBlock(m_block); }
    // Also returns a destroyed object, until it is deleted.
    Object* Raw() const { return m_block ? m_block->object : nullptr; }
    // True if it was never set to an object; false if that object is deleted now.
    bool IsNone() const { return !m_block; }
    explicit operator bool() const { return Raw() && Raw()->IsAlive(); }
    // True if both were set to the same object, even if that is deleted now.
    bool SameAs(const AnyWeak& o) const { return m_block == o.m_block; }

private:
    Object::ControlBlock* m_block = nullptr;
};
// The common part of Ref<T> and Weak<T>: Base is AnyRef or AnyWeak.
template <class Base, class T>
class Pointer : public Base {
public:
    Pointer() = default;
    Pointer(std::nullptr_t) {}
    template <std::derived_from<T> U>
    Pointer(U* o) : Base(o) {}
    template <class Other, std::derived_from<T> U>
    Pointer(const Pointer<Other, U>& o) : Base(o.Raw()) {}
    // Null once the object is destroyed.
    T* Get() const { return *this ? static_cast<T*>(this->Raw()) : nullptr; }
    T* operator->() const {
        if (auto* t = Get()) return t;
        throw NullReferenceError(std::string("null reference: ") + typeid(T).name());
    }
    T& operator*() const { return *operator->(); }
};
template <class A, class T, class B, class U>
bool operator==(const Pointer<A, T>& a, const Pointer<B, U>& b) {
    return a.Get() == b.Get();
}
template <class A, class T, class U>
bool operator==(const Pointer<A, T>& a, U* b) {
    return a.Get() == b;
}
template <class A, class T>
bool operator==(const Pointer<A, T>& a, std::nullptr_t) {
    return !a;
}
template <class T>
using Ref = Pointer<AnyRef, T>;  // keeps its object in memory
template <class T>
using Weak = Pointer<AnyWeak, T>;  // doesn't keep its object in memory

// Creates an object. The arguments are those of its constructor.
template <class T, class... A>
auto Make(A&&... a) {
    auto* o = new T(std::forward<A>(a)...);
    Ref<T> r(o);
    --o->m_refCount;
    return r;
}
}  // namespace Platform
