#include "server/rules/Subscriptions.h"

#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

constexpr int kFirstAvatar = 49, kLastAvatar = 51;
constexpr int kWeek = 7, kMonth = 30; // days

struct SubscriptionState {
    static constexpr const char* kTopic = "subscription";
    ESubsriptionType type{};
    std::int64_t endsAt = 0;
    int avatarId = 1;     // worn before
    std::string token;    // of the store, for the latest that was bought
    int lentAvatarId = 0; // taken back at the end; 0: none
    FIELDS(type, endsAt, avatarId, token, lentAvatarId)
};

const SubscriptionData& Benefits(const Visit& visit) {
    return visit.tables.GetAllData<SubscriptionData>().at(0);
}

SubscriptionState& Current(Visit& visit) {
    SubscriptionState& mine = visit.Mine<SubscriptionState>();
    if (mine.type != ESubsriptionType::None && mine.endsAt <= visit.now) {
        mine.type = ESubsriptionType::None;
        int& avatarId = visit.Mine<Profile>().avatarId;
        mine.lentAvatarId = IsForSubscribers(avatarId) ? std::exchange(avatarId, mine.avatarId) : 0;
    }
    return mine;
}

int DaysOf(ESubsriptionType tier) { return tier == ESubsriptionType::Premium ? kMonth : kWeek; }

// The store has taken the money for each week or month since it ran out here.
void Renew(Visit& visit, ESubsriptionType tier) {
    SubscriptionState& mine = Current(visit);
    if (mine.type != ESubsriptionType::None) return;
    const std::int64_t period = DaysOf(tier) * kDay;
    mine.type = tier;
    mine.endsAt += ((visit.now - mine.endsAt) / period + 1) * period;
    int& avatarId = visit.Mine<Profile>().avatarId;
    if (mine.lentAvatarId && avatarId == mine.avatarId) avatarId = mine.lentAvatarId;
    mine.avatarId = IsForSubscribers(avatarId) ? mine.avatarId : avatarId;
    constexpr std::int64_t kAnHour = 3600;
    LendPins(visit, Benefits(visit).freeSPin, int((mine.endsAt - visit.now + kAnHour - 1) / kAnHour));
}

// The stores know who has paid. A subscription belongs to the account that it was bought for, or to the
// first that restores it.
ServerMsg<QuerySubscriptionResponse> Query(Visit& visit, const QuerySubscriptionRequest& request) {
    if (visit.store.world.trustsOutsideIds)
        for (const GoogleReceiptData& receipt : request.googleReceiptList) {
            const auto& products = visit.tables.GetAllData<IdentifierData>();
            const auto paid = std::ranges::find(products, receipt.productId, &IdentifierData::cpAndroid);
            const auto tier = paid == products.end() ? ESubsriptionType::None : TierOf(visit, paid->id);
            if (tier == ESubsriptionType::None || receipt.purchaseToken.empty()) continue;
            if (receipt.purchaseToken == visit.Mine<SubscriptionState>().token) Renew(visit, tier);
            // Without a wish to restore, a purchase that is still under way would go to whoever has signed
            // in.
            else if (request.isRestore && IsFirstOf(visit, receipt.purchaseToken))
                Subscribe(visit, tier, receipt.purchaseToken);
        }
    return {.data = QuerySubscriptionResponse{SubscriptionOf(visit)}};
}

ServerMsg<RefreshSubscriptionResponse> RefreshSubscription(Visit& visit, const RefreshSubscriptionRequest&) {
    return {.data = RefreshSubscriptionResponse{SubscriptionOf(visit)}};
}

}

bool IsForSubscribers(int avatarId) { return avatarId >= kFirstAvatar && avatarId <= kLastAvatar; }

bool IsSubscriber(Visit& visit, PlayerId player) {
    const SubscriptionState& state = visit.Of<SubscriptionState>(player);
    return state.type != ESubsriptionType::None && state.endsAt > visit.now;
}

bool HasSpecials(Visit& visit, PlayerId player) {
    return IsSubscriber(visit, player) || !visit.store.world.hasStore();
}

int PrizeOf(Visit& visit, int coins) {
    return coins + (coins * PerkOf(visit, &SubscriptionData::ladderWinCoins) + 99) / 100;
}

int PerkOf(Visit& visit, int SubscriptionData::* perk) {
    return IsSubscriber(visit, visit.me) ? Benefits(visit).*perk : 0;
}

ESubsriptionType TierOf(const Visit& visit, int identifierId) {
    const SubscriptionData& benefits = Benefits(visit);
    if (identifierId == benefits.basicIdentiferId) return ESubsriptionType::Basic;
    return identifierId == benefits.premiumIdentiferId ? ESubsriptionType::Premium : ESubsriptionType::None;
}

Subscription SubscriptionOf(Visit& visit) {
    const SubscriptionState& mine = Current(visit);
    Subscription told{.type = mine.type,
                      .leftDay = int(std::max(mine.endsAt - visit.now, std::int64_t(0))),
                      .avatarId = visit.Mine<Profile>().avatarId,
                      .hadFreeDays = mine.endsAt > 0};
    const int lent = Benefits(visit).freeSPin;
    const auto& owned = MyEquipment(visit).owned;
    const auto pins = std::ranges::find(owned, lent, &EquipItem::id);
    // Without any time left, clients take them back.
    if (const auto* row = visit.tables.Find<EquipmentData>(lent))
        told.rewardItem = RewardItem{.type = ERewardItemType::Equip,
                                     .itemId = lent,
                                     .num = 1,
                                     .equipItem = pins == owned.end() ? NewItem(*row, 0) : *pins};
    return told;
}

bool IsFirstOf(Visit& visit, const std::string& token) { return visit.GrantOnceToAnybody("order/" + token); }

void Subscribe(Visit& visit, ESubsriptionType tier, const std::string& token) {
    SubscriptionState& mine = Current(visit);
    if (mine.type == ESubsriptionType::None) {
        const int avatarId = visit.Mine<Profile>().avatarId;
        mine = {.endsAt = visit.now, .avatarId = avatarId};
    }
    mine.token = token;
    mine.type = std::max(mine.type, tier);
    const int days =
        DaysOf(tier) + (visit.GrantOnce("free days of a subscription") ? Benefits(visit).freeDay : 0);
    mine.endsAt += days * kDay;
    // Time that players have paid for themselves is left when this is over.
    LendPins(visit, Benefits(visit).freeSPin, days * 24);
}

Routes SubscriptionRoutes() {
    static constexpr Route routes[] = {
        {"QuerySubscription", Kind::Finishes, Follow<Query>},
        {"RefreshSubscription", Kind::Asks, Follow<RefreshSubscription>},
    };
    return routes;
}

}
