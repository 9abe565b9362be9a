#include "server/rules/Subscriptions.h"

#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

struct SubscriptionState {
    static constexpr const char* kTopic = "subscription";
    ESubsriptionType type{};
    std::int64_t endsAt = 0;
    std::string token; // of the store, for the latest that was bought

    // ---- the player's picture, while Profile::avatarId may be one for subscribers
    int avatarId = 1;     // the one before it, which is for everybody
    int lentAvatarId = 0; // the one for subscribers that was taken back at the end; 0: none
    FIELDS(type, endsAt, avatarId, token, lentAvatarId)
};

const SubscriptionData& Benefits(const Visit& visit) {
    return visit.tables.GetAllData<SubscriptionData>().at(0);
}

void TakeBackPicture(Visit& visit, SubscriptionState& mine) {
    int& avatarId = visit.Mine<Profile>().avatarId;
    mine.lentAvatarId = IsForSubscribers(avatarId) ? avatarId : 0;
    if (mine.lentAvatarId) avatarId = mine.avatarId;
}
void GiveBackPicture(Visit& visit, SubscriptionState& mine) {
    int& avatarId = visit.Mine<Profile>().avatarId;
    const bool isUnchanged = avatarId == mine.avatarId; // since TakeBackPicture
    if (mine.lentAvatarId && isUnchanged) avatarId = mine.lentAvatarId;
    if (!IsForSubscribers(avatarId)) mine.avatarId = avatarId;
}

// The caller's state as it is now: a subscription whose time is over ends.
SubscriptionState& CurrentSubscription(Visit& visit) {
    SubscriptionState& mine = visit.Mine<SubscriptionState>();
    const bool isOver = mine.type != ESubsriptionType::None && mine.endsAt <= visit.now;
    if (!isOver) return mine;
    mine.type = ESubsriptionType::None;
    TakeBackPicture(visit, mine);
    return mine;
}

int DaysOf(ESubsriptionType tier) {
    constexpr int kWeek = 7, kMonth = 30;
    return tier == ESubsriptionType::Premium ? kMonth : kWeek;
}

// The store still lists the subscription, so each week or month since it ran out here has been paid for.
void Renew(Visit& visit, ESubsriptionType tier) {
    constexpr std::int64_t kAnHour = 3600;
    SubscriptionState& mine = CurrentSubscription(visit);
    if (mine.type != ESubsriptionType::None) return;
    const std::int64_t period = DaysOf(tier) * kDay;
    mine.type = tier;
    mine.endsAt += ((visit.now - mine.endsAt) / period + 1) * period;
    GiveBackPicture(visit, mine);
    const std::int64_t hours = (mine.endsAt - visit.now + kAnHour - 1) / kAnHour; // rounded up
    LendPins(visit, Benefits(visit).freeSPin, int(hours));
}

ESubsriptionType TierOfProduct(const Visit& visit, const std::string& product) {
    const auto* row = FindBy(visit.tables.GetAllData<IdentifierData>(), product, &IdentifierData::cpAndroid);
    return row ? TierOf(visit, row->id) : ESubsriptionType::None;
}

// Games tell the server what their store lists, since only the stores know who has paid. That is believed, so
// only developers' servers read it (`trustsOutsideIds`). A subscription belongs to the account that it was
// bought for, or to the first that restores it.
ServerMsg<QuerySubscriptionResponse> Query(Visit& visit, const QuerySubscriptionRequest& request) {
    if (!visit.store.world.trustsOutsideIds)
        return {.data = QuerySubscriptionResponse{SubscriptionOf(visit)}};
    for (const GoogleReceiptData& receipt : request.googleReceiptList) {
        const std::string& token = receipt.purchaseToken;
        const ESubsriptionType tier = TierOfProduct(visit, receipt.productId);
        if (tier == ESubsriptionType::None || token.empty()) continue;
        if (token == visit.Mine<SubscriptionState>().token) {
            Renew(visit, tier);
            continue;
        }
        // Only if the player wants that: else whoever has signed in would get a purchase that is under way.
        if (request.isRestore && TakePurchase(visit, token)) Subscribe(visit, tier, token);
    }
    return {.data = QuerySubscriptionResponse{SubscriptionOf(visit)}};
}

