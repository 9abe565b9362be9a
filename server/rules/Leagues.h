// Seasons of the ladder. A league has rooms of ten. Who plays there for the first time in a season gets a
// seat; sparring partners have the others, so that no room is empty. The order is that of the ratings.
// Nothing happens when a season ends: a room stays as it was then, and each player's result is found when
// they are next about.
#pragma once
#include "common/records/RankRecords.h"
#include "common/records/SeasonRecords.h"
#include "server/store/Visit.h"

namespace game::server {

int BandOf(const Visit& visit, int rating); // from 1
// The same, but what a player has reached stays until the season ends.
int LeagueLevel(Visit& visit, PlayerId player);
RankData LeagueRanking(Visit& visit);

// To be called before a match on the ladder changes a rating, and afterwards.
void EndSeason(Visit& visit, PlayerId player);
void NoteRating(Visit& visit, PlayerId player);

// Gives what the player has won since the last time, and tells that a new season has begun. A game that still
// knows of an earlier one hears it again.
std::optional<SeasonRewardInfo> WelcomeToSeason(Visit& visit, int known);

// A sparring partner, who fills seats of the league that suits the rating.
void AddCompanion(Visit& visit, PlayerId partner, int rating);
bool IsCompanion(Visit& visit, PlayerId player);

}
