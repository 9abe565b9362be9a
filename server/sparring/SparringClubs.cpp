// The part of SparringHall that concerns clubs. Sparring partners found up to three, so that players who find
// no others can join one. These earn few points, and lists of clubs show them last.
#include "common/records/ChatFrames.h"
#include "common/records/LoginRecords.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "server/rules/ClubChat.h"
#include "server/rules/ClubPoints.h"
#include "server/rules/Deeds.h"
#include "server/rules/Times.h"
#include "server/sparring/SparringHall.h"

namespace game::server {

namespace {

constexpr int kMembers = 3;
struct SparringClub {
    const char* name;
    const char* introduction; // the key of a localized text
    int icon;
    bool asksFirst;                     // whether its president decides who joins
    int pointsInSeason;                 // that all of them earn together
    std::array<int, kMembers> partners; // its members, as places in `Partners`; the president first
};
constexpr SparringClub kClubs[] = {
    {"Lucky Spares", "club_for_beginners", 3, false, 180, {2, 6, 9}},
    {"Corner Pins", "club_after_work", 5, false, 90, {12, 15, 19}},
    {"Late Frames", "club_at_night", 6, true, 40, {23, 27, 31}},
};

bool HasAnyoneCome(const Store& store) { return !store.lobby.lastSeen.empty(); }

bool HasOrdinaryMembers(Visit& visit, const Club& club) {
    return std::ranges::any_of(
        club.members, [&](const ClubSeat& seat) { return !visit.Of<Membership>(seat.player).isSparring; });
}

void Found(Visit& visit, const SparringClub& plan, const std::vector<PlayerId>& members) {
    const PlayerId president = members[0];
    Club first{.name = plan.name, .introduction = plan.introduction, .icon = plan.icon};
    first.asksFirst = plan.asksFirst;
    first.isSparring = true;
    const ClubId club = FoundClub(visit, std::move(first), president);
    for (PlayerId player : members) {
        if (player != president) JoinClub(visit, club, player);
        visit.Of<Membership>(player).isSparring = true;
    }
}

// Some partners win cups now and then, as if in matches with others.
void WinCups(Visit& visit, double partOfSeason) {
    constexpr int kCupsInSeason[] = {9, 7, 6, 4, 3, 2, 1}; // by winner
    constexpr int kFirstWinner = 30, kBetweenWinners = 3;  // as places in `Partners`
    const int season = SeasonOf(visit);
    int place = kFirstWinner;
    for (int cupsInSeason : kCupsInSeason) {
        const PlayerId winner = visit.Mine<Partners>().At(place);
        place += kBetweenWinners;
        if (!winner) continue;
        const auto won = visit.store.database.Number("SELECT won FROM cups WHERE season = ? AND player = ?",
                                                     {season, winner});
        const std::int64_t missing = int(cupsInSeason * partOfSeason) - won.value_or(0);
        if (missing > 0) Did(visit, winner, Deed::Cup, missing);
    }
}

void EarnClubPoints(Visit& visit, double partOfSeason) {
    constexpr std::array<int, kMembers> kShares = {50, 30, 20}; // of each member, in percent
    for (const SparringClub& club : kClubs)
        for (std::size_t i = 0; i < kMembers; i++) {
            const PlayerId member = visit.Mine<Partners>().At(club.partners[i]);
            const int pointsInSeason = club.pointsInSeason * kShares[i] / 100;
            if (member) EarnElsewhere(visit, member, int(pointsInSeason * partOfSeason)); // all so far
        }
}

// The first player who has asked to join, and could do so now; the others go on waiting.
const ClubQuestion* NextQuestion(Visit& visit, const Club& club) {
    const auto next = std::ranges::find_if(club.questions, [&](const ClubQuestion& question) {
        return RejoinTime(visit, question.player) == 0;
    });
    return next == club.questions.end() ? nullptr : &*next;
}

// Answers with another stamp when the last word in the club's chat is an ordinary member's stamp.
void AnswerStamp(Visit& visit, PlayerId partner) {
    constexpr int kSecondsToAnswer = 120;
    constexpr const char* kKindStamps[] = {"0", "1", "2", "6", "14", "15", "19"};
    Store& store = visit.store;
    const std::vector<ChatMsg> messages = ReadChat(store, partner, 0).messages;
    if (messages.empty()) return;
    const ChatMsg& last = messages.back();
    if (last.type != EChatMsgType::Emoji || !last.playerInfo) return;
    const PlayerId speaker = engine::ParseNumber<PlayerId>(last.playerInfo->userId).value_or(0);
    if (visit.Of<Membership>(speaker).isSparring || visit.now > last.createdAt + kSecondsToAnswer) return;
    SendMessageRequest answer;
    answer.message = kKindStamps[store.random() % std::size(kKindStamps)];
    SendStamp(store, partner, answer);
}

}

void SparringHall::OpenNextClub() {
    constexpr std::int64_t kEnough = 6;
    Store& store = servers->store;
    const auto playersClubs = // with room for others
        store.database.Number("SELECT count(*) FROM (SELECT 1 FROM club WHERE room = 1 LIMIT ?)", {kEnough});
    if (!HasAnyoneCome(store) || playersClubs.value() >= kEnough) return;
    const auto next = std::ranges::find_if(kClubs, [&](const SparringClub& club) {
        return !store.database.Number("SELECT id FROM club WHERE name = ?", {engine::FoldCase(club.name)});
    });
    if (next == std::end(kClubs)) return;
    std::vector<PlayerId> members;
    for (int place : next->partners)
        members.push_back(engine::ParseNumber<PlayerId>(SignIn(place).userId).value());
    OwnVisit visit(store);
    Found(visit, *next, members);
    visit.Commit();
}

void SparringHall::FillRankings() {
    if (!HasAnyoneCome(servers->store)) return;
    OwnVisit visit(servers->store);
    const std::int64_t sinceBegin = visit.now - SeasonBegins(visit, SeasonOf(visit));
    const double partOfSeason = double(sinceBegin) / double(SeasonLength(visit));
    WinCups(visit, partOfSeason);
    EarnClubPoints(visit, partOfSeason);
    visit.Commit();
}

bool SparringHall::IsInCompany(Visit& visit, PlayerId player) {
    const Club* club = ClubOf(visit, player);
    return club && HasOrdinaryMembers(visit, *club);
}

void SparringHall::LookAfterClub(int place, PlayerId partner) {
    constexpr int kOneIn = 4; // humans don't answer at once
    Store& store = servers->store;
    if (store.random() % kOneIn != 0) return;
    Visit visit(store, {partner});
    Club* club = ClubOf(visit, partner);
    if (!club || !club->isSparring) return;
    if (IsFull(visit, *club)) { // whoever has been away for long makes room, in this `club`, too
        Transaction change(store.database);
        KeepRoom(visit, visit.Mine<Membership>().club);
        visit.Save();
        change.Commit();
    }
    const ClubQuestion* question = club->CanManage(partner) ? NextQuestion(visit, *club) : nullptr;
    if (!question) return AnswerStamp(visit, partner);
    using enum EClubOperationType;
    const ClubOperationRequest answer{.memberId = std::to_string(question->player),
                                      .operation = IsFull(visit, *club) ? DenyApply : AllowApply};
    AskAs<ClubOperationResponse>(place, "ClubOperation", answer);
}

}
