/*
 * Plays made-up tones through SDL's disk driver, which writes the sound to a file instead of a
 * loudspeaker. Some tests only ask a source whether it still plays, others read the samples or the
 * size of that file. All of them share the one device and its file, so a recording remembers where
 * it began. Time is real here, which is why the limits are generous.
 */
#include "engine/audio/Audio.h"

#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/TempFolder.h"
#include "tests/engine/audio/Tone.h"
#include "tests/engine/base/CaughtLog.h"
#include "tests/engine/base/ChangedVariable.h"
#include "tests/engine/base/LoweredLimit.h"
#include "tests/engine/base/WaitUntil.h"
#include "tests/engine/platform/OverSdl3.h"

#include <cstring>
#include <gmock/gmock.h>

using namespace engine;

namespace {

// The sound device of all tests, since it stays open from the first sound on: it writes down what is heard,
// as slowly as it is heard.
const struct {
    // The order matters: the file's path needs the folder, and the variable needs the path. Both
    // variables must be set before the first sound opens the device.
    TempFolder folder;
    std::filesystem::path file = folder / "heard";
    ChangedVariable driver{"SDL_AUDIODRIVER", "disk"};
    ChangedVariable target{"SDL_DISKAUDIOFILE", file.c_str()};
} device;

void Listen(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

bool EndsWithin(const AudioSource& source, double seconds) {
    // Asks about every millisecond. A sleep may take longer than it should, so the wait can exceed
    // the given seconds.
    for (int i = 0; i < int(seconds * 1000) && source.IsPlaying(); i++) Listen(1);
    return !source.IsPlaying();
}

TEST(Audio, PlaysToTheEndOrUntilItIsStopped) {
    AudioSource source;
    source.SetClip(MakeClip("beep", Tone(0.1)));
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_TRUE(EndsWithin(source, 5));
    source.Play();
    EXPECT_TRUE(source.IsPlaying()) << "once more";
    source.Stop();
    EXPECT_FALSE(source.IsPlaying());
}

TEST(Audio, SeveralPlayTheSameClipEachInItsWay) {
    const auto beep = MakeClip("beep", Tone(0.1));
    AudioSource once, looping, fast;
    for (AudioSource* source : {&once, &looping, &fast}) source->SetClip(beep);
    looping.SetLoop(true);
    fast.SetPitch(2);
    for (AudioSource* source : {&once, &looping, &fast}) source->Play();
    EXPECT_TRUE(EndsWithin(once, 5));
    EXPECT_TRUE(EndsWithin(fast, 5));
    EXPECT_TRUE(looping.IsPlaying());
    // Nothing stops the source here. Without the loop it must come to its end by itself.
    looping.SetLoop(false);
    EXPECT_TRUE(EndsWithin(looping, 5));
}

TEST(Audio, StreamsLongClipsToTheirEnd) {
    AudioSource music;
    music.SetClip(MakeClip("music", Tone(10.5)));
    // At this pitch 10.5 seconds take about 0.33, so a source that ended with the first part it
    // had read would be done too early.
    music.SetPitch(32);
    const double start = Clock::RealTime();
    music.Play();
    EXPECT_TRUE(EndsWithin(music, 10));
    EXPECT_GT(Clock::RealTime() - start, 0.2); // what is read ahead lasts a tenth of that
}

TEST(Audio, ALongClipBeginsAnewWhereverItEnds) {
    for (const double seconds : {12., 12.1}) { // with one of the parts that are read at once, and within one
        AudioSource music;
        music.SetClip(MakeClip("music", Tone(seconds)));
        music.SetLoop(true);
        // One round takes about 0.38 seconds, so within the 1.5 seconds below the clip passes its
        // end several times.
        music.SetPitch(32);
        music.Play();
        EXPECT_FALSE(EndsWithin(music, 1.5)) << seconds;
    }
}

TEST(Audio, StaysQuietAboutWhatCannotBePlayed) {
    const CaughtLog log;
    AudioSource source;
    source.Play();
    EXPECT_FALSE(source.IsPlaying()) << "there is nothing to play";
    source.SetClip(MakeClip("damaged", "no sound"));
    source.Play();
    // Whether or not it began, a damaged clip may not leave the source playing for ever.
    EXPECT_TRUE(EndsWithin(source, 5));
    EXPECT_THAT(log.faults, testing::HasSubstr("damaged"));
}

// What the device writes from the making of this on.
class Recording {
public:
    // The most by which a sample differs from the one before: where there is more than in the tone itself,
    // players hear a click.
    int LargestStep() const {
        const std::vector<std::int16_t> samples = Samples();
        int largest = 0;
        // The channels take turns, so the sample before in the same channel is two places back.
        // With a single frame or none, the result is 0.
        for (std::size_t i = kChannels; i < samples.size(); i++)
            largest = std::max(largest, std::abs(samples[i] - samples[i - kChannels]));
        return largest;
    }

private:
    static constexpr std::size_t kChannels = 2, kFrame = kChannels * sizeof(std::int16_t);

    std::vector<std::int16_t> Samples() const {
        Listen(250); // until all that was mixed is written
        // substr throws if the file is shorter than `begin`, so nothing may cut the file down
        // while a recording is in use.
        const std::string bytes = ReadFile(device.file).value_or("").substr(begin);
        std::vector<std::int16_t> samples(bytes.size() / sizeof(std::int16_t));
        std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(std::int16_t));
        return samples;
    }

    // Rounded down to a whole frame of 4 bytes, such as 4098 to 4096, so that the samples aren't
    // read from their middle. The file must exist by now, or file_size throws.
    const std::uintmax_t begin = std::filesystem::file_size(device.file) / kFrame * kFrame;
};

TEST(Audio, NothingThatIsHeardEndsWithAClick) {
    // The tone swings by half of 32767 and moves on by 0.1 radians a sample, which makes steps of
    // up to about 1638 at its own rate. At twice that rate they are half as large.
    constexpr int kStepOfTheTone = 820;
    // Each function breaks off or restarts a sound in its own way. They take the pointer by
    // reference, since one of them destroys the source.
    const std::pair<const char*, void (*)(std::unique_ptr<AudioSource>&)> ends[] = {
        {"stopped", [](auto& source) { source->Stop(); }},
        {"begun anew", [](auto& source) { source->Play(); }},
        {"with another clip", [](auto& source) { source->SetClip(nullptr); }},
        {"held", [](auto& source) { source->Hold(true); }},
        {"gone", [](auto& source) { source.reset(); }},
        {"in the background", [](auto&) { PauseAudio(true); }},
    };
    const auto decodedAtOnce = MakeClip("short", Tone(8)), decodedWhileItPlays = MakeClip("long", Tone(11));
    for (const auto& clip : {decodedAtOnce, decodedWhileItPlays})
        for (const auto& [how, end] : ends) {
            auto source = std::make_unique<AudioSource>();
            source->SetClip(clip);
            source->Play();
            // The tone must have reached the file before the recording starts, so that its
            // beginning isn't measured as well.
            Listen(300);
            const Recording recording;
            Listen(200);
            end(source);
            const int largest = recording.LargestStep();
            // Undoes the last of the ways for the tests that follow, but only after the samples
            // were read.
            PauseAudio(false);
            // More than 410 proves that there was a tone, as silence would pass the other check. A
            // click would exceed 1230.
            EXPECT_GT(largest, kStepOfTheTone / 2) << how << ": it was heard";
            EXPECT_LT(largest, kStepOfTheTone * 3 / 2) << how;
        }
}

bool GrowsTo(std::uintmax_t bytes) {
    return WaitUntil([bytes] {
        std::error_code missing;
        // When this fails it returns the largest number there is, so the size counts only without
        // an error.
        const std::uintmax_t size = std::filesystem::file_size(device.file, missing);
        return !missing && size >= bytes;
    });
}

TEST(Audio, IsHeardAgainWhenALostDeviceIsBack) {
    if (IsOverSdl3()) GTEST_SKIP() << "SDL 3 keeps a lost device until there is another one.";
    constexpr std::uintmax_t kRoom = 1 << 15; // bytes
    // Writing past the limit raises this signal, which would end the process by default. Ignored,
    // it lets the write fail instead.
    const IgnoredSignal tooLarge(SIGXFSZ);
    AudioSource music;
    music.SetClip(MakeClip("music", Tone(1)));
    music.SetLoop(true);
    music.Play();
    EXPECT_TRUE(GrowsTo(1));
    {
        // The limit holds up to the end of this block, so the device can write again afterwards.
        const LoweredLimit fullDisk(RLIMIT_FSIZE, kRoom); // which this device doesn't survive
        EXPECT_TRUE(GrowsTo(kRoom));
        Listen(100);
        std::filesystem::resize_file(device.file, 0); // other tests may have filled it
    }
    // The file was emptied, so it reaches 131072 bytes only if writing goes on after the loss.
    EXPECT_TRUE(GrowsTo(4 * kRoom));
    const std::string sound = ReadFile(device.file).value_or("");
    const auto isHeard = [](char byte) { return byte != 0; };
    // The later half has at least 65536 bytes, and more than 32768 of them must not be zero. A
    // device that came back silent would write zeros.
    EXPECT_GT(std::ranges::count_if(sound.substr(sound.size() / 2), isHeard), kRoom);
}

}
