#include "client/session/GlobalInfo.h"

#include <map>

#include "client/player/PlayerInfoManager.h"
#include "client/services/Analytics.h"
#include "client/services/GameCustomAudioKey.h"
#include "config/local/CurrentPlayer.h"
#include "config/local/GameConst.h"
#include "config/local/PlayerSwitch.h"
#include "config/tables/ServiceTables.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/EngineDelegateCore.h"
#include "events/AudioEvents.h"
#include "events/BridgeEvent.h"
#include "events/SystemEvents.h"
#include "events/game/GameSystemEvents.h"
#include "platform/Log.h"
#include "platform/sound/Audio.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore::EngineCoreEvents;
namespace EngineDelegateCore = EngineCore::EngineDelegateCore;
using GameEvents::System_Events::PlayMainBGM;

static std::string ACCOUNT_TOKEN;  // of the current session; sent with each request
// Sounds that are needed before the tables have been loaded.
static const std::map<std::string, std::string> ConstAudioKeyDict{
    {EngineCore::EngineCommonAudioKey::Button_Click_Common, "tongyong_dianjianniu.mp3"},
    {EngineCore::EngineCommonAudioKey::Close_Window, "tongyong_guanbijiemian.mp3"}};

Weak<PlayerInfo> GlobalInfo::MY_PLAYER_INFO() {
    return PlayerInfoManager::Instance().GetPlayerInfo(MY_PLAYER_ID);
}
void GlobalInfo::SetAccountToken(std::string token) { ACCOUNT_TOKEN = std::move(token); }

void GlobalInfo::Init() {
    BridgeEvent::GetServerAddress = Bind([] { return SERVER_ADDRESS; });
    SystemEvents::FetchUserIdentification = Bind([] { return ACCOUNT_TOKEN; });
    CurrentPlayer::PlayerId = Bind([] { return MY_PLAYER_ID; });
    CurrentPlayer::PlayerLevel = Bind([] {
        auto player = MY_PLAYER_INFO();
        return player ? player->Level() : 0;
    });
    // Applies the stored settings. The one for music calls PlayMainBGM, which must still be empty then: music
    // can't start before the tables have been loaded.
    for (auto* setting : PlayerSwitch::All()) setting->Restore();
    PlayMainBGM = Bind<&GlobalInfo::PlayMainAudio>(this);
    // Both return the asset name of a sound: the first to preload music, the second to play effects. For the
    // second, a function that is already registered takes precedence.
    AudioEvents::FetchAudioPathByKey = Bind<&GlobalInfo::FetchAudioPathByKey>(this);
    if (!AudioEvents::Usr_GetAudioPathBySn)
        AudioEvents::Usr_GetAudioPathBySn += Bind<&GlobalInfo::GetAudioPath>(this);
}

// The player's settings. Each has a widget in the settings panel, a key under which it is stored, an initial
// value, and a function that applies a new value.
static PlayerSwitch music("Image_music", "E_ENABLE_MUSIC", /*isOnByDefault=*/true, [](bool on) {
    // In EngineDelegateCore, "sound" is music and "audio" is effects.
    EngineDelegateCore::EnableSound = on;
    GameEvents::System_Events::EnableMusicEvent(on);
    PlayMainBGM(on);
    if (on)
        AudioEvents::PlayAllAudio();  // PlayMainBGM() doesn't restart a theme that was only stopped
    else
        AudioEvents::StopAllAudio();  // also the effects that are playing
    LogEvent(UBSEventKeyName::user_music, on);
});
static PlayerSwitch sound("Image_sound", "E_ENABLE_SOUND", /*isOnByDefault=*/true, [](bool on) {
    GameEvents::System_Events::EnableSoundEvent(on);
    EngineDelegateCore::EnableAudio = on;
    LogEvent(UBSEventKeyName::user_soundeffect, on);
});
static PlayerSwitch asksBeforeBuying("Image_limit", "E_ENABLE_PURCHASE", /*isOnByDefault=*/false,
                                     [](bool on) { GameEvents::System_Events::EnablePurchaseEvent(on); });

bool GlobalInfo::Enable_Music() { return music.IsOn(); }
void GlobalInfo::SetEnable_Music(bool on) { music.Set(on); }
bool GlobalInfo::Enable_Sound() { return sound.IsOn(); }
void GlobalInfo::SetEnable_Sound(bool on) { sound.Set(on); }
// Despite their names, these don't disable purchases. They only tell whether each one must be confirmed.
bool GlobalInfo::Enable_Purchase() { return asksBeforeBuying.IsOn(); }
void GlobalInfo::SetEnable_Purchase(bool on) { asksBeforeBuying.Set(on); }

// Starts the main theme. Does nothing with false: the music setting then also calls StopAllAudio().
void GlobalInfo::PlayMainAudio(bool play) {
    if (play) PlayMusic(GameCustomeMusicKey::Main_UI);
}

void GlobalInfo::PlayMusic(const std::string& key) {
    if (cur_music && key == cur_music_name) return;
    if (cur_music) AudioEvents::StopAndRemoveMusic(cur_music, /*needFade=*/true);
    cur_music = nullptr;
    cur_music_name = key;
    auto* row = ConfSound::Get(key);
    if (!row) return DebugUtil::LogError("there is no music with the key ", key);
    EngineCore::PlayAudioInfo info;
    info.Type = EngineCore::AudioType::AUDIO_TYPE_BGM;
    info.Name = row->SoundPath;
    info.Loop = true;
    cur_music = AudioEvents::AddAndPlayMusic(info);
    DebugUtil::Log(cur_music ? "music: " : "music is switched off: ", key);
}

// Returns the asset name of a sound, or an empty string if its key is unknown.
std::string GlobalInfo::FetchAudioPathByKey(const std::string& key) const {
    auto* row = ConfSound::Get(key);
    return row ? row->SoundPath : "";
}

// The same, but also finds the sounds that are needed before the tables have been loaded.
std::string GlobalInfo::GetAudioPath(const std::string& key) const {
    auto found = ConstAudioKeyDict.find(key);
    return found == ConstAudioKeyDict.end() ? FetchAudioPathByKey(key) : found->second;
}

}  // namespace QuarinGame
