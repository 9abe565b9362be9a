// What goes wrong in the middle of a match.
#pragma once
#include "tools/src/match/Table.h"

#include <optional>
#include <string_view>

void CutConnections(); // as when the network fails: whatever this process has open ends

struct Break {
    // The connection; the server, at once or for a minute; the player looks away for a minute, with or
    // without losing the connection; this game; its player.
    enum What { Cut, Restart, Gone, Away, Lost, Quit, Leave };
    enum Moment { Search, Aim, Release, Roll, Watch, End, Again };
    What what{};
    Moment when{};

    static std::optional<Break> Parse(std::string_view text); // "cut@aim"
};

void Expect(const Break& next, SharedTable& table); // once, and not in the first round
void AnswerRetry();                                 // whenever the game asks from now on
