#pragma once
#include <tuple>
#include <utility>

#include "platform/Callback.h"

// Field types of the event hubs. A field is empty until a subsystem registers a handler. Raising an empty
// SafeAction does nothing; an empty SafeFunc returns the default value of its result type.
template <class... A>
using SafeAction = Platform::Callback<void(A...)>;

template <class Types, class Indices>
struct SafeFuncOf;
template <class... T, size_t... I>
struct SafeFuncOf<std::tuple<T...>, std::index_sequence<I...>> {
    template <size_t N>
    using At = std::tuple_element_t<N, std::tuple<T...>>;
    using Type = Platform::Callback<At<sizeof...(I)>(At<I>...)>;
};
// The last type is the result type.
template <class... T>
using SafeFunc = typename SafeFuncOf<std::tuple<T...>, std::make_index_sequence<sizeof...(T) - 1>>::Type;

// Calls a callback that isn't a field of a hub in the same way: safe even if it is empty.
struct EventsExtension {
    template <class R, class... Parameters, class... Args>
    static R SafeInvoke(const Platform::Callback<R(Parameters...)>& evt, Args&&... args) {
        return evt(std::forward<Args>(args)...);
    }
};
