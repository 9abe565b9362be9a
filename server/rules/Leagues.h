// Seasons of the ladder. Each league is divided into rooms of ten players, ordered by rating. A player gets
// a seat with the first ladder match of a season; sparring partners fill the other seats. At the end, the
// first three go up to the next league, and the last three down.
//
// Nothing runs when a season ends: rooms stay as they were, and players get their result at the next visit.
#pragma once
#include "common/records/RankRecords.h"
#include "common/records/SeasonRecords.h"
#include "common/tables/MatchTables.h"
#include "server/store/Visit.h"

namespace game::server {

// ---- leagues, numbered from 1, the lowest

int TopLeague(const Visit& visit);
const EloData& LeagueRow(const Visit& visit, int level);
int LowestRating(const Visit& visit, int level);
int LeagueByRating(const Visit& visit, int rating);
// In which the player has a seat. A few defeats below its edge don't cost that. New seasons need EndSeason
// first.
int LeagueLevel(Visit& visit, PlayerId player);
bool IsClassicLadder(const Visit& visit); // which has no seats, and lets nobody choose a hall
// The row of that league. In the classic ladder, the rating decides alone.
const EloData& OwnLeague(Visit& visit, PlayerId player);

// ---- seasons

RankData LeagueRanking(Visit& visit); // the caller's room

// Call the first before a ladder match changes the player's rating, the second afterwards.
void EndSeason(Visit& visit, PlayerId player);
void NoteRating(Visit& visit, PlayerId player);

// Gives the rewards that the player has won since the last call, and announces a new season. `known`: the
// season that the game knows; when that is an earlier one, it is told again.
std::optional<SeasonRewardInfo> WelcomeToSeason(Visit& visit, int known);

}
