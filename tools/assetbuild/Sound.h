// Sound in memory, 44,100 values a second, and as WAV files.
#pragma once
#include <string>
#include <vector>

struct Sound {
    static constexpr int kRate = 44100;
    int channels = 1;
    std::vector<float> values; // the channels in turn

    // What sounds after `seconds` comes in at the start, so that it repeats without a seam.
    void FoldAfter(double seconds);
    // Ends where it stays below this.
    void TrimEnd(float silence = 0.004f);
    // Softly limited, with its loudest value at `peak`.
    void Level(float peak);
};

Sound ReadWav(const std::string& path); // 16 bits; throws std::runtime_error
void WriteWav(const std::string& path, const Sound& sound);
