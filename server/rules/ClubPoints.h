// The points that clubs earn in a season, their rank by these, and what the rank is worth to members.
#pragma once
#include "common/records/Envelopes.h"
#include "common/records/RankRecords.h"
#include "server/rules/Clubs.h"

namespace game::server {

// ---- the rank, and what it is worth

int PointsOf(Visit& visit, ClubId club, int season);
RankData ClubRanking(Visit& visit);
int RankOf(Visit& visit, ClubId club);                     // 1, the best, to 5
const ClubBuffData* ClubBuffOf(Visit& visit, ClubId club); // what members get for the rank; null: nothing
int AttributeAddOf(Visit& visit, PlayerId player); // points that the club adds to all attributes of balls

// ---- earning points

void Earn(Visit& visit, PlayerId player, int points);
// Sparring partners earn nothing in matches with players. This raises what they have earned in this season,
// as if in matches with others, to `soFar`.
void EarnElsewhere(Visit& visit, PlayerId partner, int soFar);
// The player at `seat` has won the match: gives the club points for it, and returns them.
int CountForClub(Visit& visit, const MatchPlan& plan, int seat);

// ---- the reward for a season

void GiveMissedClubAwards(Visit& visit); // of seasons before the last one
int ClubAwardStatus(Visit& visit);       // 1: last season's reward waits; else 0
ServerMsg<ClubRankAwardResponse> TakeClubAward(Visit& visit, const ClubRankAwardRequest& request);

}
