// Seasons of the ladder. A league is divided into rooms of ten players, ordered by rating. A player gets a
// seat with the first ladder match of a season; sparring partners fill the other seats, so that no room is
// empty. Nothing runs when a season ends: rooms stay as they were then, and each player's result is found at
// their next visit.
#pragma once
#include "common/records/RankRecords.h"
#include "common/records/SeasonRecords.h"
#include "common/tables/MatchTables.h"
#include "server/store/Visit.h"

namespace game::server {

int BandOf(const Visit& visit, int rating); // from 1
// In which the player has a seat: a few defeats below its edge don't cost it.
int LeagueLevel(Visit& visit, PlayerId player);
const EloData& OwnLeague(Visit& visit, PlayerId player); // the same, except in the classic ladder
RankData LeagueRanking(Visit& visit);

// Call the first before a ladder match changes a rating, the second afterwards.
void EndSeason(Visit& visit, PlayerId player);
void NoteRating(Visit& visit, PlayerId player);

// Gives the rewards that the player has won since the last call, and announces a new season. A client that
// still knows an earlier season is told again.
std::optional<SeasonRewardInfo> WelcomeToSeason(Visit& visit, int known);

// Lets a sparring partner fill seats in the league of its rating.
void AddCompanion(Visit& visit, PlayerId partner, int rating);
bool IsCompanion(Visit& visit, PlayerId player);
// As everybody sees it. Sparring partners also play elsewhere, which moves them within their league.
int RatingOf(Visit& visit, PlayerId player);

}
