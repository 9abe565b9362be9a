#include "engine/audio/Audio.h"
#include "engine/audio/Vorbis.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/TempFolder.h"

#include "tests/engine/audio/Tone.h"
#include "tests/engine/base/CaughtLog.h"
#include "tests/engine/platform/OverSdl3.h"

#include <csignal>
#include <cstring>
#include <gmock/gmock.h>
#include <sys/resource.h>
#include <thread>

using namespace engine;

namespace {

// A device that writes down what is heard, as slowly as one is heard.
const TempFolder folder;
const std::filesystem::path heard = folder / "heard";
const int whereTo = setenv("SDL_DISKAUDIOFILE", heard.c_str(), 1),
          device = setenv("SDL_AUDIODRIVER", "disk", 1);

bool EndsWithin(const AudioSource& source, double seconds) {
    for (int i = 0; i < int(seconds * 1000) && source.IsPlaying(); i++)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return !source.IsPlaying();
}

TEST(Vorbis, ReadsAndRewinds) {
    std::string file = Tone(0.5, 2);
    VorbisReader reader(file);
    EXPECT_EQ(reader.Channels(), 2);
    EXPECT_NEAR(reader.Seconds(), 0.5, 0.001);
    std::vector<std::int16_t> first, again;
    EXPECT_TRUE(reader.Read(first, 1000));
    EXPECT_NEAR(first[200], first[201], 500);
    EXPECT_GT(*std::max_element(first.begin(), first.end()), 10000);
    EXPECT_FALSE(reader.Read(first, 1 << 20));
    EXPECT_EQ(first.size(), 2u * 11025);
    reader.Rewind();
    EXPECT_TRUE(reader.Read(again, 1000));
    EXPECT_TRUE(std::equal(again.begin(), again.end(), first.begin()));
    EXPECT_THROW(VorbisReader("RIFF"), std::runtime_error);
}

TEST(Audio, PlaysSeveralAtOnceAndEndsThem) {
    auto beep = MakeClip("beep", Tone(0.1));
    AudioSource once, looping, fast;
    for (AudioSource* source : {&once, &looping, &fast}) source->SetClip(beep);
    looping.SetLoop(true);
    fast.SetPitch(2);
    EXPECT_FALSE(once.IsPlaying());
    for (AudioSource* source : {&once, &looping, &fast}) source->Play();
    EXPECT_TRUE(once.IsPlaying());
    EXPECT_TRUE(EndsWithin(once, 5));
    EXPECT_TRUE(EndsWithin(fast, 5));
    EXPECT_TRUE(looping.IsPlaying());
    looping.SetLoop(false);
    EXPECT_TRUE(EndsWithin(looping, 5));
    once.Play();
    EXPECT_TRUE(once.IsPlaying());
    once.Stop();
    EXPECT_FALSE(once.IsPlaying());
}

TEST(Audio, StreamsLongClipsToTheirEnd) {
    AudioSource music;
    music.SetClip(MakeClip("music", Tone(10.5)));
    music.SetPitch(32);
    const double start = Clock::RealTime();
    music.Play();
    EXPECT_TRUE(EndsWithin(music, 10));
    EXPECT_GT(Clock::RealTime() - start, 0.2); // what is read ahead lasts a tenth of that
}

TEST(Audio, ALongClipBeginsAnewWhereverItEnds) {
    for (double seconds : {12., 12.1}) { // with one of the parts that are read at once, and within one
        AudioSource music;
        music.SetClip(MakeClip("music", Tone(seconds)));
        music.SetLoop(true);
        music.SetPitch(32);
        music.Play();
        EXPECT_FALSE(EndsWithin(music, 1.5)) << seconds;
    }
}

// The most that one sample differs from the next in what is heard from now on.
class Steps {
public:
    int Largest() {
        std::this_thread::sleep_for(std::chrono::milliseconds(250)); // until all that was mixed is written
        const std::string all = ReadFile(heard).value_or("").substr(begin);
        std::vector<std::int16_t> samples(all.size() / sizeof(std::int16_t));
        std::memcpy(samples.data(), all.data(), samples.size() * sizeof(std::int16_t));
        int largest = 0;
        for (std::size_t i = 2; i < samples.size(); i++)
            largest = std::max(largest, std::abs(samples[i] - samples[i - 2]));
        return largest;
    }

private:
    std::uintmax_t begin = std::filesystem::file_size(heard) / 4 * 4;
};

TEST(Audio, NothingThatIsHeardEndsWithAClick) {
    constexpr int kToneItself = 820;
    const auto tone = MakeClip("short", Tone(8)), stream = MakeClip("long", Tone(11));
    const std::pair<const char*, void (*)(std::unique_ptr<AudioSource>&)> ends[] = {
        {"stopped", [](auto& source) { source->Stop(); }},
        {"begun anew", [](auto& source) { source->Play(); }},
        {"with another clip", [](auto& source) { source->SetClip(nullptr); }},
        {"held", [](auto& source) { source->Hold(true); }},
        {"gone", [](auto& source) { source.reset(); }},
        {"in the background", [](auto&) { PauseAudio(true); }},
    };
    for (const auto& clip : {tone, stream})
        for (const auto& [how, end] : ends) {
            auto source = std::make_unique<AudioSource>();
            source->SetClip(clip);
            source->Play();
            std::this_thread::sleep_for(std::chrono::milliseconds(300));
            Steps steps;
            std::this_thread::sleep_for(std::chrono::milliseconds(200));
            end(source);
            const int largest = steps.Largest();
            EXPECT_GT(largest, kToneItself / 2) << how << ": it was heard";
            EXPECT_LT(largest, kToneItself * 3 / 2) << how;
            PauseAudio(false);
        }
}

TEST(Audio, IsHeardAgainWhenALostDeviceIsBack) {
    if (IsOverSdl3()) GTEST_SKIP() << "SDL 3 keeps a lost device until there is another one.";
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const auto grows = [](std::uintmax_t size) {
        std::error_code none;
        const auto now = [&] { return std::filesystem::file_size(heard, none); };
        for (int i = 0; i < 10000 && (now() < size || none); i++)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return now() >= size && !none;
    };
    constexpr std::uintmax_t kRoom = 1 << 15;
    AudioSource music;
    music.SetClip(MakeClip("music", Tone(1)));
    music.SetLoop(true);
    music.Play();
    EXPECT_TRUE(grows(1));
    const rlimit full{kRoom, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full); // which this device doesn't survive
    EXPECT_TRUE(grows(kRoom));
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    std::filesystem::resize_file(heard, 0); // other tests may have filled it
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_TRUE(grows(4 * kRoom));
    const std::string sound = ReadFile(heard).value_or("");
    EXPECT_GT(std::ranges::count_if(sound.substr(sound.size() / 2), [](char c) { return c != 0; }), kRoom);
}

TEST(Audio, StaysQuietAboutWhatCannotBePlayed) {
    CaughtLog log;
    AudioSource source;
    source.Play();
    EXPECT_FALSE(source.IsPlaying());
    source.SetClip(MakeClip("damaged", "no sound"));
    source.Play();
    EXPECT_TRUE(EndsWithin(source, 5));
    EXPECT_THAT(log.faults, testing::HasSubstr("damaged"));
}

}
