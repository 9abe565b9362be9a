#include "server/rules/Matches.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Leagues.h"
#include "server/rules/Rows.h"
#include "server/rules/Times.h"
#include "server/rules/Unlocks.h"
#include "server/store/KeptMatches.h"

namespace game::server {

// ---- the ladder's halls

static bool IsOpen(Visit& visit, const SceneConfigData& hall, PlayerId player) {
    // Once reached, it stays open.
    const int best = std::max(visit.Of<Profile>(player).eloScore, visit.Of<Deeds>(player).bestScore);
    return hall.IsOfLadder() && best >= hall.unlock;
}

static const EloData& LeagueFor(const Visit& visit, int rating) {
    return LeagueRow(visit, LeagueByRating(visit, rating));
}

std::vector<EloScene> HallsOf(Visit& visit, PlayerId player) {
    std::vector<EloScene> halls;
    const int rating = visit.Of<Profile>(player).eloScore;
    const auto& all = visit.tables.GetAllData<SceneConfigData>();
    // Each hall has a bar that a rating of `getMax` fills. That opens the next hall or the last league. It
    // stays full while these are open, also when the rating has fallen since.
    const int leagueBegins = OwnLeague(visit, player).scoreMin;
    const auto isFull = [&](const SceneConfigData& hall) {
        return leagueBegins >= hall.getMax || std::ranges::any_of(all, [&](const SceneConfigData& next) {
                   return next.unlock == hall.getMax && IsOpen(visit, next, player);
               });
    };
    for (const SceneConfigData& hall : all) {
        if (!hall.IsOfLadder()) continue;
        const int shown = isFull(hall) ? std::max(rating, hall.getMax) : rating;
        halls.push_back({hall.id, shown, IsOpen(visit, hall, player)});
    }
    return halls;
}

// ---- what players want to play

// Nobody puts in much less than the other one wanted to play for, except sparring partners.
bool MatchWish::Suits(const MatchWish& other) const {
    const std::int64_t high = std::max(bet, other.bet), low = StakeAgainst(other);
    const bool isLowerPartners = bet <= other.bet ? isPartner : other.isPartner;
    const bool isEnough = high <= 2 * low || isLowerPartners;
    return type == other.type && hall == other.hall && cup == other.cup && isEnough;
}

std::int64_t MatchWish::StakeAgainst(const MatchWish& other) const {
    const std::int64_t low = std::min(bet, other.bet);
    return isPartner || other.isPartner ? low : std::min({low, mostToPeople, other.mostToPeople});
}

MatchWish WishOf(Store& store, PlayerId player, const MatchSearchRequestData& search) {
    Visit visit(store, {player});
    MatchWish wish{.type = search.matchType};
    if (wish.type == EMatchType::Solo) // in the classic ladder, nobody chooses a hall
        wish.hall = IsClassicLadder(visit) ? LeagueFor(visit, visit.Mine<Profile>().eloScore).sceneId
                                           : search.sceneId;
    if (wish.type == EMatchType::Tournament) wish.cup = NextCupMatch(visit, player, search.tournamentUuid);
    if (wish.type == EMatchType::BigWin) {
        wish.bet = search.betCoin;
        wish.mostToPeople = CoinsLeftToLose(visit, player);
    }
    return wish;
}

std::int64_t LowestBet(const Visit& visit) { return RowOf<MatchConfigData>(visit.tables, 0).enterFee; }

EErrorCode MayEnter(Store& store, PlayerId player, const MatchWish& wish) {
    using enum EErrorCode;
    Visit visit(store, {player});
    const std::int64_t coins = visit.Mine<Wallet>().coin;
    if (wish.type == EMatchType::Tournament) return wish.cup.cup ? None : TournamentNotExist;
    if (wish.type == EMatchType::BigWin) {
        if (!wish.isPartner && !HasOpened(visit, player, Features::BigWin)) return ItemLocked;
        if (wish.bet < LowestBet(visit)) return MatchFailed;
        return coins < wish.bet ? CoinNotEnough : None;
    }
    if (wish.type != EMatchType::Solo) return MatchFailed;
    const auto* hall = visit.tables.Find<SceneConfigData>(wish.hall);
    if (!hall || !IsOpen(visit, *hall, player)) return ItemLocked;
    return coins < hall->enterFee ? CoinNotEnough : None;
}

// ---- entering a match

namespace {

MatchPlan Plan(Visit& visit, EMatchType type, const EloData& league, PlayerId one, PlayerId other) {
    auto& random = visit.store.random;
    const std::vector<int>& shapes = RowOf<SceneConfigData>(visit.tables, league.sceneId).pinShape;
    if (random() % 2) std::swap(one, other); // the first of them begins
    return {.id = visit.store.NewId(),
            .type = type,
            .players = {one, other},
            .configId = league.id,
            .rounds = league.round,
            .pinShape = shapes.empty() ? 0 : shapes[random() % shapes.size()]};
}

const EloData& LeagueOfBoth(Visit& visit, PlayerId one, PlayerId other) {
    return LeagueFor(visit, std::min(visit.Of<Profile>(one).eloScore, visit.Of<Profile>(other).eloScore));
}

MatchPlan PlanCupMatch(Visit& visit, const MatchWish& wish, PlayerId one, PlayerId other) {
    constexpr int kTriangle = -1; // no PinLayoutData
    const auto& cup = RowOf<TournamentConfigData>(visit.tables, wish.cup.cup);
    MatchPlan plan = Plan(visit, wish.type, RowOf<EloData>(visit.tables, cup.eloId), one, other);
    plan.cup = cup.id;
    plan.rounds = cup.round;
    plan.pinShape = kTriangle;
    return plan;
}

MatchPlan PlanBet(Visit& visit, const MatchWish& wish, PlayerId one, const MatchWish& theirs,
                  PlayerId other) {
    MatchPlan plan = Plan(visit, wish.type, LeagueOfBoth(visit, one, other), one, other);
    plan.fee = wish.StakeAgainst(theirs);
    return plan;
}

MatchPlan PlanLadderMatch(Visit& visit, const MatchWish& wish, PlayerId one, PlayerId other) {
    const EloData* league = FindBy(visit.tables.GetAllData<EloData>(), wish.hall, &EloData::sceneId);
    if (!league) throw engine::Fault(engine::Concat("no league plays in hall ", wish.hall));
    MatchPlan plan = Plan(visit, wish.type, *league, one, other);
    plan.fee = RowOf<SceneConfigData>(visit.tables, wish.hall).enterFee;
    return plan;
}

}

MatchPlan EnterMatch(Store& store, PlayerId one, const MatchWish& wish, PlayerId other,
                     const MatchWish& theirs) {
    OwnVisit visit(store);
    MatchPlan plan;
    if (wish.type == EMatchType::Tournament)
        plan = PlanCupMatch(visit, wish, one, other);
    else if (wish.type == EMatchType::BigWin)
        plan = PlanBet(visit, wish, one, theirs, other);
    else
        plan = PlanLadderMatch(visit, wish, one, other);
    plan.isOverHttp = wish.isOverHttp;
    if (theirs.isPartner) plan.partner = other;
    if (wish.isPartner) plan.partner = one;
    for (PlayerId player : plan.players) visit.Of<Wallet>(player).coin -= plan.fee;
    NoteMeeting(visit, plan);
    KeptMatches::Keep(store.database, plan);
    visit.Commit();
    NoteFirstMatches(store, plan); // in the lobby, which no error would undo
    return plan;
}

void CallOff(Store& store, const MatchPlan& plan) {
    OwnVisit visit(store);
    if (!KeptMatches::Forget(store.database, plan.id)) return; // it was called off or settled before
    for (PlayerId player : plan.players) visit.Of<Wallet>(player).coin += plan.fee;
    visit.Commit();
}

MatchPlan PlanChallenge(Visit& visit, PlayerId one, PlayerId other) {
    return Plan(visit, EMatchType::FriendChallenge, LeagueOfBoth(visit, one, other), one, other);
}

MatchResponse MatchOf(Visit& visit, const MatchPlan& plan, PlayerId player) {
    const PlayerId opponent = plan.Opponent(player);
    LineUp theirs = LineUpOf(visit, opponent);
    return {.uuid = plan.id,
            .matchConfigId = plan.cup ? plan.cup : plan.configId,
            .opponentInfo = InfoOf(visit, opponent),
            .ballItem = std::move(theirs.balls),
            .pinItem = std::move(theirs.pins),
            .pinShape = plan.pinShape};
}

// ---- routes

static ServerMsg<SeasonInfoResponse> TellSeason(Visit& visit, const RequestPlayer&) {
    return {.data = SeasonInfoResponse{SeasonLeft(visit), SeasonOf(visit)}};
}

static constexpr Route kMatchRoutes[] = {{"MatchGetSeasonInfo", Kind::Asks, Follow<TellSeason>}};
Routes MatchRoutes() { return kMatchRoutes; }

}
