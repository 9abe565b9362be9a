// What two players say to each other after a match: emojis, and whether they want a rematch. Once both do, it
// waits in Lobby::arranged until they have come to it.
//
// The farewell is in Lobby::farewells for a while. Each player's records repeat it, for a server that begins
// anew meanwhile.
#pragma once
#include "common/records/Envelopes.h"
#include "server/store/Visit.h"

namespace game::server {

// A player's side of the farewell after the latest match.
struct KeptFarewell {
    static constexpr const char* kTopic = "talk";
    MatchPlan match;
    bool hasLeft = false, wantsAgain = false;
    std::optional<MatchPlan> again; // the rematch that both have agreed on
    FIELDS(match, hasLeft, wantsAgain, again)
};

// Call it when a match has ended; for one over HTTP when it begins, since its players send emojis this way
// during the match, too. `gone`: a player who won't see the result; 0: both will.
void BeginFarewell(Store& store, const MatchPlan& match, PlayerId gone = 0);

// The caller wants a rematch. Once both do, it is arranged.
ServerMsg<ChallengeResponse> AskForRematch(Visit& visit, const std::string& match);
// Call it before a rematch is looked up in Lobby::arranged: if the server has begun anew since the two have
// agreed on it, this arranges it again.
void RecallRematch(Store& store, PlayerId player, const std::string& rematch);

}
