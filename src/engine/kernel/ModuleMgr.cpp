#include "engine/kernel/ModuleMgr.h"

#include <algorithm>

#include "events/BridgeEvent.h"
#include "events/SystemEvents.h"
#include "platform/Component.h"
#include "platform/Log.h"

namespace EngineCore {

using Platform::Guarded;  // calls a function and logs its exceptions

ModuleMgr& ModuleMgr::Instance() {
    static ModuleMgr instance;
    return instance;
}

AbstractModule* ModuleMgr::Find(uint8_t id) const {
    auto found = std::find_if(m_gameModuleDict.begin(), m_gameModuleDict.end(),
                              [id](auto& entry) { return entry.id == id; });
    return found == m_gameModuleDict.end() ? nullptr : found->module.Get();
}

void ModuleMgr::Init(std::vector<Entry> engineModules) {
    m_gameModuleDict = std::move(engineModules);
    for (size_t i = 0; i < m_gameModuleDict.size(); ++i)  // Start() must not add modules: they'd start twice.
        Guarded("module", [&] { m_gameModuleDict[i].module->Start(); });

    // Runs once a frame until all these modules are ready. The game adds its own modules only after that.
    EngineCoreEvents::BridgeEvent::GetGameRootBehaviour()->StartRoutine(
        [this] { return !CheckEngineModulesReady(); });
}

bool ModuleMgr::CheckEngineModulesReady() const {
    bool isReady = std::all_of(m_gameModuleDict.begin(), m_gameModuleDict.end(),
                               [](auto& entry) { return entry.module->IsModuleStarted(); });
    if (isReady) EngineCoreEvents::SystemEvents::OnEngineReady();
    return isReady;
}

// The first module with an id keeps it. Later ones are started, too, but neither updated nor found by the id.
void ModuleMgr::AddModule(uint8_t id, const Platform::Ref<AbstractModule>& module) {
    if (!Find(id)) m_gameModuleDict.push_back({id, module});
    Guarded("module", [&] { module->Start(); });
}

void ModuleMgr::Update() {
    // An update can add modules, or remove all with Destroy(). Added ones are updated from the next frame on.
    for (size_t i = 0, count = m_gameModuleDict.size(); i < count && i < m_gameModuleDict.size(); ++i) {
        auto module = m_gameModuleDict[i].module;
        Guarded("module", [&] { module->Update(); });
    }
}

void ModuleMgr::LateUpdate() {
    for (size_t i = 0; i < m_gameModuleDict.size(); ++i) {
        auto module = m_gameModuleDict[i].module;
        Guarded("module", [&] { module->LateUpdate(); });
    }
}

}  // namespace EngineCore
