#include "engine/kernel/AudioModule.h"

#include <algorithm>

#include "engine/kernel/EngineDelegateCore.h"
#include "engine/kernel/LoadPriority.h"
#include "engine/kernel/StringUtils.h"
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

// Fetches a source's clip and gives it back with the source.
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
        if (!source) return DestroyNow(this);
        source->clip = dynamic_cast<AudioClip*>(asset.Get());
        if (source->playWhenReady && IsEnabled() && Owner()->IsSwitchedOn()) source->Play();
    }

    Ref<Object> m_asset;
};
REGISTER_COMPONENT(AudioClipLoader)

Weak<AudioClipLoader> GetReleatedLoader(const Weak<AudioSource>& source) {
    if (source)
        for (auto& loader : source->Owner()->GetAll<AudioClipLoader>())
            if (loader->source == source) return loader;
    return {};
}

float GetVolumeByType(AudioType type) {
    return type == AudioType::AUDIO_TYPE_BGM ? Settings::MaxBGMVolume : Settings::MaxSoundVolume;
}

bool IsAudioPath(const std::string& name) {
    return StringUtils::EndsWithFast(name, ".mp3") || StringUtils::EndsWithFast(name, ".wav") ||
           StringUtils::EndsWithFast(name, ".ogg");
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

AudioModule::Source AudioModule::SimplePlayEffectAudio(const std::string& audioAssetName,
                                                       Weak<SceneObject> target) {
    if (audioAssetName.empty()) return {};
    auto name = AudioEvents::Usr_GetAudioPathBySn(audioAssetName);
    if (name.empty()) name = audioAssetName;
    if (!IsAudioPath(name)) return {};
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
    bool music = info.Type == AudioType::AUDIO_TYPE_BGM;
    if (music ? !Settings::EnableSound : info.Type == AudioType::AUDIO_TYPE_EFFECT && !Settings::EnableAudio)
        return {};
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
                     : music                             ? Settings::DefaultBGMMixerGroup
                                                         : Settings::DefaultEffectMixerGroup);
    source->SetSpace(info.SpatialBlend, info.MinDistance, info.MaxDistance);
    source->reverbShare = info.ReverbZoneMix;
    source->bypassesReverb = info.ReverbZoneMix == 0;

    loader->LoadSound();
    if (info.Loop && !info.NotFade)
        FadeIn(source, info.Type);
    else if (!info.Loop && info.RemoveAtEnd)
        m_oneShots.push_back({source});
    return source;
}

void AudioModule::addToFadePool(Fade fade) {
    std::erase_if(m_fades, [&](auto& f) { return f.source == fade.source; });
    m_fades.push_back(std::move(fade));
}
void AudioModule::FadeIn(const Source& source, AudioType type) {
    source->SetVolume(0);
    addToFadePool({source, type, true, false, Settings::VolumeDuration});
}
void AudioModule::FadeOut(const Source& source, AudioType type, bool remove) {
    source->SetVolume(GetVolumeByType(type));
    addToFadePool({source, type, false, remove, Settings::VolumeDuration});
}

void AudioModule::RemoveSound(Source source, bool needFade) {
    if (!source) return;
    if (needFade && source->Loops() && source->IsPlaying())
        return FadeOut(source, AudioType::AUDIO_TYPE_BGM, true);
    std::erase_if(m_oneShots, [&](auto& o) { return o.source == source; });
    std::erase_if(m_fades, [&](auto& f) { return f.source == source; });
    DestroyNow(GetReleatedLoader(source));
    DestroyNow(source);
}

void AudioModule::Update() {
    float delta = TimeModule::DeltaTime();
    for (size_t i = m_oneShots.size(); i--;) {
        auto& shot = m_oneShots[i];
        if (!shot.source)
            m_oneShots.erase(m_oneShots.begin() + i);
        else if (!shot.source->clip)
            continue;
        else if (shot.timeLeft == -1)
            shot.timeLeft = shot.source->clip->Seconds();
        else if ((shot.timeLeft -= delta) < 0)
            RemoveSound(Source(shot.source), true);
    }
    for (auto& fade : std::vector(m_fades)) {
        auto at =
            std::find_if(m_fades.begin(), m_fades.end(), [&](auto& f) { return f.source == fade.source; });
        if (at == m_fades.end()) continue;
        if (!at->source) {
            m_fades.erase(at);
            continue;
        }
        auto source = at->source;
        if (!source->clip && !at->in) {
            RemoveSound(source, false);
            continue;
        }
        if (!source->clip || !source->IsPlaying()) continue;
        at->timeLeft -= delta;
        float full = GetVolumeByType(at->type), share = at->timeLeft / Settings::VolumeDuration;
        if (at->timeLeft > 0) {
            source->SetVolume(full * (at->in ? 1 - share : share));
        } else if (at->removeAtEnd) {
            RemoveSound(source, false);
        } else {
            if (at->in)
                source->SetVolume(full);
            else
                source->Stop();
            m_fades.erase(at);
        }
    }
}

void AudioModule::StopAudio() {
    for (auto& source : Scenes::FindAll<AudioSource>()) {
        if (!source->clip)
            source->playWhenReady = false;
        else if (!source->IsPlaying())
            continue;
        else if (source->Loops())
            FadeOut(source, AudioType::None, false);
        else
            source->Stop();
    }
}

bool AudioModule::FallsSilent(const Source& source) const {
    return std::any_of(m_fades.begin(), m_fades.end(),
                       [&](auto& f) { return f.source == source && !f.in && !f.removeAtEnd; });
}

void AudioModule::PlayAudio() {
    for (auto& source : Scenes::FindAll<AudioSource>()) {
        if (!source->IsEnabled()) continue;
        if (!source->Loops() || !source->clip) {
            source->playWhenReady = true;
        } else if (!source->IsPlaying() || FallsSilent(source)) {
            FadeIn(source, AudioType::None);
            if (!source->IsPlaying()) source->Play();
        }
    }
}

}  // namespace EngineCore
