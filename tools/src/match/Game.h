#pragma once
#include "engine/platform/Offscreen.h"
#include "tools/src/match/Breaks.h"
#include "tools/stage/Stage.h"

struct MatchOptions {
    std::filesystem::path folder; // for pictures
    engine::Offscreen::Size size;
    bool cuts = false; // its connection, in the middle of a turn
    std::optional<Break> breaks = {};
    bool answers = false;   // "retry" by itself
    bool asFriends = false; // they become friends, and the first one challenges the other
};

// From the lobby to the moment when the challenge is accepted.
bool ChallengeAsFriends(Stage& stage, SharedTable& table, int side);

// Plays from the lobby to the result. It never runs far ahead of the other game. False: it got stuck.
bool PlayMatch(SharedTable& table, int side, const MatchOptions& options);
