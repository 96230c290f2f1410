#pragma once
#include "client/player/GuidNewManager.h"
#include "events/game/GuidEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/guide/GuidNewGroups.h"
#include "game/guide/GuidNewModule.h"
#include "game/guide/GuideTables.h"
#include "support/Stage.h"

// A stage with the guide module, but without the rest of the game.
class GuideStage : public Stage, public GuideTables {
public:
    GuideStage();
    using GuideTables::Step;

    // Starts all guides whose preconditions hold.
    void TryToStartGuides() { QuarinGame::GuidNewGroups::Instance().OnTryStart(); }
    void WaitSeconds(float seconds);  // also updates the guide module in each frame

    std::vector<std::string> saved;  // the progress masks that were sent to the server
    std::vector<std::shared_ptr<const google::protobuf::Message>> requests;  // all other requests

private:
    Platform::Ref<QuarinGame::GuidNewModule> m_module = Platform::Make<QuarinGame::GuidNewModule>();
};
