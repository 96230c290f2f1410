#include "engine/kernel/AudioModule.h"

#include <algorithm>

#include "engine/kernel/EngineDelegateCore.h"
#include "engine/kernel/EngineFileUtil.h"
#include "engine/kernel/LoadPriority.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/BridgeEvent.h"
#include "events/ResourceEvent.h"
#include "platform/Scene.h"

namespace EngineCore {

using namespace Platform;
using namespace EngineCoreEvents;
namespace Settings = EngineDelegateCore;

namespace {

// Loads the clip of an audio source, and releases it when this component is destroyed. Both components are on
// the same object, which can have several such pairs.
class AudioClipLoader final : public Component {
public:
    Weak<AudioSource> source;
    std::string resName;

    void LoadSound() {
        ResourceEvent::GetAssetEvent(resName, Bind<&AudioClipLoader::OnLoadSound>(this),
                                     LoadPriority::PostLoad);
    }

protected:
    void OnDestroy() override {
        if (m_asset) ResourceEvent::ReleaseAssetEvent(resName, m_asset);
    }

private:
    void OnLoadSound(const std::string&, const Ref<Object>& asset) {
        m_asset = asset;
        if (!source) return DestroyNow(this);  // The source was destroyed while the clip was loading.
        source->clip = dynamic_cast<AudioClip*>(asset.Get());
        if (source->playWhenReady && IsEnabled() && Owner()->IsActiveSelf()) source->Play();
    }

