#pragma once
#include "client/player/GuidNewManager.h"
#include "config/tables/GuidTables.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/guide/GuidNewGroups.h"
#include "game/guide/GuidNewModule.h"
#include "game/guide/GuidNewNodeManager.h"
#include "support/Stage.h"
#include "support/TablesFile.h"

// A stage with guides of the test's own. A step "SetNodeStatus" is a mark that a test can read, and a step
// "CheckNodeStatus" waits for one.
class GuideStage : public Stage {
public:
    GuideStage();

    int64_t Step(const std::string& name, const std::vector<std::string>& params = {},
                 const std::vector<int64_t>& next = {});
    int64_t Mark(const std::string& node, const std::vector<int64_t>& next = {}) {
        return Step("SetNodeStatus", {node, "1"}, next);
    }
    // Until the test says Signal.
    int64_t Wait(const std::string& node, const std::vector<int64_t>& next = {}) {
        return Step("CheckNodeStatus", {node}, next);
    }
    void Guide(int64_t id, int32_t group, const std::vector<int64_t>& steps,
               const std::vector<int64_t>& conditions = {});
    void Add(const QuarinGame::ConfGuidNew& row) { tables.Add(row); }

    void Load(int32_t mask = 0);
    void Signal(const std::string& node) {
        QuarinGame::GuidNewNodeManager::Instance().SetNodeStatus(node, QuarinGame::NodeStatus::Complete);
    }
    void Try() { QuarinGame::GuidNewGroups::Instance().OnTryStart(); }
    void Frames(float seconds);

    TablesFile tables;
    std::vector<std::string> marks;  // in the order in which they were set
    std::vector<std::string> saved;  // the masks that the server was told
    std::vector<std::shared_ptr<const google::protobuf::Message>> requests;

private:
    Platform::Ref<QuarinGame::GuidNewModule> m_module = Platform::Make<QuarinGame::GuidNewModule>();
    std::vector<std::string> m_waits;
    int64_t m_lastStep = 0;
};
