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
    struct Fade {
        Source source;
        AudioType type = AudioType::None;
        bool in = true, removeAtEnd = false;
        float timeLeft = 0;
    };
    struct OneShot {
        Source source;
        float timeLeft = -1;  // -1: its clip is not here yet
    };

    Source SimplePlayEffectAudio(const std::string& audioAssetName,
                                 Platform::Weak<Platform::SceneObject> target);
    Source AddSound(const PlayAudioInfo& info);
    void RemoveSound(Source source, bool needFade);
    void StopAudio();
    void PlayAudio();

    void FadeIn(const Source& source, AudioType type);
    void FadeOut(const Source& source, AudioType type, bool remove);
    void addToFadePool(Fade fade);
    bool FallsSilent(const Source& source) const;  // and stays

    std::vector<OneShot> m_oneShots;
    std::vector<Fade> m_fades;  // one for each source at most
};

}  // namespace EngineCore
