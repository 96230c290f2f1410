#pragma once
#include <tuple>
#include <utility>

#include "platform/Callback.h"

// What the hubs are made of. A field is empty until somebody serves it; raising an empty one does nothing,
// and asking one gives the default.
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
// The last type is the result.
template <class... T>
using SafeFunc = typename SafeFuncOf<std::tuple<T...>, std::make_index_sequence<sizeof...(T) - 1>>::Type;
