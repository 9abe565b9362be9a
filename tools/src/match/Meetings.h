// The ways in which a player comes to a match.
#pragma once
#include "tools/src/match/Table.h"
#include "tools/stage/Stage.h"

enum class Meeting {
    Search,
    Friends,      // they become friends, and the first one challenges the other, at the second attempt
    Club,         // they are in one, greet each other there, and the first one challenges the other
    Cup,          // both play for one
    Bet,          // with coins, that they see again afterwards
    Older,        // they search, and play, over HTTP
    PartnerAgain, // a sparring partner, who then becomes a friend and is challenged
};

// From the lobby until the match is found, or the challenge accepted. False when it doesn't come to that.
bool Meet(Stage& stage, SharedTable& table, int side, Meeting meeting);
// The same from the result of the last match, by its button for another one.
bool MeetAgain(Stage& stage, GameSide& mine, int side, Meeting meeting);
bool IsMatchFound();
