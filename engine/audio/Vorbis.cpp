#include "engine/audio/Vorbis.h"

#include <cstring>
#include <stdexcept>
#include <vorbis/vorbisfile.h>

namespace engine {

// The file as the library reads it, by functions like those of stdio.
struct VorbisReader::State {
    std::string_view file;
    std::size_t position = 0;
    OggVorbis_File vorbis{};

    static std::size_t Read(void* out, std::size_t size, std::size_t count, void* source) {
        auto& self = *static_cast<State*>(source);
        const std::size_t bytes = std::min(size * count, self.file.size() - self.position);
        std::memcpy(out, self.file.data() + self.position, bytes);
        self.position += bytes;
        return bytes / size;
    }
    static int Seek(void* source, ogg_int64_t offset, int from) {
        auto& self = *static_cast<State*>(source);
        ogg_int64_t place = offset;
        if (from == SEEK_CUR) place += ogg_int64_t(self.position);
        if (from == SEEK_END) place += ogg_int64_t(self.file.size());
        if (place < 0 || place > ogg_int64_t(self.file.size())) return -1;
        self.position = std::size_t(place);
        return 0;
    }
    static long Tell(void* source) { return long(static_cast<State*>(source)->position); }
};

VorbisReader::VorbisReader(std::string_view file) : state(std::make_unique<State>(State{file})) {
    const ov_callbacks functions{State::Read, State::Seek, nullptr, State::Tell};
    if (ov_open_callbacks(state.get(), &state->vorbis, nullptr, 0, functions) != 0)
        throw std::runtime_error("not an Ogg Vorbis file");
    const vorbis_info* info = ov_info(&state->vorbis, -1);
    channels = info->channels;
    rate = int(info->rate);
    seconds = std::max(0., ov_time_total(&state->vorbis, -1));
    if (channels < 1 || channels > 2) {
        ov_clear(&state->vorbis);
        throw std::runtime_error("sounds have one or two channels");
    }
}

VorbisReader::~VorbisReader() { ov_clear(&state->vorbis); }

bool VorbisReader::Read(std::vector<std::int16_t>& samples, std::size_t count) {
    std::size_t used = samples.size();
    const std::size_t end = used + count;
    samples.resize(end);
    while (used < end) {
        constexpr int kLittleEndian = 0, kBytesOfSample = 2, kSigned = 1;
        const std::size_t room = std::min<std::size_t>((end - used) * sizeof samples[0], 1 << 16);
        int section = 0;
        const long bytes = ov_read(&state->vorbis, reinterpret_cast<char*>(&samples[used]), int(room),
                                   kLittleEndian, kBytesOfSample, kSigned, &section);
        if (bytes == OV_HOLE) continue; // damage is skipped
        if (bytes <= 0) break;
        used += std::size_t(bytes) / sizeof samples[0];
    }
    samples.resize(used);
    return used == end;
}

void VorbisReader::Rewind() { ov_pcm_seek(&state->vorbis, 0); }

}
