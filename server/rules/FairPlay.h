// Measures against collusion: who may play whom, how much two players can win from each other, and whether a
// victory counts. The ladder, cups, bets and clubs use them. Whoever has won much from people meets sparring
// partners next, which hardly happens to honest players, and is told to them by a letter.
#pragma once
#include "common/records/MatchFrames.h"
#include "server/store/Visit.h"

namespace game::server {

constexpr int kMostTies = 10;           // after so many ties, nobody wins
constexpr int kFewTurns = 4;            // of both; leaving before them gives nobody a victory
constexpr double kBearableSeconds = 10; // that players have to wait for each other, before they may leave
constexpr int kVideosADay = 30;
// Over people in an hour: as many as a good player wins; fewer in bets and cups, where more is at stake.
constexpr int kMostWins = 15, kMostStakes = 5;

struct MatchOutcome {
    std::optional<int> winner;               // none: nobody wins, and both get their stakes back
    bool isEarned = true;                    // false: the winner only gets the own stake back
    bool isLost = true;                      // false: and so does the loser
    std::array<bool, 2> isAbsent{};          // see NotePresence
    std::array<EMatchEndReason, 2> reason{}; // as each is told
    std::array<bool, 2> isAway{};            // is told by mail
};
// Who wins, who pays and who was absent, however the match was played and has ended.
MatchOutcome OutcomeOf(const MatchCourse& match, EMatchType type, bool isOwnServer);

// Whom somebody who searches may meet now.
struct Company {
    bool meetsPeople = true;    // false: sparring partners only
    bool meetsElsewhere = true; // false: people at the same address only
    std::string address;
    int league = 0;

    bool Suits(const Company& other, EMatchType type) const;
};
Company CompanyOf(Store& store, PlayerId player, EMatchType type);
// The ladder pairs the same two players only a few times a day, and only if their ratings are close. Friends
// can challenge each other as often as they like.
bool HaveMetEnough(Store& store, PlayerId one, PlayerId other);
bool MayMeet(Store& store, PlayerId one, PlayerId other, EMatchType type);
// Notes who has left a sparring partner before anybody could win, or hasn't come. Whoever does so again has
// to leave half of the partners to others.
void NoteDesertion(Store& store, PlayerId player);
bool LetsPartnersWait(const Store& store, PlayerId player);
// The first match against people elsewhere counts as one until it has ended, or else an address could fill
// many at once.
void NoteFirstMatches(Store& store, const MatchPlan& plan);
// A match has ended: notes who hasn't come to it, or has left it before anybody could win. Whoever lets
// strangers wait like that again meets no people for an hour, and reads so in a letter. New players, and
// later all, at an address from which several have done so meet people only there, and sparring partners. A
// match that was played with somebody elsewhere makes up for an absence at the same address, so that only an
// address with more absences than matches is kept from others.
void NotePresence(Store& store, const MatchPlan& plan, const MatchOutcome& outcome);
bool LetsOthersWait(const Store& store, PlayerId player);
void NoteMeeting(Visit& visit, const MatchPlan& plan);
bool HaveMetLately(Visit& visit, PlayerId one, PlayerId other);    // not counting challenges
std::vector<PlayerId> MetToday(Visit& visit, PlayerId player);     // without challenges; the latest last
void NoteVictory(Visit& visit, const MatchPlan& plan, int winner); // an earned one

// The most coins that may change hands in bets a day: some hours' fees of the player's best hall.
std::int64_t MostInBets(Visit& visit, PlayerId player);
std::int64_t CoinsLeftToLose(Visit& visit, PlayerId player); // what is left of that today, against people
void NoteLoss(Visit& visit, PlayerId player, std::int64_t coins);

// Whether a video can have been watched for a reward. There is no proof, but videos take their time.
bool TakeVideo(Visit& visit);
bool HasVideos(const Visit& visit); // whether players' games can show any

}
