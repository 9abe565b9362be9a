// Sounds in memory and as WAV files.
#pragma once
#include <string>
#include <vector>

struct Sound {
    static constexpr int kRate = 44100; // values a second, of each channel
    int channels = 1;
    std::vector<float> values; // from -1 to 1; those of the channels take turns

    // Cuts it at `seconds`. What sounds on after that begins it anew, so that it repeats without a seam.
    void FoldAfter(double seconds);
    // Fades out where it stays below this value.
    void TrimEnd(float silence = 0.004f);
    // Softly limits it, with its loudest value at `peak`.
    void Level(float peak);
};

Sound ReadWav(const std::string& path); // of 16 bits; throws std::runtime_error if it isn't
void WriteWav(const std::string& path, const Sound& sound);
