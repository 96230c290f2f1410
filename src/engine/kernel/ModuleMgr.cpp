#include "engine/kernel/ModuleMgr.h"

#include <algorithm>

#include "events/BridgeEvent.h"
#include "events/SystemEvents.h"
#include "platform/Component.h"
#include "platform/Log.h"

namespace EngineCore {

using Platform::Guarded;

ModuleMgr& ModuleMgr::Instance() {
    static ModuleMgr instance;
    return instance;
}

AbstractModule* ModuleMgr::Find(uint8_t id) const {
    auto found =
        std::find_if(m_modules.begin(), m_modules.end(), [id](auto& entry) { return entry.id == id; });
    return found == m_modules.end() ? nullptr : found->module.Get();
}

void ModuleMgr::Init(std::vector<Entry> engineModules) {
    m_modules = std::move(engineModules);
    for (size_t i = 0; i < m_modules.size(); ++i) Guarded("module", [&] { m_modules[i].module->Start(); });

    EngineCoreEvents::BridgeEvent::GetGameRootBehaviour()->StartRoutine(
        [this] { return !CheckEngineModulesReady(); });
}

bool ModuleMgr::CheckEngineModulesReady() const {
    bool isReady = std::all_of(m_modules.begin(), m_modules.end(),
                               [](auto& entry) { return entry.module->IsModuleStarted(); });
    if (isReady) EngineCoreEvents::SystemEvents::OnEngineReady();
    return isReady;
}

void ModuleMgr::AddModule(uint8_t id, const Platform::Ref<AbstractModule>& module) {
    if (!Find(id)) m_modules.push_back({id, module});
    module->Start();
}

void ModuleMgr::Update() {
    // One that is added during the tick ticks from the next frame on.
    for (size_t i = 0, count = m_modules.size(); i < count && i < m_modules.size(); ++i) {
        auto module = m_modules[i].module;
        Guarded("module", [&] { module->Update(); });
    }
}

void ModuleMgr::LateUpdate() {
    for (size_t i = 0; i < m_modules.size(); ++i) {
        auto module = m_modules[i].module;
        Guarded("module", [&] { module->LateUpdate(); });
    }
}

}  // namespace EngineCore
