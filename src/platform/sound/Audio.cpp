#include "platform/sound/Audio.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <sndfile.h>

#include <algorithm>
#include <cstring>
#include <map>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "platform/SceneObject.h"
#include "platform/system/Workers.h"

namespace Platform {

namespace {

ALCcontext* context = nullptr;               // null if there is no sound device
std::map<const AudioClip*, ALuint> buffers;  // OpenAL's copy of each clip that was played

// Opens the default device, on any thread. Null if there is none.
ALCcontext* OpenContext() {
    auto* device = alcOpenDevice(nullptr);
    auto* opened = device ? alcCreateContext(device, nullptr) : nullptr;
    if (device && !opened) alcCloseDevice(device);
    return opened;
}
void UseContext(ALCcontext* opened) {
    context = opened;
    alcMakeContextCurrent(context);
    alDistanceModel(AL_LINEAR_DISTANCE_CLAMPED);
}
void CloseContext() {
    buffers.clear();
    alcMakeContextCurrent(nullptr);
    auto* device = alcGetContextsDevice(context);
    alcDestroyContext(std::exchange(context, nullptr));
    alcCloseDevice(device);
}
bool IsDeviceLost() {
    ALCint isConnected = 1;
    if (context) alcGetIntegerv(alcGetContextsDevice(context), ALC_CONNECTED, 1, &isConnected);
    return !isConnected;
}

float groupVolume[] = {1, 1, 1};    // by MixerGroup
std::vector<AudioSource*> playing;  // also those that can't be heard

double pausedAt = -1;      // when the current pause started, on Clock::SinceStart(); -1 if there is none
double pausedSeconds = 0;  // length of all earlier pauses together
// Seconds of real time without pauses. This clock decides when a sound ends, so that sounds also end without
// a sound device.
double SoundClock() { return (pausedAt >= 0 ? pausedAt : Clock::SinceStart()) - pausedSeconds; }

// Lets libsndfile read a file that is already in memory.
struct MemoryFile {
    std::span<const uint8_t> bytes;
    sf_count_t position = 0;
};
SF_VIRTUAL_IO readFromMemory{
    .get_filelen =
        [](void* data) { return static_cast<sf_count_t>(static_cast<MemoryFile*>(data)->bytes.size()); },
    .seek =
        [](sf_count_t offset, int whence, void* data) {
            auto& file = *static_cast<MemoryFile*>(data);
            auto size = static_cast<sf_count_t>(file.bytes.size());
            file.position = std::clamp<sf_count_t>(offset + (whence == SEEK_CUR   ? file.position
                                                             : whence == SEEK_END ? size
                                                                                  : 0),
                                                   0, size);
            return file.position;
        },
    .read =
        [](void* to, sf_count_t count, void* data) {
            auto& file = *static_cast<MemoryFile*>(data);
            count = std::min(count, static_cast<sf_count_t>(file.bytes.size()) - file.position);
            std::memcpy(to, file.bytes.data() + file.position, count);
            file.position += count;
            return count;
        },
    .write = [](const void*, sf_count_t, void*) { return sf_count_t(0); },
    .tell = [](void* data) { return static_cast<MemoryFile*>(data)->position; }};

}  // namespace

std::optional<Samples> DecodeSound(std::span<const uint8_t> file) {
    MemoryFile memory{file};
    SF_INFO info{};
    SNDFILE* sound = sf_open_virtual(&readFromMemory, SFM_READ, &info, &memory);
    if (!sound) return {};
    Samples samples{.channels = std::min(info.channels, 2), .rate = info.samplerate};
    constexpr sf_count_t framesPerRead = 4096;  // a frame has one sample of each channel
    std::vector<int16_t> frames(framesPerRead * static_cast<size_t>(info.channels));
    while (auto count = sf_readf_short(sound, frames.data(), framesPerRead))
        for (sf_count_t f = 0; f < count; ++f)
            for (int c = 0; c < samples.channels; ++c)
                samples.values.push_back(frames[f * info.channels + c]);
    sf_close(sound);
    return samples.values.empty() ? std::nullopt : std::optional(std::move(samples));
}

AudioClip::~AudioClip() {
    if (!context || !buffers.contains(this)) return;
    alDeleteBuffers(1, &buffers[this]);
    buffers.erase(this);
}

void AudioSource::OpenDevice() {
    if (context) return;
    auto* opened = OpenContext();
    if (!opened) return DebugUtil::LogWarning("no sound device: the game plays silently");
    UseContext(opened);
    static const FrameStep eachFrame(FramePhase::Events, ReplaceLostDevice);
}

void AudioSource::CloseDevice() {
    while (!playing.empty()) playing.back()->Stop();
    if (context) CloseContext();
}

// Called in each frame. The device is lost when the desktop's sound service restarts or a headset is
// unplugged.
void AudioSource::ReplaceLostDevice() {
    constexpr double retryDelay = 3;           // in seconds
    static std::optional<double> nextAttempt;  // to open another device; empty if none is planned
    if (IsDeviceLost()) {
        DebugUtil::LogWarning(
            "the sound device was lost: the game plays silently until another one is available");
        for (auto* source : playing) source->m_handle = 0;  // deleted with the context
        CloseContext();
        nextAttempt = Clock::SinceStart();
    }
    if (!nextAttempt || Clock::SinceStart() < *nextAttempt) return;
    nextAttempt.reset();
    Workers::Queue([] {  // opening the device can take a while
        MainThread::Post([opened = OpenContext()] {
            if (!opened) {
                nextAttempt = Clock::SinceStart() + retryDelay;
                return;
            }
            UseContext(opened);
            // Only loops are played again. Other sounds would start from their beginning: they stay silent.
            for (auto* source : playing)
                if (source->m_loop) source->StartOnDevice();
        });
    });
}

void AudioSource::PauseAll(bool paused) {
    if (paused == (pausedAt >= 0)) return;
    if (paused)
        pausedAt = Clock::SinceStart();
    else
        pausedSeconds += Clock::SinceStart() - std::exchange(pausedAt, -1);
    for (auto* source : playing) {
        if (!source->m_handle) continue;
        ALint state = 0;
        alGetSourcei(source->m_handle, AL_SOURCE_STATE, &state);
        if (paused && state == AL_PLAYING) alSourcePause(source->m_handle);
        if (!paused && state == AL_PAUSED) alSourcePlay(source->m_handle);
    }
}

void AudioSource::Play() {
    if (!clip || !IsActive()) return;
    Stop();
    m_playing = true;
    m_startedAt = SoundClock();
    m_playingClip = clip;
    playing.push_back(this);
    if (context) StartOnDevice();
}

void AudioSource::StartOnDevice() {
    alGetError();  // clears earlier errors
    auto& buffer = buffers[m_playingClip.Get()];
    if (!buffer) {
        alGenBuffers(1, &buffer);
        auto& sound = m_playingClip->samples;
        alBufferData(buffer, sound.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, sound.values.data(),
                     static_cast<ALsizei>(sound.values.size() * sizeof(int16_t)), sound.rate);
    }
    alGenSources(1, &m_handle);
    if (alGetError() != AL_NO_ERROR) {  // the device can't mix any more sounds: this one stays silent
        m_handle = 0;
        return;
    }
    alSourcei(m_handle, AL_BUFFER, static_cast<ALint>(buffer));
    ApplySettings();
    alSourcePlay(m_handle);
}

void AudioSource::Stop() {
    m_playing = false;
    std::erase(playing, this);
    if (m_handle && context) {
        alSourceStop(m_handle);
        alDeleteSources(1, &m_handle);
    }
    m_handle = 0;
    // This can destroy the clip and its OpenAL buffer: the source that uses the buffer must be gone by then.
    m_playingClip = nullptr;
}

bool AudioSource::IsPlaying() const {
    return m_playing && (m_loop || SoundClock() - m_startedAt < m_playingClip->Seconds());
}

void AudioSource::ApplySettings() {
    if (!m_handle) return;
    alSourcei(m_handle, AL_LOOPING, m_loop);
    alSourcef(m_handle, AL_GAIN, m_mute ? 0 : m_volume * groupVolume[static_cast<int>(m_group)]);
    bool isSpatial = m_spatialBlend > 0;
    alSourcei(m_handle, AL_SOURCE_RELATIVE, !isSpatial);
    alSourcef(m_handle, AL_ROLLOFF_FACTOR, m_spatialBlend);
    alSourcef(m_handle, AL_REFERENCE_DISTANCE, m_minDistance);
    alSourcef(m_handle, AL_MAX_DISTANCE, m_maxDistance);
    // Other sounds stay at the position of the listener, so they are equally loud everywhere.
    Vec3 at = isSpatial ? GetTransform()->Position() : Vec3(0);
    alSource3f(m_handle, AL_POSITION, at.x, at.y, -at.z);  // OpenAL's z axis points the other way
}

void AudioSource::SetLoop(bool loop) {
    m_loop = loop;
    ApplySettings();
}
void AudioSource::SetVolume(float volume) {
    m_volume = std::clamp(volume, 0.0f, 1.0f);
    ApplySettings();
}
void AudioSource::SetMute(bool mute) {
    m_mute = mute;
    ApplySettings();
}
void AudioSource::SetGroup(MixerGroup group) {
    m_group = group;
    ApplySettings();
}
void AudioSource::SetSpatialBlend(float blend, float minDistance, float maxDistance) {
    m_spatialBlend = blend;
    m_minDistance = minDistance;
    m_maxDistance = maxDistance;
    ApplySettings();
}
void AudioSource::SetGroupVolume(MixerGroup group, float volume) {
    groupVolume[static_cast<int>(group)] = volume;
    for (auto* source : playing) source->ApplySettings();
}

void AudioSource::OnEnable() {
    if (clip && playWhenReady) Play();  // "ready" means active
}
void AudioSource::OnDisable() { Stop(); }
void AudioSource::OnDestroy() { Stop(); }

void AudioSource::LateUpdate() {
    if (!m_playing) return;
    if (!IsPlaying())  // the clip has ended
        Stop();
    else if (m_spatialBlend > 0)
        ApplySettings();  // the object may have moved
}

void AudioSource::VisitFields(FieldVisitor& fields) {
    fields("clip", clip);
    fields("playWhenReady", playWhenReady);
    fields("loop", m_loop);
    fields("volume", m_volume);
    fields("mute", m_mute);
    fields("group", m_group);
    fields("spatialBlend", m_spatialBlend);
    fields("minDistance", m_minDistance);
    fields("maxDistance", m_maxDistance);
}
REGISTER_COMPONENT(AudioSource)

void AudioListener::LateUpdate() {
    if (!context) return;
    auto t = GetTransform();
    Vec3 at = t->Position(), forward = t->Forward(), up = t->Up();
    float orientation[] = {forward.x, forward.y, -forward.z, up.x, up.y, -up.z};
    alListener3f(AL_POSITION, at.x, at.y, -at.z);
    alListenerfv(AL_ORIENTATION, orientation);
}
REGISTER_COMPONENT(AudioListener)

}  // namespace Platform
