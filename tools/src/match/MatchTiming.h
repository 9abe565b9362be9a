// Where the seconds of a match go, from the player's tap on Play to the result. Each game measures its own,
// in the memory that all processes of the match share: nothing here may point elsewhere.
#pragma once
#include <array>

class MatchTiming {
public:
    void Begin() { isRunning = true; } // at the tap; the window of the result ends it
    void AddFrame(double seconds);
    void CountThrow(); // of the current match, which there must be, once its score is shown
    void Print(const char* game) const;

private:
    enum Part { Search, Meeting, Intro, Aim, Swing, Roll, Fall, Pause, PartCount }; // from Aim on, of a throw
    enum Thrower { Player, Opponent, ThrowerCount };
    struct Turn {
        int round = 0, throwIndex = 0;
        bool isLocal = false; // the player's own
        bool operator==(const Turn&) const = default;
        Thrower Whose() const { return isLocal ? Player : Opponent; }
    };
    static Turn CurrentTurn(); // only during a match
    Part CurrentPart() const;

    using Parts = std::array<double, PartCount>; // seconds
    std::array<Parts, ThrowerCount> spent{};     // what belongs to no throw is the player's
    std::array<int, ThrowerCount> throws{};
    Turn counted; // the last one of this match
    bool isRunning = false;
};
