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

// Windows of the main screen.
static constexpr const char* mainScreen[] = {UIDefine::UI_GAMEENTRY, UIDefine::UI_BANNER,
                                             UIDefine::UI_BUILD_TOP};

void GameInitState::BeginState(int) {
    Secrets::MoveFromSettings();
    GlobalInfo::SERVER_ADDRESS = GameConst::ServerIP();
    GlobalInfo::Instance().Init();
    for (auto& entry : GameHooks::Modules::OfGame()) ModuleMgr::Instance().AddModule(entry.id, entry.module);
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::PREGAME);
}

static void FailWithoutBundle(const std::string& name) {
    ResourceModule::Instance().RestartOrQuit("no bundle holds " + name);
}
static void Preload(const std::string& name, const ResourceModule::BundleCallback& loaded) {
    if (!ResourceModule::Instance().Knows(name)) return FailWithoutBundle(name);
    ResourceModule::Instance().PreloadBundle(name, loaded, LoadPriority::Default);
}
static bool IsLoaded(const std::string& bundle) { return ResourceModule::Instance().Cache().Find(bundle); }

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
    constexpr uint8_t localization = 101;
    auto& modules = ModuleMgr::Instance();
    if (modules.GetModule<LocalizeModule>(localization))
        LocalizeModule::InitLocalizeLanguage();
    else
        modules.AddModule(localization, Make<LocalizeModule>());
    GameEvents::System_Events::PlayMainBGM(true);
    LoadNext();
}

void PreGameState::PreloadAssets() {
    // The city loads these windows, but players would be stuck there if one is missing.
    for (auto* window : mainScreen)
        if (!ResourceModule::Instance().Knows(window)) return FailWithoutBundle(window);
    m_remainPreloadCount = static_cast<int>(m_preloadAssetsList.size());
    for (auto& name : m_preloadAssetsList) Preload(name, Bind<&PreGameState::OnPreloadAssetsCallback>(this));
}

void PreGameState::OnPreloadAssetsCallback(const std::string& bundle, std::shared_ptr<Bundle>) {
    if (!IsLoaded(bundle)) return FailWithoutBundle(bundle);
    if (m_persistAssetList.contains(bundle)) ResourceModule::Instance().SetAssetBundlePersistent(bundle);
    if (--m_remainPreloadCount == 0) LoadNext();
}

void PreGameState::FetchNewAssets() {
    if (!EngineDelegateCore::DynamicResource()) return LoadNext();
    GameUpdateModule::Instance().CheckGameUpdate(Bind<&PreGameState::LoadNext>(this));
}

void PreGameState::InitClientJson() {
    // Don't wait for these files: they load before the player can open a jigsaw or comic.
    auto request = [this](const char* file, auto& taker) {
        auto take = [&taker](const std::string&, const std::optional<std::string>& text) {
            if (text) taker(*text);
        };
        ResourceModule::Instance().GetString(file, Bind(this, take));
    };
    request("Jigsaw.json", GameHooks::Story::TakeJigsaws);
    request("Cartoon.json", GameHooks::Story::TakeCartoons);
    LoadNext();
}

void PreGameState::InitLoadingSystem() {
    LoadingManager::Instance().Init();
    LoadNext();
}

void GameLoginState::BeginState(int) {
    bool isLineDead = LoadingManager::Instance().IsOffline();
    LoginUtil::ForgetSession();
    if (!Params.IsNone())
        return UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_GUEST_LOGIN, .Param = Params});
    if (!isLineDead) UIEvent::ShowUIEvent(UIDefine::UI_NOTIC);  // The notice board sends a request.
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
    m_waitsForShaders = true;
    Preload(GameConst::SHADER_BUNDLE, Bind<&GameState::OnPreloadAssetBundle>(this));
}

void GameState::OnPreloadAssetBundle(const std::string& bundle, std::shared_ptr<Bundle>) {
    if (!IsLoaded(bundle)) return FailWithoutBundle(bundle);
    ResourceModule::Instance().SetAssetBundlePersistent(bundle);
    // Ignore callbacks of loads that an earlier session started.
    if (std::exchange(m_waitsForShaders, false)) m_gameStateExecuteQueue.Next();
}

void GameState::InitGameLogicModules() {
    GameHooks::Store::Init();
    m_gameStateExecuteQueue.Next();
}

void GameState::InitWorld() {
    GameHooks::Guide::Load();
    GameHooks::Badges::Sync();
    GameHooks::Scenes::EnterMainScene();

    PlayerInfoManager::Instance().SyncOfficers();
    auto player = GlobalInfo::MY_PLAYER_INFO();
    player->InitPlayerTaskSystem();
    player->InitPlayerMailSystem();
    player->InitPlayerChapterSystem();

    if (GuidNewManager::Instance().GetProgressByIndex(Lesson::Comic))
        GameHooks::CityMap::Load("", true, 1);
    else
        GameHooks::Guide::OnReflashGuidStatus();
    UIEvent::HideUIEvent(UIDefine::UI_GUEST_LOGIN);
    m_gameStateExecuteQueue.Next();
}

void GameState::EnablePing() { HttpPingModule::Instance()->SetEnable(true); }

void GameState::EndState(int) {
    GameHooks::Guide::Abandon();
    GameHooks::Scenes::LeavePlayed();
    m_gameStateExecuteQueue.Clear();
    m_waitsForShaders = false;
    if (auto player = GlobalInfo::MY_PLAYER_INFO()) player->Dispose();
    HttpPingModule::Instance()->SetEnable(false);
    for (auto* window : mainScreen) UIEvent::HideUIEvent(window);
}

}  // namespace QuarinGame
