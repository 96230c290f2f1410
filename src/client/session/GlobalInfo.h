#pragma once
#include <cstdint>
#include <string>

#include "engine/kernel/Singleton.h"
#include "platform/Object.h"

namespace Platform {
class AudioSource;
}

namespace QuarinGame {

class PlayerInfo;

// Global state of the client: the session, the player's settings and the background music.
class GlobalInfo final : public EngineCore::Singleton<GlobalInfo> {
public:
    static inline int64_t MY_PLAYER_ID = 0;  // of the last login; 0 before the first login
    static inline std::string SERVER_ADDRESS;
    static inline const std::string GAME_VERSION = "0.0.1";
    static Platform::Weak<PlayerInfo> MY_PLAYER_INFO();
    static void SetAccountToken(std::string accountToken);

    // Call once at the start. Applies the stored settings, and registers functions that return the server's
    // address, the account token and so on: the engine can't include this file.
    void Init();

    // The player's settings, stored on this device. Setting a value applies it even if it stays the same: so
    // SetEnable_Music(true) always switches to the main theme.
    static bool Enable_Music();
    static void SetEnable_Music(bool on);
    static bool Enable_Sound();  // sound effects
    static void SetEnable_Sound(bool on);
    static bool Enable_Purchase();  // whether purchases with diamonds need a confirmation
    static void SetEnable_Purchase(bool on);

    // Plays the music with this key in the table Sound. The previous music fades out.
    void PlayMusic(const std::string& key);

private:
    void PlayMainAudio(bool play);  // starts the main theme; does nothing with false
    // Both return the asset name of a sound, or an empty string if its key is unknown. Only GetAudioPath()
    // also finds the sounds that are needed before the tables have been loaded.
    std::string FetchAudioPathByKey(const std::string& key) const;
    std::string GetAudioPath(const std::string& key) const;

    std::string cur_music_name;                       // key of the music that was requested last
    Platform::Weak<Platform::AudioSource> cur_music;  // plays it; null if Enable_Music() was false then
};

}  // namespace QuarinGame
