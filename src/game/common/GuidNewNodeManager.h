#pragma once
#include <map>
#include <string>

#include "events/game/GuidEvents.h"
#include "game/common/GuidTypes.h"
#include "platform/Object.h"

namespace QuarinGame {

// State that the tutorial ("guide" or "guid" in names) shares with the rest of the game. It isn't saved.
//
// A node is a named condition, such as an unlocked building. Tutorial steps can wait until it is complete.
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

    // Whether the comic ("cartoon") for new players can begin. True once the tutorial is loaded.
    void SetCanCartoon(bool can) { m_canCartoon = can; }
    bool getCanCartoon() const { return m_canCartoon; }

    // The offset with which the officers' carousel opens: its CustomDragMoveByCurve::first_delta_pos.
    float first_delta_pos = 0;
    // Whether the rewards appear as soon as a search is won. If false, those of a guidedSearch wait for the
    // event OnSceneShowResult.
    bool sceneShowResult = true;
    // The running search of a scene if it belongs to the tutorial, which means that a step "SceneStart" has
    // waited for its start. Otherwise null.
    Platform::Weak<Platform::Object> guidedSearch;

private:
    std::map<std::string, NodeStatus> m_nodeStatus;
    bool m_canCartoon = false;
};

}  // namespace QuarinGame
