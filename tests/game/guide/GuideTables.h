#pragma once
#include "config/tables/GuidTables.h"
#include "game/common/GuidNewNodeManager.h"
#include "support/TablesFile.h"

// Guides of a test's own. A step "SetNodeStatus" is a mark that the test can read, and a step
// "CheckNodeStatus" waits for one.
class GuideTables : public TablesFile {
public:
    GuideTables() { Listen(); }
    explicit GuideTables(const std::string& client);  // in place of those that the client has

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

    void Load(int32_t mask = 0);  // how far the player is
    void Signal(const std::string& node) {
        QuarinGame::GuidNewNodeManager::Instance().SetNodeStatus(node, QuarinGame::NodeStatus::Complete);
    }

    std::vector<std::string> marks;  // in the order in which they were set

private:
    void Listen();

    std::vector<std::string> m_waits;
    int64_t m_lastStep = 1000;
};
