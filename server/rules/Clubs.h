// Clubs as the server keeps them: their members, and what a club brings them.
#pragma once
#include "common/records/Envelopes.h"
#include "common/records/ErrorCode.h"
#include "common/records/RankRecords.h"
#include "common/tables/RewardTables.h"
#include "server/store/Visit.h"

namespace game::server {

using ClubId = std::int64_t; // from 1; 0: none

struct ClubSeat {
    PlayerId player = 0;
    EClubPosition position{};
    FIELDS(player, position)
};

struct ClubQuestion { // of somebody who would like to join
    PlayerId player = 0;
    std::string message;
    FIELDS(player, message)
};

// Kept like what players have, by the number of the club. One without members is gone.
struct Club {
    static constexpr const char* kTopic = "club";
    std::string name, introduction, announcement;
    int icon = 0;
    bool asksFirst = false; // a manager decides who joins
    int leastRating = 0;
    bool isSparring = false;       // founded by sparring partners, for whom nobody else's is open
    std::vector<ClubSeat> members; // those who came first, first
    std::vector<ClubQuestion> questions;
    FIELDS(name, introduction, announcement, icon, asksFirst, leastRating, isSparring, members, questions)

    ClubSeat* Seat(PlayerId player);
    bool CanManage(PlayerId player);
};

struct ClubSeason {
    int season = 0;
    ClubId club = 0;
    int points = 0;
    FIELDS(season, club, points)
};

struct Membership {
    static constexpr const char* kTopic = "membership";
    ClubId club = 0;
    bool isSparring = false;                         // a sparring partner, who earns nothing
    std::int64_t rejoinAt = 0;                       // when they may join one again
    std::map<std::string, std::int64_t> askedAt;     // by club
    std::int64_t seenAt = 0;                         // about
    std::int64_t freeChestDay = 0, goldChestDay = 0; // of the last one
    int sharedChests = 0;                            // from others, to be opened
    ClubSeason earned, earnedBefore;                 // in this season, and the one before
    int rewardedSeason = 0;
    std::int64_t challengeDay = 0;
    int challengesWon = 0; // against other members, on that day
    ClubId removedFrom = 0;
    std::int64_t removedAt = 0;
    FIELDS(club, isSparring, rejoinAt, askedAt, seenAt, freeChestDay, goldChestDay, sharedChests, earned,
           earnedBefore, rewardedSeason, challengeDay, challengesWon, removedFrom, removedAt)
};

const ClubConfigData& ClubRules(const Visit& visit);
Club* FindClub(Visit& visit, ClubId id); // null: there is none
// The player's own; null without one.
Club* ClubOf(Visit& visit, PlayerId player);
std::optional<ClubInfo> ClubInfoOf(Visit& visit, PlayerId player); // as others see it beside a player
OtherClubDetail DescribeClub(Visit& visit, ClubId id);
ClubDetail MyClub(Visit& visit); // for one of its members
std::vector<OtherClubDetail> ClubsToJoin(Visit& visit);

// ---- members. All of it is kept in the index too.
bool Fits(const std::string& text, int most);      // in characters
bool IsWell(const Visit& visit, const Club& club); // its texts and conditions are as they may be
bool IsFull(const Visit& visit, const Club& club);
ClubId FoundClub(Visit& visit, Club club, PlayerId president);
void JoinClub(Visit& visit, ClubId id, PlayerId player);
void LeaveClub(Visit& visit, PlayerId player);   // the next in rank takes over; the last one closes the club
void IndexClub(Visit& visit, ClubId id);         // after a change of name, conditions or members
void DropOldQuestions(Visit& visit, Club& club); // of players who are in a club by now
void NoteMember(Visit& visit);                   // that the player is about

// ---- points and rank, anew each season
void Earn(Visit& visit, PlayerId player, int points);
int PointsOf(Visit& visit, ClubId club, int season);
int PlaceOf(Visit& visit, ClubId club, int season); // from 1; 0 without points
RankData ClubRanking(Visit& visit);
int RankOf(Visit& visit, ClubId club); // 1, the best, to 5
const ClubBuffData* BonusOf(Visit& visit, ClubId club);
// Of a match that is over. `club`: whose members challenged each other; 0 on the ladder.
void CountForClub(Visit& visit, PlayerId winner, PlayerId loser, ClubId club);
int ClubAwardStatus(Visit& visit); // 1: last season's reward waits
ServerMsg<ClubRankAwardResponse> TakeClubAward(Visit& visit, const ClubRankAwardRequest& request);

// ---- chests
void ShareChest(Visit& visit); // the player has bought a gold one, and the others get one each

}
