// The modules of the client, in the order in which they are started and updated. A module comes after those
// that it needs.
#include "client/GameHooks.h"
#include "client/services/UserBehaviorStatisticsModules.h"
#include "client/session/GameUpdateModule.h"
#include "client/session/HttpPingModule.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/InputModule.h"
#include "engine/kernel/ShaderModule.h"
#include "engine/kernel/TimeModule.h"
#include "engine/resources/ResourceModule.h"
#include "game/guide/GuidNewModule.h"
#include "game/meta/store/GameIAPModule.h"
#include "game/search/SceneModule.h"
#include "net/NetworkModule.h"
#include "ui/windows/FrameMgr.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;
using Platform::Make;

static GameHooks::Modules::List EngineModules() {
    return {{AUDIO_MODULE, Make<AudioModule>()},   {RESOURCE_MODULE, Make<ResourceModule>()},
            {INPUT_MODULE, Make<InputModule>()},   {NETWORK_MODULE, Make<NetworkModule>()},
            {SHADER_MODULE, Make<ShaderModule>()}, {TIME_MODULE, Make<TimeModule>()},
            {UI_MODULE, Make<FrameMgr>()}};
}
// The numbers are the ids of the modules. 101 is missing: LocalizeModule is added when the database tables
// have loaded. "GuidNew" is the tutorial, and "IAP" stands for purchases with real money.
static GameHooks::Modules::List GameModules() {
    return {{100, Make<SceneModule>()},   {102, Make<HttpPingModule>()},
            {103, Make<GuidNewModule>()}, {104, Make<UserBehaviorStatisticsModules>()},
            {105, Make<GameIAPModule>()}, {106, Make<GameUpdateModule>()}};
}

static const AtStart setHooks([] {
    GameHooks::Modules::CreateEngineModules = Bind(EngineModules);
    GameHooks::Modules::CreateGameModules = Bind(GameModules);
});

}  // namespace QuarinGame
