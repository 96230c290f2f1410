#pragma once
#include "config/tables/GuidTables.h"
#include "game/common/GuidNewNodeManager.h"
#include "support/TablesFile.h"

// Creates guides for a test. Mark() adds a step that records its name in "marks", and Wait() a step that
// waits for Signal().
class GuideTables : public TablesFile {
public:
    GuideTables() { Listen(); }
    explicit GuideTables(const std::string& client);  // replaces the guides in the client's database file

    int64_t Step(const std::string& name, const std::vector<std::string>& params = {},
                 const std::vector<int64_t>& next = {});
    int64_t Mark(const std::string& node, const std::vector<int64_t>& next = {}) {
        return Step("SetNodeStatus", {node, "1"}, next);
    }
    int64_t Wait(const std::string& node, const std::vector<int64_t>& next = {}) {
        return Step("CheckNodeStatus", {node}, next);
    }
    void Guide(int64_t id, int32_t group, const std::vector<int64_t>& steps,
               const std::vector<int64_t>& conditions = {});

    // Starts the guides, except those of groups whose bit is set: these are done.
    void Load(int32_t mask = 0);
    // Ends the Wait() steps with this name.
    void Signal(const std::string& node) {
        QuarinGame::GuidNewNodeManager::Instance().SetNodeStatus(node, QuarinGame::NodeStatus::Complete);
    }

    std::vector<std::string> marks;  // the names of completed Mark() steps and of signals, in order

private:
    void Listen();

    std::vector<std::string> m_waits;
    int64_t m_lastStep = 1000;
};
