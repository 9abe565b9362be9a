#include "engine/audio/Audio.h"
#include "engine/audio/Vorbis.h"
#include "engine/base/Clock.h"

#include "tests/engine/audio/Tone.h"
#include "tests/engine/base/CaughtLog.h"

#include <gmock/gmock.h>
#include <thread>

using namespace engine;

namespace {

// The device that plays to nobody keeps real time.
const int withoutDevice = setenv("ALSOFT_DRIVERS", "null", 0);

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
