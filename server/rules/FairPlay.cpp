#include "server/rules/FairPlay.h"

#include "common/tables/MatchTables.h"
#include "engine/base/Guard.h"
#include "server/rules/Belongings.h"
#include "server/rules/Friends.h"
#include "server/rules/Leagues.h"
#include "server/rules/Mails.h"
#include "server/rules/Matches.h"
#include "server/rules/Rows.h"
#include "server/rules/Times.h"

namespace game::server {

// ---- who has met

namespace {

constexpr int kMostMeetings = 5; // of the same two, in a day

struct Opponents {
    static constexpr const char* kTopic = "opponents";
    std::int64_t day = 0;
    std::vector<PlayerId> met;    // on that day; one entry for each match
    std::vector<PlayerId> people; // of the last matches with people; the latest last
    FIELDS(day, met, people)
};

}

std::vector<PlayerId> MetToday(Visit& visit, PlayerId player) {
    const Opponents& opponents = visit.Of<Opponents>(player);
    return opponents.day == Today(visit) ? opponents.met : std::vector<PlayerId>();
}

void NoteMeeting(Visit& visit, const MatchPlan& plan) {
    constexpr std::size_t kMostPeople = 100;
    for (PlayerId player : plan.players) {
        const PlayerId opponent = plan.Opponent(player);
        Opponents& known = visit.Of<Opponents>(player);
        if (known.day != Today(visit)) known.met.clear();
        known.day = Today(visit);
        known.met.push_back(opponent);
        if (plan.partner) continue;
        std::erase(known.people, opponent);
        known.people.push_back(opponent);
        if (known.people.size() > kMostPeople) known.people.erase(known.people.begin());
        // Friends who have pressed "Play" together read why they no longer meet.
        if (std::ranges::count(known.met, opponent) == kMostMeetings && AreFriends(visit, player, opponent))
            SendLetter(visit, player, Letter::MetEnough, InfoOf(visit, opponent).GetDisplayName());
    }
}

bool HaveMetLately(Visit& visit, PlayerId one, PlayerId other) {
    return std::ranges::count(visit.Of<Opponents>(one).people, other) > 0;
}

bool HaveMetEnough(Store& store, PlayerId one, PlayerId other) {
    Visit visit(store, {one});
    return std::ranges::count(MetToday(visit, one), other) >= kMostMeetings;
}

// ---- winning from people

namespace {

struct Lead { // over other people
    static constexpr const char* kTopic = "lead";
    std::vector<std::int64_t> wonAt, stakesAt; // on the ladder; in bets and cups; the latest last
    std::int64_t day = 0, lost = 0;            // coins, in that day's bets
    std::int64_t told = 0, toldOfStakes = 0;   // the days of the last letters about it
    FIELDS(wonAt, day, lost, stakesAt, told, toldOfStakes)
    std::vector<std::int64_t>& Won(EMatchType type) { return type == EMatchType::Solo ? wonAt : stakesAt; }
    std::int64_t& Told(EMatchType type) { return type == EMatchType::Solo ? told : toldOfStakes; }
};
int MostWins(EMatchType type) { return type == EMatchType::Solo ? kMostWins : kMostStakes; }

// Whatever was lost in between doesn't count, since two accounts can agree on that too.
bool IsFarAhead(Visit& visit, PlayerId player, EMatchType type) {
    constexpr std::int64_t kHour = 3600;
    const auto isLately = [&](std::int64_t at) { return std::abs(visit.now - at) < kHour; };
    return std::ranges::count_if(visit.Of<Lead>(player).Won(type), isLately) >= MostWins(type);
}

std::int64_t& LostToday(Visit& visit, PlayerId player) {
    Lead& lead = visit.Of<Lead>(player);
    if (lead.day != Today(visit)) lead.lost = 0;
    lead.day = Today(visit);
    return lead.lost;
}

}

void NoteVictory(Visit& visit, const MatchPlan& plan, int winner) {
    if (plan.partner || plan.type == EMatchType::FriendChallenge) return;
    const PlayerId player = plan.players[std::size_t(winner)];
    Lead& lead = visit.Of<Lead>(player);
    std::vector<std::int64_t>& won = lead.Won(plan.type);
    won.push_back(visit.now);
    if (std::ssize(won) > MostWins(plan.type)) won.erase(won.begin());
    if (!IsFarAhead(visit, player, plan.type)) return;
    const bool isToldToday = !CorrectAndTellIfOver(lead.Told(plan.type), visit);
    if (isToldToday) return;
    lead.Told(plan.type) = Today(visit);
    SendLetter(visit, player, plan.type == EMatchType::Solo ? Letter::FarAhead : Letter::FarAheadInStakes,
               std::to_string(MostWins(plan.type)));
}

std::int64_t MostInBets(Visit& visit, PlayerId player) {
    constexpr int kFees = 50; // so many matches on the ladder cost as much
    int fee = 0;
    for (const EloScene& hall : HallsOf(visit, player))
        if (hall.isUnlock) fee = std::max(fee, RowOf<SceneConfigData>(visit.tables, hall.id).enterFee);
    return std::int64_t(kFees) * fee;
}

std::int64_t CoinsLeftToLose(Visit& visit, PlayerId player) {
    const std::int64_t left = MostInBets(visit, player) - LostToday(visit, player);
    return left < LowestBet(visit) ? 0 : left;
}

void NoteLoss(Visit& visit, PlayerId player, std::int64_t coins) { LostToday(visit, player) += coins; }

// ---- players who let others wait

namespace {

constexpr std::size_t kMostAbsences = 2; // in an hour

bool HasPlayed(Visit& visit, PlayerId player) { return visit.Of<Profile>(player).matchCount > 0; }

bool AreTogether(const Store& store, PlayerId one, PlayerId other) { // at the same address
    return store.lobby.AddressOf(one) == store.lobby.AddressOf(other);
}

// Whether too many at the player's address have let others wait.
bool IsAmongAbsent(Visit& visit, PlayerId player, const std::string& address) {
    constexpr std::size_t kTooManyForNew = 2, kTooManyForAll = 5; // for new players; for all
    if (address.empty()) return false;
    const std::size_t there = visit.store.lobby.absences.At(address);
    return there >= kTooManyForAll || (there >= kTooManyForNew && !HasPlayed(visit, player));
}

void NoteAbsence(Store& store, PlayerId player) {
    store.lobby.absences.Note(player, store.lobby.AddressOf(player), store.world.now());
    if (store.lobby.absences.Of(player) != kMostAbsences) return; // too few yet, or was told before
    // The match is settled already, so nothing that fails here may have it settled again.
    engine::RunGuarded("letter about absences", [&] {
        Visit visit(store, {});
        SendLetter(visit, player, Letter::LetOthersWait);
        visit.Save();
    });
}

}

void NotePresence(Store& store, const MatchPlan& plan, const MatchOutcome& outcome) {
    const bool isChallenge = plan.type == EMatchType::FriendChallenge;
    for (int seat : {0, 1}) {
        const PlayerId player = plan.players[std::size_t(seat)];
        store.lobby.absences.Settle(player);
        if (!outcome.isAbsent[std::size_t(seat)] || isChallenge) continue;
        if (plan.partner)
            NoteDesertion(store, player);
        else
            NoteAbsence(store, player);
    }
    const bool isEarned = outcome.winner && outcome.isEarned;
    if (!isEarned || plan.partner || isChallenge || AreTogether(store, plan.players[0], plan.players[1]))
        return;
    for (PlayerId player : plan.players) store.lobby.absences.MakeUpFor(store.lobby.AddressOf(player));
}

void NoteFirstMatches(Store& store, const MatchPlan& plan) {
    if (plan.partner || AreTogether(store, plan.players[0], plan.players[1])) return;
    constexpr bool isOver = false; // it may still end well
    Visit visit(store, {});
    for (PlayerId player : plan.players)
        if (!HasPlayed(visit, player))
            store.lobby.absences.Note(player, store.lobby.AddressOf(player), store.world.now(), isOver);
}

bool LetsOthersWait(const Store& store, PlayerId player) {
    return store.lobby.absences.Of(player) >= kMostAbsences;
}

void NoteDesertion(Store& store, PlayerId player) {
    store.lobby.desertions.Note(player, "", store.world.now()); // at no address
}

bool LetsPartnersWait(const Store& store, PlayerId player) {
    return store.lobby.absences.Of(player) + store.lobby.desertions.Of(player) >= kMostAbsences;
}

// ---- who may meet

Company CompanyOf(Store& store, PlayerId player, EMatchType type) {
    Visit visit(store, {player});
    Company company{.meetsPeople = !IsFarAhead(visit, player, type) && !LetsOthersWait(store, player),
                    .address = store.lobby.AddressOf(player),
                    .league = LeagueByRating(visit, visit.Mine<Profile>().eloScore)};
    company.meetsElsewhere = !IsAmongAbsent(visit, player, company.address);
    return company;
}

bool Company::Suits(const Company& other, EMatchType type) const {
    if (!meetsPeople || !other.meetsPeople) return false;
    if (address != other.address && (!meetsElsewhere || !other.meetsElsewhere)) return false;
    return type != EMatchType::Solo || std::abs(league - other.league) <= 1;
}

bool MayMeet(Store& store, PlayerId one, PlayerId other, EMatchType type) {
    return CompanyOf(store, one, type).Suits(CompanyOf(store, other, type), type) &&
           !HaveMetEnough(store, one, other);
}

}
