// Clubs of sparring partners, for players who find no others: few, and offered last.
#include "common/records/ChatFrames.h"
#include "common/records/LoginRecords.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "server/core/Ask.h"
#include "server/rules/ClubChat.h"
#include "server/rules/Deeds.h"
#include "server/rules/Times.h"
#include "server/sparring/SparringHall.h"

namespace game::server {

namespace {

struct SparringClub {
    const char *name, *introduction; // a term
    int icon;
    bool asksFirst;
    std::array<int, 3> places; // of its members, the president first
};
constexpr SparringClub kClubs[] = {
    {"Lucky Spares", "club_for_beginners", 3, false, {2, 6, 9}},
    {"Corner Pins", "club_after_work", 5, false, {12, 15, 19}},
    {"Late Frames", "club_at_night", 6, true, {23, 27, 31}},
};

// Humans don't answer everything, nor at once.
constexpr int kOneIn = 4;         // rounds of some seconds
constexpr int kSilentAfter = 120; // seconds

bool HasGuests(Visit& visit, const Club& club) {
    return std::ranges::any_of(
        club.members, [&](const ClubSeat& seat) { return !visit.Of<Membership>(seat.player).isSparring; });
}

}

void SparringHall::OpenClub(Servers& servers) {
    constexpr std::int64_t kEnough = 6; // clubs of others
    Store& store = servers.store;
    const auto others =
        store.database.Number("SELECT count(*) FROM (SELECT 1 FROM club WHERE room = 1 LIMIT ?)", {kEnough});
    if (store.lobby.lastSeen.empty() || others.value() >= kEnough) return;
    for (const SparringClub& each : kClubs) {
        const std::string name = engine::FoldCase(each.name);
        if (store.database.Number("SELECT id FROM club WHERE name = ?", {name})) continue;
        std::vector<PlayerId> players;
        for (int place : each.places)
            players.push_back(engine::ParseNumber<PlayerId>(SignIn(servers, place).userId).value());
        Transaction change(store.database);
        Visit visit(store, {});
        const ClubId club = FoundClub(visit,
                                      {.name = each.name,
                                       .introduction = each.introduction,
                                       .icon = each.icon,
                                       .asksFirst = each.asksFirst,
                                       .isSparring = true},
                                      players[0]);
        for (PlayerId player : players) {
            if (player != players[0]) JoinClub(visit, club, player);
            visit.Of<Membership>(player).isSparring = true;
        }
        visit.Save();
        change.Commit();
        return; // the next one later
    }
}

// As long as few others play, somebody is there to overtake: who and whose clubs win now and then elsewhere.
void SparringHall::FillRankings(Servers& servers) {
    constexpr int kCups[] = {9, 7, 6, 4, 3, 2, 1}, kPoints[] = {180, 90, 40}; // at a season's end
    constexpr int kShares[] = {50, 30, 20}; // of the club's points, in percent, by member
    constexpr int kFirst = 30;              // of the partners, and each third one after
    Store& store = servers.store;
    if (store.lobby.lastSeen.empty()) return;
    Transaction change(store.database);
    Visit visit(store, {});
    const int season = SeasonOf(visit);
    const double part = double(visit.now - SeasonBegins(visit, season)) / double(SeasonLength(visit));
    const auto byNow = [&](int most) { return int(most * part); };
    const std::vector<PlayerId>& partners = visit.Mine<Partners>().players;
    for (std::size_t i = 0; i < std::size(kCups); i++) {
        const std::size_t place = kFirst + 3 * i;
        const PlayerId player = place < partners.size() ? partners[place] : 0;
        const auto won =
            store.database.Number("SELECT won FROM cups WHERE season = ? AND player = ?", {season, player});
        if (player && byNow(kCups[i]) > won.value_or(0))
            Did(visit, player, Deed::Cup, byNow(kCups[i]) - won.value_or(0));
    }
    for (std::size_t i = 0; i < std::size(kClubs); i++)
        for (std::size_t k = 0; k < std::size(kShares); k++) {
            const auto place = std::size_t(kClubs[i].places[k]);
            if (place < partners.size())
                EarnElsewhere(visit, partners[place], byNow(kPoints[i] * kShares[k] / 100));
        }
    visit.Save();
    change.Commit();
}

bool SparringHall::IsInCompany(Visit& visit, PlayerId player) {
    const Club* club = ClubOf(visit, player);
    return club && HasGuests(visit, *club);
}

// In the clubs of their own.
void SparringHall::AnswerClub(Servers& servers, int place, PlayerId player) {
    Store& store = servers.store;
    if (store.random() % kOneIn) return;
    Visit visit(store, {player});
    Club* club = ClubOf(visit, player);
    if (!club || !club->isSparring) return;
    if (IsFull(visit, *club)) { // somebody may have been away for long by now
        Transaction change(store.database);
        KeepRoom(visit, visit.Mine<Membership>().club);
        visit.Save();
        change.Commit();
    }
    const auto next = std::ranges::find_if(club->questions, [&](const ClubQuestion& question) {
        return RejoinTime(visit, question.player) == 0; // the others go on waiting until they can come
    });
    if (club->CanManage(player) && next != club->questions.end()) {
        const ClubOperationRequest answer{.memberId = std::to_string(next->player),
                                          .operation = IsFull(visit, *club) ? EClubOperationType::DenyApply
                                                                            : EClubOperationType::AllowApply};
        server::Ask<ClubOperationResponse>(servers.game, "ClubOperation", tokens[place],
                                           int(store.random() >> 34), answer);
        return;
    }
    const auto said = ReadChat(store, player, 0).messages;
    if (said.empty() || said.back().type != EChatMsgType::Emoji || !said.back().playerInfo) return;
    const ChatMsg& last = said.back();
    const PlayerId speaker = engine::ParseNumber<PlayerId>(last.playerInfo->userId).value_or(0);
    if (visit.Of<Membership>(speaker).isSparring || visit.now > last.createdAt + kSilentAfter) return;
    constexpr const char* kStamps[] = {"0", "1", "2", "6", "14", "15", "19"}; // kind ones
    SendMessageRequest answer;
    answer.message = kStamps[store.random() % std::size(kStamps)];
    SendStamp(store, player, answer);
}

}
