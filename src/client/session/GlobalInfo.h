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

// What the whole client shares about the session, the player's switches, and the one background music.
class GlobalInfo final : public EngineCore::Singleton<GlobalInfo> {
public:
    static inline int64_t MY_PLAYER_ID = 0;  // of the last login; 0 before the first
    static inline std::string SERVER_ADDRESS;
    static inline const std::string GAME_VERSION = "0.0.1";
    static Platform::Weak<PlayerInfo> MY_PLAYER_INFO();
    static void SetAccountToken(std::string accountToken);

    // Serves the session's values and switches to the engine. Once, at the start.
    void Init();

    // Kept from one start to the next. Setting the value that stands runs every step again: music switched on
    // begins with the main screen's.
    static bool Enable_Music();
    static void SetEnable_Music(bool on);
    static bool Enable_Sound();
    static void SetEnable_Sound(bool on);
    static bool Enable_Purchase();  // whether a purchase in cash asks first
    static void SetEnable_Purchase(bool on);

    // By its key in the table of sounds. Whatever played before fades away.
    void PlayMusic(const std::string& key);

private:
    void PlayMainAudio(bool play);
    std::string FetchAudioPathByKey(const std::string& key) const;
    std::string GetAudioPath(const std::string& key) const;

    Platform::Weak<Platform::AudioSource> cur_music;  // none while the music is off
    std::string cur_music_name;
};

}  // namespace QuarinGame
