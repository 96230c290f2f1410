#pragma once
#include <string>
#include <vector>

#include "engine/kernel/AbstractModule.h"
#include "platform/SceneObject.h"
#include "platform/sound/Audio.h"

namespace EngineCore {

// BGM is background music. None: the type is unknown, and the volume is that of effects.
enum class AudioType { None = 0, AUDIO_TYPE_EFFECT = 10, AUDIO_TYPE_BGM = 20 };

// Sounds that all windows use: names for AudioEvents::PlayEffectAudio.
namespace EngineCommonAudioKey {
inline constexpr const char *Button_Click_Common = "Button_Click_Common", *Close_Window = "Close_Window",
                            *table_change = "table_change", *slider_btn = "slider_btn";
}

// A sound to play, music or an effect: the parameter of AudioEvents::AddAndPlayMusic.
struct PlayAudioInfo {
    Platform::Weak<Platform::SceneObject> Target;  // plays the sound; null: the game's root object
    AudioType Type = AudioType::AUDIO_TYPE_EFFECT;
    std::string Name;  // name of the clip's asset
    bool Loop = false;
    bool RemoveAtEnd = false;  // whether the AudioSource is removed when the clip ends; ignored with Loop
    bool NotFade = false;      // with Loop: starts at full volume instead of fading in
    Platform::MixerGroup MixerGroup = Platform::MixerGroup::None;  // None: the default of the type
    // For sounds that get quieter with the distance: see AudioSource::SetSpatialBlend().
    float SpatialBlend = 0, MinDistance = 0, MaxDistance = 0;
    float ReverbZoneMix = 0;  // has no effect, since reverb isn't implemented
};

// Plays music and sound effects that are requested through AudioEvents. Looping sounds fade in and out.
class AudioModule final : public AbstractModule {
public:
    void Start() override;
    void Update() override;

private:
    using Source = Platform::Weak<Platform::AudioSource>;
    // A source that is fading (in needFadeAudios) or that is removed when its clip ends (in
    // autoDestoryAudios, where only audioSource and timeLeft are used).
    struct AudioInfo {
        Source audioSource;
        AudioType type = AudioType::None;
        bool isFadeIn = true;
        bool removeAtEnd = false;  // whether the source is removed at the end of its fade, not of its clip
        static constexpr float unknownTime = -1;
        // Seconds until the fade ends or, in autoDestoryAudios, until the clip ends. For a clip that is still
        // loading: unknownTime.
        float timeLeft = unknownTime;

        AudioInfo& SetFadeIn();
        AudioInfo& SetFadeOut(bool removeAtEnd);
        void SetVolume();  // according to timeLeft
    };

    // Handlers of AudioEvents.
    Source SimplePlayEffectAudio(const std::string& audioAssetName,              // or the key of a sound
                                 Platform::Weak<Platform::SceneObject> target);  // event: PlayEffectAudio
    Source AddSound(const PlayAudioInfo& info);                                  // event: AddAndPlayMusic
    void RemoveSound(Source source, bool needFade);                              // event: StopAndRemoveMusic
    void StopAudio();  // event: StopAllAudio. Stops all sources in the loaded scenes.
    void PlayAudio();  // event: PlayAllAudio. Restarts those that loop.

    void addToFadePool(const AudioInfo& info);
    bool WillStopAfterFade(const Source& source) const;  // false if the source will also be removed
    bool WillBeRemovedAfterFade(const Source& source) const;

    std::vector<AudioInfo> autoDestoryAudios;
    std::vector<AudioInfo> needFadeAudios;  // at most one entry per source
};

}  // namespace EngineCore
