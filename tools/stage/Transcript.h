// What a player reads, sees and hears on the way, as a text that can be compared with an earlier one.
#pragma once
#include "engine/base/Event.h"

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

class Transcript {
public:
    explicit Transcript(const std::filesystem::path& file); // no path: none is written
    void Begin(const std::string& chapter);                 // which doesn't build on what was before
    void Add(const std::string& moment); // what is new on the screen, and what was heard since the last one

private:
    std::ofstream file;
    std::string sounds;
    std::vector<std::string> before; // what was seen, in lines
    engine::Connection hears;
};
