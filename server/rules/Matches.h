// How players enter matches. MatchServer.h plays them, or HttpMatches.h over HTTP; MatchResults.h has what
// they bring.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/MatchFrames.h"
#include "server/rules/Cups.h"
#include "server/store/Visit.h"

namespace game::server {

// The ladder's halls: the rating that the bar of each shows, and whether it is open.
std::vector<EloScene> HallsOf(Visit& visit, PlayerId player);

// The kind of match for which a player searches an opponent.
struct MatchWish {
    EMatchType type{};
    int hall = 0;                  // one of the ladder's
    CupMatch cup = {};             // the next match of the player's run
    std::int64_t bet = 0;          // in coins
    std::int64_t mostToPeople = 0; // coins that may still be lost to people today
    bool isPartner = false;        // a sparring partner, who may bet less
    bool isOverHttp = false;

    bool Suits(const MatchWish& other) const;
    std::int64_t StakeAgainst(const MatchWish& other) const; // each player's bet
};
MatchWish WishOf(Store& store, PlayerId player, const MatchSearchRequestData& search);
std::int64_t LowestBet(const Visit& visit);
EErrorCode MayEnter(Store& store, PlayerId player, const MatchWish& wish);
// Takes the hall's fee, or the lower of both bets, from both players, and stores the match. MayEnter must
// just have said that both can pay.
MatchPlan EnterMatch(Store& store, PlayerId one, const MatchWish& wish, PlayerId other,
                     const MatchWish& theirs);
void CallOff(Store& store, const MatchPlan& plan); // for a match that can't go on: both get their fee back

MatchPlan PlanChallenge(Visit& visit, PlayerId one, PlayerId other);
MatchResponse MatchOf(Visit& visit, const MatchPlan& plan, PlayerId player); // as this player sees it

}