    Ref<Object> m_asset;
};
REGISTER_COMPONENT(AudioClipLoader)

// Returns the loader of the source's clip.
Weak<AudioClipLoader> GetReleatedLoader(const Weak<AudioSource>& source) {
    if (source)
        for (auto& loader : source->Owner()->GetAll<AudioClipLoader>())
            if (loader->source == source) return loader;
    return {};
}

// An AudioSource doesn't store its type. Where it is unknown (AudioType::None), even music gets the volume of
// effects.
float GetVolumeByType(AudioType type) {
    return type == AudioType::AUDIO_TYPE_BGM ? Settings::MaxBGMVolume : Settings::MaxSoundVolume;
}

}  // namespace

void AudioModule::Start() {
    AbstractModule::Start();
    AudioEvents::PlayEffectAudio += Bind<&AudioModule::SimplePlayEffectAudio>(this);
    AudioEvents::StopAllAudio += Bind<&AudioModule::StopAudio>(this);
    AudioEvents::AddAndPlayMusic += Bind<&AudioModule::AddSound>(this);
    AudioEvents::StopAndRemoveMusic += Bind<&AudioModule::RemoveSound>(this);
    AudioEvents::PlayAllAudio += Bind<&AudioModule::PlayAudio>(this);
}

// The first parameter is the key of a sound or the name of an asset.
AudioModule::Source AudioModule::SimplePlayEffectAudio(const std::string& audioAssetName,
                                                       Weak<SceneObject> target) {
    if (audioAssetName.empty()) return {};
    auto name = AudioEvents::Usr_GetAudioPathBySn(audioAssetName);
    if (name.empty()) name = audioAssetName;
    if (!EngineFileUtil::IsAudioPath(name)) return {};
    auto root = BridgeEvent::GetGameRootObject();
    PlayAudioInfo info;
    info.Target = target ? target : root;
    info.Name = name;
    info.RemoveAtEnd = info.NotFade = true;
    info.MixerGroup = Settings::DefaultEffectMixerGroup;
    info.SpatialBlend = info.Target == root ? 0 : Settings::DefaultEffectSpatialBlend;
    info.MinDistance = Settings::Default3DAudioMinDistance;
    info.MaxDistance = Settings::Default3DAudioMaxDistance;
    info.ReverbZoneMix = Settings::DefaultReverbZoneMix;
    return AddSound(info);
}

AudioModule::Source AudioModule::AddSound(const PlayAudioInfo& info) {
    bool isMusic = info.Type == AudioType::AUDIO_TYPE_BGM;
    bool isEffect = info.Type == AudioType::AUDIO_TYPE_EFFECT;
    // EnableSound is the setting for music, EnableAudio the one for effects.
    if ((isMusic && !Settings::EnableSound) || (isEffect && !Settings::EnableAudio)) return {};
    auto target = info.Target ? info.Target : BridgeEvent::GetGameRootObject();
    if (!target || !target->IsActive()) return {};

    auto source = target->Add<AudioSource>();
    auto loader = target->Add<AudioClipLoader>();
    loader->source = source;
    loader->resName = info.Name;

    source->playWhenReady = true;
    source->SetLoop(info.Loop);
    source->SetVolume(GetVolumeByType(info.Type));
    source->SetGroup(info.MixerGroup != MixerGroup::None ? info.MixerGroup
                     : isMusic                           ? Settings::DefaultBGMMixerGroup
                                                         : Settings::DefaultEffectMixerGroup);
    source->SetSpatialBlend(info.SpatialBlend, info.MinDistance, info.MaxDistance);

    loader->LoadSound();
    if (info.Loop && !info.NotFade)
        addToFadePool(AudioInfo{source, info.Type}.SetFadeIn());
    else if (!info.Loop && info.RemoveAtEnd)
        autoDestoryAudios.push_back({source});
    return source;
}

AudioModule::AudioInfo& AudioModule::AudioInfo::SetFadeIn() {
    timeLeft = Settings::VolumeDuration;
    isFadeIn = true;
    removeAtEnd = false;
    audioSource->SetVolume(0);
    return *this;
}
AudioModule::AudioInfo& AudioModule::AudioInfo::SetFadeOut(bool removeAtEnd) {
    timeLeft = Settings::VolumeDuration;
    isFadeIn = false;
    this->removeAtEnd = removeAtEnd;
    audioSource->SetVolume(GetVolumeByType(type));
    return *this;
}
void AudioModule::AudioInfo::SetVolume() {
    float remaining = timeLeft / Settings::VolumeDuration;  // 1 to 0
    audioSource->SetVolume(GetVolumeByType(type) * (isFadeIn ? 1 - remaining : remaining));
}
// Starts a fade. It replaces a running fade of the same source.
void AudioModule::addToFadePool(const AudioInfo& info) {
    std::erase_if(needFadeAudios, [&](auto& other) { return other.audioSource == info.audioSource; });
    needFadeAudios.push_back(info);
}

void AudioModule::RemoveSound(Source source, bool needFade) {
    if (!source) return;
    // Sounds that loop are usually music.
    if (needFade && source->Loops() && source->IsPlaying())
        return addToFadePool(AudioInfo{source, AudioType::AUDIO_TYPE_BGM}.SetFadeOut(/*removeAtEnd=*/true));
    for (auto* infos : {&autoDestoryAudios, &needFadeAudios})
        std::erase_if(*infos, [&](auto& info) { return info.audioSource == source; });
    DestroyNow(GetReleatedLoader(source));
    DestroyNow(source);
}

void AudioModule::Update() {
    float delta = TimeModule::GameRealTime().DeltaTime();
    // Remove the sources whose clip has ended.
    for (size_t i = autoDestoryAudios.size(); i--;) {
        auto& sound = autoDestoryAudios[i];
        if (!sound.audioSource)
            autoDestoryAudios.erase(autoDestoryAudios.begin() + i);
        else if (!sound.audioSource->clip)
            continue;  // The clip is still loading.
        else if (sound.timeLeft == AudioInfo::unknownTime)
            sound.timeLeft = sound.audioSource->clip->Seconds();
        else if ((sound.timeLeft -= delta) < 0)
            RemoveSound(sound.audioSource, /*needFade=*/false);
    }
    // Continue the fades. Iterate over a copy, since RemoveSound() changes the list.
    for (auto& copy : std::vector(needFadeAudios)) {
        auto fade = std::find_if(needFadeAudios.begin(), needFadeAudios.end(),
                                 [&](auto& info) { return info.audioSource == copy.audioSource; });
        if (fade == needFadeAudios.end()) continue;
        if (!fade->audioSource) {
            needFadeAudios.erase(fade);
            continue;
        }
        auto source = fade->audioSource;
        if (!source->clip && !fade->isFadeIn) {  // There is no sound to fade out.
            RemoveSound(source, /*needFade=*/false);
            continue;
        }
        if (!source->clip || !source->IsPlaying()) continue;  // A fade-in waits until the sound plays.
        fade->timeLeft -= delta;
        if (fade->timeLeft > 0) {
            fade->SetVolume();
        } else if (fade->removeAtEnd) {
            RemoveSound(source, /*needFade=*/false);
        } else {
            if (fade->isFadeIn)
                source->SetVolume(GetVolumeByType(fade->type));
            else
                source->Stop();
            needFadeAudios.erase(fade);
        }
    }
}

// Stops all sources. Those that loop fade out first, and PlayAudio() can restart them.
void AudioModule::StopAudio() {
    for (auto& source : Scenes::FindAll<AudioSource>()) {
        if (!source->clip)
            source->playWhenReady = false;  // The clip is still loading.
        else if (!source->IsPlaying())
            continue;
        else if (!source->Loops())
            source->Stop();
        else if (!WillBeRemovedAfterFade(source))
            addToFadePool(AudioInfo{source, AudioType::None}.SetFadeOut(/*removeAtEnd=*/false));
    }
}

bool AudioModule::WillStopAfterFade(const Source& source) const {
    return std::any_of(needFadeAudios.begin(), needFadeAudios.end(), [&](auto& fade) {
        return fade.audioSource == source && !fade.isFadeIn && !fade.removeAtEnd;
    });
}
bool AudioModule::WillBeRemovedAfterFade(const Source& source) const {
    return std::any_of(needFadeAudios.begin(), needFadeAudios.end(),
                       [&](auto& fade) { return fade.audioSource == source && fade.removeAtEnd; });
}

// Restarts the sources that loop: they fade in. Others don't start again once they were stopped.
void AudioModule::PlayAudio() {
    for (auto& source : Scenes::FindAll<AudioSource>()) {
        if (!source->IsEnabled()) continue;
        if (!source->Loops() || !source->clip) {
            source->playWhenReady = true;  // If the clip is still loading, it plays as soon as it has loaded.
        } else if (!source->IsPlaying() || WillStopAfterFade(source)) {
            addToFadePool(AudioInfo{source, AudioType::None}.SetFadeIn());
            if (!source->IsPlaying()) source->Play();
        }
    }
}

}  // namespace EngineCore
