#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "game/guide/GuidNewFunctionBase.h"

namespace QuarinGame {

// Creates guides, steps and preconditions from their table rows. An invalid row gives an error in the log and
// a null pointer.
namespace GuidNewFunctionFactory {

template <class T>
using Maker = Platform::Ref<T> (*)();

Platform::Ref<GuidNewBase> CreateGuidById(int64_t id);  // includes all steps
Platform::Ref<GuidNewFunctionBase> CreateFunctionById(int64_t id, GuidNewBase& guide);
Platform::Ref<GuidNewPreFunctionBase> CreatePreFunctionById(int64_t id);

// All names that steps and preconditions can have in the tables.
std::vector<std::string> StepNames();
std::vector<std::string> ConditionNames();

// Registers a class under the name that is used in the tables.
struct GuidNewFunctionDefine {
    GuidNewFunctionDefine(const char* name, Maker<GuidNewFunctionBase> make);
    GuidNewFunctionDefine(const char* name, Maker<GuidNewPreFunctionBase> make);
};

}  // namespace GuidNewFunctionFactory

// Use these in the source file of the class.
#define REGISTER_GUID_STEP(name, Class)                                         \
    static const GuidNewFunctionFactory::GuidNewFunctionDefine register##Class{ \
        name, []() -> Platform::Ref<GuidNewFunctionBase> { return Platform::Make<Class>(); }};
#define REGISTER_GUID_CONDITION(name, Class)                                    \
    static const GuidNewFunctionFactory::GuidNewFunctionDefine register##Class{ \
        name, []() -> Platform::Ref<GuidNewPreFunctionBase> { return Platform::Make<Class>(); }};

}  // namespace QuarinGame
