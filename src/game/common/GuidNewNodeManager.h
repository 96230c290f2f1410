#pragma once
#include <map>
#include <string>

#include "events/game/GuidEvents.h"
#include "game/common/GuidTypes.h"
#include "platform/Object.h"

namespace QuarinGame {

// State that tutorial steps set for each other and for the game, until the session ends.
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
    // A name that was never set counts as complete.
    NodeStatus GetNodeStatus(const std::string& node) const {
        auto known = m_nodeStatus.find(node);
        return known == m_nodeStatus.end() ? NodeStatus::Complete : known->second;
    }

    // True once all guides are loaded, so that the newcomer comic can begin.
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
