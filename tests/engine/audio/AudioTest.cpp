#include "engine/audio/Audio.h"
#include "engine/audio/Vorbis.h"

#include "tests/engine/base/CaughtLog.h"

#include <gmock/gmock.h>
#include <thread>
#include <vorbis/vorbisenc.h>

using namespace engine;

namespace {

// The device that plays to nobody keeps real time.
const int withoutDevice = setenv("ALSOFT_DRIVERS", "null", 0);

std::string Tone(double seconds, int channels = 1) {
    constexpr int kRate = 22050;
    vorbis_info info;
    vorbis_comment comment;
    vorbis_dsp_state dsp;
    vorbis_block block;
    ogg_stream_state stream;
    vorbis_info_init(&info);
    EXPECT_EQ(vorbis_encode_init_vbr(&info, channels, kRate, 0), 0);
    vorbis_comment_init(&comment);
    vorbis_analysis_init(&dsp, &info);
    vorbis_block_init(&dsp, &block);
    ogg_stream_init(&stream, 1);
    ogg_packet packets[3];
    vorbis_analysis_headerout(&dsp, &comment, &packets[0], &packets[1], &packets[2]);
    for (ogg_packet& packet : packets) ogg_stream_packetin(&stream, &packet);

    std::string file;
    ogg_page page;
    auto write = [&](auto take) {
        while (take(&stream, &page)) {
            file.append(reinterpret_cast<char*>(page.header), std::size_t(page.header_len));
            file.append(reinterpret_cast<char*>(page.body), std::size_t(page.body_len));
        }
    };
    write(ogg_stream_flush);
    int count = int(seconds * kRate);
    for (int done = 0; done <= count;) {
        int part = std::min(1024, count - done);
        float** samples = vorbis_analysis_buffer(&dsp, part);
        for (int c = 0; c < channels; c++)
            for (int i = 0; i < part; i++) samples[c][i] = 0.5f * std::sin(float(done + i) * 0.1f);
        vorbis_analysis_wrote(&dsp, part); // 0 ends the stream
        while (vorbis_analysis_blockout(&dsp, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            while (vorbis_bitrate_flushpacket(&dsp, &packets[0])) ogg_stream_packetin(&stream, &packets[0]);
        }
        write(ogg_stream_pageout);
        done += part ? part : 1;
    }
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&dsp);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return file;
}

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
    music.Play();
    EXPECT_FALSE(EndsWithin(music, 0.1));
    EXPECT_TRUE(EndsWithin(music, 10));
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
