/*
 * Makes an Ogg Vorbis file in memory with a sine tone in it. The function at the end computes the
 * samples part by part and hands them to a writer. The writer turns samples into blocks, blocks
 * into packets and packets into Ogg pages, whose bytes it collects. Each part needs RoomFor first
 * and then Add, and Finish comes once, after the last part.
 */
#include "tests/engine/audio/Tone.h"

#include <stdexcept>
#include <vorbis/vorbisenc.h>

namespace {

constexpr int kToneRate = 22050; // samples a second

// Encodes samples as they come.
class VorbisWriter {
public:
    explicit VorbisWriter(int channels) {
        vorbis_info_init(&info);
        if (vorbis_encode_init_vbr(&info, channels, kToneRate, 0) != 0) {
            // The destructor doesn't run when the constructor throws, so what was set up so far is
            // cleared here.
            vorbis_info_clear(&info);
            throw std::runtime_error("There is no encoder for this sound");
        }
        vorbis_comment_init(&comment);
        vorbis_analysis_init(&encoder, &info);
        vorbis_block_init(&encoder, &block);
        ogg_stream_init(&stream, 1);
        ogg_packet headers[3];
        vorbis_analysis_headerout(&encoder, &comment, &headers[0], &headers[1], &headers[2]);
        for (ogg_packet& header : headers) ogg_stream_packetin(&stream, &header);
        // Flushing closes the page even if it isn't full. Vorbis needs this, as the sound must
        // begin on a new page after the headers.
        AddPages(ogg_stream_flush);
    }
    ~VorbisWriter() {
        // In reverse order of their making, since the block points to the encoder and the encoder
        // to the info.
        ogg_stream_clear(&stream);
        vorbis_block_clear(&block);
        vorbis_dsp_clear(&encoder);
        vorbis_comment_clear(&comment);
        vorbis_info_clear(&info);
    }
    VorbisWriter(const VorbisWriter&) = delete;

    // Where the next samples of each channel go, before Add.
    float** RoomFor(int samples) { return vorbis_analysis_buffer(&encoder, samples); }
    void Add(int samples) {
        vorbis_analysis_wrote(&encoder, samples);
        ogg_packet packet;
        // The encoder holds samples back until they fill a block, so one call can yield no block
        // or several.
        while (vorbis_analysis_blockout(&encoder, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            while (vorbis_bitrate_flushpacket(&encoder, &packet)) ogg_stream_packetin(&stream, &packet);
        }
        // This takes only pages that are full, until the last packet is in; then it gives the rest
        // as well.
        AddPages(ogg_stream_pageout);
    }
    std::string Finish() {
        Add(0); // which means the end
        // The content is moved out, so a second call wouldn't return it again.
        return std::move(file);
    }

private:
    void AddPages(int (*take)(ogg_stream_state*, ogg_page*)) {
        ogg_page page;
        // The page points into the stream's own memory, so its bytes are copied before the next
        // one is taken.
        while (take(&stream, &page)) {
            file.append(reinterpret_cast<char*>(page.header), std::size_t(page.header_len));
            file.append(reinterpret_cast<char*>(page.body), std::size_t(page.body_len));
        }
    }

    vorbis_info info;
    vorbis_comment comment;
    vorbis_dsp_state encoder;
    vorbis_block block;
    ogg_stream_state stream;
    std::string file;
};

}

std::string Tone(double seconds, int channels) {
    constexpr int kPart = 1024; // samples that are encoded at once
    VorbisWriter writer(channels);
    // Rounded down to whole samples: half a second has 11025.
    const int count = int(seconds * kToneRate);
    for (int done = 0; done < count; done += kPart) {
        // The last part may be smaller: 11025 samples are ten parts of 1024 and one of 785.
        const int part = std::min(kPart, count - done);
        float** samples = writer.RoomFor(part);
        // All channels get the same wave. Its phase counts from the start of the tone, so there is
        // no jump between two parts.
        for (int channel = 0; channel < channels; channel++)
            for (int i = 0; i < part; i++) samples[channel][i] = 0.5f * std::sin(float(done + i) * 0.1f);
        writer.Add(part);
    }
    return writer.Finish();
}
