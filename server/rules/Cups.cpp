#include "server/rules/Cups.h"

#include "common/rules/CupFee.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Leagues.h"
#include "server/rules/Prizes.h"
#include "server/rules/Times.h"
#include "server/rules/Videos.h"

namespace game::server {

namespace {

constexpr int kCupMatches = 4;

// In order: NotEnter, NotStart, First, Second, Third, Fourth.
EStage MatchBefore(EStage stage) { return EStage(int(stage) - 1); }
EStage MatchAfter(EStage stage) { return EStage(int(stage) + 1); }

struct CupRun {
    std::string uuid;
    int cup = 0;                       // a TournamentConfigData id
    EStage stage{};                    // of the last match that was played; NotStart: none yet
    bool win = false, isSaved = false; // that match was won; a video has saved the run

    bool IsGoingOn() const {
        return stage == EStage::NotStart || (stage > EStage::NotStart && stage < EStage::Fourth && win);
    }
};

struct CupHistory : CupRun { // the latest run, and what decides about the next one
    static constexpr const char* kTopic = "cup";
    std::int64_t freeDay = -7;        // the last day on which a run began without a fee
    int tickets = 0;                  // entries that were paid for while a run was going on
    std::int64_t day = 0, gained = 0; // cash that cups have brought on that day, less their fees
    FIELDS(uuid, cup, stage, win, isSaved, freeDay, tickets, day, gained)
};

CupRun& RunOf(Visit& visit, PlayerId player) {
    CupRun& run = visit.Of<CupHistory>(player);
    const bool isKnown = visit.tables.Find<TournamentConfigData>(run.cup) != nullptr;
    if (run.IsGoingOn() && !isKnown) run.stage = EStage::NotEnter; // an update has taken its cup away
    return run;
}

const TournamentConfigData& CupFor(Visit& visit) {
    const int rating = OwnLeague(visit, visit.me).scoreMin;
    const TournamentConfigData* found = nullptr;
    for (const TournamentConfigData& cup : visit.tables.GetAllData<TournamentConfigData>()) {
        const auto* league = visit.tables.Find<EloData>(cup.eloId);
        if (!found || (league && rating >= league->scoreMin)) found = &cup; // higher leagues come later
    }
    if (!found) throw engine::Fault("there is no cup");
    return *found;
}

std::int64_t CashIn(const Prizes& prizes) {
    std::int64_t cash = 0;
    for (const Prize& prize : prizes)
        if (prize.type == EItemType::Cash) cash += prize.num;
    return cash;
}

std::int64_t& GainedToday(Visit& visit) {
    CupHistory& mine = visit.Mine<CupHistory>();
    if (mine.day != Today(visit)) mine.gained = 0;
    mine.day = Today(visit);
    return mine.gained;
}

// Once cups have brought twice the cash that the best one holds, the player can't pay for another on that
// day. Whoever loses now and then never gets there, but a modified game needs only five minutes for a cup.
bool HasGainedEnough(Visit& visit) {
    std::int64_t most = 0;
    for (const TournamentConfigData& cup : visit.tables.GetAllData<TournamentConfigData>()) {
        std::int64_t cash = 0;
        for (int stage = 0; stage < kCupMatches; stage++)
            cash += CashIn(PrizesOf(cup, stage, visit.tables.Global()));
        most = std::max(most, cash);
    }
    return GainedToday(visit) >= 2 * most;
}

// Whether entries to the player's cup cost real money.
bool IsSoldInStore(Visit& visit) {
    return CupFor(visit).entryFeeType == CostType::CP && visit.store.world.hasStore();
}

// Until the next free entry; 0: there is one today.
std::int64_t DaysToFree(Visit& visit) {
    const std::int64_t every = IsSoldInStore(visit) ? 7 : 1;
    const std::int64_t since = Today(visit) - visit.Mine<CupHistory>().freeDay;
    const bool wasClockWrong = since < 0;
    return wasClockWrong ? 0 : std::max<std::int64_t>(every - since, 0);
}

// Once a run is over, players see the next one, which hasn't begun.
TournamentInfo Describe(Visit& visit) {
    const CupRun& run = RunOf(visit, visit.me);
    const std::int64_t days = DaysToFree(visit);
    TournamentInfo info{.enterFree = visit.Mine<CupHistory>().tickets > 0 || days == 0};
    if (!info.enterFree) {
        info.freeEnterRemainTime = DayLeft(visit) + (days - 1) * kDay;
        info.isDayOver = !IsSoldInStore(visit) && HasGainedEnough(visit);
    }
    if (!run.IsGoingOn()) {
        info.id = CupFor(visit).id;
        return info;
    }
    info.id = run.cup;
    info.uuid = run.uuid;
    info.stage = run.stage;
    info.win = run.win;
    info.canWatchAd = !run.isSaved;
    return info;
}

void BeginRun(Visit& visit, PlayerId player, int cup) {
    RunOf(visit, player) = {.uuid = visit.store.NewId(), .cup = cup, .stage = EStage::NotStart};
}

// The run goes on with this match, as if the one before had been won.
void GoOnWith(CupRun& run, EStage match) {
    run.stage = MatchBefore(match);
    run.win = run.stage > EStage::NotStart;
}

ServerMsg<TournamentInfo> TellCup(Visit& visit, const RequestPlayer&) { return {.data = Describe(visit)}; }

// Takes a free entry, one that was paid for before, or the fee. Else says why the player can't enter.
EErrorCode PayForEntry(Visit& visit, const TournamentConfigData& cup, bool expectsFree) {
    CupHistory& mine = visit.Mine<CupHistory>();
    if (DaysToFree(visit) == 0) {
        mine.freeDay = Today(visit);
        return EErrorCode::None;
    }
    if (mine.tickets > 0) {
        mine.tickets--;
        return EErrorCode::None;
    }
    if (expectsFree) return EErrorCode::GetBonusRewardError; // a clock was set right meanwhile
    if (HasGainedEnough(visit)) return EErrorCode::PlayCountLimited;
    constexpr bool kFromStore = false; // which DeliverCupEntry is for
    const CupFee fee = FeeOf(cup, visit.tables.Find<IdentifierData>(cup.entryFee), kFromStore);
    const EErrorCode missing = Pay(visit, CurrencyOf(fee.type), fee.amount);
    if (missing == EErrorCode::None && fee.type == CostType::Cash) GainedToday(visit) -= fee.amount;
    return missing;
}

ServerMsg<TournamentEnterResponse> EnterCup(Visit& visit, const TournamentEnterRequest& request) {
    const bool isIn = RunOf(visit, visit.me).IsGoingOn(); // the reply to an earlier request was lost
    if (!isIn) {
        const TournamentConfigData& cup = CupFor(visit);
        const EErrorCode refusal = PayForEntry(visit, cup, request.expectsFree);
        if (refusal != EErrorCode::None) return {refusal};
        BeginRun(visit, visit.me, cup.id);
    }
    const Wallet& wallet = visit.Mine<Wallet>();
    return {.data = TournamentEnterResponse{wallet.coin, wallet.cash, Describe(visit)}};
}

// For a video, a lost run goes on from before the match that was lost.
ServerMsg<RestoreTournamentProgressResponse> SaveRun(Visit& visit,
                                                     const RestoreTournamentProgressRequest& request) {
    CupRun& run = RunOf(visit, visit.me);
    const bool isLost = run.stage > EStage::NotStart && !run.win;
    if (run.uuid != request.tournamentUuid || !isLost) return {EErrorCode::TournamentNotExist};
    if (run.isSaved || !TakeVideo(visit)) return {EErrorCode::TourWatchAdRepeat};
    run.isSaved = true;
    GoOnWith(run, run.stage);
    return {.data = RestoreTournamentProgressResponse{Describe(visit)}};
}

}

CupMatch NextCupMatch(Visit& visit, PlayerId player, const std::string& run) {
    const CupRun& mine = RunOf(visit, player);
    if (!mine.IsGoingOn() || mine.uuid != run) return {};
    return {mine.cup, MatchAfter(mine.stage)};
}

std::vector<RewardItem> SettleCupMatch(Visit& visit, bool hasWon) {
    CupRun& run = RunOf(visit, visit.me);
    const auto* cup = visit.tables.Find<TournamentConfigData>(run.cup);
    if (!run.IsGoingOn() || !cup) return {};
    const int match = int(run.stage) - int(EStage::NotStart); // from 0
    run.stage = MatchAfter(run.stage);
    run.win = hasWon;
    if (!hasWon) return {};
    if (run.stage == EStage::Fourth) Did(visit, visit.me, Deed::Cup);
    const Prizes prizes = PrizesOf(*cup, match, visit.tables.Global());
    GainedToday(visit) += CashIn(prizes);
    return Give(visit, prizes).items;
}

std::string JoinCup(Visit& visit, PlayerId player, CupMatch match) {
    BeginRun(visit, player, match.cup);
    CupRun& run = RunOf(visit, player);
    GoOnWith(run, match.stage);
    return run.uuid;
}

std::optional<TournamentInfo> DeliverCupEntry(Visit& visit, int product) {
    const auto& cups = visit.tables.GetAllData<TournamentConfigData>();
    const auto cup = std::ranges::find_if(cups, [&](const TournamentConfigData& row) {
        return row.entryFeeType == CostType::CP && row.entryFee == product;
    });
    if (cup == cups.end()) return {};
    if (RunOf(visit, visit.me).IsGoingOn())
        visit.Mine<CupHistory>().tickets++;
    else
        BeginRun(visit, visit.me, cup->id);
    return Describe(visit);
}

static constexpr Route kCupRoutes[] = {
    {"MatchGetTournamentInfo", Kind::Asks, Follow<TellCup>},
    {"MatchEnterTournament", Kind::Changes, Follow<EnterCup>},
    {"MatchResetLastTournament", Kind::Changes, Follow<SaveRun>},
};
Routes CupRoutes() { return kCupRoutes; }

}
