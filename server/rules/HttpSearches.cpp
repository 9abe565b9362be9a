#include "server/rules/HttpSearches.h"

#include "server/rules/AllRoutes.h"
#include "server/rules/FairPlay.h"
#include "server/rules/HttpMatches.h"
#include "server/rules/HttpProgress.h"
#include "server/rules/Matches.h"

namespace game::server {

namespace {

// These games name no hall of the ladder: it is the highest that the player can enter.
MatchWish WishOfRequest(Store& store, PlayerId player, const MatchRequest& request) {
    MatchSearchRequestData data;
    data.matchType = request.matchType;
    data.tournamentUuid = request.tournamentUuid;
    MatchWish wish = WishOf(store, player, data);
    if (wish.type != EMatchType::Solo) return wish;
    Visit visit(store, {player}); // only reads
    for (const EloScene& hall : HallsOf(visit, player))
        if (MayEnter(store, player, {.type = wish.type, .hall = hall.id}) == EErrorCode::None)
            wish.hall = std::max(wish.hall, hall.id);
    return wish;
}

MatchWish WishOfSearch(const HttpSearch& search) {
    return {.type = search.type, .hall = search.hall, .cup = {search.cup, search.stage}, .isOverHttp = true};
}

// The player, who searches, is in a match. If that is an earlier one, it ends now.
ServerMsg<MatchResponse> TellOrLeaveMatch(Visit& visit, HttpMatch& match, EMatchType wanted) {
    const int seat = match.plan.SeatOf(visit.me);
    const bool hasThrown = FindThrow(match, {.player = seat}); // the first throw of all
    if (!hasThrown && match.plan.type == wanted && !match.loser)
        return {.data = MatchOf(visit, match.plan, visit.me)};
    GiveUp(match, seat, EMatchEndReason::PlayerLeave); // the game has begun anew
    return {EErrorCode::MatchSearching};
}

// Games ask it every second, until an opponent is found.
ServerMsg<MatchResponse> FindOpponent(Visit& visit, const MatchRequest& request) {
    Store& store = visit.store;
    if (HasOtherTables(store.tables, request.requestPlayer)) return {EErrorCode::ConfigChanged};
    if (HttpMatch* match = HttpMatchOf(store, visit.me))
        return TellOrLeaveMatch(visit, *match, request.matchType);
    // A match over the other connection has to end first.
    if (store.lobby.playing.contains(visit.me) && !PlaysOverHttp(store, visit.me))
        return {EErrorCode::MatchSearching};
    const MatchWish wish = WishOfRequest(store, visit.me, request);
    if (const EErrorCode missing = MayEnter(store, visit.me, wish); missing != EErrorCode::None) {
        store.lobby.httpSearches.erase(visit.me);
        return {missing};
    }
    store.lobby.httpSearches[visit.me] = {wish.type, wish.hall, wish.cup.cup, wish.cup.stage,
                                          store.world.now()};
    store.lobby.playing.insert(visit.me); // until MatchServer::FreePlayers
    return {EErrorCode::MatchSearching};
}

ServerMsg<MatchSearchCancelResponse> CancelSearch(Visit& visit, const MatchRequest&) {
    visit.store.lobby.httpSearches.erase(visit.me);
    const HttpMatch* match = HttpMatchOf(visit.store, visit.me);
    if (!match || match->loser) return {.data = MatchSearchCancelResponse{.cancelSuccess = true}};
    return {.data = MatchSearchCancelResponse{.matchInfo = MatchOf(visit, match->plan, visit.me)}};
}

void ForgetOldSearches(Store& store) {
    constexpr double kSecondsKept = 12; // after a game has last asked
    const double now = store.world.now();
    std::erase_if(store.lobby.httpSearches,
                  [&](auto& search) { return now > search.second.lastAsked + kSecondsKept; });
}

using Searching = std::map<PlayerId, HttpSearch>;

// The search after the last one that was looked at. There must be some.
Searching::iterator TakeNextSearch(Lobby& lobby) {
    auto next = lobby.httpSearches.upper_bound(lobby.httpPaired);
    if (next == lobby.httpSearches.end()) next = lobby.httpSearches.begin();
    lobby.httpPaired = next->first;
    return next;
}

// Both wish for the lower of their halls, which both have reached. False: they don't suit each other.
bool Agree(MatchWish& one, MatchWish& other) {
    one.hall = std::min(one.hall, other.hall);
    other.hall = one.hall;
    return one.Suits(other);
}

}

void PairHttpSearches(Store& store) {
    constexpr int kLooks = 20; // at pairs of players in one call, since everybody waits meanwhile
    ForgetOldSearches(store);
    Searching& searches = store.lobby.httpSearches;
    for (int looks = 0; looks < kLooks && searches.size() > 1; looks++) {
        const auto one = TakeNextSearch(store.lobby);
        if (MayEnter(store, one->first, WishOfSearch(one->second)) != EErrorCode::None) {
            searches.erase(one); // the game hears why when it asks again
            continue;
        }
        // Earlier ones aren't looked at here: they look at this one in their turn.
        for (auto other = std::next(one); other != searches.end() && looks < kLooks; ++other) {
            MatchWish wish = WishOfSearch(one->second), theirs = WishOfSearch(other->second);
            if (!Agree(wish, theirs)) continue;
            looks++; // what follows takes longer
            if (!MayMeet(store, one->first, other->first, wish.type) ||
                MayEnter(store, other->first, theirs) != EErrorCode::None)
                continue;
            OpenHttpMatch(store, EnterMatch(store, one->first, wish, other->first, theirs));
            searches.erase(other);
            searches.erase(one);
            return; // the others are looked at next time
        }
    }
}

static constexpr Route kHttpSearchRoutes[] = {
    {"MatchPlayer", Kind::Asks, Follow<FindOpponent>},
    {"CancelMatch", Kind::Asks, Follow<CancelSearch>},
};
Routes HttpSearchRoutes() { return kHttpSearchRoutes; }

}
