// finish-music ABC PLAYED.wav OUTPUT.wav: sets loudness and end of a piece that the synthesizer has played.
// "% loop BEATS" in ABC, its notation, repeats it without a seam after so many beats; else it is a fanfare.
#include "tools/assetbuild/Program.h"
#include "tools/assetbuild/Sound.h"

#include <cstdio>

namespace {

struct Timing {
    double loopBeats = 0; // 0: a fanfare
    double beatsPerMinute = 0;
};

Timing ReadTiming(const std::string& abcFile) {
    Timing timing;
    ForEachLine(abcFile, [&](const std::string& line) { // what it doesn't have, sscanf leaves as it is
        std::sscanf(line.c_str(), "%% loop %lf", &timing.loopBeats);
        std::sscanf(line.c_str(), "Q:1/4=%lf", &timing.beatsPerMinute);
    });
    if (timing.loopBeats > 0 && !timing.beatsPerMinute) throw std::runtime_error("No \"Q:1/4=\"");
    return timing;
}

void Finish(Sound& sound, const Timing& timing) {
    constexpr float kMusicPeak = 0.5f;
    constexpr float kFanfarePeak = 0.45f;        // is enough, as the music makes way for it
    constexpr float kFanfareSilentBelow = 0.07f; // then the music goes on
    if (timing.loopBeats > 0) {
        sound.FoldAfter(timing.loopBeats * 60 / timing.beatsPerMinute);
        sound.Level(kMusicPeak);
    } else {
        sound.Level(kFanfarePeak);
        sound.TrimEnd(kFanfareSilentBelow);
    }
}

}

int main(int count, char** arguments) {
    return RunProgram("finish-music ABC PLAYED.wav OUTPUT.wav", count, arguments, [&] {
        Sound sound = ReadWav(arguments[2]);
        Finish(sound, ReadTiming(arguments[1]));
        WriteWav(arguments[3], sound);
    });
}
