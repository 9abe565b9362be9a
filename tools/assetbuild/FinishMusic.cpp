// finish-music ABC PLAYED.wav OUTPUT.wav: sets the loudness. A line "% loop BEATS" in the notation makes the
// piece repeat without a seam after so many beats of its tempo (Q:1/4=...).
#include "tools/assetbuild/Sound.h"

#include <cstdio>
#include <fstream>
#include <iostream>

int main(int, char** arguments) try {
    double beats = 0, tempo = 120;
    std::ifstream notation(arguments[1]);
    for (std::string line; std::getline(notation, line);) {
        std::sscanf(line.c_str(), "%% loop %lf", &beats);
        std::sscanf(line.c_str(), "Q:1/4=%lf", &tempo);
    }
    Sound sound = ReadWav(arguments[2]);
    if (beats > 0) sound.FoldAfter(beats * 60 / tempo);
    sound.Level(beats > 0 ? 0.5f : 0.45f); // fanfares are louder than the music that makes way for them
    if (beats == 0) sound.TrimEnd(0.07f);  // then that music goes on
    WriteWav(arguments[3], sound);
} catch (const std::exception& error) {
    std::cerr << arguments[1] << ": " << error.what() << '\n';
    return 1;
}
