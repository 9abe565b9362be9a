// Bets: matches for which both players have put in the same coins. The winner takes all.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

// Gives the caller what the match brings: nothing, the own coins back, or those of both. Returns how many.
std::int64_t PayBet(Visit& visit, const MatchPlan& plan, const MatchResultResponseData& result);
std::int64_t WonInBets(Visit& visit); // coins, ever

// What sparring partners have lost in bets to the player today, as a share of the most.
double TakenFromPartners(Visit& visit, PlayerId player);
std::int64_t BetOfPartner(Visit& visit, PlayerId player, std::int64_t theirs); // against a bet of `theirs`

}
