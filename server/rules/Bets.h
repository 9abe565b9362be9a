// Bets: matches for which both players put in the lower of their bets. The winner takes all.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

// Gives the caller what the match brings: nothing, the own coins back, or those of both. Returns how many.
std::int64_t PayBet(Visit& visit, const MatchPlan& plan, const MatchResultResponseData& result);
std::int64_t WonInBets(Visit& visit); // coins, ever

// Which part of what players can win from sparring partners a day (MostInBets) this one has won.
double TakenFromPartners(Visit& visit, PlayerId player);
// What a partner bets: as much, or less when little of that is left.
std::int64_t BetOfPartner(Visit& visit, PlayerId player, std::int64_t playersBet);

}
