#include "server/rules/Matches.h"

#include "common/lane/ThrowUtil.h"
#include "common/records/RankRecords.h"
#include "common/records/RewardRecords.h"
#include "common/records/ServerLine.h"
#include "common/rules/CardPrice.h"
#include "common/rules/LadderPoints.h"
#include "common/rules/LeagueBalls.h"
#include "common/rules/Unlocks.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/ClubChat.h"
#include "server/rules/Companions.h"
#include "server/rules/Deeds.h"
#include "server/rules/Leagues.h"
#include "server/rules/Mails.h"
#include "server/rules/SeasonPass.h"
#include "server/rules/Subscriptions.h"
#include "server/rules/Times.h"
#include "server/rules/Unlocks.h"
#include "server/store/KeptMatches.h"

namespace game::server {

namespace {

constexpr int kCards = 4;
constexpr int kTriangle = -1;                                       // no PinLayoutData
constexpr int kFreeCards = 10, kVideoCards = 20, kLuckyOffers = 10; // a day

struct LastMatch {
    static constexpr const char* kTopic = "last match";
    std::string id;
    MatchResultResponseData result;
    int opened = 0;               // cards
    int goldOpened = 0;           // which of the second row, as a mask
    int goldGiven = 0;            // which of its prizes, as a mask
    std::optional<int> luckyCash; // that was offered for a video; 0: none, or taken
    std::int64_t day = 0;         // on which it ended
    FIELDS(id, result, opened, goldOpened, goldGiven, luckyCash, day)
};

struct LadderHistory {
    static constexpr const char* kTopic = "ladder";
    int played = 0, winsInARow = 0;
    int hall = 0, behind = 0; // see BehindPartners
    FIELDS(played, winsInARow, hall, behind)
};

struct BetHistory {
    static constexpr const char* kTopic = "bets";
    std::int64_t won = 0;
    std::int64_t day = 0, taken = 0; // from sparring partners on that day, less what they have won
    FIELDS(won, day, taken)
};

struct CardCounts {
    static constexpr const char* kTopic = "cards";
    std::int64_t day = 0;
    int free = 0, videos = 0; // opened
    int luckyOffers = 0;
    FIELDS(day, free, videos, luckyOffers)
};

BetHistory& BetsToday(Visit& visit, PlayerId player) {
    BetHistory& bets = visit.Of<BetHistory>(player);
    if (std::exchange(bets.day, Today(visit)) != Today(visit)) bets.taken = 0;
    return bets;
}

CardCounts& CardsToday(Visit& visit) {
    CardCounts& counts = visit.Mine<CardCounts>();
    if (counts.day != Today(visit)) counts = {.day = Today(visit)};
    return counts;
}

int FreeCardsOf(Visit& visit) { return kFreeCards + PerkOf(visit, &SubscriptionData::ladderBlueCardAdd); }

const EloData& LeagueOf(Visit& visit, int rating) {
    const auto& leagues = visit.tables.GetAllData<EloData>();
    const auto above = std::ranges::upper_bound(leagues, rating, {}, &EloData::scoreMin);
    return above == leagues.begin() ? leagues.front() : above[-1];
}

template <class T> const T& Row(Visit& visit, int id) {
    const T* row = visit.tables.Find<T>(id);
    if (!row) throw engine::Fault(engine::Concat("matches need row ", id));
    return *row;
}

// Each of them is worth more than the dearest gold card costs. Of the balls that the hall brings, the better
// are the rarer; a material takes their place.
std::vector<Item> DealCards(Visit& visit, const SceneConfigData& hall) {
    constexpr std::uint64_t kOneIn[] = {1, 4, 8, 16, 40}; // by class of the ball
    constexpr int kShards[] = {3, 3, 1, 1, 1}, kFewestCoins = 400;
    constexpr Item kMaterial{1, EItemType::Material, 1}; // the cheapest
    auto& random = visit.store.random;
    const auto balls = BallsOfLeague(visit.tables.GetAllData<EquipmentData>(), hall.id);
    if (balls.empty()) throw engine::Fault(engine::Concat("no ball comes from hall ", hall.id));
    const EquipmentData& ball = *balls[random() % balls.size()];
    const auto quality = std::size_t(ball.equipQuality), ofShards = std::max(quality, std::size_t(1));
    const bool hasBall = random() % kOneIn[quality] == 0;
    const Item ofBall = UsefulCopies(visit, ball) > 0 ? Item{ball.id, EItemType::Equip, 1}
                                                      : Item{0, EItemType::Coin, ball.ballWorth};
    return {hasBall ? ofBall : kMaterial,
            {int(ofShards), EItemType::FragmentCard, kShards[ofShards]},
            {0, EItemType::Coin, std::max(hall.enterFee / 4, kFewestCoins)},
            {0, EItemType::Cash, 1 + hall.id / 2}};
}

const Item& DrawFreeCard(Visit& visit, const std::vector<Item>& cards) {
    return cards.at(visit.store.random() % cards.size());
}

// All of them are in the row, each once.
const Item& DrawGoldCard(Visit& visit, const std::vector<Item>& cards, int& given) {
    std::vector<int> left;
    for (int i = 0; i < int(cards.size()); i++)
        if (!GameUtil::IsBitMasked(given, i)) left.push_back(i);
    const int drawn = left.at(visit.store.random() % left.size());
    given |= GameUtil::PinBit(drawn);
    return cards[std::size_t(drawn)];
}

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

bool IsOpen(Visit& visit, const SceneConfigData& hall, PlayerId player) {
    // Once reached, it stays open.
    const int best = std::max(visit.Of<Profile>(player).eloScore, visit.Of<Deeds>(player).bestScore);
    return hall.sceneType == 0 && best >= hall.unlock;
}

MatchPlan Plan(Visit& visit, EMatchType type, const EloData& league, PlayerId one, PlayerId other) {
    auto& random = visit.store.random;
    const std::vector<int>& shapes = Row<SceneConfigData>(visit, league.sceneId).pinShape;
    if (random() % 2) std::swap(one, other);
    return {.id = visit.store.NewId(),
            .type = type,
            .players = {one, other},
            .configId = league.id,
            .rounds = league.round,
            .pinShape = shapes.empty() ? 0 : shapes[random() % shapes.size()]};
}

// The last frame can have three of them.
void CountMarks(Visit& visit, const BowlingScoreKeeper& scores) {
    constexpr int kPins = 10;
    int strikes = 0, spares = 0;
    for (int round = 1; round <= scores.totalRound(); round++) {
        int standing = kPins;
        bool isFirst = true; // at a full rack
        for (int i = 1; i <= (round == scores.totalRound() ? 3 : 2); i++) {
            standing -= std::max(scores.GetThrowScore(round, i), 0);
            const bool isMark = standing == 0;
            if (isMark) (isFirst ? strikes : spares)++;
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

void Remember(Visit& visit, bool hasWon) {
    auto& history = visit.Mine<LadderHistory>();
    history.played++;
    history.winsInARow = hasWon ? history.winsInARow + 1 : 0;
    Did(visit, visit.me, Deed::Win, hasWon);
    Deeds& career = visit.Mine<Deeds>();
    career.bestScore = std::max(career.bestScore, visit.Mine<Profile>().eloScore);
    career.matchWinRecord = std::max(career.matchWinRecord, history.winsInARow);
    career.winRatio = 100 * float(career.soloWin) / float(std::max(history.played, career.soloWin));
}

// What is lost in a cheap hall eases nothing in a dearer one.
void CountAgainstPartners(Visit& visit, int hall, bool hasWon) {
    constexpr int kWinMakesUpFor = 4;
    auto& history = visit.Mine<LadderHistory>();
    if (std::exchange(history.hall, hall) < hall) history.behind = 0;
    history.behind = std::max(0, history.behind + (hasWon ? -kWinMakesUpFor : 1));
}

void SettleLadder(Visit& visit, const MatchPlan& plan, const MatchOutcome& outcome,
                  MatchResultResponseData& result) {
    EndSeason(visit, visit.me);
    const auto& league = Row<EloData>(visit, plan.configId);
    const auto& hall = Row<SceneConfigData>(visit, league.sceneId);
    Profile& profile = visit.Mine<Profile>();
    const bool hasEarned = result.win && result.counts, hasLost = !result.win && result.counts;
    const LadderPoints points = PointsOf(hall, profile.eloScore, visit.tables.GetAllData<SceneConfigData>());
    const int gain = hasEarned ? points.win : hasLost ? -points.lose : 0;
    profile.eloScore += gain;
    if (outcome.winner) NoteRating(visit, visit.me);
    const int fee = int(plan.fee), pot = 2 * fee + hall.housePrize;
    const int bonus = hasEarned ? CoinBonus(visit, pot) : 0;
    const int coins = hasEarned ? PrizeOf(visit, pot) + bonus : hasLost ? 0 : fee;
    visit.Mine<Wallet>().coin += coins;
    if (hasEarned) Did(visit, visit.me, Deed::CoinWon, fee + hall.housePrize); // the other fee was theirs
    if (hasLost) Did(visit, visit.me, Deed::CoinSpent, fee);
    if (hasEarned || hasLost) Remember(visit, result.win);
    const bool isPlayedOut =
        (hasEarned || hasLost) && outcome.reason[std::size_t(plan.SeatOf(visit.me))] == EMatchEndReason::None;
    if (isPlayedOut && plan.partner == plan.Opponent(visit.me))
        CountAgainstPartners(visit, hall.id, result.win);
    result.soloRewardInfo = MatchRewardInfo{.winScore = gain, .winNum = coins, .coinBonus = bonus};
    if (hasEarned) result.soloRewardInfo->cardItems = DealCards(visit, hall);
    result.firstFreeOpenCard = hasEarned && CountOf(visit, visit.me, Deed::Win) == 1;
    const CardCounts& cards = CardsToday(visit);
    result.coldTime = int(DayLeft(visit));
    result.isLimit = true;
    result.soloFreeAwardCount = cards.free;
    result.soloMaxCount = FreeCardsOf(visit);
    result.adAwardCount = cards.videos;
    result.adAwardMaxCount = kVideoCards;
    result.tokenInfo = SeasonPassOf(visit);
    result.eloSceneList = HallsOf(visit, visit.me);
}

// The winner takes both, however the match has ended, if there was one. What is left at once is lost to
// nobody.
void SettleBet(Visit& visit, const MatchPlan& plan, MatchResultResponseData& result) {
    const bool hasEarned = result.win && result.counts, hasLost = !result.win && result.counts;
    const std::int64_t coins = hasEarned ? 2 * plan.fee : hasLost ? 0 : plan.fee;
    visit.Mine<Wallet>().coin += coins;
    if (plan.partner == plan.Opponent(visit.me))
        BetsToday(visit, visit.me).taken += coins - plan.fee;
    else if (hasLost)
        NoteLoss(visit, visit.me, plan.fee);
    if (hasEarned) {
        visit.Mine<BetHistory>().won += plan.fee;
        Did(visit, visit.me, Deed::CoinWon, plan.fee);
    }
    if (hasLost) Did(visit, visit.me, Deed::CoinSpent, plan.fee);
    result.soloRewardInfo = MatchRewardInfo{.winNum = coins};
    if (!hasEarned) return;
    const auto& league = Row<EloData>(visit, plan.configId);
    const auto& hall = Row<SceneConfigData>(visit, league.sceneId);
    result.soloRewardInfo->cardItems = DealCards(visit, hall);
}

// The prize of a match that went on without its winner.
void TellAbsentWinner(Visit& visit, const MatchPlan& plan, const MatchResultResponseData& result) {
    std::vector<RewardItem> won = result.tourRewardList.value_or(std::vector<RewardItem>());
    if (const auto& prize = result.soloRewardInfo)
        won.push_back({.type = ERewardItemType::Coin,
                       .num = int(std::min<std::int64_t>(prize->winNum, kHighestAmount<int>))});
    SendLetter(visit, visit.me, Letter::WonAway, InfoOf(visit, plan.Opponent(visit.me)).GetDisplayName(),
               won);
}

// What it has cost to close the game in the middle of a match.
void TellAbsent(Visit& visit, const MatchPlan& plan) {
    const auto write = [&](Letter letter) {
        SendLetter(visit, visit.me, letter, InfoOf(visit, plan.Opponent(visit.me)).GetDisplayName());
    };
    if (plan.type == EMatchType::Solo || plan.type == EMatchType::FriendChallenge) write(Letter::LeftMatch);
    if (plan.type == EMatchType::BigWin) write(Letter::LeftBet);
    if (plan.type == EMatchType::Tournament) write(Letter::LeftCup);
}

// ---- routes

bool HasCards(const LastMatch& match) {
    const auto& prize = match.result.soloRewardInfo;
    return match.result.win && prize && !prize->cardItems.empty();
}

// When the match ended.
bool HadFreeCardLeft(const LastMatch& match) {
    return match.result.soloFreeAwardCount < match.result.soloMaxCount;
}

bool HasGift(const LastMatch& match) { return match.result.firstFreeOpenCard && match.goldOpened == 0; }

// A free one, or one that is paid for. Below 0: of the first row.
std::optional<RewardItem> TurnCard(Visit& visit, int index) {
    LastMatch& match = visit.Mine<LastMatch>();
    const std::vector<Item>& cards = match.result.soloRewardInfo->cardItems;
    match.opened++;
    if (index >= 0) match.goldOpened |= GameUtil::PinBit(index);
    const Item& drawn = index < 0 ? DrawFreeCard(visit, cards) : DrawGoldCard(visit, cards, match.goldGiven);
    return Give(visit, drawn.type, drawn.id, drawn.num);
}

ServerMsg<OpenCardResponse> OpenCard(Visit& visit, const OpenCardRequest& request) {
    const LastMatch& match = visit.Mine<LastMatch>();
    const bool isFirstRow = request.cardIndex < 0;
    if (match.id != request.matchUuid || !HasCards(match) || request.cardIndex >= kCards ||
        (isFirstRow ? match.opened > 0 : GameUtil::IsBitMasked(match.goldOpened, request.cardIndex)))
        return {EErrorCode::OpenCardCntNone};

    CardCounts& counts = CardsToday(visit);
    const MatchRewardCostData* price =
        NextCardPrice(visit.tables.GetAllData<MatchRewardCostData>(), match.opened);
    if (isFirstRow) {
        const bool isOfEarlierDay = match.day != Today(visit) && HadFreeCardLeft(match);
        if (!isOfEarlierDay && counts.free++ >= FreeCardsOf(visit)) return {EErrorCode::FreeCardCountOver};
    } else if (!price || (request.isWatchAd && !price->canWatchAd)) {
        return {EErrorCode::OpenCardCntNone};
    } else if (request.isWatchAd) {
        if (!HasVideos(visit) || counts.videos++ >= kVideoCards) return {EErrorCode::FreeCardCountOver};
    } else if (!HasGift(match)) {
        const bool isCash = price->openType == ECardOpenType::Cash;
        const auto missing = Pay(visit, isCash ? CurrencyType::Cash : CurrencyType::Coin, price->openCost);
        if (missing != EErrorCode::None) return {missing};
    }
    auto reward = TurnCard(visit, request.cardIndex);
    if (!reward) return {EErrorCode::ServerInnerError}; // and the card stays closed
    const Wallet& wallet = visit.Mine<Wallet>();
    return {.data =
                OpenCardResponse{std::move(reward), wallet.coin, wallet.cash, counts.free, counts.videos}};
}

}

// Whatever day it is: a card counts among those of the day on which it was won.
void OpenLeftCards(Visit& visit) {
    const LastMatch& match = visit.Mine<LastMatch>();
    if (!HasCards(match)) return;
    const bool isFree = match.opened == 0 && HadFreeCardLeft(match);
    const bool hasGift = HasGift(match);
    if (isFree && match.day == Today(visit)) CardsToday(visit).free++;
    std::vector<RewardItem> given;
    const auto turn = [&](int card) {
        if (auto reward = TurnCard(visit, card)) given.push_back(std::move(*reward));
    };
    if (isFree) turn(-1);
    if (hasGift) turn(0);
    if (!given.empty()) SendLetter(visit, visit.me, Letter::LeftCards, "", given);
}

namespace {

// To some players, once for each match, and not without end: matches are quickly left.
ServerMsg<TriggerLuckyRewardResponse> OfferCash(Visit& visit, const PlayerRequest&) {
    constexpr int kOneIn = 3, kLeast = 3, kMost = 8;
    LastMatch& match = visit.Mine<LastMatch>();
    if (match.id.empty()) return {.data = TriggerLuckyRewardResponse{}};
    auto& random = visit.store.random;
    if (!match.luckyCash) {
        int& offers = CardsToday(visit).luckyOffers;
        const bool isLucky = offers < kLuckyOffers && random() % kOneIn == 0;
        match.luckyCash = isLucky ? kLeast + int(random() % (kMost - kLeast + 1)) : 0;
        offers += isLucky;
    }
    return {.data = TriggerLuckyRewardResponse{*match.luckyCash}};
}

ServerMsg<GetLuckyRewardResponse> TakeCash(Visit& visit, const GetLuckyRewardRequest&) {
    std::optional<int>& offered = visit.Mine<LastMatch>().luckyCash;
    if (offered.value_or(0) <= 0 || !TakeVideo(visit)) return {EErrorCode::GetBonusRewardError};
    const int cash = std::exchange(*offered, 0);
    visit.Mine<Wallet>().cash += cash;
    return {.data = GetLuckyRewardResponse{cash}};
}

ServerMsg<SeasonInfoResponse> Season(Visit& visit, const RequestPlayer&) {
    return {.data = SeasonInfoResponse{SeasonLeft(visit), SeasonOf(visit)}};
}

}

std::vector<EloScene> HallsOf(Visit& visit, PlayerId player) {
    std::vector<EloScene> halls;
    const int rating = visit.Of<Profile>(player).eloScore;
    const auto& all = visit.tables.GetAllData<SceneConfigData>();
    const int league = OwnLeague(visit, player).scoreMin;
    // A full bar stays full as long as what it has opened, the next hall or the last league, is open.
    const auto isFull = [&](const SceneConfigData& hall) {
        return league >= hall.getMax || std::ranges::any_of(all, [&](const SceneConfigData& next) {
                   return next.unlock == hall.getMax && IsOpen(visit, next, player);
               });
    };
    for (const SceneConfigData& hall : all)
        if (hall.sceneType == 0)
            halls.push_back({hall.id, isFull(hall) ? std::max(rating, hall.getMax) : rating,
                             IsOpen(visit, hall, player)});
    return halls;
}

std::int64_t WonInBets(Visit& visit) { return visit.Mine<BetHistory>().won; }

// Nobody puts in much less than the other one wanted to play for, except sparring partners.
bool MatchWish::Suits(const MatchWish& other) const {
    const std::int64_t high = std::max(bet, other.bet), low = StakeAgainst(other);
    const bool isEnough = high <= 2 * low || (bet <= other.bet ? isPartner : other.isPartner);
    return type == other.type && hall == other.hall && cup == other.cup && isEnough;
}

std::int64_t MatchWish::StakeAgainst(const MatchWish& other) const {
    const std::int64_t low = std::min(bet, other.bet);
    return isPartner || other.isPartner ? low : std::min({low, mostToPeople, other.mostToPeople});
}

double TakenFromPartners(Visit& visit, PlayerId player) {
    const std::int64_t most = MostInBets(visit, player);
    return most > 0 ? double(BetsToday(visit, player).taken) / double(most) : 0;
}

int BehindPartners(Visit& visit, PlayerId player, int hall) {
    const auto& history = visit.Of<LadderHistory>(player);
    return hall > history.hall ? 0 : history.behind;
}

std::int64_t BetOfPartner(Visit& visit, PlayerId player, std::int64_t theirs) {
    const std::int64_t left = MostInBets(visit, player) - BetsToday(visit, player).taken;
    return std::min(theirs, std::max<std::int64_t>(left, Row<MatchConfigData>(visit, 0).enterFee));
}

MatchWish WishOf(Store& store, PlayerId player, const MatchSearchRequestData& search) {
    Visit visit(store, {player});
    MatchWish wish{.type = search.matchType};
    if (wish.type == EMatchType::Solo) // the classic ladder lets nobody choose
        wish.hall = visit.tables.operation.tag == int(ETagType::Newtag)
                        ? search.sceneId
                        : LeagueOf(visit, visit.Mine<Profile>().eloScore).sceneId;
    if (wish.type == EMatchType::Tournament) wish.cup = NextCupMatch(visit, player, search.tournamentUuid);
    if (wish.type == EMatchType::BigWin) {
        wish.bet = search.betCoin;
        wish.mostToPeople = CoinsLeftToLose(visit, player);
    }
    return wish;
}

EErrorCode MayEnter(Store& store, PlayerId player, const MatchWish& wish) {
    using enum EErrorCode;
    Visit visit(store, {player});
    const std::int64_t coins = visit.Mine<Wallet>().coin;
    if (wish.type == EMatchType::Tournament) return wish.cup.cup ? None : TournamentNotExist;
    if (wish.type == EMatchType::BigWin) {
        if (!wish.isPartner && !HasOpened(visit, player, Features::BigWin)) return ItemLocked;
        if (wish.bet < Row<MatchConfigData>(visit, 0).enterFee) return MatchFailed;
        return coins < wish.bet ? CoinNotEnough : None;
    }
    const auto* hall = visit.tables.Find<SceneConfigData>(wish.hall);
    if (wish.type != EMatchType::Solo) return MatchFailed;
    if (!hall || !IsOpen(visit, *hall, player)) return ItemLocked;
    return coins < hall->enterFee ? CoinNotEnough : None;
}

MatchPlan EnterMatch(Store& store, PlayerId one, const MatchWish& wish, PlayerId other,
                     const MatchWish& theirs) {
    Transaction change(store.database);
    Visit visit(store, {});
    MatchPlan plan;
    if (wish.type == EMatchType::Tournament) {
        const auto& cup = Row<TournamentConfigData>(visit, wish.cup.cup);
        plan = Plan(visit, wish.type, Row<EloData>(visit, cup.eloId), one, other);
        plan.cup = cup.id;
        plan.rounds = cup.round;
        plan.pinShape = kTriangle;
    } else if (wish.type == EMatchType::BigWin) {
        const int rating = std::min(visit.Of<Profile>(one).eloScore, visit.Of<Profile>(other).eloScore);
        plan = Plan(visit, wish.type, LeagueOf(visit, rating), one, other);
        plan.fee = wish.StakeAgainst(theirs);
    } else {
        const auto& leagues = visit.tables.GetAllData<EloData>();
        const auto league = std::ranges::find(leagues, wish.hall, &EloData::sceneId);
        if (league == leagues.end())
            throw engine::Fault(engine::Concat("no league plays in hall ", wish.hall));
        plan = Plan(visit, wish.type, *league, one, other);
        plan.fee = Row<SceneConfigData>(visit, wish.hall).enterFee;
    }
    plan.partner = wish.isPartner ? one : theirs.isPartner ? other : 0;
    for (PlayerId player : plan.players) visit.Of<Wallet>(player).coin -= plan.fee;
    NoteMeeting(visit, plan);
    KeptMatches::Keep(store.database, plan);
    visit.Save();
    change.Commit();
    NoteFirstMatches(store, plan);
    return plan;
}

void CallOff(Store& store, const MatchPlan& plan) {
    Transaction change(store.database);
    if (!KeptMatches::Forget(store.database, plan.id)) return;
    Visit visit(store, {});
    for (PlayerId player : plan.players) visit.Of<Wallet>(player).coin += plan.fee;
    visit.Save();
    change.Commit();
}

MatchPlan PlanChallenge(Visit& visit, PlayerId one, PlayerId other) {
    const int rating = std::min(visit.Of<Profile>(one).eloScore, visit.Of<Profile>(other).eloScore);
    return Plan(visit, EMatchType::FriendChallenge, LeagueOf(visit, rating), one, other);
}

MatchResponse MatchOf(Visit& visit, const MatchPlan& plan, PlayerId player) {
    const PlayerId opponent = plan.Opponent(player);
    MatchResponse match{.uuid = plan.id,
                        .matchConfigId = plan.cup ? plan.cup : plan.configId,
                        .opponentInfo = InfoOf(visit, opponent),
                        .pinShape = plan.pinShape};
    const Equipment& equipment = visit.Of<Equipment>(opponent);
    const auto find = [&](const std::string& uuid) {
        return std::ranges::find(equipment.owned, uuid, &EquipItem::uuid);
    };
    for (const std::string& uuid : equipment.ballsInUse)
        if (auto ball = find(uuid); ball != equipment.owned.end()) match.ballItem.push_back(*ball);
    if (auto pin = find(equipment.pinInUse); pin != equipment.owned.end()) match.pinItem = *pin;
    return match;
}

std::array<MatchEndResponseData, 2> SettleMatch(Store& store, const MatchPlan& plan,
                                                const MatchOutcome& outcome, const MatchProgress& progress) {
    const std::optional<int>& winner = outcome.winner;
    std::array<MatchEndResponseData, 2> results;
    Transaction change(store.database);
    Visit visit(store, {});
    // A match is kept from when it is paid for until it has paid, each in one transaction with the coins.
    const bool pays =
        KeptMatches::Forget(store.database, plan.id) && plan.type != EMatchType::FriendChallenge;
    const bool isLadder = plan.type == EMatchType::Solo;
    for (int seat : {0, 1}) {
        visit.me = plan.players[std::size_t(seat)];
        MatchEndResponseData& result = results[std::size_t(seat)];
        result.reason = outcome.reason[std::size_t(seat)];
        if (plan.partner != visit.me) OpenLeftCards(visit); // a partner would heap them up
        result.win = seat == winner;
        result.scores = {progress.Scores(seat).totalScore(), progress.Scores(1 - seat).totalScore()};
        result.counts = winner && (result.win ? outcome.isEarned : outcome.isLost);
        result.isShort = winner && outcome.isLost && !outcome.isEarned;
        if (CountsAsPlayed(result)) CountMatch(visit, progress.Scores(seat));
        if (pays) {
            if (plan.type == EMatchType::Solo)
                SettleLadder(visit, plan, outcome, result);
            else if (plan.type == EMatchType::BigWin)
                SettleBet(visit, plan, result);
            else if (result.counts)
                result.tourRewardList = SettleCupMatch(visit, result.win);
        }
        if (result.counts && outcome.isAway[std::size_t(seat)]) {
            if (!result.win && result.reason != EMatchEndReason::None) TellAbsent(visit, plan);
            if (result.win && pays) TellAbsentWinner(visit, plan, result);
        }
        result.bigWinTotalReward = WonInBets(visit);
        if (isLadder) results[std::size_t(1 - seat)].opponentEloScore = RatingOf(visit, visit.me);
        visit.Mine<LastMatch>() = {.id = plan.id, .day = Today(visit)};
    }
    if (winner && outcome.isEarned) NoteVictory(visit, plan, *winner);
    if (winner && (isLadder || plan.club)) {
        const int points = outcome.isEarned ? CountForClub(visit, plan, *winner) : 0;
        if (plan.club) results[std::size_t(*winner)].soloRewardInfo = MatchRewardInfo{.winScore = points};
        if (plan.club && outcome.isEarned)
            TellResult(visit, plan, *winner,
                       {progress.Scores(0).totalScore(), progress.Scores(1).totalScore()});
    }
    for (int seat : {0, 1})
        visit.Of<LastMatch>(plan.players[std::size_t(seat)]).result = results[std::size_t(seat)];
    visit.Save();
    change.Commit();
    NotePresence(store, plan, outcome);
    return results;
}

std::optional<MatchResultResponseData> ResultOf(Visit& visit, const std::string& matchId) {
    const LastMatch& last = visit.Mine<LastMatch>();
    return last.id == matchId ? std::optional(last.result) : std::nullopt;
}

Routes MatchRoutes() {
    static constexpr Route routes[] = {
        {"BattleOpenCard", Kind::Changes, Follow<OpenCard>},
        {"UserTriggerLuckyReward", Kind::Asks, Follow<OfferCash>},
        {"UserGetLuckyReward", Kind::Finishes, Follow<TakeCash>},
        {"MatchGetSeasonInfo", Kind::Asks, Follow<Season>},
    };
    return routes;
}

}
