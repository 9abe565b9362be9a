// What matches begin with and what they bring.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/MatchFrames.h"
#include "common/rules/MatchProgress.h"
#include "server/rules/Cups.h"
#include "server/store/Visit.h"

namespace game::server {

// The ladder's halls: what each player has won there, and whether it is open to them.
std::vector<EloScene> HallsOf(Visit& visit, PlayerId player);
int LadderLevel(Visit& visit, PlayerId player);                // from 1
std::vector<PlayerId> MetToday(Visit& visit, PlayerId player); // not in challenges, the latest last
// On the ladder, the same two do so a few times a day; friends can challenge each other as often as they
// like.
bool MayMeet(Store& store, PlayerId one, PlayerId other);

// What somebody looks for an opponent for.
struct MatchWish {
    EMatchType type{};
    int hall = 0;           // of the ladder
    CupMatch cup = {};      // the next one of the player's run
    std::int64_t bet = 0;   // in coins
    bool isPartner = false; // somebody who only spars, and may put in less

    bool Suits(const MatchWish& other) const;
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

struct MatchOutcome {
    std::optional<int> winner; // none: it never began, and all stays as it was
    bool isEarned = true;      // else the winner only gets the fee back
    bool isPlayed = true;      // else bets go back to both
    bool loserKnew = true;     // of the match; else it loses nothing
    bool isLoserAway = false;  // and hears of it by mail
};
// Ratings and prizes for both, once for each match; how its players hear of them.
std::array<MatchResultResponseData, 2>
SettleMatch(Store& store, const MatchPlan& plan, const MatchOutcome& outcome, const MatchProgress& progress);
// Of the player's latest match, if that is the one.
std::optional<MatchResultResponseData> ResultOf(Visit& visit, const std::string& matchId);

}
