#pragma once
#include <map>
#include <string>

#include "events/game/GuidEvents.h"
#include "game/common/GuidTypes.h"
#include "platform/Object.h"

namespace QuarinGame {

// What the steps of this session have set: named marks, and a few switches that the game heeds.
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
    // One that was never set counts as complete.
    NodeStatus GetNodeStatus(const std::string& node) const {
        auto known = m_nodeStatus.find(node);
        return known == m_nodeStatus.end() ? NodeStatus::Complete : known->second;
    }

    // Whether the world is there, so the newcomer's comic may begin.
    void SetCanCartoon(bool can) { m_canCartoon = can; }
    bool getCanCartoon() const { return m_canCartoon; }

    float first_delta_pos = 0;                      // how far the officers' carousel has turned when it opens
    bool sceneShowResult = true;                    // else the reward of a search waits for OnSceneShowResult
    Platform::Weak<Platform::Object> guidedSearch;  // one for which a guide has waited

private:
    std::map<std::string, NodeStatus> m_nodeStatus;
    bool m_canCartoon = false;
};

}  // namespace QuarinGame
