// A sound that AudioSources play. Only for the files of this folder; others know it as a pointer.
#pragma once
#include "engine/audio/Vorbis.h"

#include <AL/al.h>
#include <atomic>
#include <filesystem>
#include <string>
#include <vector>

namespace engine {

// The audio thread decodes it, then it is constant.
class AudioClip {
public:
    // The second is the sound file's content, or where it is still to be read.
    AudioClip(std::string name, std::string file) : name(std::move(name)), file(std::move(file)) {}
    AudioClip(std::string name, std::filesystem::path path) : name(std::move(name)), path(std::move(path)) {}
    ~AudioClip();
    AudioClip(const AudioClip&) = delete;

    void Decode();
    bool IsReady() const { return isReady; }

    // ---- once it is ready
    bool IsLong() const { return isLong; }         // it is decoded while it plays
    ALuint Buffer() const { return buffer; }       // of a short one; 0 when it can't be read
    std::string_view File() const { return file; } // of a long one

private:
    const std::string name;
    const std::filesystem::path path; // where `file` is still to be read
    std::string file;
    ALuint buffer = 0;
    bool isLong = false;
    std::atomic<bool> isReady = false;
};

// Puts samples that the reader has given into an OpenAL buffer.
void FillBuffer(ALuint buffer, const VorbisReader& reader, const std::vector<std::int16_t>& samples);

}
