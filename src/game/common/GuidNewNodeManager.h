#pragma once
#include <map>
#include <string>

#include "events/game/GuidEvents.h"
#include "game/common/GuidTypes.h"
#include "platform/Object.h"

namespace QuarinGame {

// State that tutorial steps and the rest of the game share. Most of it consists of named conditions, called
// nodes: tutorial steps can wait until a node is complete. It isn't saved.
class GuidNewNodeManager {
public:
    static GuidNewNodeManager& Instance() {
        static GuidNewNodeManager nodes;
        return nodes;
    }

    void SetNodeStatus(const std::string& node, NodeStatus status) {
        m_nodeStatus[node] = status;
        GameEvents::UI_Guid_Event::OnGuidNewNodeStatusChange(node, status);
    }
    // A node whose status was never set counts as complete.
    NodeStatus GetNodeStatus(const std::string& node) const {
        auto entry = m_nodeStatus.find(node);
        return entry == m_nodeStatus.end() ? NodeStatus::Complete : entry->second;
    }

    // Whether the comic for new players can begin. True once the tutorial is loaded.
    void SetCanCartoon(bool can) { m_canCartoon = can; }
    bool getCanCartoon() const { return m_canCartoon; }

    float first_delta_pos = 0;    // initial offset of the officers' carousel
    bool sceneShowResult = true;  // false: the reward view of a search waits for OnSceneShowResult
    Platform::Weak<Platform::Object> guidedSearch;  // the current search if a "SceneStart" step waited for it

private:
    std::map<std::string, NodeStatus> m_nodeStatus;
    bool m_canCartoon = false;
};

}  // namespace QuarinGame
