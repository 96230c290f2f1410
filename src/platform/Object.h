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

// Counted, main thread only. Destroying only marks: memory goes with the last Ref. Made by Make, never by
// new.
class Object {
public:
    Object() : m_block(new Block{this, 1}) { ++live; }
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object() {
        --live;
        m_block->object = nullptr;
        Forget(m_block);
    }
    void Retire() { m_retired = true; }  // nobody's calls reach it from now on
    bool IsRetired() const { return m_retired; }
    bool IsAlive() const { return !m_destroyed; }
    void MarkDestroyed() { m_destroyed = m_retired = true; }
    static inline int live = 0;  // for tests: nothing leaks

private:
    friend class AnyRef;
    friend class AnyWeak;
    template <class T, class... A>
    friend auto Make(A&&... a);
    struct Block {
        Object* object;
        int weak;
    };
    static void Forget(Block* b) {
        if (b && --b->weak == 0) delete b;
    }
    Block* m_block;
    int m_count = 1;  // the maker's, until Make hands it over
    bool m_destroyed = false, m_retired = false;
};

// As dynamic_cast, which searches the ancestors of a class in each call: this one remembers where in it T
// lies.
template <class T>
T* As(Object* object) {
    if (!object) return nullptr;
    struct {
        const std::type_info* type;
        bool isOne;
        std::ptrdiff_t place;
    } static known[64]{};
    auto& type = typeid(*object);
    auto* start = reinterpret_cast<char*>(object);
    auto& found = known[reinterpret_cast<std::uintptr_t>(&type) / alignof(std::type_info) % std::size(known)];
    if (found.type != &type) {
        auto* one = dynamic_cast<T*>(object);
        found = {&type, one != nullptr, one ? reinterpret_cast<char*>(one) - start : 0};
    }
    return found.isOne ? reinterpret_cast<T*>(start + found.place) : nullptr;
}

struct NoneError : std::runtime_error {
    using runtime_error::runtime_error;
};

// Neither base knows T: a header that only forward-declares T compiles.
class AnyRef {
public:
    AnyRef() = default;
    AnyRef(Object* o) : m_object(o) {
        if (o) ++o->m_count;
    }
    AnyRef(const AnyRef& o) : AnyRef(o.m_object) {}
    AnyRef& operator=(AnyRef o) {
        std::swap(m_object, o.m_object);
        return *this;
    }
    ~AnyRef() {
        if (!m_object || --m_object->m_count > 0) return;
        m_object->m_block->object = nullptr;  // whoever looks for it meanwhile finds none
        delete m_object;
    }
    explicit operator bool() const { return m_object && m_object->IsAlive(); }
    Object* Raw() const { return m_object; }

protected:
    Object* m_object = nullptr;
};
class AnyWeak {
public:
    AnyWeak() = default;
    AnyWeak(Object* o) : m_block(o ? o->m_block : nullptr) {
        if (m_block) ++m_block->weak;
    }
    AnyWeak(const AnyWeak& o) : m_block(o.m_block) {
        if (m_block) ++m_block->weak;
    }
    AnyWeak& operator=(AnyWeak o) {
        std::swap(m_block, o.m_block);
        return *this;
    }
    ~AnyWeak() { Object::Forget(m_block); }
    Object* Raw() const { return m_block ? m_block->object : nullptr; }
    bool IsNone() const { return !m_block; }  // was never set, unlike one whose object is gone
    explicit operator bool() const { return Raw() && Raw()->IsAlive(); }
    bool SameAs(const AnyWeak& o) const { return m_block == o.m_block; }

private:
    Object::Block* m_block = nullptr;
};
template <class Base, class T>
class Pointer : public Base {
public:
    Pointer() = default;
    Pointer(std::nullptr_t) {}
    template <std::derived_from<T> U>
    Pointer(U* o) : Base(o) {}
    template <class Other, std::derived_from<T> U>
    Pointer(const Pointer<Other, U>& o) : Base(o.Raw()) {}
    T* Get() const { return *this ? static_cast<T*>(this->Raw()) : nullptr; }  // none once it is destroyed
    T* operator->() const {
        if (auto* t = Get()) return t;
        throw NoneError(std::string("none: ") + typeid(T).name());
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
using Ref = Pointer<AnyRef, T>;  // owner to what it owns
template <class T>
using Weak = Pointer<AnyWeak, T>;  // everything else
template <class T, class... A>
auto Make(A&&... a) {
    auto* o = new T(std::forward<A>(a)...);
    Ref<T> r(o);
    --o->m_count;
    return r;
}
}  // namespace Platform
