#pragma once
#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

#include "engine/kernel/AbstractModule.h"

namespace EngineCore {

enum ModuleType : uint8_t {
    TIME_MODULE = 1,
    RESOURCE_MODULE = 2,
    NETWORK_MODULE = 3,
    UI_MODULE = 4,
    INPUT_MODULE = 5,
    AUDIO_MODULE = 6,
    SHADER_MODULE = 7,
};

// The modules, in the order in which they start and tick. Each is guarded by itself: one that throws costs an
// error line, and the others run.
class ModuleMgr {
public:
    struct Entry {
        uint8_t id;
        Platform::Ref<AbstractModule> module;
    };

    static ModuleMgr& Instance();

    // Registers and starts the engine's modules, then raises OnEngineReady once all of them report started.
    // The root object runs the check, once a frame.
    void Init(std::vector<Entry> engineModules);

    // The first module under an id stays; a second one is started and forgotten.
    void AddModule(uint8_t id, const Platform::Ref<AbstractModule>& module);
    template <class T>
    Platform::Weak<T> GetModule(uint8_t id) const {
        return dynamic_cast<T*>(Find(id));
    }

    void Update();
    void LateUpdate();
    void Destroy() { m_gameModuleDict.clear(); }

private:
    AbstractModule* Find(uint8_t id) const;
    bool CheckEngineModulesReady() const;  // and tells everybody once they are

    std::vector<Entry> m_gameModuleDict;
};

}  // namespace EngineCore
