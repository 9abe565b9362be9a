// Clubs as the server stores them, and who belongs to them. ClubIndex.h finds clubs, ClubPoints.h says what
// they win in a season and ClubAwards.h what members get for it, ClubMembers.cpp has what players can ask of
// them, and ClubChat.h their chat.
//
// A club is stored like a player's record, under its own number: visit.Of<Club>(id).
#pragma once
#include "common/records/ClubRecords.h"
#include "common/records/Envelopes.h"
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

// A club without members is deleted: those that exist have a president.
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

    ClubSeat* Seat(PlayerId player); // null: isn't a member
    const ClubSeat* President() const;
    bool CanManage(PlayerId player) const;
};

struct ClubSeason { // what a member has earned for a club
    int season = 0;
    ClubId club = 0;
    int points = 0;
    FIELDS(season, club, points)
};

struct Membership { // what each player has to do with clubs
    static constexpr const char* kTopic = "membership";
    ClubId club = 0;
    bool isSparring = false;                         // a sparring partner, who earns nothing
    std::int64_t rejoinAt = 0;                       // the earliest time to join another club
    std::map<std::string, std::int64_t> askedAt;     // when they last asked or were refused, by club
    std::int64_t seenAt = 0;                         // the last visit, roughly
    std::int64_t freeChestDay = 0, goldChestDay = 0; // when the last ones were taken
    int sharedChests = 0;                            // unopened, from other members
    std::int64_t challengeDay = 0;
    int challengesWon = 0;  // against other members, on challengeDay
    ClubId removedFrom = 0; // the club that did so last, and when
    std::int64_t removedAt = 0;

    // ---- for ClubAwards.cpp alone: each season is rewarded when it is over
    ClubSeason earned;            // for the present club, in the latest season
    std::vector<ClubSeason> owed; // all else that isn't rewarded yet
    ClubSeason earnedBefore;      // more of it, from earlier servers
    int rewardedSeason = 0;       // the latest one: see NotePaid (Times.h)
    std::vector<int> paid;        // the latest twenty
    FIELDS(club, isSparring, rejoinAt, askedAt, seenAt, freeChestDay, goldChestDay, sharedChests, earned,
           earnedBefore, rewardedSeason, challengeDay, challengesWon, removedFrom, removedAt, owed, paid)
};

// ---- what a club is

const ClubConfigData& ClubRules(const Visit& visit);
Club* FindClub(Visit& visit, ClubId id);            // null: there is none
Club* ClubOf(Visit& visit, PlayerId player);        // null: the player has none
bool Fits(const std::string& text, int most);       // `most` counts characters
bool IsValid(const Visit& visit, const Club& club); // whether its texts and conditions are
bool IsFull(const Visit& visit, const Club& club);
// A club of sparring partners has a name in each language.
std::string ClubNameFor(Visit& visit, const Club& club, PlayerId reader);

std::optional<ClubInfo> ClubInfoOf(Visit& visit, PlayerId player); // the short form, shown beside a player
OtherClubDetail DescribeClub(Visit& visit, ClubId id);             // as others see it
ClubDetail MyClub(Visit& visit); // the caller's, who has one, as members see it

// ---- members

ClubId FoundClub(Visit& visit, Club club, PlayerId president);
void JoinClub(Visit& visit, ClubId id, PlayerId player); // who is in no club
// From the president, the next in rank takes over. The last member closes the club.
void LeaveClub(Visit& visit, PlayerId player);
void RemoveFromClub(Visit& visit, PlayerId player); // who is in one
bool WasRemoved(Visit& visit, ClubId club);         // the caller, by its managers, and lately
int RejoinTime(Visit& visit, PlayerId player);      // seconds until the player can join another club
// Lets a guest go when a club of sparring partners is full, so that there is a place for whoever comes next.
void KeepRoom(Visit& visit, ClubId id);
void DropOldQuestions(Visit& visit, Club& club); // those of players who have joined a club meanwhile
bool IsKnownTo(Visit& visit, const Club& club, PlayerId player); // to its president
void NoteMemberSeen(Visit& visit);                               // the caller is here

// ---- chests, in ClubChests.cpp

int FreeChestWait(Visit& visit); // seconds until the caller can open the next free one; 0: now
ServerMsg<OpenClubFreeBoxResponse> OpenClubChest(Visit& visit, const OpenClubFreeBoxRequest& request);
void ShareChest(Visit& visit); // the caller has bought a gold chest: all other members get one

}
