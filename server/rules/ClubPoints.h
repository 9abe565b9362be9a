// The points that clubs earn in a season, and what these are worth to members. By its points a club has a
// place in the season's ranking. By both it has a rank from 1, the best, to 5, as ClubBuffData lists them.
#pragma once
#include "common/records/RankRecords.h"
#include "server/rules/Clubs.h"

namespace game::server {

// ---- the rank, and what it is worth

int PointsOf(Visit& visit, ClubId club, int season);
RankData ClubRanking(Visit& visit);
void TakeFromRanking(Visit& visit, ClubId club); // closed clubs: their points may still bring a reward
int RankIn(Visit& visit, ClubId club, int season);
int RankOf(Visit& visit, ClubId club);                       // at present
const ClubBuffData* RowOfRank(const Visit& visit, int rank); // null: the table has nothing for it
const ClubBuffData* ClubBuffOf(Visit& visit, ClubId club);   // of its present rank
int AttributeAddOf(Visit& visit, PlayerId player); // points that the club adds to all attributes of balls

// ---- earning points

void Earn(Visit& visit, PlayerId player, int points);
// Sparring partners earn nothing in matches with players. This raises what they have earned in this season,
// as if in matches with others, to `soFar`.
void EarnElsewhere(Visit& visit, PlayerId partner, int soFar);
// The player at `seat` has won the match: gives the club points for it, and returns them.
int CountForClub(Visit& visit, const MatchPlan& plan, int seat);

}
