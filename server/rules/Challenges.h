// Players who ask each other to play: friends, or members of the same club.
//
// A challenge is Open until the other player answers: Accepted or Refused, or Busy if they play meanwhile.
// The challenger's game asks again and again what has become of it, and may cancel it. The other one hears of
// it by the next heartbeat. Once it is accepted, the match is in `Lobby::arranged` until both have come to
// it.
//
// All that is in the lobby, where changes stay even if the reply is an error: most codes just tell the state.
#pragma once
#include "server/rules/Clubs.h"

namespace game::server {

// Who waits for the caller's answer. The game asks its player now, so that the time to answer begins.
std::vector<ChallengerInfo> ChallengersOf(Visit& visit, ChallengeType type);

// Plans a match between the caller and this player, and waits for both. `club`: whose members hear of it.
MatchPlan Arrange(Visit& visit, PlayerId opponent, ClubId club);
// The caller doesn't come to a match that was arranged, or leaves it if it has begun in this moment.
void CallOffArranged(Visit& visit, const std::string& match);

}
