// What a player does in the window of a match's result.
#pragma once
#include "tools/src/match/Meetings.h"

// Opens the winner's cards, which has to be done before anything else there. Nothing for the loser.
void OpenCards(Stage& stage);
// Looks at what is special after a match of this kind. False when something isn't as it should be.
bool SeeResultOf(Stage& stage, int side, Meeting meeting);
