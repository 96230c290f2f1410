#include "client/session/States.h"

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GameRoot.h"
#include "client/session/GameUpdateModule.h"
#include "client/session/GlobalInfo.h"
#include "client/session/HttpPingModule.h"
#include "client/session/LoadingManager.h"
#include "client/session/LoginUtil.h"
#include "config/db/SQLiteHelper.h"
#include "config/db/SQLiteLoad.h"
#include "config/local/GameConst.h"
#include "engine/kernel/EngineDelegateCore.h"
#include "engine/kernel/LoadPriority.h"
#include "engine/resources/ResourceModule.h"
#include "events/UIEvent.h"
#include "events/game/GameSystemEvents.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/system/Preferences.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;

static constexpr const char* mainScreenWindows[] = {UIDefine::UI_GAMEENTRY, UIDefine::UI_BANNER,
                                                    UIDefine::UI_BUILD_TOP};

void GameInitState::BeginState(int) {
    Secrets::MoveFromSettings();  // Earlier versions stored secrets in the settings.
    GlobalInfo::SERVER_ADDRESS = GameConst::ServerIP();
    GlobalInfo::Instance().Init();
    for (auto& entry : GameHooks::Modules::CreateGameModules())
        ModuleMgr::Instance().AddModule(entry.id, entry.module);
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::PREGAME);
}

// The client can't run without its bundles, which are files with assets.
static void FailForMissingBundle(const std::string& bundleOrAsset) {
    ResourceModule::Instance().RestartOrQuit("missing bundle or asset: " + bundleOrAsset);
}
// Loads a bundle. For an asset, loads the bundle that contains it. The callback gets the bundle's name.
static void Preload(const std::string& bundleOrAsset, const ResourceModule::BundleCallback& loaded) {
    if (!ResourceModule::Instance().Knows(bundleOrAsset)) return FailForMissingBundle(bundleOrAsset);
    ResourceModule::Instance().PreloadBundle(bundleOrAsset, loaded, LoadPriority::Default);
}
static bool IsLoaded(const std::string& bundle) { return ResourceModule::Instance().Cache().Find(bundle); }

// Loads the tables, then runs the steps of the queue. Each step calls LoadNext() when it has finished.
void PreGameState::BeginState(int) {
    m_preGameQueue.Fill({[this] { ReloadGameModules(); }, [this] { PreloadAssets(); },
                         [this] { FetchNewAssets(); }, [this] { InitClientJson(); },
                         [this] { InitLoadingSystem(); }});
    InitClientConfig();
}

void PreGameState::InitClientConfig() {
    SQLiteHelper::CloseSql();
    SQLiteLoad::LoadSQLite(Bind<&PreGameState::LoadNext>(this));
}

void PreGameState::LoadNext() {
    if (m_preGameQueue.IsEmpty())
        GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    else
        m_preGameQueue.Next();
}

void PreGameState::ReloadGameModules() {
    constexpr uint8_t localization = 101;  // module id
    auto& modules = ModuleMgr::Instance();
    if (modules.GetModule<LocalizeModule>(localization))
        LocalizeModule::InitLocalizeLanguage();  // reads the texts again
    else
        modules.AddModule(localization, Make<LocalizeModule>());
    GameEvents::System_Events::PlayMainBGM(/*play=*/true);
    LoadNext();
}

void PreGameState::PreloadAssets() {
    // These windows load after the login. Check them now: players would be stuck without one of them.
    for (auto* window : mainScreenWindows)
        if (!ResourceModule::Instance().Knows(window)) return FailForMissingBundle(window);
    m_remainPreloadCount = static_cast<int>(m_preloadAssetsList.size());
    for (auto& name : m_preloadAssetsList) Preload(name, Bind<&PreGameState::OnPreloadAssetsCallback>(this));
}

void PreGameState::OnPreloadAssetsCallback(const std::string& bundle, std::shared_ptr<Bundle>) {
    if (!IsLoaded(bundle)) return FailForMissingBundle(bundle);
    if (m_persistAssetList.contains(bundle)) ResourceModule::Instance().SetAssetBundlePersistent(bundle);
    if (--m_remainPreloadCount == 0) LoadNext();
}

// Updates need these windows. If an update has broken one of them, no later update could repair it. So the
// client then restarts without the downloads.
static void CheckWindowsForUpdates() {
    auto check = [](const std::string& window, const Ref<Object>& asset) {
        if (!asset) return FailForMissingBundle(window);
        ResourceEvent::ReleaseAssetEvent(window, asset);
    };
    for (auto* window : {UIDefine::UI_Loading, UIDefine::UI_POPUP})
        ResourceEvent::GetAssetEvent(window, Bind(check), LoadPriority{});
}

