#include "tests/engine/audio/Tone.h"

#include <gtest/gtest.h>
#include <vorbis/vorbisenc.h>

std::string Tone(double seconds, int channels) {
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
