#pragma once
#include <cstdint>
#include <vector>

#include "platform/Object.h"

namespace QuarinGame {

class GuidNewBase;

// The guides of this session: those whose group the player has not done yet. A group is done when all its
// guides are complete.
class GuidNewGroups {
public:
    static GuidNewGroups& Instance();

    void OnLoad();
    void Abandon();  // nothing that any guide began goes on

    // Whenever something has changed that a guide may wait for.
    void OnTryStart();
    bool GetGuidNewStatus(int64_t guide) const;  // whether it is complete, or there is none
    void ReLoadGuid();                           // those under way begin anew
    void LeadBackWhoIsLost();
    void OnGuidEnd(int64_t guide);  // now, whatever its group does

    bool OnCheckGroupComplete(int32_t group) const;  // whether all its guides are
    void OnGroupComplete(int32_t group);             // ends them
    void OnResetGuidByGroupID(int32_t group);

private:
    using Guides = std::vector<Platform::Ref<GuidNewBase>>;
    // Copies, since guides begin and end while one walks them.
    Guides Loaded() const;
    Guides OfGroup(int32_t group) const;
    Platform::Weak<GuidNewBase> Find(int64_t guide) const;

    Guides m_Guid;  // ended ones too: their last steps may still run
    bool m_guidInit = false;
};

}  // namespace QuarinGame
