#include "tools/assetbuild/Sound.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <stdexcept>

namespace {

// How a WAV file begins; its values follow.
struct Header {
    char riff[4] = {'R', 'I', 'F', 'F'};
    std::uint32_t size = 0;
    char kind[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    std::uint32_t formatSize = 16;
    std::uint16_t format = 1, channels = 1;
    std::uint32_t rate = Sound::kRate, bytesPerSecond = 0;
    std::uint16_t frameBytes = 0, bits = 16;
    char data[4] = {'d', 'a', 't', 'a'};
    std::uint32_t dataSize = 0;
};
static_assert(sizeof(Header) == 44);

}

void Sound::FoldAfter(double seconds) {
    const std::size_t length = std::size_t(seconds * kRate) * channels;
    if (length == 0) throw std::runtime_error("empty loop");
    for (std::size_t i = length; i < values.size(); i++) values[i % length] += values[i];
    values.resize(length);
}

void Sound::TrimEnd(float silence) {
    constexpr std::size_t kFade = kRate / 20;
    const auto last =
        std::find_if(values.rbegin(), values.rend(), [=](float v) { return std::fabs(v) > silence; });
    values.resize(std::size_t(values.rend() - last) / channels * channels);
    for (std::size_t i = 0; i < std::min(kFade, values.size()); i++)
        values[values.size() - 1 - i] *= float(i) / kFade;
}

void Sound::Level(float peak) {
    float loudest = 1e-9f; // more than 0, by which silence can't be divided
    for (float value : values) loudest = std::max(loudest, std::fabs(value));
    constexpr float kDrive = 1.6f; // raises soft parts
    for (float& value : values) value = std::tanh(kDrive * value / loudest) / std::tanh(kDrive) * peak;
}

Sound ReadWav(const std::string& path) {
    std::ifstream in(path, std::ios::binary);
    Header header;
    in.read(reinterpret_cast<char*>(&header), sizeof header);
    if (!in || std::memcmp(header.data, "data", 4) || header.bits != 16 || header.rate != Sound::kRate ||
        header.channels == 0 || header.dataSize > std::filesystem::file_size(path) - sizeof header)
        throw std::runtime_error(path + " isn't a 16-bit sound at the game's rate");
    std::vector<std::int16_t> raw(header.dataSize / 2);
    in.read(reinterpret_cast<char*>(raw.data()), std::streamsize(raw.size() * 2));
    Sound sound{header.channels};
    for (std::int16_t value : raw) sound.values.push_back(float(value) / 32768);
    return sound;
}

void WriteWav(const std::string& path, const Sound& sound) {
    Header header;
    header.channels = std::uint16_t(sound.channels);
    header.frameBytes = std::uint16_t(2 * sound.channels);
    header.bytesPerSecond = std::uint32_t(header.frameBytes * Sound::kRate);
    header.dataSize = std::uint32_t(sound.values.size() * 2);
    header.size = header.dataSize + 36;
    std::vector<std::int16_t> raw;
    for (float value : sound.values) raw.push_back(std::int16_t(std::clamp(value, -1.f, 1.f) * 32767));
    std::ofstream out(path, std::ios::binary);
    out.write(reinterpret_cast<const char*>(&header), sizeof header);
    out.write(reinterpret_cast<const char*>(raw.data()), std::streamsize(raw.size() * 2));
    if (!out.flush()) throw std::runtime_error(path + " cannot be written");
}
