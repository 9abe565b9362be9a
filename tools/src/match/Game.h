// One of the games of a match, with its scripted player. Each has a process of its own.
#pragma once
#include "engine/platform/Offscreen.h"
#include "tools/src/match/Breaks.h"
#include "tools/src/match/Meetings.h"

#include <filesystem>

struct GameOptions {
    std::filesystem::path folder; // for pictures
    engine::Offscreen::Size size;
    Meeting meeting{};
    bool playsAgain = false;      // a second match follows
    bool losesConnection = false; // in the middle of its second turn
    std::optional<Break> breaks;  // what goes wrong in this game
    bool mayMissTurns = false;    // something goes wrong in some game, and this one answers "retry" by itself
    bool isLive = false;          // no faster than a clock
    bool filmsThrows = false;
    int framesAPicture = 0; // of a film of all; 0: there is none
};

// Plays from the lobby to the result, and writes down there what it shows. It never runs far ahead of the
// other game. False, and the end of its log is printed, when it got stuck.
bool PlayMatch(SharedTable& table, int side, const GameOptions& options);
