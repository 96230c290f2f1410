#pragma once
#include <cstdint>
#include <vector>

#include "platform/Object.h"

namespace QuarinGame {

class GuidNewBase;

// The guides of the tutorial that the player still has to do. They belong to groups. A group is done when all
// its guides are complete.
class GuidNewGroups {
public:
    static GuidNewGroups& Instance();

    void OnLoad();   // creates and starts the guides when a session starts
    void Abandon();  // stops and removes all guides when the session ends

    // Starts all guides whose preconditions hold. Call when a precondition may have changed.
    void OnTryStart();
    bool GetGuidNewStatus(int64_t guide) const;  // true if the guide is complete or not loaded
    void ReLoadGuid();              // stops the running guides; the next OnTryStart() starts them again
    void RestartIfHintIsMissing();  // call in every frame; see GuidNewBase
    void OnGuidEnd(int64_t guide);  // ends one guide, without waiting for the others of its group

    bool OnCheckGroupComplete(int32_t group) const;  // true if all its guides are created and complete
    void OnGroupComplete(int32_t group);             // ends all guides of the group
    void OnResetGuidByGroupID(int32_t group);        // lets all guides of the group start again

private:
    using Guides = std::vector<Platform::Ref<GuidNewBase>>;
    // These return copies, as guides may start or end while the caller iterates.
    Guides GuidesNotEnded() const;
    Guides GuidesOfGroup(int32_t group) const;
    Platform::Weak<GuidNewBase> Find(int64_t guide) const;

    Guides m_Guid;            // includes ended guides, whose last steps may still run
    bool m_guidInit = false;  // all guides have been created
};

}  // namespace QuarinGame
