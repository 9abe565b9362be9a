// What the processes of a match tell each other: one server, two games. It lies in memory that they share.
#pragma once
#include "tools/src/match/Seconds.h"

#include <array>
#include <atomic>

// A throw, and the scores after it, as one game has shown them.
struct SeenThrow {
    int isLocal = 0, replay = 0, round = 0, throwIndex = 0;
    int pins = 0; // a mask
    int localTotal = 0, remoteTotal = 0;
    bool operator==(const SeenThrow&) const = default;

    SeenThrow FromOtherSide() const {
        return {1 - isLocal, replay, round, throwIndex, pins, remoteTotal, localTotal};
    }
};

struct GameSide {
    std::atomic<double> time = 0; // that it has played
    std::atomic<bool> isKnown = false;
    char device[80] = "";
    std::atomic<int> player = 0; // the number by which others find them
    std::atomic<int> count = 0;
    std::array<SeenThrow, 200> throws;
    Seconds seconds;
    float outside = 0; // the most that standing pins were out of the picture, in parts of it
};

struct SharedTable {
    GameSide games[2];
    std::atomic<bool> isOpen = false; // the server, there:
    char address[80] = "";
    std::atomic<int> restarts = 0;       // that the games want of it
    std::atomic<double> closedUntil = 0; // after the last one
    enum Friendship { Strangers, Asked, Friends, Challenged, Withdrawn };
    std::atomic<Friendship> friendship = Strangers;

    double Time() const { return std::min<double>(games[0].time, games[1].time); }
    static SharedTable* Share(); // with all processes that this one starts from now on
};
