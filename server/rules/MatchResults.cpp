#include "server/rules/MatchResults.h"

#include "common/records/RewardRecords.h"
#include "common/records/ServerLine.h"
#include "common/rules/LadderPoints.h"
#include "common/rules/Unlocks.h"
#include "server/rules/Belongings.h"
#include "server/rules/Bets.h"
#include "server/rules/ClubChat.h"
#include "server/rules/ClubPoints.h"
#include "server/rules/Companions.h"
#include "server/rules/Deeds.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Leagues.h"
#include "server/rules/Mails.h"
#include "server/rules/Matches.h"
#include "server/rules/RewardCards.h"
#include "server/rules/Rows.h"
#include "server/rules/SeasonPass.h"
#include "server/rules/Subscriptions.h"
#include "server/rules/Times.h"
#include "server/store/KeptMatches.h"

namespace game::server {

namespace {

bool HasWon(const MatchResultResponseData& result) { return result.counts && result.win; }
bool HasLost(const MatchResultResponseData& result) { return result.counts && !result.win; }

const SceneConfigData& HallOf(const Visit& visit, const MatchPlan& plan) {
    return RowOf<SceneConfigData>(visit.tables, RowOf<EloData>(visit.tables, plan.configId).sceneId);
}

// ---- careers

// Counts the strikes and spares. The last frame can have three of them.
void CountMarks(Visit& visit, const BowlingScoreKeeper& scores) {
    constexpr int kPins = 10;
    int strikes = 0, spares = 0;
    for (int round = 1; round <= scores.totalRound(); round++) {
        const int throws = round == scores.totalRound() ? 3 : 2;
        int standing = kPins;
        bool isFirst = true; // at a full rack
        for (int i = 1; i <= throws; i++) {
            standing -= std::max(scores.GetThrowScore(round, i), 0);
            const bool isMark = standing == 0;
            if (isMark && isFirst) strikes++;
            if (isMark && !isFirst) spares++;
            if (isMark) standing = kPins;
            isFirst = isMark;
        }
    }
    Did(visit, visit.me, Deed::Strike, strikes);
    Did(visit, visit.me, Deed::Spare, spares);
}

void CountMatch(Visit& visit, const BowlingScoreKeeper& scores) {
    CountMarks(visit, scores);
    Did(visit, visit.me, Deed::Match);
    Did(visit, visit.me, Deed::MatchScore, scores.totalScore());
}

struct LadderHistory {
    static constexpr const char* kTopic = "ladder";
    int played = 0, winsInARow = 0;
    int hall = 0, behind = 0; // see BehindPartners
    FIELDS(played, winsInARow, hall, behind)
};

void CountLadderMatch(Visit& visit, bool hasWon) {
    auto& history = visit.Mine<LadderHistory>();
    history.played++;
    history.winsInARow = hasWon ? history.winsInARow + 1 : 0;
    Did(visit, visit.me, Deed::Win, hasWon ? 1 : 0);
    Deeds& career = visit.Mine<Deeds>(); // `soloWin` has just been counted
    career.bestScore = std::max(career.bestScore, visit.Mine<Profile>().eloScore);
    career.matchWinRecord = std::max(career.matchWinRecord, history.winsInARow);
    career.winRatio = 100 * float(career.soloWin) / float(std::max(history.played, career.soloWin));
}

// What is lost in a cheap hall eases nothing in a dearer one.
void CountAgainstPartners(Visit& visit, int hall, bool hasWon) {
    constexpr int kWinMakesUpFor = 4; // defeats
    auto& history = visit.Mine<LadderHistory>();
    if (history.hall < hall) history.behind = 0;
    history.hall = hall;
    history.behind = std::max(0, history.behind + (hasWon ? -kWinMakesUpFor : 1));
}

// ---- the ladder

// What the pins in use and the best ball of the line-up add to a prize.
int CoinBonus(Visit& visit, int prize) {
    const Equipment& equipment = MyEquipment(visit);
    float pins = 0, ball = 0;
    for (const EquipItem& item : equipment.owned) {
        const auto* row = visit.tables.Find<EquipmentData>(item.id);
        if (row && item.uuid == equipment.pinInUse) pins = row->coinAdd;
        if (row && std::ranges::count(equipment.ballsInUse, item.uuid)) ball = std::max(ball, row->coinAdd);
    }
    return int(std::lround(float(prize) * (pins + ball)));
}

int ChangeRating(Visit& visit, const SceneConfigData& hall, const MatchResultResponseData& result) {
    int& rating = visit.Mine<Profile>().eloScore;
    const LadderPoints points = PointsOf(hall, rating, visit.tables.GetAllData<SceneConfigData>());
    int gain = 0;
    if (HasWon(result)) gain = points.win;
    if (HasLost(result)) gain = -points.lose;
    rating += gain;
    return gain;
}

// Both have paid the hall's fee before the match. The winner gets both, what the house adds, and a bonus.
MatchRewardInfo PayLadderPrize(Visit& visit, const SceneConfigData& hall, int fee,
                               const MatchResultResponseData& result) {
    MatchRewardInfo prize;
    if (!result.counts) prize.winNum = fee;
    if (HasWon(result)) {
        const int pot = 2 * fee + hall.housePrize;
        const int bonus = CoinBonus(visit, pot);
        prize.coinBonus = bonus;
        prize.winNum = WithSubscribersBonus(visit, pot) + bonus;
    }
    visit.Mine<Wallet>().coin += prize.winNum;
    if (HasWon(result)) Did(visit, visit.me, Deed::CoinWon, fee + hall.housePrize);
    if (HasLost(result)) Did(visit, visit.me, Deed::CoinSpent, fee);
    return prize;
}

void SettleLadder(Visit& visit, const MatchPlan& plan, const MatchOutcome& outcome,
                  MatchResultResponseData& result) {
    EndSeason(visit, visit.me);
    const SceneConfigData& hall = HallOf(visit, plan);
    const int gain = ChangeRating(visit, hall, result);
    if (outcome.winner) NoteRating(visit, visit.me); // also when it is the same: a first match brings a seat
    MatchRewardInfo prize = PayLadderPrize(visit, hall, int(plan.fee), result);
    prize.winScore = gain;
    if (result.counts) {
        CountLadderMatch(visit, result.win);
        const std::size_t seat = std::size_t(plan.SeatOf(visit.me));
        const bool isPlayedOut = outcome.reason[seat] == EMatchEndReason::None;
        if (isPlayedOut && plan.IsAgainstPartner(visit.me)) CountAgainstPartners(visit, hall.id, result.win);
    }
    if (HasWon(result)) prize.cardItems = DealCards(visit, hall);
    result.soloRewardInfo = std::move(prize);
    result.firstFreeOpenCard = HasWon(result) && CountOf(visit, visit.me, Deed::Win) == 1;
    DescribeCards(visit, result);
    result.tokenInfo = SeasonPassOf(visit);
    result.eloSceneList = HallsOf(visit, visit.me);
}

void SettleBet(Visit& visit, const MatchPlan& plan, MatchResultResponseData& result) {
    result.soloRewardInfo = MatchRewardInfo{.winNum = PayBet(visit, plan, result)};
    if (HasWon(result)) result.soloRewardInfo->cardItems = DealCards(visit, HallOf(visit, plan));
}

// ---- letters to players who weren't there at the end

void TellAbsentWinner(Visit& visit, const MatchPlan& plan, const MatchResultResponseData& result) {
    std::vector<RewardItem> won = result.tourRewardList.value_or(std::vector<RewardItem>());
    if (const auto& prize = result.soloRewardInfo)
        won.push_back({.type = ERewardItemType::Coin,
                       .num = int(std::min<std::int64_t>(prize->winNum, kHighestAmount<int>))});
    SendLetter(visit, visit.me, Letter::WonAway, InfoOf(visit, plan.Opponent(visit.me)).GetDisplayName(),
               won);
}

void TellAbsentLoser(Visit& visit, const MatchPlan& plan) {
    Letter letter = Letter::LeftMatch;
    if (plan.type == EMatchType::BigWin) letter = Letter::LeftBet;
    if (plan.type == EMatchType::Tournament) letter = Letter::LeftCup;
    SendLetter(visit, visit.me, letter, InfoOf(visit, plan.Opponent(visit.me)).GetDisplayName());
}

// ---- all of it

// It `counts` if it wins or costs the player something. A short match only does so for its loser.
MatchEndResponseData DescribeResult(const MatchOutcome& outcome, const MatchProgress& progress, int seat) {
    MatchEndResponseData result;
    result.reason = outcome.reason[std::size_t(seat)];
    result.win = seat == outcome.winner;
    result.scores = {progress.Scores(seat).totalScore(), progress.Scores(1 - seat).totalScore()};
    result.counts = outcome.winner && (result.win ? outcome.isEarned : outcome.isLost);
    result.isShort = outcome.winner && outcome.isLost && !outcome.isEarned;
    return result;
}

// For `visit.me`, who has this seat. `isPaid`: a match that was paid for, and hasn't paid yet.
MatchEndResponseData SettleSeat(Visit& visit, const MatchPlan& plan, const MatchOutcome& outcome,
                                const MatchProgress& progress, int seat, bool isPaid) {
    MatchEndResponseData result = DescribeResult(outcome, progress, seat);
    if (plan.partner != visit.me) OpenLeftCards(visit); // a partner would heap them up
    if (CountsAsPlayed(result)) CountMatch(visit, progress.Scores(seat));
    if (isPaid) {
        if (plan.type == EMatchType::Solo)
            SettleLadder(visit, plan, outcome, result);
        else if (plan.type == EMatchType::BigWin)
            SettleBet(visit, plan, result);
        else if (result.counts)
            result.tourRewardList = SettleCupMatch(visit, result.win);
    }
    if (result.counts && outcome.isAway[std::size_t(seat)]) {
        if (!result.win && result.reason != EMatchEndReason::None) TellAbsentLoser(visit, plan);
        if (result.win && isPaid) TellAbsentWinner(visit, plan, result);
    }
    result.bigWinTotalReward = WonInBets(visit);
    return result;
}

// Counts the victory of the player at this seat, whoever `visit.me` is, also for the club.
void CountVictory(Visit& visit, const MatchPlan& plan, int winner, const MatchProgress& progress,
                  bool isEarned, MatchEndResponseData& result) {
    if (isEarned) NoteVictory(visit, plan, winner);
    const bool isForClub = plan.type == EMatchType::Solo || plan.club;
    const int points = isForClub && isEarned ? CountForClub(visit, plan, winner) : 0;
    if (!plan.club) return;
    result.soloRewardInfo = MatchRewardInfo{.winScore = points};
    if (isEarned)
        TellResult(visit, plan, winner, {progress.Scores(0).totalScore(), progress.Scores(1).totalScore()});
}

}

std::array<MatchEndResponseData, 2> SettleMatch(Store& store, const MatchPlan& plan,
                                                const MatchOutcome& outcome, const MatchProgress& progress) {
    std::array<MatchEndResponseData, 2> results;
    OwnVisit visit(store);
    // A match is kept from when it is paid for until it has paid, each in one transaction with the coins.
    const bool isPaid =
        KeptMatches::Forget(store.database, plan.id) && plan.type != EMatchType::FriendChallenge;
    for (int seat : {0, 1}) {
        visit.me = plan.players[std::size_t(seat)];
        results[std::size_t(seat)] = SettleSeat(visit, plan, outcome, progress, seat, isPaid);
    }
    if (plan.type == EMatchType::Solo)
        for (std::size_t seat : {0, 1})
            results[seat].opponentEloScore = RatingOf(visit, plan.players[1 - seat]);
    if (const std::optional<int> winner = outcome.winner)
        CountVictory(visit, plan, *winner, progress, outcome.isEarned, results[std::size_t(*winner)]);
    for (std::size_t seat : {0, 1})
        visit.Of<LastMatch>(plan.players[seat]) = {
            .id = plan.id, .result = results[seat], .day = Today(visit)};
    visit.Commit();
    NotePresence(store, plan, outcome);
    return results;
}

std::optional<MatchResultResponseData> ResultOf(Visit& visit, const std::string& matchId) {
    const LastMatch& last = visit.Mine<LastMatch>();
    return last.id == matchId ? std::optional(last.result) : std::nullopt;
}

int BehindPartners(Visit& visit, PlayerId player, int hall) {
    const auto& history = visit.Of<LadderHistory>(player);
    return hall > history.hall ? 0 : history.behind;
}

}
