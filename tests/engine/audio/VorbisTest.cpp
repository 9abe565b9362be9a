/*
 * Reads made-up stereo tones with the Vorbis reader, in parts, to the end and again from the
 * start. Other files must make its constructor throw.
 */
#include "engine/audio/Vorbis.h"

#include "tests/engine/audio/Tone.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Vorbis, ReadsATonePartByPart) {
    const std::string file = Tone(0.5, 2);
    VorbisReader reader(file);
    EXPECT_EQ(reader.Channels(), 2);
    EXPECT_NEAR(reader.Seconds(), 0.5, 0.001);
    std::vector<std::int16_t> samples;
    EXPECT_TRUE(reader.Read(samples, 1000)) << "there is more";
    ASSERT_GT(samples.size(), 201u);
    // Channels take turns in the samples, so these two belong to the same moment, frame 100.
    EXPECT_NEAR(samples[200], samples[201], 500) << "both channels have the same tone";
    EXPECT_GT(std::ranges::max(samples), 10000);
    EXPECT_FALSE(reader.Read(samples, 1 << 20)) << "this is the end";
    // Read adds to what is already there, so this counts both calls: 11025 samples for each of two
    // channels.
    EXPECT_EQ(samples.size(), 2u * 11025);
}

TEST(Vorbis, BeginsAnew) {
    const std::string file = Tone(0.5, 2);
    VorbisReader reader(file);
    std::vector<std::int16_t> first, again;
    EXPECT_TRUE(reader.Read(first, 1000));
    EXPECT_FALSE(reader.Read(first, 1 << 20));
    reader.Rewind();
    EXPECT_TRUE(reader.Read(again, 1000));
    ASSERT_FALSE(again.empty());
    // `first` has the whole tone and `again` only its beginning, so just the length of `again` is
    // compared.
    EXPECT_TRUE(std::equal(again.begin(), again.end(), first.begin()));
}

TEST(Vorbis, RefusesOtherFiles) { EXPECT_THROW(VorbisReader("RIFF"), std::runtime_error); }
