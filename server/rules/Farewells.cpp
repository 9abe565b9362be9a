#include "server/rules/Farewells.h"

#include "common/Find.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Challenges.h"
#include "server/rules/HttpMatches.h"

namespace game::server {

// ---- keeping it

namespace {

// Of players who have had another match since, nothing is kept.
void Keep(Visit& visit, const Farewell& farewell) {
    for (int seat : {0, 1}) {
        KeptFarewell& kept = visit.Of<KeptFarewell>(farewell.match.players[std::size_t(seat)]);
        const Farewell::Side& side = farewell.sides[std::size_t(seat)];
        if (kept.match.id == farewell.match.id)
            kept = {farewell.match, side.hasLeft, side.wantsAgain, farewell.again};
    }
}

Farewell& Restore(Visit& visit, const KeptFarewell& mine) {
    Lobby& lobby = visit.store.lobby;
    Farewell& farewell = lobby.farewells[mine.match.id];
    farewell = {.match = mine.match, .since = visit.Moment(), .again = mine.again};
    bool areFree = true;
    for (PlayerId player : mine.match.players) {
        const KeptFarewell& kept = visit.Of<KeptFarewell>(player);
        const bool hasPlayedSince = kept.match.id != mine.match.id;
        if (!hasPlayedSince)
            farewell.sides[std::size_t(mine.match.SeatOf(player))] = {{}, kept.hasLeft, kept.wantsAgain};
        if (hasPlayedSince || kept.hasLeft || lobby.playing.contains(player)) areFree = false;
        lobby.expected.try_emplace(player, visit.Moment()); // counts as here: may be about to ask as well
    }
    if (mine.again && areFree) lobby.arranged[mine.again->id] = {*mine.again, visit.Moment()};
    return farewell;
}

// The farewell after this match; if it never began, the one at which it was agreed on. Null: none is left.
// If the server has begun anew since, this restores it from the players' records, and the rematch.
Farewell* FindOrRestore(Visit& visit, const std::string& match) {
    Lobby& lobby = visit.store.lobby;
    const KeptFarewell& mine = visit.Mine<KeptFarewell>();
    const bool isRematch = mine.again && mine.again->id == match;
    const std::string& id = isRematch ? mine.match.id : match;
    if (Farewell* known = FindIn(lobby.farewells, id)) return known;
    return mine.match.id == id ? &Restore(visit, mine) : nullptr;
}

struct BothSides {
    Farewell& farewell;
    Farewell::Side &mine, &theirs;
};
std::optional<BothSides> SidesOf(Visit& visit, const std::string& match) {
    Farewell* farewell = FindOrRestore(visit, match);
    if (!farewell || !farewell->match.Has(visit.me)) return {};
    const auto seat = std::size_t(farewell->match.SeatOf(visit.me));
    return BothSides{*farewell, farewell->sides[seat], farewell->sides[1 - seat]};
}

}

void BeginFarewell(Store& store, const MatchPlan& match, PlayerId gone) {
    Farewell& farewell = store.lobby.farewells[match.id];
    farewell = {.match = match, .since = store.world.now()};
    if (gone) farewell.sides[std::size_t(match.SeatOf(gone))].hasLeft = true;
    const NoDiskWait note(store.database);
    Visit visit(store, {});
    for (PlayerId player : match.players) {
        visit.Of<KeptFarewell>(player).match = match;
        store.lobby.expected.try_emplace(player, farewell.since); // counts as here: may be on the way back
    }
    Keep(visit, farewell);
    visit.Save();
}

// ---- rematches

namespace {

// The rematch that both have agreed on, until they have come to it, or one of them plays something else.
const MatchPlan* RematchOf(const Visit& visit, const Farewell& farewell) {
    const std::optional<MatchPlan>& again = farewell.again;
    return again && visit.store.lobby.arranged.contains(again->id) ? &*again : nullptr;
}

// Why there can't be a rematch; None: the opponent is still there. Players may go without a word, and do
// something else since, but games that show the result ask for news all the time.
EErrorCode WhyGone(const Visit& visit, const BothSides& sides) {
    const PlayerId opponent = sides.farewell.match.Opponent(visit.me);
    const double heardAt = sides.theirs.heardAt; // 0: nobody has asked yet
    if (sides.theirs.hasLeft) return EErrorCode::FriendRefuseChallenge;
    // The opponent may be busy with just these: the rematch, or this match over HTTP.
    if (RematchOf(visit, sides.farewell) || sides.farewell.match.isOverHttp) return EErrorCode::None;
    switch (visit.store.lobby.PresenceOf(opponent, visit.Moment())) {
    case Presence::Free:
        break;
    case Presence::Playing:
        return EErrorCode::FriendBusy;
    case Presence::Away:
        return EErrorCode::FriendOffline;
    }
    const bool isSilent = heardAt != 0 && visit.Moment() > heardAt + kOnline;
    return isSilent ? EErrorCode::FriendRefuseChallenge : EErrorCode::None;
}

}

ServerMsg<ChallengeResponse> AskForRematch(Visit& visit, const std::string& match) {
    const std::optional<BothSides> sides = SidesOf(visit, match);
    if (!sides) return {EErrorCode::ChallengeExpired};
    if (const EErrorCode why = WhyGone(visit, *sides); why != EErrorCode::None) return {why};
    auto& [farewell, mine, theirs] = *sides;
    mine.wantsAgain = !mine.hasLeft;
    if (mine.wantsAgain && theirs.wantsAgain && !RematchOf(visit, farewell))
        farewell.again = Arrange(visit, farewell.match.Opponent(visit.me), farewell.match.club);
    Keep(visit, farewell);
    return {.data = ChallengeResponse{}};
}

void RecallRematch(Store& store, PlayerId player, const std::string& rematch) {
    Visit visit(store, {player});
    FindOrRestore(visit, rematch);
}

// ---- routes

namespace {

// The player leaves a match, or what comes after it. One that has ended already isn't ended again.
ServerMsg<MatchLeaveResponse> Leave(Visit& visit, const MatchLeaveRequest& request) {
    LeaveHttpMatch(visit.store, request.matchUuid, visit.me);
    FindOrRestore(visit, request.matchUuid); // also a rematch, to call it off
    CallOffArranged(visit, request.matchUuid);
    if (const std::optional<BothSides> sides = SidesOf(visit, request.matchUuid)) {
        const bool begins = RematchOf(visit, sides->farewell); // the player only leaves the match before it
        if (begins) return {EErrorCode::LeaveMatchFailed};
        sides->mine.hasLeft = true;
        sides->mine.wantsAgain = false;
        Keep(visit, sides->farewell);
    }
    return {.data = MatchLeaveResponse{.eloScoreAfter = visit.Mine<Profile>().eloScore}};
}

ServerMsg<EmptyResponse> SendEmoji(Visit& visit, const SendEmojiRequest& request) {
    constexpr int kEmoji = 20; // numbered from 0
    constexpr std::size_t kMostWaiting = 20;
    const std::optional<BothSides> sides = SidesOf(visit, request.matchUuid);
    if (!sides || sides->theirs.hasLeft) return {EErrorCode::MatchOver};
    if (request.emojiId < 0 || request.emojiId >= kEmoji) return {EErrorCode::Unknow};
    if (sides->mine.emoji.size() < kMostWaiting) sides->mine.emoji.push_back(request.emojiId);
    return {.data = EmptyResponse{}};
}

// Games that show the result ask for it again and again: what the opponent has said since.
ServerMsg<GetOpponentEmojiResponse> Hear(Visit& visit, const GetOpponentEmojiRequest& request) {
    const std::optional<BothSides> sides = SidesOf(visit, request.matchUuid);
    if (!sides) return {.data = GetOpponentEmojiResponse{.leave = true}}; // it was long ago
    auto& [farewell, mine, theirs] = *sides;
    farewell.since = visit.Moment();
    mine.heardAt = visit.Moment();
    if (theirs.heardAt == 0) theirs.heardAt = visit.Moment(); // may have yet to come
    GetOpponentEmojiResponse news{.emojiIdList = std::move(theirs.emoji),
                                  .leave = WhyGone(visit, *sides) != EErrorCode::None,
                                  .challengeAgain = theirs.wantsAgain};
    theirs.emoji.clear();
    if (const MatchPlan* rematch = RematchOf(visit, farewell)) {
        news.matchUuid = rematch->id;
        news.matchConfigId = rematch->configId;
        news.pinShape = rematch->pinShape;
    }
    return {.data = std::move(news)};
}

}

static constexpr Route kFarewellRoutes[] = {
    {"BattleLeaveMatch", Kind::Asks, Follow<Leave>},
    {"BattleSendEmoji", Kind::Changes, Follow<SendEmoji>},
    {"BattleGetOpponentEmojiList", Kind::Asks, Follow<Hear>},
};
Routes FarewellRoutes() { return kFarewellRoutes; }

}
