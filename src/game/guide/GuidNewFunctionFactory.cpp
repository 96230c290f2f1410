#include "game/guide/GuidNewFunctionFactory.h"

#include <map>

#include "config/tables/GuidTables.h"
#include "platform/Log.h"

namespace QuarinGame::GuidNewFunctionFactory {

using namespace Platform;

// The steps ("functions") or the preconditions ("PreFunctions") that the tutorial's guides can have, by their
// names in the tables. "Guid" in names means a guide.
template <class T>
static auto& funcTypes() {
    static std::map<std::string, Maker<T>> makers;
    return makers;
}
GuidNewFunctionDefine::GuidNewFunctionDefine(const char* name, Maker<GuidNewFunctionBase> make) {
    funcTypes<GuidNewFunctionBase>()[name] = make;
}
GuidNewFunctionDefine::GuidNewFunctionDefine(const char* name, Maker<GuidNewPreFunctionBase> make) {
    funcTypes<GuidNewPreFunctionBase>()[name] = make;
}

template <class T>
static std::vector<std::string> Names() {
    std::vector<std::string> names;
    for (auto& [name, make] : funcTypes<T>()) names.push_back(name);
    return names;
}
std::vector<std::string> StepNames() { return Names<GuidNewFunctionBase>(); }
std::vector<std::string> ConditionNames() { return Names<GuidNewPreFunctionBase>(); }

// Creates a step or a precondition. `kind` is "func" or "Prefunc", for error messages. `prepare` is called
// before OnInit().
template <class T, class Prepare>
static Ref<T> Create(int64_t id, const char* kind, Prepare prepare) {
    auto* row = ConfGuidNewFunction::Get(id);
    if (!row) {
        DebugUtil::LogError(kind, "Id error ", id);
        return {};
    }
    auto maker = funcTypes<T>().find(row->funcName);
    if (maker == funcTypes<T>().end()) {
        DebugUtil::LogError(kind, "Name error ", row->funcName, " in ", id);
        return {};
    }
    auto created = maker->second();
    // Logs exceptions, which invalid parameters cause.
    bool isValid = Guarded(Join(row->funcName, " ", id), [&] {
        prepare(*created);
        created->OnInit(GuidParams(row->funcParams));
    });
    if (!isValid) created->Retire();  // disables callbacks that OnInit() has already registered
    return isValid ? created : nullptr;
}

Ref<GuidNewFunctionBase> CreateFunctionById(int64_t id, GuidNewBase& guide) {
    return Create<GuidNewFunctionBase>(id, "func",
                                       [&](GuidNewFunctionBase& step) { step.SetGuidBase(guide, id); });
}
Ref<GuidNewPreFunctionBase> CreatePreFunctionById(int64_t id) {
    return Create<GuidNewPreFunctionBase>(id, "Prefunc", [](GuidNewPreFunctionBase&) {});
}

}  // namespace QuarinGame::GuidNewFunctionFactory
