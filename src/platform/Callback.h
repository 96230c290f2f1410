#pragma once
#include <functional>
#include <memory>
#include <type_traits>
#include <vector>
#include "Object.h"

namespace Platform {

// Bind creates a handler from a method, a function or a closure, for the list of a Callback (below):
//
//     callback += Bind<&Window::Close>(window);
//     callback += Bind<&CloseAll>();
//     callback += Bind(window, [=] { Close(tab); });
//     callback += Bind([] { PlaySound("click"); });
//
// The receiver (here `window`) is the object for which the handler works. Once it is retired (put out of use
// by Object::Retire) or destroyed, calls skip the handler. A handler without a receiver is always called.
template <auto Method, class T>
struct BoundMethod {
    T* receiver;
};
template <auto Function>
struct BoundFunction {};
template <class F>
struct BoundClosure {
    Object* receiver;
    std::shared_ptr<const F> closure;
};

template <auto Method, class T>
BoundMethod<Method, T> Bind(T* receiver) {
    return {receiver};
}
template <auto Function>
BoundFunction<Function> Bind() {
    return {};
}
// Each call with a closure creates a different handler, even for the same closure. To remove the handler
// later, keep a copy of it.
template <class F>
BoundClosure<F> Bind(Object* receiver, F closure) {
    return {receiver, std::make_shared<const F>(std::move(closure))};
}
template <class F>
BoundClosure<F> Bind(F closure) {
    return Bind(/*receiver=*/nullptr, std::move(closure));
}

// The address of KeyOf<Target> identifies a method or function, so that handlers can be compared.
template <auto Target>
inline constexpr char KeyOf = 0;

// Calls a list of handlers. Changes create a new list, so that a running call isn't affected.
template <class Signature>
class Callback;
template <class R, class... Args>
class Callback<R(Args...)> {
public:
    constexpr Callback() = default;
    // The method needn't match the signature exactly: it can be const, noexcept or inherited, and can take
    // its parameters by const& or take none.
    template <auto Method, class T>
    Callback(BoundMethod<Method, T> b)
        : Callback(Handler{AnyWeak(b.receiver), &KeyOf<Method>, nullptr,
                           [](const Handler&, Object* o, Args... args) -> R {
                               return Call(Method, NotNull<T>(o), args...);
                           }}) {}
    template <auto F>
    Callback(BoundFunction<F>)
        : Callback(Handler{AnyWeak(), &KeyOf<F>, nullptr,
                           [](const Handler&, Object*, Args... args) -> R { return Call(F, args...); }}) {}
    template <class Closure>
    Callback(BoundClosure<Closure> b)
        : Callback(Handler{AnyWeak(b.receiver), b.closure.get(), b.closure,
                           [](const Handler& h, Object*, Args... args) -> R {
                               return Call(*static_cast<const Closure*>(h.closure.get()), args...);
                           }}) {}

    // Calls the handlers in the order in which they were added. Skips those whose receiver is retired or
    // destroyed. Returns the last result, or a default value if no handler was called.
    R operator()(Args... args) const {
        if constexpr (std::is_void_v<R>)
            ForEachCallable([&](auto& h, Object* o) { h.call(h, o, args...); });
        else {
            R last{};
            ForEachCallable([&](auto& h, Object* o) { last = h.call(h, o, args...); });
            return last;
        }
    }
    R SafeInvoke(Args... args) const { return (*this)(args...); }  // the same as operator()
    // True if a call would reach at least one handler.
    bool IsCallable() const {
        bool isAnyCallable = false;
        ForEachCallable([&](auto&, Object*) { isAnyCallable = true; });
        return isAnyCallable;
    }
    // The receiver of the last handler; null if there is no handler or it has no receiver. Code that stores a
    // callback for later must store this reference too: a callback doesn't keep its receivers in memory.
    AnyRef Receiver() const { return m_list ? AnyRef(m_list->back().receiver.Raw()) : AnyRef(); }
    size_t Count() const { return m_list ? m_list->size() : 0; }
    // Adding a handler that is already in the list moves it to the end.
    Callback& operator+=(const Callback& b) { return Change(b, /*add=*/true); }
    Callback& operator-=(const Callback& b) { return Change(b, /*add=*/false); }

    bool IsNull() const { return m_list == nullptr; }
    explicit operator bool() const { return !IsNull(); }
    friend bool operator==(const Callback& a, const Callback& b) {
        return a.m_list == b.m_list || (a.m_list && b.m_list && *a.m_list == *b.m_list);
    }

private:
    // Stores what any of the Bind functions has returned.
    struct Handler {
        AnyWeak receiver;                     // IsNone() if there is none; Raw() is null after its deletion
        const void* key;                      // identifies the method, function or closure
        std::shared_ptr<const void> closure;  // null for methods and functions
        R (*call)(const Handler&, Object*, Args...);
        bool operator==(const Handler& o) const { return key == o.key && receiver.SameAs(o.receiver); }
        // Always true without a receiver: a method that was bound to null isn't skipped, but throws.
        bool IsCallable() const {
            return receiver.IsNone() || (receiver.Raw() && !receiver.Raw()->IsRetired());
        }
    };
    using List = std::vector<Handler>;
    explicit Callback(Handler h) : m_list(std::make_shared<const List>(1, std::move(h))) {}

    template <class T>
    static T* NotNull(Object* receiver) {
        if (receiver) return static_cast<T*>(receiver);
        throw NullReferenceError(std::string("null reference: ") + typeid(T).name());
    }
    // Omits the arguments if the function or method takes none.
    template <class F, class... A>
    static R Call(F&& f, A&&... a) {
        if constexpr (std::is_invocable_v<F, A...>)
            return std::invoke(f, a...);
        else if constexpr (std::is_member_function_pointer_v<std::decay_t<F>>)
            return CallWithoutArguments(f, a...);
        else
            return std::invoke(f);
    }
    template <class F, class T, class... A>
    static R CallWithoutArguments(F f, T* receiver, A&&...) {
        return std::invoke(f, receiver);
    }

    template <class F>
    void ForEachCallable(F f) const {
        auto list = m_list;  // a copy, since a handler may change or destroy this callback
        if (!list) return;
        for (auto& h : *list) {
            AnyRef receiver(h.receiver.Raw());  // keeps the object in memory during the call
            if (h.IsCallable()) f(h, receiver.Raw());
        }
    }
    // Removes from this list the handlers that `other` has, and all that can't be called any more. If `add`
    // is true, then appends the handlers of `other`.
    Callback& Change(const Callback& other, bool add) {
        if (!other.m_list) return *this;
        List handlers = m_list ? *m_list : List{};
        std::erase_if(handlers, [](const Handler& h) { return !h.IsCallable(); });
        for (auto& h : *other.m_list) {
            for (size_t i = handlers.size(); i--;)
                if (handlers[i] == h) {
                    handlers.erase(handlers.begin() + i);
                    break;
                }
            if (add) handlers.push_back(h);
        }
        m_list = handlers.empty() ? nullptr : std::make_shared<const List>(std::move(handlers));
        return *this;
    }
    std::shared_ptr<const List> m_list;  // null if there are no handlers
};
}  // namespace Platform