ServerMsg<RefreshSubscriptionResponse> RefreshSubscription(Visit& visit, const RefreshSubscriptionRequest&) {
    return {.data = RefreshSubscriptionResponse{SubscriptionOf(visit)}};
}

}

// ---- perks

bool IsForSubscribers(int avatarId) {
    constexpr int kFirst = 49, kLast = 51;
    return avatarId >= kFirst && avatarId <= kLast;
}

bool IsSubscriber(Visit& visit, PlayerId player) {
    const SubscriptionState& state = visit.Of<SubscriptionState>(player);
    return state.type != ESubsriptionType::None && state.endsAt > visit.now;
}

bool HasSpecials(Visit& visit, PlayerId player) {
    return IsSubscriber(visit, player) || !visit.store.world.hasStore();
}

int WithSubscribersBonus(Visit& visit, int coins) {
    const int percent = PerkOf(visit, &SubscriptionData::ladderWinCoins);
    return coins + (coins * percent + 99) / 100; // rounded up
}

int PerkOf(Visit& visit, int SubscriptionData::* perk) {
    return IsSubscriber(visit, visit.me) ? Benefits(visit).*perk : 0;
}

// ---- subscribing

ESubsriptionType TierOf(const Visit& visit, int identifierId) {
    const SubscriptionData& benefits = Benefits(visit);
    if (identifierId == benefits.basicIdentiferId) return ESubsriptionType::Basic;
    return identifierId == benefits.premiumIdentiferId ? ESubsriptionType::Premium : ESubsriptionType::None;
}

Subscription SubscriptionOf(Visit& visit) {
    const SubscriptionState& mine = CurrentSubscription(visit);
    Subscription told{.type = mine.type,
                      .leftDay = int(std::max(mine.endsAt - visit.now, std::int64_t(0))), // in seconds
                      .avatarId = visit.Mine<Profile>().avatarId,
                      .hadFreeDays = mine.endsAt > 0};
    const int lent = Benefits(visit).freeSPin;
    const EquipItem* pins = FindBy(MyEquipment(visit).owned, lent, &EquipItem::id);
    // When the player doesn't have the pins, they are told without any time left: then games take them back.
    if (const auto* row = visit.tables.Find<EquipmentData>(lent))
        told.rewardItem = RewardItem{.type = ERewardItemType::Equip,
                                     .itemId = lent,
                                     .num = 1,
                                     .equipItem = pins ? *pins : NewItem(*row, 0)};
    return told;
}

bool TakePurchase(Visit& visit, const std::string& token) {
    return visit.GrantOnceToAnybody("order/" + token);
}

void Subscribe(Visit& visit, ESubsriptionType tier, const std::string& token) {
    SubscriptionState& mine = CurrentSubscription(visit);
    if (mine.type == ESubsriptionType::None) // so the picture is for everybody
        mine = {.endsAt = visit.now, .avatarId = visit.Mine<Profile>().avatarId};
    mine.token = token;
    mine.type = std::max(mine.type, tier); // a week more of a month's stays Premium
    const bool isFirst = visit.GrantOnce("free days of a subscription");
    const int days = DaysOf(tier) + (isFirst ? Benefits(visit).freeDay : 0);
    mine.endsAt += days * kDay;
    // If the player has also paid for the pins themselves, that time is left when this is over.
    LendPins(visit, Benefits(visit).freeSPin, days * 24);
}

static constexpr Route kSubscriptionRoutes[] = {
    {"QuerySubscription", Kind::Finishes, Follow<Query>},
    {"RefreshSubscription", Kind::Asks, Follow<RefreshSubscription>},
};
Routes SubscriptionRoutes() { return kSubscriptionRoutes; }

}
