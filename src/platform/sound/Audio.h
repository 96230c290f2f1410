#pragma once
#include <optional>
#include <span>
#include <vector>

#include "platform/Asset.h"
#include "platform/Component.h"

namespace Platform {

// Decoded sound.
struct Samples {
    std::vector<int16_t> values;     // interleaved, if there are several channels
    int channels = 1, rate = 44100;  // 1 or 2 channels; rate: samples per second in each of them
};
// Decodes mp3, wav or ogg, on any thread. Returns nothing for other data.
std::optional<Samples> DecodeSound(std::span<const uint8_t> file);

// A sound that an AudioSource can play.
class AudioClip final : public Asset {
public:
    Samples samples;
    float Seconds() const {
        return static_cast<float>(samples.values.size()) /
               static_cast<float>(samples.channels * samples.rate);
    }

    ~AudioClip() override;
};

// Sources of a group share a volume setting.
enum class MixerGroup { None, Music, Effects };
// The names of all groups, in this order. The parameter only selects the function for this enum.
constexpr std::array<const char*, 3> NamesOf(MixerGroup) { return {"none", "music", "effects"}; }

// Plays one clip at a time. An object can have several sources. Without a sound device everything works, but
// silently.
class AudioSource final : public Component {
public:
    Ref<AudioClip> clip;
    bool playWhenReady = false;  // plays the clip when the component becomes active

    void Play();
    void Stop();
    bool IsPlaying() const;
    bool Loops() const { return m_loop; }
    void SetLoop(bool loop);
    float Volume() const { return m_volume; }
    void SetVolume(float volume);
    void SetMute(bool mute);
    MixerGroup Group() const { return m_group; }
    void SetGroup(MixerGroup group);
    // Blend 0: equally loud everywhere. 1: the volume falls linearly with the distance from the listener,
    // from full volume at minDistance to silence at maxDistance.
    void SetSpatialBlend(float blend, float minDistance, float maxDistance);

    static void SetGroupVolume(MixerGroup group, float volume);
    // Opens the sound device. Logs a warning if there is none.
    static void OpenDevice();
    static void CloseDevice();
    static void PauseAll(bool paused);

    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void LateUpdate() override;

private:
    void StartOnDevice();
    void ApplySettings();
    static void ReplaceLostDevice();

    bool m_loop = false, m_mute = false, m_playing = false;
    float m_volume = 1, m_spatialBlend = 0, m_minDistance = 1, m_maxDistance = 500;
    MixerGroup m_group = MixerGroup::None;
    Ref<AudioClip> m_playingClip;  // the clip that is played; `clip` may have changed since
    uint32_t m_handle = 0;         // of OpenAL's source; 0 while nothing is played on the device
    double m_startedAt = 0;        // in seconds, on a real-time clock that PauseAll() stops
};

// The position from which the player hears the sources.
class AudioListener final : public Component {
protected:
    void LateUpdate() override;
};

}  // namespace Platform
