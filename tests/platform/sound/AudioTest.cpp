#include "platform/sound/Audio.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <chrono>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <sstream>
#include <thread>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"
#include "platform/system/Workers.h"

using namespace Platform;

namespace {

Ref<AudioClip> Tone(float seconds) {
    auto clip = Make<AudioClip>();
    clip->samples = {std::vector<int16_t>(static_cast<size_t>(seconds * 8000)), 1, 8000};
    return clip;
}

class AudioTest : public testing::Test {
protected:
    AudioTest() {
        Clock::UseManualTime(0);
        AudioSource::OpenDevice();
        source->clip = Tone(1);
    }
    ~AudioTest() override {
        EXPECT_EQ(alGetError(), AL_NO_ERROR);
        FrameLoop::Quit();
        AudioSource::CloseDevice();
    }
    static void Wait(double seconds) {
        Clock::Advance(seconds);
        FrameLoop::RunFrame();
    }

    Ref<SceneObject> radio = SceneObject::Create("radio");
    Weak<AudioSource> source = radio->Add<AudioSource>();
};

TEST_F(AudioTest, PlaysToItsEndUnlessItLoops) {
    source->Play();
    Wait(0.9);
    EXPECT_TRUE(source->IsPlaying());
    Wait(0.2);
    EXPECT_FALSE(source->IsPlaying());
    source->SetLoop(true);
    source->Play();
    Wait(5);
    EXPECT_TRUE(source->IsPlaying());
    radio->SetActive(false);
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioTest, ContinuesAfterAPause) {
    source->Play();
    Wait(0.5);
    AudioSource::PauseAll(true);
    Clock::Advance(10);
    AudioSource::PauseAll(false);
    Wait(0.4);
    EXPECT_TRUE(source->IsPlaying());
    Wait(0.2);
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioTest, IsTurnedDownWhileItPlays) {
    ALuint sound = 1;
    auto loudness = [&] {
        float gain = -1;
        alGetSourcef(sound, AL_GAIN, &gain);
        return gain;
    };
    source->SetGroup(MixerGroup::Music);
    source->Play();
    while (!alIsSource(sound) && sound < 1000) ++sound;
    EXPECT_EQ(loudness(), 1);
    source->SetVolume(0.5f);
    EXPECT_EQ(loudness(), 0.5f);
    AudioSource::SetGroupVolume(MixerGroup::Music, 0.5f);
    EXPECT_EQ(loudness(), 0.25f);
    source->SetMute(true);
    EXPECT_EQ(loudness(), 0);
}

TEST_F(AudioTest, ChangingTheClipDoesntStopPlayback) {
    source->Play();
    source->clip = Tone(3);
    Wait(0.5);
    EXPECT_TRUE(source->IsPlaying());
    source->Play();
    Wait(2);
    EXPECT_TRUE(source->IsPlaying());
    source->clip = nullptr;
    Wait(0.5);
    EXPECT_TRUE(source->IsPlaying());
}

TEST_F(AudioTest, OnlyAnAuthoredClipStartsByItself) {
    auto box = SceneObject::CreateTemplate("music box", false);
    auto authored = box->Add<AudioSource>();
    authored->clip = Tone(1);
    authored->playWhenReady = true;
    EXPECT_TRUE(Instantiate(*box)->Get<AudioSource>()->IsPlaying());
    source->playWhenReady = true;
    source->clip = Tone(1);
    Wait(0.1);
    EXPECT_FALSE(source->IsPlaying());
}

bool RunUntil(const std::function<bool()>& what) {
    for (int i = 0; i < 1000 && !what(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Clock::Advance(0.1);
        FrameLoop::RunFrame();
    }
    return what();
}

// The sound device writes to a file here. It is lost when writing fails.
TEST(SoundDevice, ALoopContinuesOnTheNextDevice) {
    auto folder = std::filesystem::path(testing::TempDir()) / ("sound-" + std::to_string(getpid()));
    auto device = folder / "device", heard = device / "heard.wav", settings = folder / "settings";
    std::filesystem::create_directories(device);
    std::filesystem::create_symlink("/dev/full", heard);
    std::ofstream(settings) << "[wave]\nfile = " << heard.string() << "\n";
    setenv("ALSOFT_CONF", settings.c_str(), 1);
    setenv("ALSOFT_DRIVERS", "wave", 1);
    Clock::UseManualTime(0);
    AudioSource::OpenDevice();
    ASSERT_TRUE(alcGetCurrentContext());

    auto radio = SceneObject::Create("radio");
    auto music = radio->Add<AudioSource>();
    music->clip = Tone(1);
    std::ranges::fill(music->clip->samples.values, 10000);
    music->SetLoop(true);
    music->Play();
    std::filesystem::remove_all(device);
    EXPECT_TRUE(RunUntil([] { return !alcGetCurrentContext(); })) << "nobody noticed";
    while (Workers::ActiveCount()) FrameLoop::RunFrame();
    EXPECT_FALSE(alcGetCurrentContext());
    EXPECT_TRUE(music->IsPlaying());

    std::filesystem::create_directory(device);
    EXPECT_TRUE(RunUntil([&] {
        std::stringstream sound;
        sound << std::ifstream(heard).rdbuf();
        return sound.str().find_first_not_of('\0', 100) != std::string::npos;
    }));
    FrameLoop::Quit();
    AudioSource::CloseDevice();
    std::filesystem::remove_all(folder);
}

TEST(DecodeSound, ReadsWhatIsThere) {
    // A tiny wav file: 8000 Hz, one channel of 16 bits, 4 samples.
    std::string file(
        "RIFF\x2c\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x80\x3e\0\0\2\0\x10\0data\x08\0\0\0"
        "\1\0\2\0\3\0\4\0",
        52);
    auto decode = [](std::string_view bytes) {
        return DecodeSound({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
    };
    auto whole = decode(file);
    ASSERT_TRUE(whole);
    EXPECT_EQ(whole->values, (std::vector<int16_t>{1, 2, 3, 4}));
    EXPECT_EQ(whole->rate, 8000);
    for (size_t length : {0, 3, 20, 44})
        EXPECT_FALSE(decode(std::string_view(file).substr(0, length))) << length;
}

}  // namespace
