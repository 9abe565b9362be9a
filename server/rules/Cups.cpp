#include "server/rules/Cups.h"

#include "common/rules/CupFee.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Leagues.h"
#include "server/rules/Prizes.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

constexpr int kCupMatches = 4;

struct CupRun {
    static constexpr const char* kTopic = "cup";
    std::string uuid;
    int cup = 0;
    EStage stage{}; // of the last match
    bool win = false, isSaved = false;
    std::int64_t freeDay = -7;        // the last one that began without a fee
    int tickets = 0;                  // paid for, while a run was going on
    std::int64_t day = 0, gained = 0; // cash, on that day: won, less the fees
    FIELDS(uuid, cup, stage, win, isSaved, freeDay, tickets, day, gained)

    bool IsGoingOn() const {
        return stage == EStage::NotStart || (stage > EStage::NotStart && stage < EStage::Fourth && win);
    }
};

CupRun& RunOf(Visit& visit, PlayerId player) {
    CupRun& run = visit.Of<CupRun>(player);
    // An update may have taken its cup away.
    if (run.IsGoingOn() && !visit.tables.Find<TournamentConfigData>(run.cup)) run.stage = {};
    return run;
}

// The one for players of this league.
const TournamentConfigData& CupFor(Visit& visit) {
    const int rating = OwnLeague(visit, visit.me).scoreMin;
    const TournamentConfigData* found = nullptr;
    for (const TournamentConfigData& cup : visit.tables.GetAllData<TournamentConfigData>()) {
        const auto* league = visit.tables.Find<EloData>(cup.eloId);
        if (!found || (league && rating >= league->scoreMin)) found = &cup;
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
    CupRun& run = RunOf(visit, visit.me);
    if (std::exchange(run.day, Today(visit)) != Today(visit)) run.gained = 0;
    return run.gained;
}

// Once cups have brought twice the cash that the best one holds, no other can be paid for on that day. Who
// loses now and then never gets there; but a modified game needs five minutes for a cup. One that has begun
// keeps its promise.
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

bool IsSoldInStore(Visit& visit) {
    return CupFor(visit).entryFeeType == CostType::CP && visit.store.world.hasStore();
}

// Where no store sells entries, one that costs real money is as often free as the others.
std::int64_t DaysToFree(Visit& visit) {
    const std::int64_t every = IsSoldInStore(visit) ? 7 : 1;
    const std::int64_t since = Today(visit) - RunOf(visit, visit.me).freeDay;
    return since < 0 ? 0 : std::max<std::int64_t>(every - since, 0);
}

// A run that is over counts as not begun: the next one may begin.
TournamentInfo Describe(Visit& visit) {
    const CupRun& run = RunOf(visit, visit.me);
    const std::int64_t days = DaysToFree(visit);
    TournamentInfo info{.enterFree = run.tickets > 0 || days == 0};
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

void Begin(Visit& visit, int cup) {
    CupRun& run = RunOf(visit, visit.me);
    run.uuid = visit.store.NewId();
    run.cup = cup;
    run.stage = EStage::NotStart;
    run.win = run.isSaved = false;
}

// ---- routes

ServerMsg<TournamentInfo> TellCup(Visit& visit, const RequestPlayer&) { return {.data = Describe(visit)}; }

ServerMsg<TournamentEnterResponse> EnterCup(Visit& visit, const TournamentEnterRequest& request) {
    CupRun& run = RunOf(visit, visit.me);
    if (!run.IsGoingOn()) { // else the player is in already
        const TournamentConfigData& cup = CupFor(visit);
        if (DaysToFree(visit) == 0) {
            run.freeDay = Today(visit);
        } else if (run.tickets > 0) {
            run.tickets--;
        } else if (request.expectsFree) { // a clock was set right meanwhile
            return {EErrorCode::GetBonusRewardError};
        } else if (HasGainedEnough(visit)) {
            return {EErrorCode::PlayCountLimited};
        } else {
            const CupFee fee = FeeOf(cup, visit.tables.Find<IdentifierData>(cup.entryFee), false);
            const bool isCash = fee.type == CostType::Cash;
            const auto missing = Pay(visit, isCash ? CurrencyType::Cash : CurrencyType::Coin, fee.amount);
            if (missing != EErrorCode::None) return {missing};
            if (isCash) GainedToday(visit) -= fee.amount;
        }
        Begin(visit, cup.id);
    }
    const Wallet& wallet = visit.Mine<Wallet>();
    return {.data = TournamentEnterResponse{wallet.coin, wallet.cash, Describe(visit)}};
}

// Back to where the player was before the match that is lost.
ServerMsg<RestoreTournamentProgressResponse> Save(Visit& visit,
                                                  const RestoreTournamentProgressRequest& request) {
    CupRun& run = RunOf(visit, visit.me);
    const bool isLost = run.stage > EStage::NotStart && !run.win;
    if (run.uuid != request.tournamentUuid || !isLost) return {EErrorCode::TournamentNotExist};
    if (run.isSaved || !TakeVideo(visit)) return {EErrorCode::TourWatchAdRepeat};
    run.isSaved = true;
    run.stage = EStage(int(run.stage) - 1);
    run.win = run.stage > EStage::NotStart;
    return {.data = RestoreTournamentProgressResponse{Describe(visit)}};
}

}

CupMatch NextCupMatch(Visit& visit, PlayerId player, const std::string& run) {
    const CupRun& mine = RunOf(visit, player);
    if (!mine.IsGoingOn() || mine.uuid != run) return {};
    return {mine.cup, EStage(int(mine.stage) + 1)};
}

std::vector<RewardItem> SettleCupMatch(Visit& visit, bool hasWon) {
    CupRun& run = RunOf(visit, visit.me);
    const auto* cup = visit.tables.Find<TournamentConfigData>(run.cup);
    if (!run.IsGoingOn() || !cup) return {};
    const int won = int(run.stage) - int(EStage::NotStart);
    run.stage = EStage(int(run.stage) + 1);
    run.win = hasWon;
    if (!hasWon) return {};
    if (run.stage == EStage::Fourth) Did(visit, visit.me, Deed::Cup);
    const Prizes prizes = PrizesOf(*cup, won, visit.tables.Global());
    GainedToday(visit) += CashIn(prizes);
    return Give(visit, prizes).items;
}

std::string JoinCup(Visit& visit, PlayerId player, CupMatch match) {
    const PlayerId before = std::exchange(visit.me, player);
    Begin(visit, match.cup);
    CupRun& run = RunOf(visit, visit.me);
    run.stage = EStage(int(match.stage) - 1);
    run.win = run.stage > EStage::NotStart;
    visit.me = before;
    return run.uuid;
}

std::optional<TournamentInfo> DeliverCupEntry(Visit& visit, int product) {
    const auto& cups = visit.tables.GetAllData<TournamentConfigData>();
    const auto cup = std::ranges::find_if(cups, [&](const TournamentConfigData& row) {
        return row.entryFeeType == CostType::CP && row.entryFee == product;
    });
    if (cup == cups.end()) return {};
    CupRun& run = RunOf(visit, visit.me);
    if (run.IsGoingOn())
        run.tickets++;
    else
        Begin(visit, cup->id);
    return Describe(visit);
}

Routes CupRoutes() {
    static constexpr Route routes[] = {
        {"MatchGetTournamentInfo", Kind::Asks, Follow<TellCup>},
        {"MatchEnterTournament", Kind::Changes, Follow<EnterCup>},
        {"MatchResetLastTournament", Kind::Changes, Follow<Save>},
    };
    return routes;
}

}
