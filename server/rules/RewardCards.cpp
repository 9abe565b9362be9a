#include "server/rules/RewardCards.h"

#include "common/lane/ThrowUtil.h"
#include "common/records/RewardRecords.h"
#include "common/rules/CardPrice.h"
#include "common/rules/LeagueBalls.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Mails.h"
#include "server/rules/Subscriptions.h"
#include "server/rules/Times.h"
#include "server/rules/Videos.h"

namespace game::server {

// ---- what lies under the cards

// Each of them is worth more than the dearest gold card costs. Of the balls that the hall brings, the better
// are the rarer; a material takes their place.
std::vector<Item> DealCards(Visit& visit, const SceneConfigData& hall) {
    constexpr std::uint64_t kOneIn[] = {1, 4, 8, 16, 40}; // by class of the ball
    constexpr int kShards[] = {3, 3, 1, 1, 1};            // that come together, by class
    constexpr std::size_t kClasses = std::size_t(EquipQuality::S) + 1;
    static_assert(std::size(kOneIn) == kClasses && std::size(kShards) == kClasses);
    constexpr int kFewestCoins = 400;
    constexpr Item kMaterial{1, EItemType::Material, 1}; // the cheapest
    auto& random = visit.store.random;
    const auto balls = BallsOfLeague(visit.tables.GetAllData<EquipmentData>(), hall.id);
    if (balls.empty()) throw engine::Fault(engine::Concat("no ball comes from hall ", hall.id));
    const EquipmentData& ball = *balls[random() % balls.size()];
    const auto quality = std::size_t(ball.equipQuality);
    const auto ofShards = std::max(quality, std::size_t(EquipQuality::C)); // there are none below
    const bool hasBall = random() % kOneIn[quality] == 0;
    const Item ofBall = UsefulCopies(visit, ball) > 0 ? Item{ball.id, EItemType::Equip, 1}
                                                      : Item{0, EItemType::Coin, ball.ballWorth};
    return {hasBall ? ofBall : kMaterial,
            {int(ofShards), EItemType::FragmentCard, kShards[ofShards]},
            {0, EItemType::Coin, std::max(hall.enterFee / 4, kFewestCoins)},
            {0, EItemType::Cash, 1 + hall.id / 2}}; // dearer halls have higher ids
}

// ---- how many can be turned today

namespace {

constexpr int kVideoCards = 20; // a day

struct CardCounts {
    static constexpr const char* kTopic = "cards";
    std::int64_t day = 0;
    int free = 0, videos = 0; // turned on that day
    int luckyOffers = 0;      // see OfferCash
    FIELDS(day, free, videos, luckyOffers)
};

CardCounts& CardsToday(Visit& visit) {
    CardCounts& counts = visit.Mine<CardCounts>();
    if (counts.day != Today(visit)) counts = {.day = Today(visit)};
    return counts;
}

int MostFreeCards(Visit& visit) {
    constexpr int kFreeCards = 10;
    return kFreeCards + PerkOf(visit, &SubscriptionData::ladderBlueCardAdd);
}

}

void DescribeCards(Visit& visit, MatchResultResponseData& result) {
    const CardCounts& cards = CardsToday(visit);
    result.coldTime = int(DayLeft(visit));
    result.isLimit = true;
    result.soloFreeAwardCount = cards.free;
    result.soloMaxCount = MostFreeCards(visit);
    result.adAwardCount = cards.videos;
    result.adAwardMaxCount = kVideoCards;
}

// ---- turning them

namespace {

// Empty: the match has none.
std::vector<Item> CardsOf(const LastMatch& match) {
    const auto& prize = match.result.soloRewardInfo;
    return match.result.win && prize ? prize->cardItems : std::vector<Item>();
}

// On the day of the match, when it ended.
bool HadFreeCardLeft(const LastMatch& match) {
    return match.result.soloFreeAwardCount < match.result.soloMaxCount;
}

// After the first victory of all, one gold card is free.
bool HasGift(const LastMatch& match) { return match.result.firstFreeOpenCard && match.goldOpened == 0; }

// These give what lies under one of the latest match's `cards`. Nothing: the tables lack it.
std::optional<RewardItem> TurnFreeCard(Visit& visit, const std::vector<Item>& cards) {
    visit.Mine<LastMatch>().opened++;
    const Item& drawn = cards[visit.store.random() % cards.size()];
    return Give(visit, drawn.type, drawn.id, drawn.num);
}
// `index`: of a card that wasn't turned yet. So there is a prize left: each lies under one of them.
std::optional<RewardItem> TurnGoldCard(Visit& visit, const std::vector<Item>& cards, int index) {
    LastMatch& match = visit.Mine<LastMatch>();
    match.opened++;
    match.goldOpened |= GameUtil::PinBit(index);
    std::vector<int> left;
    for (int i = 0; i < int(cards.size()); i++)
        if (!GameUtil::IsBitMasked(match.goldGiven, i)) left.push_back(i);
    const int drawn = left.at(visit.store.random() % left.size());
    match.goldGiven |= GameUtil::PinBit(drawn);
    const Item& prize = cards[std::size_t(drawn)];
    return Give(visit, prize.type, prize.id, prize.num);
}

// Counts the free card among today's, if there is one left. One that was left on an earlier day costs none.
EErrorCode PayForFreeCard(Visit& visit, const LastMatch& match) {
    const bool wasLeftEarlier = match.day != Today(visit) && HadFreeCardLeft(match);
    if (wasLeftEarlier) return EErrorCode::None;
    CardCounts& counts = CardsToday(visit);
    if (counts.free >= MostFreeCards(visit)) return EErrorCode::FreeCardCountOver;
    counts.free++;
    return EErrorCode::None;
}

EErrorCode PayForGoldCard(Visit& visit, const LastMatch& match, bool withVideo) {
    const MatchRewardCostData* price =
        NextCardPrice(visit.tables.GetAllData<MatchRewardCostData>(), match.opened);
    if (!price || (withVideo && !price->canWatchAd)) return EErrorCode::OpenCardCntNone;
    if (withVideo) { // with a limit of its own, instead of TakeVideo
        CardCounts& counts = CardsToday(visit);
        if (!HasVideos(visit) || counts.videos >= kVideoCards) return EErrorCode::FreeCardCountOver;
        counts.videos++;
        return EErrorCode::None;
    }
    if (HasGift(match)) return EErrorCode::None;
    const bool isCash = price->openType == ECardOpenType::Cash;
    return Pay(visit, isCash ? CurrencyType::Cash : CurrencyType::Coin, price->openCost);
}

// An error undoes all that was changed here: the card stays closed, and isn't paid.
ServerMsg<OpenCardResponse> OpenCard(Visit& visit, const OpenCardRequest& request) {
    const LastMatch& match = visit.Mine<LastMatch>();
    const std::vector<Item> cards = CardsOf(match);
    const int index = request.cardIndex; // of a gold card; below 0: one of the first row, no matter which
    if (match.id != request.matchUuid || cards.empty() || index >= std::ssize(cards))
        return {EErrorCode::OpenCardCntNone};
    const bool isFree = index < 0;
    const bool isOpened = isFree ? match.opened > 0 : GameUtil::IsBitMasked(match.goldOpened, index);
    if (isOpened) return {EErrorCode::OpenCardCntNone};
    const EErrorCode refusal =
        isFree ? PayForFreeCard(visit, match) : PayForGoldCard(visit, match, request.isWatchAd);
    if (refusal != EErrorCode::None) return {refusal};
    auto reward = isFree ? TurnFreeCard(visit, cards) : TurnGoldCard(visit, cards, index);
    if (!reward) return {EErrorCode::ServerInnerError};
    const Wallet& wallet = visit.Mine<Wallet>();
    const CardCounts& counts = CardsToday(visit);
    return {.data =
                OpenCardResponse{std::move(reward), wallet.coin, wallet.cash, counts.free, counts.videos}};
}

}

void OpenLeftCards(Visit& visit) {
    const LastMatch& match = visit.Mine<LastMatch>();
    const std::vector<Item> cards = CardsOf(match);
    if (cards.empty()) return;
    std::vector<RewardItem> given;
    const auto add = [&](std::optional<RewardItem> reward) {
        if (reward) given.push_back(std::move(*reward));
    };
    if (match.opened == 0 && HadFreeCardLeft(match)) {
        if (match.day == Today(visit)) CardsToday(visit).free++; // else it counts on that day
        add(TurnFreeCard(visit, cards));
    }
    if (HasGift(match)) add(TurnGoldCard(visit, cards, 0));
    if (!given.empty()) SendLetter(visit, visit.me, Letter::LeftCards, "", given);
}

// ---- lucky cash

namespace {

// After a match, some players are offered cash for a video. That is drawn once for each match; and only so
// often a day, since matches are quickly left.
ServerMsg<TriggerLuckyRewardResponse> OfferCash(Visit& visit, const PlayerRequest&) {
    constexpr int kMostOffers = 10;                  // a day
    constexpr int kOneIn = 3, kLeast = 3, kMost = 8; // chance, and cash
    LastMatch& match = visit.Mine<LastMatch>();
    if (match.id.empty()) return {.data = TriggerLuckyRewardResponse{}};
    if (!match.luckyCash) {
        auto& random = visit.store.random;
        int& offers = CardsToday(visit).luckyOffers;
        const bool isLucky = offers < kMostOffers && random() % kOneIn == 0;
        match.luckyCash = isLucky ? kLeast + int(random() % (kMost - kLeast + 1)) : 0;
        if (isLucky) offers++;
    }
    return {.data = TriggerLuckyRewardResponse{*match.luckyCash}};
}

ServerMsg<GetLuckyRewardResponse> TakeCash(Visit& visit, const GetLuckyRewardRequest&) {
    std::optional<int>& offered = visit.Mine<LastMatch>().luckyCash;
    const int cash = offered.value_or(0);
    if (cash <= 0 || !TakeVideo(visit)) return {EErrorCode::GetBonusRewardError};
    offered = 0;
    visit.Mine<Wallet>().cash += cash;
    return {.data = GetLuckyRewardResponse{cash}};
}

}

static constexpr Route kRewardCardRoutes[] = {
    {"BattleOpenCard", Kind::Changes, Follow<OpenCard>},
    {"UserTriggerLuckyReward", Kind::Asks, Follow<OfferCash>},
    {"UserGetLuckyReward", Kind::Finishes, Follow<TakeCash>},
};
Routes RewardCardRoutes() { return kRewardCardRoutes; }

}
