#include "game/guide/GuideStage.h"

using namespace QuarinGame;
using namespace GameEvents;
using Platform::Bind;

GuideStage::GuideStage() {
    m_module->Start();
    UI_Guid_Event::OnGuidNewNodeStatusChange =
        Bind(nullptr, [this](const std::string& node, NodeStatus status) {
            if (status == NodeStatus::Complete) marks.push_back(node);
        });
    auto send = [this](const NetWorkEvents::Request& request) {
        if (auto save = std::dynamic_pointer_cast<const CSPlayerGuildUpdateRequest>(request))
            saved.push_back(save->guild());
        else
            requests.push_back(request);
    };
    NetWorkEvents::SendAsyncMsg = Bind(nullptr, send);
    NetWorkEvents::SendMsg = Bind(nullptr, send);
}

int64_t GuideStage::Step(const std::string& name, const std::vector<std::string>& params,
                         const std::vector<int64_t>& next) {
    tables.Add(
        ConfGuidNewFunction{.id = ++m_lastStep, .funcName = name, .nextFuncID = next, .funcParams = params});
    if (name == "CheckNodeStatus") m_waits.push_back(params[0]);
    return m_lastStep;
}
void GuideStage::Guide(int64_t id, int32_t group, const std::vector<int64_t>& steps,
                       const std::vector<int64_t>& conditions) {
    Add({.id = id,
         .groupId = group,
         .type = 2,
         .funcFinsh = true,
         .preFuncId = conditions,
         .funcIds = steps});
}

void GuideStage::Load(int32_t mask) {
    SQLiteHelper::Initialize(tables.Path());
    GuidNewManager::Instance().SyncProgress(mask);
    for (auto& node : m_waits) GuidNewNodeManager::Instance().SetNodeStatus(node, NodeStatus::None);
    GuidNewGroups::Instance().OnLoad();
}

void GuideStage::Frames(float seconds) {
    for (long frames = std::lround(seconds * 60); frames > 0; --frames) {
        Frame();
        m_module->Update();
    }
}
