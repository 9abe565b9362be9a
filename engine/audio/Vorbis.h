// Decodes the package's sounds.
#pragma once
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace engine {

// Reads an Ogg Vorbis file in memory, which must outlive it. Throws when it is none.
class VorbisReader {
public:
    explicit VorbisReader(std::string_view file);
    ~VorbisReader();

    int Channels() const { return channels; } // 1 or 2
    int Rate() const { return rate; }
    double Seconds() const { return seconds; }

    // Appends up to `count` samples, those of the channels interleaved. False at the end.
    bool Read(std::vector<std::int16_t>& samples, std::size_t count);
    void Rewind();

private:
    struct State;
    std::unique_ptr<State> state;
    int channels = 0, rate = 0;
    double seconds = 0;
};

}
