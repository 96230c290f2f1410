#include "game/guide/GuideTables.h"

#include "client/player/GuidNewManager.h"
#include "game/guide/GuidNewGroups.h"

using namespace QuarinGame;

GuideTables::GuideTables(const std::string& client) : TablesFile(client) {
    RemoveAll<ConfGuidNew>();
    Listen();
}
void GuideTables::Listen() {
    GameEvents::UI_Guid_Event::OnGuidNewNodeStatusChange +=
        Platform::Bind([this](const std::string& node, NodeStatus status) {
            if (status == NodeStatus::Complete) marks.push_back(node);
        });
}

int64_t GuideTables::Step(const std::string& name, const std::vector<std::string>& params,
                          const std::vector<int64_t>& next) {
    Add(ConfGuidNewFunction{.id = ++m_lastStep, .funcName = name, .nextFuncID = next, .funcParams = params});
    if (name == "CheckNodeStatus") m_waits.push_back(params[0]);
    return m_lastStep;
}
void GuideTables::Guide(int64_t id, int32_t group, const std::vector<int64_t>& steps,
                        const std::vector<int64_t>& conditions) {
    Add(ConfGuidNew{
        .id = id, .groupId = group, .type = 2, .funcFinsh = true, .preFuncId = conditions, .funcIds = steps});
}

void GuideTables::Load(int32_t mask) {
    GuidNewManager::Instance().SyncProgress(mask);
    for (auto& node : m_waits) GuidNewNodeManager::Instance().SetNodeStatus(node, NodeStatus::None);
    GuidNewGroups::Instance().OnLoad();
}
