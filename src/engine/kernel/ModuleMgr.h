#pragma once
#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

#include "engine/kernel/AbstractModule.h"

namespace EngineCore {

// Ids of the engine's modules. The game's own modules have other ids.
enum ModuleType : uint8_t {
    TIME_MODULE = 1,
    RESOURCE_MODULE = 2,
    NETWORK_MODULE = 3,
    UI_MODULE = 4,
    INPUT_MODULE = 5,
    AUDIO_MODULE = 6,
    SHADER_MODULE = 7,
};

// Starts and updates all modules in the order of their registration. An exception of one module is
// logged and doesn't affect the others.
class ModuleMgr {
public:
    struct Entry {
        uint8_t id;  // a ModuleType, or an id of the game
        Platform::Ref<AbstractModule> module;
    };

    static ModuleMgr& Instance();

    // Registers and starts the engine's modules, and raises OnEngineReady as soon as all of
    // them report that they have started.
    void Init(std::vector<Entry> engineModules);

    // Registers and starts a module. If another module has the same id, the new one is started but not
    // registered, so it isn't updated.
    void AddModule(uint8_t id, const Platform::Ref<AbstractModule>& module);
    // Null if there is no module with that id, or if it isn't a T.
    template <class T>
    Platform::Weak<T> GetModule(uint8_t id) const {
        return dynamic_cast<T*>(Find(id));
    }

    void Update();
    void LateUpdate();
    void Destroy() { m_gameModuleDict.clear(); }  // removes all modules

private:
    AbstractModule* Find(uint8_t id) const;
    bool CheckEngineModulesReady() const;  // if all are ready, raises OnEngineReady and returns true

    std::vector<Entry> m_gameModuleDict;  // all modules, in the order of their registration
};

}  // namespace EngineCore
