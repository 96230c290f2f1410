#pragma once
#include <string>

#include "events/SafeAction.h"

namespace Platform {
class SceneObject;
class AudioSource;
}  // namespace Platform

namespace EngineCore {

struct PlayAudioInfo;

// Requests to the audio module.
namespace EngineCoreEvents::AudioEvents {

using Platform::AudioSource;
using Platform::SceneObject;
using Platform::Weak;

// On the given object, or on the game's root.
inline constinit SafeFunc<const std::string& /*audioAssetName*/, Weak<SceneObject>, Weak<AudioSource>>
    PlayEffectAudio;
inline constinit SafeAction<> StopAllAudio;
inline constinit SafeAction<> PlayAllAudio;
inline constinit SafeFunc<const PlayAudioInfo&, Weak<AudioSource>> AddAndPlayMusic;
inline constinit SafeAction<Weak<AudioSource>, bool /*needFade*/> StopAndRemoveMusic;

// Sound key to asset name; an empty text for an unknown key.
inline constinit SafeFunc<const std::string&, std::string> FetchAudioPathByKey;
inline constinit SafeFunc<const std::string&, std::string> Usr_GetAudioPathBySn;

}  // namespace EngineCoreEvents::AudioEvents
}  // namespace EngineCore
