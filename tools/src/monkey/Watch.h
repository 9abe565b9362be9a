// Notices what must never happen while the monkey plays: faults in the log, crashes, and screens with no
// way on. It prints each with what was done before. There is one in the program.
#pragma once
#include "engine/base/Event.h"

#include <set>
#include <string>

class Watch {
public:
    Watch();
    ~Watch();

    bool tells = false;            // prints each action
    bool isConnectionPoor = false; // errors of the connection are no fault

    // ---- while it plays
    // Call it before each action. The last ones are printed with the fault that follows, also when the
    // program crashes.
    void Note(const std::string& action);
    void NoteRestart(); // in place of Note, before the game restarts
    // Call it after each action. `screen`: the names of all that can be touched. `hasWay`: there is
    // anything. False when there has been no way on for too long, which is told: then restart the game.
    bool Look(const std::string& screen, bool hasWay);
    bool Doubts() const;                 // something may be stuck, and a restart would hide it
    void Tell(const std::string& fault); // prints it, but each kind only once

    // ---- how it went
    int Faults() const { return int(told.size()); } // of different kinds
    int Throws() const { return throws; }
    double Spent() const { return spent; } // seconds with the game
    void Report() const;                   // prints these numbers

private:
    void NoteProgress(const std::string& screen, bool hasWay, double seconds);

    std::set<std::string> told; // kinds of faults
    std::size_t sum = 0; // of all that was noted: equal runs have the same, since a stage sets the clock
    int throws = 0;
    // Code that a restart comes in the middle of may find its things gone until this frame's end.
    std::int64_t restartFrame = -1;
    std::string lastScreen;
    double start = 0, looked = 0; // when it began, and the last Look; on the real-time clock
    // Seconds spent with the game, without those that the monkey has looked away:
    double spent = 0;                                       // so far
    double lastTouchable = 0, lastChange = 0, lastTurn = 0; // by `spent`; the last waits while nobody plays
    double waited = 0;                                      // in one piece, behind the panel that says so
    engine::Connection thrown, turned;
};
