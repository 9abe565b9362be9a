#include "engine/audio/AudioClip.h"

#include "engine/base/Files.h"
#include "engine/base/Guard.h"

namespace engine {

void FillBuffer(ALuint buffer, const VorbisReader& reader, const std::vector<std::int16_t>& samples) {
    const ALenum format = reader.Channels() == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16;
    alBufferData(buffer, format, samples.data(), ALsizei(samples.size() * sizeof samples[0]), reader.Rate());
}

AudioClip::~AudioClip() {
    if (buffer) alDeleteBuffers(1, &buffer);
}

void AudioClip::Decode() {
    constexpr double kLongestInMemory = 10; // seconds
    RunGuarded(name.c_str(), [this] {
        if (!path.empty()) file = ReadFile(path).value_or("");
        VorbisReader reader(file);
        isLong = reader.Seconds() > kLongestInMemory;
        if (isLong) return;
        std::vector<std::int16_t> samples; // all: a second more is asked for than there can be
        reader.Read(samples,
                    std::size_t(kLongestInMemory + 1) * std::size_t(reader.Rate() * reader.Channels()));
        alGenBuffers(1, &buffer);
        FillBuffer(buffer, reader, samples);
    });
    if (!isLong) file = {}; // it isn't needed any more, or is damaged
    isReady = true;
}

}
