// What players say to each other after a match, and the next one that both may want.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

struct KeptFarewell { // after the latest match, for a server that begins anew meanwhile
    static constexpr const char* kTopic = "talk";
    MatchPlan match;
    bool hasLeft = false, wantsAgain = false;
    std::optional<MatchPlan> again; // what both have agreed on
    FIELDS(match, hasLeft, wantsAgain, again)
};

void BeginFarewell(Store& store, const MatchPlan& match, PlayerId gone = 0); // gone: won't see the result
// The next match is arranged as before if the server has begun anew since.
void RecallRematch(Store& store, PlayerId player, const std::string& match);

}
