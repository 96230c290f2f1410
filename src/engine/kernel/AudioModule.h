#pragma once
#include <string>
#include <vector>

#include "engine/kernel/AbstractModule.h"
#include "platform/SceneObject.h"
#include "platform/sound/Audio.h"

namespace EngineCore {

enum class AudioType { None = 0, AUDIO_TYPE_EFFECT = 10, AUDIO_TYPE_BGM = 20 };

// Sounds that all windows share. They are asked for by these names.
namespace EngineCommonAudioKey {
inline constexpr const char *Button_Click_Common = "Button_Click_Common", *Close_Window = "Close_Window",
                            *table_change = "table_change", *slider_btn = "slider_btn";
}

struct PlayAudioInfo {
    Platform::Weak<Platform::SceneObject> Target;  // none: the game's root
    AudioType Type = AudioType::AUDIO_TYPE_EFFECT;
    std::string Name;  // of the clip
    bool Loop = false;
    bool RemoveAtEnd = false;
    bool NotFade = false;
    Platform::MixerGroup MixerGroup = Platform::MixerGroup::None;  // none: the type's own
    float SpatialBlend = 0, MinDistance = 0, MaxDistance = 0, ReverbZoneMix = 0;
};

// Background music and effects, behind the audio hub. Looping sounds fade in and out.
class AudioModule final : public AbstractModule {
public:
    void Start() override;
    void Update() override;

private:
    using Source = Platform::Weak<Platform::AudioSource>;
    // What a source is about to do: to fade, or to go when its clip is over.
    struct AudioInfo {
        Source audioSource;
        AudioType type = AudioType::None;
        bool isFadeIn = true, removeAtEnd = false;
        float timeLeft = -1;  // seconds; -1: its clip is not here yet

        AudioInfo& SetFadeIn();
        AudioInfo& SetFadeOut(bool remove);
        void SetVolume();
    };

    Source SimplePlayEffectAudio(const std::string& audioAssetName,
                                 Platform::Weak<Platform::SceneObject> target);
    Source AddSound(const PlayAudioInfo& info);
    void RemoveSound(Source source, bool needFade);
    void StopAudio();
    void PlayAudio();

    void addToFadePool(const AudioInfo& info);
    bool FallsSilent(const Source& source, bool leaves) const;  // and then goes, or stays

    std::vector<AudioInfo> autoDestoryAudios;
    std::vector<AudioInfo> needFadeAudios;  // one for each source at most
};

}  // namespace EngineCore
