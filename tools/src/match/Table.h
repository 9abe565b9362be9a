// What the processes of a match tell each other: one with the server, and one for each game. It lies in
// memory that they share, so it holds no pointers.
#pragma once
#include "tools/src/match/MatchTiming.h"

#include <algorithm>
#include <array>
#include <atomic>

// A throw, and the scores after it, as one game has shown them.
struct SeenThrow {
    int isLocal = 0; // 1: by the player of this game
    int replay = 0, round = 0, throwIndex = 0;
    int pins = 0; // that have fallen, a bit for each
    int localTotal = 0, remoteTotal = 0;
    bool operator==(const SeenThrow&) const = default;

    SeenThrow FromOtherSide() const {
        SeenThrow there = *this;
        there.isLocal = 1 - isLocal;
        std::swap(there.localTotal, there.remoteTotal);
        return there;
    }
};

// What one game tells.
struct GameSide {
    std::atomic<double> time = 0;      // seconds that it has played; without end once it has ended
    std::atomic<bool> isKnown = false; // `device` is there
    char device[80] = "";
    std::atomic<int> player = 0;        // the number by which others find the player; 0 until it is known
    std::atomic<bool> isInChat = false; // of the club
    std::atomic<int> throwCount = 0;

    // ---- only read by others once the game has ended
    std::array<SeenThrow, 200> throws; // more than any match has
    MatchTiming timing;
    float furthestOutside = 0; // see Framing
};

struct SharedTable {
    static_assert(std::atomic<double>::is_always_lock_free, "a lock would hold for one process only");
    GameSide games[2];

    // ---- the server
    std::atomic<bool> isOpen = false; // `address` is there
    char address[80] = "";
    std::atomic<int> restarts = 0;       // that the games have asked for
    std::atomic<double> closedUntil = 0; // by Time: when it may start again

    // How far the players are who become friends first. One asks and challenges, the other one accepts:
    // after a first challenge, which is withdrawn, they are Friends again.
    enum Friendship { Strangers, Asked, Friends, Challenged, Withdrawn };
    std::atomic<Friendship> friendship = Strangers;

    double Time() const { return std::min<double>(games[0].time, games[1].time); } // what both have played
    static SharedTable& Share(); // with all processes that this one starts from now on
};
