#pragma once
#include <cstdint>
#include <string>

#include "game/guide/GuidNewFunctionBase.h"

namespace QuarinGame {

// Makes guides, their steps and pre-conditions from their rows. For a row that can't be used there is an
// error line, and none.
namespace GuidNewFunctionFactory {

template <class T>
using Maker = Platform::Ref<T> (*)();

Platform::Ref<GuidNewBase> CreateGuidById(int64_t id);  // with all its steps
Platform::Ref<GuidNewFunctionBase> CreateFunctionById(int64_t id, GuidNewBase& guide);
Platform::Ref<GuidNewPreFunctionBase> CreatePreFunctionById(int64_t id);

// The name by which rows know a class.
struct GuidNewFunctionDefine {
    GuidNewFunctionDefine(const char* name, Maker<GuidNewFunctionBase> make);
    GuidNewFunctionDefine(const char* name, Maker<GuidNewPreFunctionBase> make);
};

}  // namespace GuidNewFunctionFactory

// Beside the class, in its source file.
#define REGISTER_GUID_STEP(name, Class)                                         \
    static const GuidNewFunctionFactory::GuidNewFunctionDefine register##Class{ \
        name, []() -> Platform::Ref<GuidNewFunctionBase> { return Platform::Make<Class>(); }};
#define REGISTER_GUID_CONDITION(name, Class)                                    \
    static const GuidNewFunctionFactory::GuidNewFunctionDefine register##Class{ \
        name, []() -> Platform::Ref<GuidNewPreFunctionBase> { return Platform::Make<Class>(); }};

}  // namespace QuarinGame
