// Notices what must never happen while the monkey plays: faults in the log, crashes, and screens with no
// way on. It prints each with what was done before.
#pragma once
#include "engine/base/Event.h"

#include <set>
#include <string>

class Watch {
public:
    Watch();
    ~Watch();

    // Call it before each action. The last ones are printed with the fault that follows, also when the
    // program crashes.
    void Note(const std::string& action);
    bool tells = false; // prints each action

    // Call it after each action. `screen`: the names of all that can be touched. `hasWay`: there is
    // anything.
    void Look(const std::string& screen, bool hasWay);
    bool Doubts() const;  // something may be stuck, and a restart would hide it
    bool isStuck = false; // no way on was found; whoever restarts the game resets it

    void Tell(const std::string& fault); // prints it, but each kind only once
    bool isConnectionPoor = false;       // then errors of the connection are no fault
    // The frame of the last restart: code that it came in the middle of may find its things gone until the
    // frame's end.
    std::int64_t restartFrame = -1;

    int Faults() const { return int(told.size()); } // of different kinds
    int Throws() const { return throws; }
    double Spent() const { return now; } // seconds with the game
    void Report() const;                 // prints these numbers

private:
    std::set<std::string> told; // kinds of faults
    std::size_t sum = 0;        // of all that was noted: equal runs have the same
    int throws = 0;
    std::string lastScreen;
    double start = 0, looked = 0; // when it began, and the last Look; on the real-time clock
    // Seconds spent with the game, without those that the monkey has looked away:
    double now = 0;                                // so far
    double touchable = 0, changed = 0, played = 0; // when it was last so
    double waited = 0;                             // in one piece, behind the panel that says so
    engine::Connection thrown, turned;
};
