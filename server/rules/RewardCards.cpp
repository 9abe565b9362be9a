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
    constexpr int kShards[] = {3, 3, 1, 1, 1};            // likewise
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
            {0, EItemType::Cash, 1 + hall.id / 2}};
}

// ---- how many can be turned today

namespace {

constexpr int kFreeCard = -1;   // in place of the index of a gold card
constexpr int kCards = 4;       // in each row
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

bool HasCards(const LastMatch& match) {
    const auto& prize = match.result.soloRewardInfo;
    return match.result.win && prize && !prize->cardItems.empty();
}

// When the match ended.
bool HadFreeCardLeft(const LastMatch& match) {
    return match.result.soloFreeAwardCount < match.result.soloMaxCount;
}

// After the first victory of all, one gold card is free.
bool HasGift(const LastMatch& match) { return match.result.firstFreeOpenCard && match.goldOpened == 0; }

const Item& DrawFreeCard(Visit& visit, const std::vector<Item>& cards) {
    return cards.at(visit.store.random() % cards.size());
}

// All of them are in the row, each once. `given`: a mask of those that were drawn before.
const Item& DrawGoldCard(Visit& visit, const std::vector<Item>& cards, int& given) {
    std::vector<int> left;
    for (int i = 0; i < int(cards.size()); i++)
        if (!GameUtil::IsBitMasked(given, i)) left.push_back(i);
    const int drawn = left.at(visit.store.random() % left.size());
    given |= GameUtil::PinBit(drawn);
    return cards[std::size_t(drawn)];
}

// Gives what lies under a card of the latest match, which must have some. The player has paid for it.
std::optional<RewardItem> TurnCard(Visit& visit, int index) {
    LastMatch& match = visit.Mine<LastMatch>();
    const std::vector<Item>& cards = match.result.soloRewardInfo->cardItems;
    match.opened++;
    if (index >= 0) match.goldOpened |= GameUtil::PinBit(index);
    const Item& drawn = index < 0 ? DrawFreeCard(visit, cards) : DrawGoldCard(visit, cards, match.goldGiven);
    return Give(visit, drawn.type, drawn.id, drawn.num);
}

// Counts the free card among today's, if there is one left. One that was won on an earlier day counts there.
EErrorCode PayForFreeCard(Visit& visit, const LastMatch& match) {
    const bool isOfEarlierDay = match.day != Today(visit) && HadFreeCardLeft(match);
    if (isOfEarlierDay) return EErrorCode::None;
    CardCounts& counts = CardsToday(visit);
    if (counts.free >= MostFreeCards(visit)) return EErrorCode::FreeCardCountOver;
    counts.free++;
    return EErrorCode::None;
}

EErrorCode PayForGoldCard(Visit& visit, const LastMatch& match, bool withVideo) {
    const MatchRewardCostData* price =
        NextCardPrice(visit.tables.GetAllData<MatchRewardCostData>(), match.opened);
    if (!price || (withVideo && !price->canWatchAd)) return EErrorCode::OpenCardCntNone;
    if (withVideo) {
        CardCounts& counts = CardsToday(visit);
        if (!HasVideos(visit) || counts.videos >= kVideoCards) return EErrorCode::FreeCardCountOver;
        counts.videos++;
        return EErrorCode::None;
    }
    if (HasGift(match)) return EErrorCode::None;
    const bool isCash = price->openType == ECardOpenType::Cash;
    return Pay(visit, isCash ? CurrencyType::Cash : CurrencyType::Coin, price->openCost);
}

ServerMsg<OpenCardResponse> OpenCard(Visit& visit, const OpenCardRequest& request) {
    const LastMatch& match = visit.Mine<LastMatch>();
    if (match.id != request.matchUuid || !HasCards(match) || request.cardIndex >= kCards)
        return {EErrorCode::OpenCardCntNone};
    const bool isFirstRow = request.cardIndex < 0;
    const bool isOpened =
        isFirstRow ? match.opened > 0 : GameUtil::IsBitMasked(match.goldOpened, request.cardIndex);
    if (isOpened) return {EErrorCode::OpenCardCntNone};
    const EErrorCode refusal =
        isFirstRow ? PayForFreeCard(visit, match) : PayForGoldCard(visit, match, request.isWatchAd);
    if (refusal != EErrorCode::None) return {refusal};
    auto reward = TurnCard(visit, request.cardIndex);
    if (!reward) return {EErrorCode::ServerInnerError}; // and the card stays closed
    const Wallet& wallet = visit.Mine<Wallet>();
    const CardCounts& counts = CardsToday(visit);
    return {.data =
                OpenCardResponse{std::move(reward), wallet.coin, wallet.cash, counts.free, counts.videos}};
}

}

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
    if (isFree) turn(kFreeCard);
    if (hasGift) turn(0);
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

Routes RewardCardRoutes() {
    static constexpr Route routes[] = {
        {"BattleOpenCard", Kind::Changes, Follow<OpenCard>},
        {"UserTriggerLuckyReward", Kind::Asks, Follow<OfferCash>},
        {"UserGetLuckyReward", Kind::Finishes, Follow<TakeCash>},
    };
    return routes;
}

}
