// Measures against collusion, since accounts are free: who may play whom, and how much players can win from
// each other. Outcomes.h says whether a victory counts.
//
// Sparring partners can't agree on anything, so whoever has won much from people, or lets people wait, meets
// these next. A letter tells them.
#pragma once
#include "server/rules/Outcomes.h"
#include "server/store/Visit.h"

namespace game::server {

// ---- who has met

// The same two players are paired only a few times a day. Challenges between friends don't count here.
bool HaveMetEnough(Store& store, PlayerId one, PlayerId other);
void NoteMeeting(Visit& visit, const MatchPlan& plan);
std::vector<PlayerId> MetToday(Visit& visit, PlayerId player); // once for each match; the latest last
bool HaveMetLately(Visit& visit, PlayerId one, PlayerId other);

// ---- winning from people

// After so many wins over people within an hour, a player meets sparring partners: as many as a good player
// can win on the ladder; fewer in bets and cups, where more is at stake.
constexpr int kMostWins = 15, kMostStakes = 5;
void NoteVictory(Visit& visit, const MatchPlan& plan, int winner); // an earned one

// The most coins that may change hands in bets a day: fifty times the fee of the player's best hall.
std::int64_t MostInBets(Visit& visit, PlayerId player);
std::int64_t CoinsLeftToLose(Visit& visit, PlayerId player); // of these, to people, today
void NoteLoss(Visit& visit, PlayerId player, std::int64_t coins);

// ---- players who let others wait

// Notes after a match who hasn't come to it, or has left it before anybody could win. Whoever lets strangers
// wait like that again meets no people for an hour, and reads so in a letter. If several at an address have
// done so, new players there, and later all, meet people at that address only. An earned match against
// somebody elsewhere makes up for one absence at the address.
void NotePresence(Store& store, const MatchPlan& plan, const MatchOutcome& outcome);
// A first match against people elsewhere is an absence until it ends: else one address could fill many.
void NoteFirstMatches(Store& store, const MatchPlan& plan);
bool LetsOthersWait(const Store& store, PlayerId player);

// The same for sparring partners. Whoever lets them wait again has to leave half of them to others.
void NoteDesertion(Store& store, PlayerId player);
bool LetsPartnersWait(const Store& store, PlayerId player);

// ---- who may meet

// Whom somebody who searches may meet now.
struct Company {
    bool meetsPeople = true;    // false: sparring partners only
    bool meetsElsewhere = true; // false: people at the same address only
    std::string address;
    int league = 0; // on the ladder, people meet those of the same league and the next ones

    bool Suits(const Company& other, EMatchType type) const;
};
Company CompanyOf(Store& store, PlayerId player, EMatchType type);
bool MayMeet(Store& store, PlayerId one, PlayerId other, EMatchType type);

}