void PreGameState::FetchNewAssets() {
    if (!EngineDelegateCore::DynamicResource()) return LoadNext();  // There is no server for new assets.
    CheckWindowsForUpdates();
    GameUpdateModule::Instance().CheckGameUpdate(Bind<&PreGameState::LoadNext>(this));
}

void PreGameState::InitClientJson() {
    // Don't wait for these files: they load before the player can open a jigsaw or comic.
    auto load = [this](const char* file, auto& parse) {
        auto onLoaded = [&parse](const std::string&, const std::optional<std::string>& text) {
            if (text) parse(*text);
        };
        ResourceModule::Instance().GetString(file, Bind(this, onLoaded));
    };
    load("Jigsaw.json", GameHooks::Story::ParseJigsaws);
    load("Cartoon.json", GameHooks::Story::ParseComics);
    LoadNext();
}

void PreGameState::InitLoadingSystem() {
    LoadingManager::Instance().Init();  // enables the waiting overlay and the offline dialog
    LoadNext();
}

void GameLoginState::BeginState(int) {
    bool isOffline = LoadingManager::Instance().IsOffline();  // OnLoginStateEntered() resets it.
    LoginUtil::OnLoginStateEntered();
    // With an ENUM_ACCOUNT_TYPE in Params, the client logs in at once, without showing the notice board.
    if (!Params.IsNone())
        return UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_GUEST_LOGIN, .Param = Params});
    if (!isOffline) UIEvent::ShowUIEvent(UIDefine::UI_NOTIC);  // The notice board needs the server.
    UIEvent::ShowUIEvent(UIDefine::UI_GUEST_LOGIN);
}
void GameLoginState::EndState(int) {
    for (auto* window : {UIDefine::UI_GUEST_LOGIN, UIDefine::UI_NOTIC}) UIEvent::HideUIEvent(window);
}

void GameState::BeginState(int) {
    m_gameStateExecuteQueue.Fill({[this] { PreloadAssets(); }, [this] { InitGameLogicModules(); },
                                  [this] { InitWorld(); }, [this] { EnablePing(); }});
    m_gameStateExecuteQueue.Next();
}

void GameState::PreloadAssets() {
    m_isPreloading = true;
    Preload(GameConst::SHADER_BUNDLE, Bind<&GameState::OnPreloadAssetBundle>(this));
}

void GameState::OnPreloadAssetBundle(const std::string& bundle, std::shared_ptr<Bundle>) {
    if (!IsLoaded(bundle)) return FailForMissingBundle(bundle);
    ResourceModule::Instance().SetAssetBundlePersistent(bundle);
    // Continue only once, even if a load that an earlier session started also calls back.
    if (std::exchange(m_isPreloading, false)) m_gameStateExecuteQueue.Next();
}

void GameState::InitGameLogicModules() {
    GameHooks::Store::Init();  // loads the offers for real money
    m_gameStateExecuteQueue.Next();
}

void GameState::InitWorld() {
    GameHooks::Guide::Load();
    GameHooks::Badges::Init();
    GameHooks::Scenes::CreateEmptyScene();  // empty; a search for hidden objects replaces it
    GameHooks::Scenes::ClaimRewardsOfLastSession();

    PlayerInfoManager::Instance().SyncOfficers();  // requests the officers, who help the player in searches
    auto player = GlobalInfo::MY_PLAYER_INFO();
    player->InitPlayerTaskSystem();
    player->InitPlayerMailSystem();
    player->InitPlayerChapterSystem();

    constexpr int64_t policeStation = 1;  // id of the building that is in view at first
    bool hasFinishedComic = GuidNewManager::Instance().GetProgressByIndex(Lesson::Comic);
    if (hasFinishedComic)
        GameHooks::CityMap::Load(/*window=*/"", /*showsMainScreen=*/true, policeStation);
    else
        GameHooks::Guide::OnReflashGuidStatus();  // starts the tutorial, whose first lesson is the comic
    UIEvent::HideUIEvent(UIDefine::UI_GUEST_LOGIN);
    m_gameStateExecuteQueue.Next();
}

void GameState::EnablePing() { HttpPingModule::Instance()->SetEnable(true); }

void GameState::EndState(int) {
    GameHooks::Guide::Abandon();
    GameHooks::Scenes::LeaveIfPlaying();
    m_gameStateExecuteQueue.Clear();
    m_isPreloading = false;
    if (auto player = GlobalInfo::MY_PLAYER_INFO()) player->Dispose();
    HttpPingModule::Instance()->SetEnable(false);
    for (auto* window : mainScreenWindows) UIEvent::HideUIEvent(window);
}

}  // namespace QuarinGame
