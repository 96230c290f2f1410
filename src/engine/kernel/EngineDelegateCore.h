#pragma once
#include <string>

#include "engine/kernel/SysConf.h"
#include "platform/sound/Audio.h"

namespace EngineCore {

// Settings of the whole engine.
namespace EngineDelegateCore {

// Whether a resource server offers newer assets.
inline bool DynamicResource() { return !SysConf::GAME_RES_URL.empty(); }
inline std::string GameClientEntrySceneName;

// Volumes from 0 to 1; VolumeDuration is the length of a fade in seconds.
inline float MaxSoundVolume = 1.0f, MaxBGMVolume = 0.8f, VolumeDuration = 1.0f;
// Effects on scene objects get quieter between these distances, but are equally loud everywhere if the blend
// is 0.
inline float Default3DAudioMinDistance = 2, Default3DAudioMaxDistance = 20;
inline float DefaultEffectSpatialBlend = 0, DefaultReverbZoneMix = 1;
inline Platform::MixerGroup DefaultBGMMixerGroup = Platform::MixerGroup::None;
inline Platform::MixerGroup DefaultEffectMixerGroup = Platform::MixerGroup::None;
inline bool EnableSound = true;  // music
inline bool EnableAudio = true;  // effects

}  // namespace EngineDelegateCore
}  // namespace EngineCore
