// How two players who know each other come to a match: one challenges the other. Each function ends when the
// challenge has been accepted; false when something didn't come.
#pragma once
#include "tools/src/match/Table.h"
#include "tools/stage/Stage.h"

// They become friends first. The first player (side 0) withdraws a challenge before the one that counts.
bool ChallengeAsFriends(Stage& stage, SharedTable& table, int side);
// They greet each other in the chat of the club that both are in.
bool ChallengeInClub(Stage& stage, SharedTable& table, int side);
// From the result of a match against a sparring partner, who becomes a friend.
bool ChallengePartner(Stage& stage);
