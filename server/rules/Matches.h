// Matches: how players enter them, and what they bring. MatchServer.h plays them, or HttpMatches.h over HTTP.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/MatchFrames.h"
#include "common/rules/MatchProgress.h"
#include "server/rules/Cups.h"
#include "server/rules/FairPlay.h"
#include "server/store/Visit.h"

namespace game::server {

// ---- entering a match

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

    bool Suits(const MatchWish& other) const;
    std::int64_t StakeAgainst(const MatchWish& other) const; // each player's bet
};
MatchWish WishOf(Store& store, PlayerId player, const MatchSearchRequestData& search);
EErrorCode MayEnter(Store& store, PlayerId player, const MatchWish& wish);
// Takes the hall's fee, or the lower of both bets, from both players, and stores the match.
MatchPlan EnterMatch(Store& store, PlayerId one, const MatchWish& wish, PlayerId other,
                     const MatchWish& theirs);
void CallOff(Store& store, const MatchPlan& plan); // for a match that can't go on: both get their fee back

MatchPlan PlanChallenge(Visit& visit, PlayerId one, PlayerId other);
MatchResponse MatchOf(Visit& visit, const MatchPlan& plan, PlayerId player); // as this player sees it

// ---- what matches bring, in MatchResults.cpp

constexpr int kSettledAtOnce = 5; // by the servers' own steps, since everybody waits for each
// Updates ratings and gives prizes, once for each match. Returns what both players are told.
std::array<MatchEndResponseData, 2> SettleMatch(Store& store, const MatchPlan& plan,
                                                const MatchOutcome& outcome, const MatchProgress& progress);
// The result of the player's latest match; nothing when `matchId` is another one.
std::optional<MatchResultResponseData> ResultOf(Visit& visit, const std::string& matchId);
std::int64_t WonInBets(Visit& visit); // coins, ever

// What sparring partners have lost in bets to the player today, as a share of the most.
double TakenFromPartners(Visit& visit, PlayerId player);
std::int64_t BetOfPartner(Visit& visit, PlayerId player, std::int64_t theirs); // against a bet of `theirs`
// How many matches the player has lost to sparring partners in this hall, less those that wins make up for.
int BehindPartners(Visit& visit, PlayerId player, int hall);

}
