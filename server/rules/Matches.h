// What matches begin with and what they bring.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/MatchFrames.h"
#include "common/rules/MatchProgress.h"
#include "server/rules/Cups.h"
#include "server/rules/FairPlay.h"
#include "server/store/Visit.h"

namespace game::server {

// The ladder's halls: what each player has won there, and whether it is open to them.
std::vector<EloScene> HallsOf(Visit& visit, PlayerId player);
int LadderLevel(Visit& visit, PlayerId player); // from 1

// What somebody looks for an opponent for.
struct MatchWish {
    EMatchType type{};
    int hall = 0;                  // of the ladder
    CupMatch cup = {};             // the next one of the player's run
    std::int64_t bet = 0;          // in coins
    std::int64_t mostToPeople = 0; // that may be lost of them today
    bool isPartner = false;        // somebody who only spars, and may put in less

    bool Suits(const MatchWish& other) const;
    std::int64_t StakeAgainst(const MatchWish& other) const; // that both put in
};
MatchWish WishOf(Store& store, PlayerId player, const MatchSearchRequestData& search);
EErrorCode MayEnter(Store& store, PlayerId player, const MatchWish& wish);
// Both pay the hall's fee, or the lower of their bets, and the match is kept with it.
MatchPlan EnterMatch(Store& store, PlayerId one, const MatchWish& wish, PlayerId other,
                     const MatchWish& theirs);
// Sparring partners lose so much a day to a player; 1: all of it. The nearer, the better they play.
double TakenFromPartners(Visit& visit, PlayerId player);
std::int64_t BetOfPartner(Visit& visit, PlayerId player, std::int64_t theirs); // against the player's
void CallOff(Store& store, const MatchPlan& plan); // nobody can play it any more: they get their fee back

MatchPlan PlanChallenge(Visit& visit, PlayerId one, PlayerId other);
MatchResponse MatchOf(Visit& visit, const MatchPlan& plan, PlayerId player); // as this player sees it

// Ratings and prizes for both, once for each match; how its players hear of them.
std::array<MatchResultResponseData, 2>
SettleMatch(Store& store, const MatchPlan& plan, const MatchOutcome& outcome, const MatchProgress& progress);
// Of the player's latest match, if that is the one.
std::optional<MatchResultResponseData> ResultOf(Visit& visit, const std::string& matchId);

}
