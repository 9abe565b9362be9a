#pragma once
#include "engine/platform/Offscreen.h"
#include "tools/src/match/Table.h"

struct MatchOptions {
    std::filesystem::path folder; // for pictures
    engine::Offscreen::Size size;
    bool cuts = false; // its connection, in the middle of a turn
};

// Plays from the lobby to the result. It never runs far ahead of the other game. False: it got stuck.
bool PlayMatch(SharedTable& table, int side, const MatchOptions& options);
