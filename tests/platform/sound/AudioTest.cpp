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

Ref<AudioClip> SilentClip(float seconds) {
    constexpr int rate = 8000;
    auto clip = Make<AudioClip>();
    clip->samples = {std::vector<int16_t>(static_cast<size_t>(seconds * rate)), /*channels=*/1, rate};
    return clip;
}

class AudioTest : public testing::Test {
protected:
    AudioTest() {
        Clock::UseManualTime(0);
        AudioSource::OpenDevice();
        source->clip = SilentClip(/*seconds=*/1);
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

TEST_F(AudioTest, PlaysOnceOrLoopsUntilDeactivated) {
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
    AudioSource::PauseAll(/*paused=*/true);
    Clock::Advance(10);  // longer than the clip: this time must not count
    AudioSource::PauseAll(/*paused=*/false);
    Wait(0.4);
    EXPECT_TRUE(source->IsPlaying());
    Wait(0.2);
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioTest, VolumeChangesApplyWhilePlaying) {
    source->SetGroup(MixerGroup::Music);
    source->Play();
    // Only one sound is playing, so the first valid id is the one that OpenAL has given it.
    ALuint id = 1;
    while (!alIsSource(id) && id < 1000) ++id;
    auto gainOnDevice = [&] {
        float gain = -1;
        alGetSourcef(id, AL_GAIN, &gain);
        return gain;
    };
    EXPECT_EQ(gainOnDevice(), 1);
    source->SetVolume(0.5f);
    EXPECT_EQ(gainOnDevice(), 0.5f);
    AudioSource::SetGroupVolume(MixerGroup::Music, 0.5f);
    EXPECT_EQ(gainOnDevice(), 0.25f);
    source->SetMute(true);
    EXPECT_EQ(gainOnDevice(), 0);
}

TEST_F(AudioTest, ChangingTheClipDoesntStopPlayback) {
    source->Play();
    source->clip = SilentClip(3);
    Wait(0.5);
    EXPECT_TRUE(source->IsPlaying());
    source->Play();  // plays the new clip, of 3 seconds
    Wait(2);
    EXPECT_TRUE(source->IsPlaying());
    source->clip = nullptr;
    Wait(0.5);
    EXPECT_TRUE(source->IsPlaying());
}

// "Ready" means that the component becomes active, not that its clip has loaded.
TEST_F(AudioTest, PlayWhenReadyStartsTheClipOnlyOnActivation) {
    auto prefab = SceneObject::CreateTemplate("music box", /*hasRect=*/false);
    auto prefabSource = prefab->Add<AudioSource>();
    prefabSource->clip = SilentClip(1);
    prefabSource->playWhenReady = true;
    EXPECT_TRUE(Instantiate(*prefab)->Get<AudioSource>()->IsPlaying());
    source->playWhenReady = true;  // too late: the component is already active
    source->clip = SilentClip(1);
    Wait(0.1);
    EXPECT_FALSE(source->IsPlaying());
}

// Runs frames for up to 10 seconds of real time, since OpenAL plays sounds on a thread of its own. Returns
// whether the condition became true.
bool RunUntil(const std::function<bool()>& condition) {
    for (int i = 0; i < 1000 && !condition(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Clock::Advance(0.1);
        FrameLoop::RunFrame();
    }
    return condition();
}

// OpenAL's "wave" driver stands in for a sound device: it writes the sound to a file. If writing fails, the
// device counts as lost. The first device is lost since its file is a link to /dev/full, where each write
// fails.
TEST(SoundDevice, ALoopContinuesOnTheNextDevice) {
    auto folder = std::filesystem::path(testing::TempDir()) / ("sound-" + std::to_string(getpid()));
    auto outputFolder = folder / "output", output = outputFolder / "sound.wav",
         settings = folder / "settings";
    std::filesystem::create_directories(outputFolder);
    std::filesystem::create_symlink("/dev/full", output);
    std::ofstream(settings) << "[wave]\nfile = " << output.string() << "\n";
    setenv("ALSOFT_CONF", settings.c_str(), /*overwrite=*/1);
    setenv("ALSOFT_DRIVERS", "wave", /*overwrite=*/1);
    Clock::UseManualTime(0);
    AudioSource::OpenDevice();
    ASSERT_TRUE(alcGetCurrentContext()) << "the first device must be open";

    auto radio = SceneObject::Create("radio");
    auto music = radio->Add<AudioSource>();
    music->clip = SilentClip(1);
    std::ranges::fill(music->clip->samples.values, 10000);  // any sound but silence
    music->SetLoop(true);
    music->Play();
    std::filesystem::remove_all(outputFolder);  // without this folder, no new device can be opened
    EXPECT_TRUE(RunUntil([] { return !alcGetCurrentContext(); }))
        << "the loss of the device must be detected";
    while (Workers::ActiveCount()) FrameLoop::RunFrame();  // wait for the first attempt to open a new device
    EXPECT_FALSE(alcGetCurrentContext()) << "opening must fail without the folder";
    EXPECT_TRUE(music->IsPlaying()) << "the loop must continue silently";

    std::filesystem::create_directory(outputFolder);
    EXPECT_TRUE(RunUntil([&] {
        // The header is shorter than 100 bytes. After it, silence consists of zeros.
        constexpr size_t headerLimit = 100;
        std::stringstream sound;
        sound << std::ifstream(output).rdbuf();
        return sound.str().find_first_not_of('\0', headerLimit) != std::string::npos;
    })) << "the loop must be audible on the new device";
    FrameLoop::Quit();
    AudioSource::CloseDevice();
    std::filesystem::remove_all(folder);
}

TEST(DecodeSound, DecodesWavAndRejectsIncompleteFiles) {
    // A tiny wav file: 8000 Hz, one channel of 16 bits, 4 samples.
    std::string file(
        "RIFF\x2c\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x80\x3e\0\0\2\0\x10\0data\x08\0\0\0"
        "\1\0\2\0\3\0\4\0",
        /*length=*/52);  // needed since the text contains zeros
    auto decode = [](std::string_view bytes) {
        return DecodeSound({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
    };
    auto samples = decode(file);
    ASSERT_TRUE(samples);
    EXPECT_EQ(samples->values, (std::vector<int16_t>{1, 2, 3, 4}));
    EXPECT_EQ(samples->rate, 8000);
    for (size_t length : {0, 3, 20, 44})
        EXPECT_FALSE(decode(std::string_view(file).substr(0, length)))
            << "a file cut to " << length << " bytes must be rejected";
}

}  // namespace
