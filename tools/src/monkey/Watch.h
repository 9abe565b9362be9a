// Notices what must never happen: faults in the log, and screens with no way on.
#pragma once
#include "engine/base/Event.h"

#include <set>
#include <string>

class Watch {
public:
    Watch();
    ~Watch();

    // What is done next: told with the fault that follows, also when the program crashes.
    void Note(const std::string& action);

    bool tells = false; // each action

    // After each action: what can be touched, if anything.
    void Look(const std::string& screen, bool hasWay);
    bool Doubts() const;  // something may be stuck: a restart would hide it
    bool isStuck = false; // no way on was found
    // Code that a restart came in the middle of may find its things gone, until the frame has ended.
    std::int64_t restartFrame = -1;

    bool isConnectionPoor = false; // then its errors are no fault
    void Report() const;

    int Faults() const { return int(told.size()); } // of different kinds
    int Throws() const { return throws; }
    double Spent() const { return now; } // seconds with the game
    void Tell(const std::string& fault); // once each

private:
    std::set<std::string> told;
    std::size_t sum = 0; // of all that was noted: equal runs have the same
    int throws = 0;
    std::string lastScreen;
    double start = 0, looked = 0;                           // by the real-time clock
    double waited = 0;                                      // behind the panel that says so
    double now = 0, touchable = 0, changed = 0, played = 0; // spent with the game, when it last was so
    engine::Connection thrown, turned;
};
