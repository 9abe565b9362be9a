// Clubs as the server stores them: members, points, rank and chests.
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

struct ClubQuestion { // a request to join
    PlayerId player = 0;
    std::string message;
    FIELDS(player, message)
};

// Stored like a player's record, under the number of the club. A club without members is deleted.
struct Club {
    static constexpr const char* kTopic = "club";
    std::string name, introduction, announcement;
    int icon = 0;
    bool asksFirst = false; // a manager decides who joins
    int leastRating = 0;
    bool isSparring = false;       // founded by sparring partners, who can join no other club
    std::vector<ClubSeat> members; // in the order in which they joined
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
    std::int64_t rejoinAt = 0;                       // the earliest time to join another club
    std::map<std::string, std::int64_t> askedAt;     // when they last asked or were refused, by club
    std::int64_t seenAt = 0;                         // the last visit, roughly
    std::int64_t freeChestDay = 0, goldChestDay = 0; // when the last ones were taken
    int sharedChests = 0;                            // unopened, from other members
    ClubSeason earned, earnedBefore;                 // in this season and in the last one
    std::vector<ClubSeason> owed;                    // what these have replaced, until it is rewarded
    int rewardedSeason = 0;
    std::vector<int> paid; // see CorrectAndTellIfPaid
    std::int64_t challengeDay = 0;
    int challengesWon = 0; // against other members, on that day
    ClubId removedFrom = 0;
    std::int64_t removedAt = 0;
    FIELDS(club, isSparring, rejoinAt, askedAt, seenAt, freeChestDay, goldChestDay, sharedChests, earned,
           earnedBefore, rewardedSeason, challengeDay, challengesWon, removedFrom, removedAt, owed, paid)
};

const ClubConfigData& ClubRules(const Visit& visit);
Club* FindClub(Visit& visit, ClubId id); // null: there is none
// The player's club; null: none.
Club* ClubOf(Visit& visit, PlayerId player);
std::optional<ClubInfo> ClubInfoOf(Visit& visit, PlayerId player); // the short form, shown beside a player
OtherClubDetail DescribeClub(Visit& visit, ClubId id);
ClubDetail MyClub(Visit& visit); // the caller's club, as members see it
std::vector<OtherClubDetail> ClubsToJoin(Visit& visit);

// ---- members. These functions update the index too.
bool Fits(const std::string& text, int most);  // `most` counts characters
bool WasRemoved(Visit& visit, ClubId club);    // by its managers, and lately
int RejoinTime(Visit& visit, PlayerId player); // seconds until the player can join another one
// Whether readers could take the name for that of another club.
bool IsLikeOther(Visit& visit, const std::string& name, ClubId own);
std::string LookOf(const std::string& name); // among the parts of names in the index, which never begin so
bool IsValid(const Visit& visit, const Club& club); // whether its texts and conditions are valid
bool IsFull(const Visit& visit, const Club& club);
ClubId FoundClub(Visit& visit, Club club, PlayerId president);
void JoinClub(Visit& visit, ClubId id, PlayerId player);
void LeaveClub(Visit& visit, PlayerId player); // the next in rank takes over; the last one closes the club
void RemoveFromClub(Visit& visit, PlayerId player);
// Lets a guest go when a club of sparring partners is full, so that there is a place for whoever comes next.
void KeepRoom(Visit& visit, ClubId id);
void IndexClub(Visit& visit, ClubId id);         // call it after a change of name, conditions or members
void DropOldQuestions(Visit& visit, Club& club); // those of players who have joined a club meanwhile
bool IsKnownTo(Visit& visit, const Club& club, PlayerId player); // to its president
// A club of sparring partners has a name in each language.
std::string ClubNameFor(Visit& visit, const Club& club, PlayerId reader);
void NoteMemberSeen(Visit& visit); // notes that the player is online

// ---- points and rank, anew each season
void Earn(Visit& visit, PlayerId player, int points);
// Sparring partners earn nothing with players; this is what they have won in other matches of the season.
void EarnElsewhere(Visit& visit, PlayerId partner, int soFar);
int PointsOf(Visit& visit, ClubId club, int season);
int PlaceOf(Visit& visit, ClubId club, int season); // from 1; 0 without points
RankData ClubRanking(Visit& visit);
int RankOf(Visit& visit, ClubId club); // 1, the best, to 5
const ClubBuffData* ClubBuffOf(Visit& visit, ClubId club);
int AttributeAddOf(Visit& visit, PlayerId player);               // to all attributes of their balls
int CountForClub(Visit& visit, const MatchPlan& plan, int seat); // `seat` has won it; returns the points
void GiveMissedClubAwards(Visit& visit);                         // of seasons before the last one
int ClubAwardStatus(Visit& visit);                               // 1: last season's reward waits
ServerMsg<ClubRankAwardResponse> TakeClubAward(Visit& visit, const ClubRankAwardRequest& request);

// ---- chests
void ShareChest(Visit& visit); // the player has bought a gold chest: all other members get one

}
