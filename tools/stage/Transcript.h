// Writes down what a player reads, sees and hears, to be compared with an earlier run. After each moment come
// the lines that are new on the screen: where in percent of it, and what stands there.
//
//     touch MainPage /modes/play
//       50,81 "Choose a hall"
//       and 12 lines as before
#pragma once
#include "engine/base/Event.h"

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

class Transcript {
public:
    explicit Transcript(const std::filesystem::path& file); // an empty path: none is written
    void Begin(const std::string& chapter); // a heading; the next moment tells all that is seen
    void Add(const std::string& moment);    // with what was heard before it, and what is new on the screen

private:
    std::ofstream file;
    std::string sounds;              // since the last moment
    std::vector<std::string> before; // the lines of the last moment
    engine::Connection hears;
};
