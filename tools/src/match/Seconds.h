// Where the seconds of a match go, from Play to the result. It lies in shared memory.
#pragma once
#include <array>

class Seconds {
public:
    void Begin() { isRunning = true; }
    void Look(double frame); // once a frame
    void CountThrow();       // the current one
    void Print(const char* game) const;

private:
    enum Part { Search, Meeting, Intro, Aim, Swing, Roll, Fall, Pause, PartCount };
    struct Turn {
        int round = 0, throwIndex = 0;
        bool isLocal = false;
        bool operator==(const Turn&) const = default;
    };
    static Turn Now();
    Part CurrentPart() const;

    using Parts = std::array<double, PartCount>;
    std::array<Parts, 2> spent{}; // in the player's throws and all else, and in the opponent's throws
    std::array<int, 2> throws{};
    Turn counted;
    bool isRunning = false;
};
