// Bets: matches for which both players have put in the same coins, the lower of their bets. The winner takes
// all.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

// Gives the caller what the match brings: nothing, the own coins back, or those of both. Returns how many.
std::int64_t PayBet(Visit& visit, const MatchPlan& plan, const MatchResultResponseData& result);
std::int64_t WonInBets(Visit& visit); // coins, ever

// Players can win only so much from sparring partners a day (MostInBets): which part of that they have won.
double TakenFromPartners(Visit& visit, PlayerId player);
// What a partner bets against the player: the same, or less when little of that is left.
std::int64_t BetOfPartner(Visit& visit, PlayerId player, std::int64_t playersBet);

}
