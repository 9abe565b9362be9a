// What two players can agree on: who may meet, what they can win from each other, and whether a victory was
// earned. The ladder, cups, bets and clubs all ask here. Whoever has won much from people meets sparring
// partners next, whom nobody can talk into losing, so that honest players notice no limit.
#pragma once
#include "common/records/MatchFrames.h"
#include "server/store/Visit.h"

namespace game::server {

constexpr int kMostTies = 10; // then nobody has won
constexpr int kVideosADay = 30;

struct MatchOutcome {
    std::optional<int> winner; // none: it never began, and all stays as it was
    bool isEarned = true;      // else the winner only gets back what it has put in
    bool isPlayed = true;      // else bets go back to both
    bool loserKnew = true;     // of the match; else it loses nothing
    bool isLoserAway = false;  // and hears of it by mail
};

// How a match went. Turns count when something was thrown, or when they were let pass to their end.
struct MatchCourse {
    int winner = 0;
    EMatchEndReason loserBecause{}; // None: by its score
    int turns = 0;
    std::array<bool, 2> heardOf{}; // each player, since it was found
    bool wasIdle = false;          // neither cared
    bool isEndless = false;        // nothing but ties
};
MatchOutcome OutcomeOf(const MatchCourse& match);

// The same two do so a few times a day, and on the ladder they aren't far apart; friends can challenge each
// other as often as they like.
bool MayMeet(Store& store, PlayerId one, PlayerId other, EMatchType type);
void MetEachOther(Visit& visit, const MatchPlan& plan);
std::vector<PlayerId> MetToday(Visit& visit, PlayerId player);     // not in challenges, the latest last
void NoteVictory(Visit& visit, const MatchPlan& plan, int winner); // that was earned

// So much a day changes hands in bets: some hours' fees where the player has got to.
std::int64_t MostInBets(Visit& visit, PlayerId player);
std::int64_t MayLose(Visit& visit, PlayerId player); // to other people, today
void NoteLoss(Visit& visit, PlayerId player, std::int64_t coins);

// Whether a video can have been watched for a reward. Nobody here can prove it, but they take their time.
bool TakeVideo(Visit& visit);

}
