// What goes wrong in the middle of a match, for --break and --cut.
#pragma once
#include "tools/src/match/Table.h"

#include <optional>
#include <string_view>

struct Break {
    enum What {
        Cut,     // the game loses its connection
        Restart, // of the server, at once
        Gone,    // the server is closed for a minute
        Away,    // the player looks away for a minute
        Lost,    // the same, and the connection is lost
        Quit,    // the game ends
        Leave,   // the player leaves by the menu
    };
    // Aim, Release and Roll come in the player's turn, Watch in the opponent's, End after the last throw, and
    // Again once the player wants a second match.
    enum Moment { Search, Aim, Release, Roll, Watch, End, Again };
    What what{};
    Moment when{};

    bool EndsMatchForPlayer() const { return what == Quit || what == Leave; }
    static std::optional<Break> Parse(std::string_view text); // "cut@aim"
};

// Lets it happen in this game, once. Breaks of a match wait for its second round.
void ExpectBreak(const Break& next, SharedTable& table);
void CutConnections();    // ends all that this process has open, as when the network fails
void AlwaysAnswerRetry(); // whenever the game asks, from now on
