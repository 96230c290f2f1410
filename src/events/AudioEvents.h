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

// Plays on the given object, or on the game's root if it is null.
inline constinit SafeFunc<const std::string& /*audioAssetName*/, Weak<SceneObject>, Weak<AudioSource>>
    PlayEffectAudio;
inline constinit SafeAction<> StopAllAudio;
inline constinit SafeAction<> PlayAllAudio;
inline constinit SafeFunc<const PlayAudioInfo&, Weak<AudioSource>> AddAndPlayMusic;
inline constinit SafeAction<Weak<AudioSource>, bool /*needFade*/> StopAndRemoveMusic;

// Returns the asset name for a sound key; empty if the key is unknown.
inline constinit SafeFunc<const std::string&, std::string> FetchAudioPathByKey;
inline constinit SafeFunc<const std::string&, std::string> Usr_GetAudioPathBySn;

}  // namespace EngineCoreEvents::AudioEvents
}  // namespace EngineCore
