#include "engine/kernel/AudioModule.h"

#include <gtest/gtest.h>

#include "engine/kernel/EngineDelegateCore.h"
#include "engine/kernel/LoadPriority.h"
#include "events/AudioEvents.h"
#include "events/BridgeEvent.h"
#include "events/ResourceEvent.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Scene.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;

namespace {

struct AudioModuleTest : testing::Test {
    AudioModuleTest() {
        Clock::UseManualTime(0);
        BridgeEvent::GetGameRootObject = Bind([this] { return Weak<SceneObject>(root.Get()); });
        ResourceEvent::GetAssetEvent = Bind(
            nullptr, [this](const std::string& name, ResourceEvent::AssetCallback callback, LoadPriority) {
                auto finishLoading = [=, this] {
                    ++clipsInUse;
                    callback(name, clip);
                };
                if (isLoadingSlow)
                    pendingLoads.push_back(finishLoading);
                else
                    finishLoading();
            });
        ResourceEvent::ReleaseAssetEvent = Bind([this] { --clipsInUse; });
        constexpr int samplesPerSecond = 44100;
        clip->samples.values.resize(samplesPerSecond * 5 / 2);  // 2.5 s
        module->Start();
        Tick(0);
    }
    void Tick(double seconds) {
        Clock::Advance(seconds);
        FrameLoop::RunFrame();
        module->Update();
    }
    Weak<AudioSource> PlayMusic() {
        PlayAudioInfo info;
        info.Type = AudioType::AUDIO_TYPE_BGM;
        info.Name = "theme.ogg";
        info.Loop = true;
        return AudioEvents::AddAndPlayMusic(info);
    }

    Ref<SceneObject> root = SceneObject::Create("root").Get();
    Ref<AudioClip> clip = Make<AudioClip>();
    Ref<AudioModule> module = Make<AudioModule>();
    int clipsInUse = 0;
    bool isLoadingSlow = false;  // if true, clips load when a test calls pendingLoads
    std::vector<std::function<void()>> pendingLoads;
};

TEST_F(AudioModuleTest, RemovesEffectsWhenTheirClipEnds) {
    auto effect = AudioEvents::PlayEffectAudio("door.wav", {});
    ASSERT_TRUE(effect);
    EXPECT_TRUE(effect->IsPlaying());
    Tick(0);  // The first update reads the length of the clip and starts to count it down.
    Tick(2.4);
    EXPECT_TRUE(effect);
    Tick(0.2);
    EXPECT_FALSE(effect);
    EXPECT_EQ(clipsInUse, 0);
}

// A fade takes 1 s. The volume of music is 0.8, that of effects 1.
TEST_F(AudioModuleTest, MusicFadesInAndOut) {
    auto music = PlayMusic();
    ASSERT_TRUE(music);
    EXPECT_EQ(music->Volume(), 0);
    Tick(0.5);
    EXPECT_NEAR(music->Volume(), 0.4f, 0.001f);
    Tick(0.6);
    EXPECT_NEAR(music->Volume(), 0.8f, 0.001f);

    AudioEvents::StopAllAudio();
    // StopAllAudio() doesn't know which sources are music: all fade out from the volume of effects.
    EXPECT_EQ(music->Volume(), 1);
    Tick(0.5);
    EXPECT_TRUE(music->IsPlaying());
    Tick(0.6);
    EXPECT_FALSE(music->IsPlaying());
    AudioEvents::PlayAllAudio();
    Tick(1.1);
    EXPECT_TRUE(music->IsPlaying());

    AudioEvents::StopAllAudio();
    Tick(0.3);
    AudioEvents::PlayAllAudio();
    Tick(0.8);  // Without the restart, the fade-out would have ended by now.
    Tick(0.8);  // The fade-in ends.
    EXPECT_TRUE(music->IsPlaying()) << "the restart must cancel the fade-out";
    EXPECT_GT(music->Volume(), 0.7f);

    AudioEvents::StopAndRemoveMusic(music, /*needFade=*/true);
    Tick(0.9);
    EXPECT_TRUE(music);
    Tick(0.2);
    EXPECT_FALSE(music);
    EXPECT_EQ(clipsInUse, 0);
}

TEST_F(AudioModuleTest, RemovesMusicAfterItsFadeEvenIfAllAudioIsRestarted) {
    auto music = PlayMusic();
    AudioEvents::StopAndRemoveMusic(music, /*needFade=*/true);
    Tick(0.5);
    AudioEvents::StopAllAudio();
    AudioEvents::PlayAllAudio();
    Tick(0.6);
    EXPECT_FALSE(music) << "the source must be removed, or it would play together with the next music";
}

TEST_F(AudioModuleTest, IgnoresInvalidAndDisabledSounds) {
    EXPECT_FALSE(AudioEvents::PlayEffectAudio("", {}));
    EXPECT_FALSE(AudioEvents::PlayEffectAudio("door", {})) << "a name without .wav must be ignored";
    EngineDelegateCore::EnableAudio = false;  // the setting for effects
    EXPECT_FALSE(AudioEvents::PlayEffectAudio("door.wav", {}));
    EXPECT_TRUE(PlayMusic());
    EngineDelegateCore::EnableSound = false;  // the setting for music
    EXPECT_FALSE(PlayMusic());
    EngineDelegateCore::EnableAudio = EngineDelegateCore::EnableSound = true;
    root->SetActive(false);
    EXPECT_FALSE(AudioEvents::PlayEffectAudio("door.wav", {})) << "an inactive object must not play";
}

TEST_F(AudioModuleTest, SlowlyLoadedClipsDontPlayOnStoppedSources) {
    isLoadingSlow = true;
    auto destroyed = AudioEvents::PlayEffectAudio("door.wav", {}),
         stopped = AudioEvents::PlayEffectAudio("bell.wav", {});
    AudioEvents::StopAllAudio();
    auto playing = AudioEvents::PlayEffectAudio("steps.wav", {});
    DestroyNow(destroyed);
    for (auto& finishLoading : pendingLoads) finishLoading();
    EXPECT_EQ(clipsInUse, 2) << "only the clip of the destroyed source must be released";
    EXPECT_FALSE(stopped->IsPlaying());
    EXPECT_TRUE(playing->IsPlaying());
    // Each source is removed after the length of its clip, 2.5 s, even if it never plays.
    for (int i = 0; i < 3; ++i) Tick(1.5);
    EXPECT_EQ(clipsInUse, 0);
    EXPECT_EQ(root->GetAll<AudioSource>().size(), 0u);
}

}  // namespace
