// What the shop sells, for coins, cash and real money.
#include "common/records/EquipmentRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/PurchaseRecords.h"
#include "common/records/SeasonPassRecords.h"
#include "server/rules/Belongings.h"
#include "server/rules/Times.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

constexpr int kHour = 3600;
constexpr int kTrailOffer = 11;                          // a chest for 900 coins, ten for 8,100
constexpr int kVideoOffer = 15;                          // one for a video, every 15 minutes, 5 a day
constexpr int kCrownPins = 41, kSubscribersPicture = 50; // both only lent to subscribers

// Each test starts with an open store and one signed-in player who has three matches. The helpers
// send requests for the current client, except those that take a client themselves, and time
// passes only when a test moves the clock.
class ShopTest : public ServerTest {
protected:
    void SetUp() override {
        // The store has to be open before the sign-in, and the player has to exist before the
        // profile can be changed.
        OpenWithStore();
        SignIn(client);
        Set(client, &Profile::matchCount, 3); // nothing is offered before
    }
    // Replaces the whole wallet instead of adding to it, so tests can compare exact amounts and
    // refill between two purchases.
    void Have(std::int64_t coin, std::int64_t cash) {
        Change(client, [&](Visit& visit) { visit.Mine<Wallet>() = {coin, cash}; });
    }
    // Later helper calls go to the new player. Unlike SetUp, this doesn't set the number of
    // matches.
    void BeginAnew(const std::string& device) { // as another player
        client = Client{device};
        SignIn(client);
    }
    Answered<GetShopBoxResponse> Unlock(int offer, EGetShopBoxMethod method) {
        return Ask<GetShopBoxResponse>(client, "ShopUnlockBox",
                                       GetShopBoxRequest{.getMethod = method, .shopBoxId = offer});
    }
    ShopInfoResponse Shop() {
        return Ask<ShopInfoResponse>(client, "ShopInfo", ShopInfoRequest{}).data.value();
    }
    // The package is copied into the result, because the list it was found in ends with this call.
    // Empty if the package isn't on offer.
    std::optional<ShopPackage> PackageOf(int gift) {
        const auto packages = Shop().packageInfo;
        const auto found = std::ranges::find(packages, gift, &ShopPackage::id);
        return found == packages.end() ? std::nullopt : std::optional(*found);
    }
    // The bags come with the sign-in and not with the shop, so each call is also a visit on which
    // the player sees them.
    std::vector<int> BagsForNovices() {
        const LoginResponse account = SignIn(client).data.value();
        std::vector<int> ids;
        for (const ShopPackage& bag : account.novicePackage) ids.push_back(bag.id);
        return ids;
    }
    EErrorCode BuyPackage(const std::string& uuid) {
        return StatusOf<GetShopPackageResponse>(client, "ShopBuyPackage",
                                                GetShopPackageRequest{.packageUuid = uuid});
    }

    // ---- for real money

    // What the game sends when the store has taken the money for an order. `what`: names it for
    // the game; `product`: for the store.
    Answered<PurchaseVerifyResponse> Pay(Client& buyer, PurchaseType type, const std::string& what,
                                         const std::string& product, const std::string& order) {
        // The receipt's token is made from the order: order "it" gives "token of it". The tests
        // that restore or renew subscriptions rely on this to name a purchase again.
        const PurchaseVerifyRequest paid{
            .identifierId = product,
            .receipt = engine::Concat(R"({"orderId":")", order, R"(","productId":")", product,
                                      R"(","purchaseToken":"token of )", order, "\"}"),
            .transactionId = order,
            .type = type,
            .productId = what};
        return Ask<PurchaseVerifyResponse>(buyer, "ShopOrderVerify", paid);
    }
    // Asks the server anew on each call, so the answer fits the current clock.
    Subscription Subscribed(Client& who) {
        return *Ask<RefreshSubscriptionResponse>(who, "RefreshSubscription", RefreshSubscriptionRequest{})
                    .data->subscriptionData;
    }
    // Empty once the item is gone, which is how the tests notice that something lent or limited in
    // time has run out.
    std::optional<EquipItem> Find(int id) {
        const auto owned = Owned(client).ownedEquipList;
        const auto item = std::ranges::find(owned, id, &EquipItem::id);
        return item == owned.end() ? std::nullopt : std::optional(*item);
    }
    EErrorCode Wear(int picture) {
        return StatusOf<ChangeAvatarResponse>(client, "UserUpdateHeadPic",
                                              ChangeAvatarRequest{.avatarId = picture});
    }

    Client client{"device"};
};

TEST_F(ShopTest, ChestsHaveTheirPrice) {
    constexpr int kCoins = 10'000;
    // A chest may hold coins itself. They count as 0 if there are none; otherwise the balance has
    // to be corrected by them: 10,000 - 8,100 plus the coins found.
    const auto coinsIn = [](const std::vector<RewardItem>& rewards) {
        const RewardItem* coins = FindBy(rewards, ERewardItemType::Coin, &RewardItem::type);
        return coins ? coins->num : 0;
    };
    for (const auto& [method, price] :
         {std::pair(EGetShopBoxMethod::GetOne, 900), {EGetShopBoxMethod::GetTen, 8100}}) {
        // Filled up again for each price, so that the second one also starts from 10,000.
        Have(kCoins, 0);
        const auto opened = Unlock(kTrailOffer, method);
        ASSERT_TRUE(opened.data) << int(opened.status);
        EXPECT_EQ(Owned(client).coin, kCoins - price + coinsIn(opened.data->rewardItems));
    }
}

TEST_F(ShopTest, SellsNoChestForLessThanItsPrice) {
    // One coin less than the price of 900. The three refusals differ in their reason, and none of
    // them may take coins.
    Have(899, 0);
    EXPECT_EQ(Unlock(kTrailOffer, EGetShopBoxMethod::GetOne).status, EErrorCode::CoinNotEnough);
    EXPECT_EQ(Unlock(kTrailOffer, EGetShopBoxMethod::WatchAd).status, EErrorCode::ChestAdCD);
    EXPECT_EQ(Unlock(1, EGetShopBoxMethod::GetOne).status, EErrorCode::ProductNotFound)
        << "coins are no chest";
    EXPECT_EQ(Owned(client).coin, 899);
}

TEST_F(ShopTest, VideosOpenSomeChestsADay) {
    // Starting at the beginning of a day keeps all five videos, 15 minutes apart, within the same
    // day. Otherwise the count could begin anew halfway.
    now = double(ClockDay(std::int64_t(now)) * kDay);
    for (int left = 4; left >= 0; left--) {
        const auto opened = Unlock(kVideoOffer, EGetShopBoxMethod::WatchAd);
        ASSERT_EQ(opened.status, EErrorCode::None);
        EXPECT_THAT(opened.data->rewardItems, Not(IsEmpty()));
        EXPECT_EQ(opened.data->remainCount, left);
        const auto early = Unlock(kVideoOffer, EGetShopBoxMethod::WatchAd);
        EXPECT_EQ(early.status, EErrorCode::ChestAdCD);
        // A refusal carries data too. The wait is 900 seconds after the first four chests, but
        // after the fifth it lasts until the day ends.
        EXPECT_EQ(early.data->adRemainCD, left ? 900 : ClockDayLeft(std::int64_t(now)));
        now += 900;
    }
    // The 15 minutes are over by now, so it is the limit of the day that refuses.
    EXPECT_EQ(Unlock(kVideoOffer, EGetShopBoxMethod::WatchAd).status, EErrorCode::ChestAdCD);
    now += kDay;
    EXPECT_EQ(Shop().boxInfo.front().id, kVideoOffer) << "what is free comes first";
    EXPECT_EQ(Shop().boxInfo.front().remainCount, 5);
}

TEST_F(ShopTest, TheGuideGivesOneChest) {
    Have(0, 0);
    // The refused request must not use up the free chest, which the next line still gets. The
    // empty wallet shows that it costs nothing.
    EXPECT_EQ(Unlock(kTrailOffer, EGetShopBoxMethod::GetFreeOne).status, EErrorCode::ProductNotFound);
    EXPECT_EQ(Unlock(kVideoOffer, EGetShopBoxMethod::GetFreeOne).status, EErrorCode::None);
    EXPECT_EQ(Unlock(kVideoOffer, EGetShopBoxMethod::GetFreeOne).status, EErrorCode::ProductNotFound);
    EXPECT_FALSE(SignIn(client).data->guideChest);
}

TEST_F(ShopTest, TheFirstChestHoldsANewBall) {
    // The free chest is given once, so each try needs a new player. Many tries make it unlikely
    // that a wrong chest passes by luck.
    for (int i = 0; i < 40; i++) {
        BeginAnew(engine::Concat("device ", i));
        const std::size_t before = Owned(client).ownedEquipList.size();
        const auto chest = Unlock(kVideoOffer, EGetShopBoxMethod::GetFreeOne).data->rewardItems;
        ASSERT_THAT(chest, SizeIs(2)) << "coins and one thing";
        // One more item than before means that the ball wasn't owned already.
        EXPECT_EQ(Owned(client).ownedEquipList.size(), before + 1);
        const auto* row = servers->store.tables.Find<EquipmentData>(chest[1].itemId);
        ASSERT_TRUE(row);
        EXPECT_EQ(row->equipType, EquipType::Ball);
    }
}

TEST_F(ShopTest, TheFirstChestHoldsSomethingForWhoHasAllBalls) {
    for (int i = 0; i < 40; i++) {
        BeginAnew(engine::Concat("device ", i));
        // Gives all equipment up to quality B and not just balls, so no new item of those
        // qualities is left for the chest.
        Change(client, [](Visit& visit) {
            for (const EquipmentData& row : visit.tables.GetAllData<EquipmentData>())
                if (row.equipQuality <= EquipQuality::B) Give(visit, EItemType::Equip, row.id, 1);
        });
        const std::size_t before = Owned(client).ownedEquipList.size();
        const auto chest = Unlock(kVideoOffer, EGetShopBoxMethod::GetFreeOne).data->rewardItems;
        EXPECT_THAT(chest, SizeIs(2)) << "coins and one thing";
        // The chest still has its second thing, but the number of items stays the same, so it
        // isn't new equipment.
        EXPECT_EQ(Owned(client).ownedEquipList.size(), before);
    }
}

TEST_F(ShopTest, TheSunsetChestLeavesBeforeTheWeekEnds) {
    constexpr int kSunsetOffer = 13, kDays = 4;
    const auto left = [&] {
        const auto boxes = Shop().boxInfo;
        const ShopBox* box = FindBy(boxes, kSunsetOffer, &ShopBox::id);
        return box ? box->remainTime : 0;
    };
    // Going back by the seconds since the week began puts the clock exactly on its start, where
    // the chest has its full four days.
    const std::int64_t passed = std::int64_t(now) % kWeekSeconds;
    now -= double(passed);
    EXPECT_EQ(left(), kDays * kDay);
    // One second before the end the chest can still be bought; one second later it is neither
    // listed nor sold.
    now += kDays * kDay - 1;
    Have(0, 600);
    EXPECT_EQ(left(), 1);
    EXPECT_EQ(Unlock(kSunsetOffer, EGetShopBoxMethod::GetOne).status, EErrorCode::None);
    now += 1;
    EXPECT_EQ(left(), 0);
    EXPECT_EQ(Unlock(kSunsetOffer, EGetShopBoxMethod::GetOne).status, EErrorCode::ProductNotFound);
}

TEST_F(ShopTest, NovicesHaveBagsOfTheirOwnForTwoDays) {
    constexpr int kChests = 44, kNewcomers = 47;
    EXPECT_FALSE(PackageOf(kNewcomers)) << "it is told at sign-in";
    // The bags are there at the start and after one day. When the loop ends two full days have
    // passed, and they are gone for good, also a week later.
    for (int day = 1; day <= 2; day++, now += kDay)
        EXPECT_THAT(BagsForNovices(), ElementsAre(kChests, kNewcomers));
    EXPECT_THAT(BagsForNovices(), IsEmpty());
    now += 7 * kDay;
    EXPECT_THAT(BagsForNovices(), IsEmpty());
}

TEST_F(ShopTest, BagsForNovicesWaitUntilTheyAreSeen) {
    BeginAnew("who has seen the shop first, and not what is in the lobby");
    // Neither the sign-in in BeginAnew nor this look at the shop starts the two days, so both bags
    // are still there three days later.
    Shop();
    now += 3 * kDay;
    EXPECT_THAT(BagsForNovices(), SizeIs(2));
}

TEST_F(ShopTest, BagsForNovicesStayForTwoDaysAfterTheFirstOne) {
    BeginAnew("who comes on each day");
    // The hours add up to 0, 24, 48, 68 and 73. The bags are first seen at 24, so they last until
    // 72: still there at 68 and gone at 73.
    for (const auto& [hours, count] : {std::pair(0, 0), {24, 2}, {24, 2}, {20, 2}, {5, 0}}) {
        now += hours * kHour;
        EXPECT_THAT(BagsForNovices(), SizeIs(count)) << hours;
    }
}

TEST_F(ShopTest, CoinsCostCash) {
    const auto buy = [&](int offer) {
        return Ask<BuyShopCurrencyResponse>(client, "ShopBuyCoin", BuyShopCurrencyRequest{.id = offer});
    };
    // Offer 1 costs 10 cash and brings 2,000 coins, so 5 and 24 become 2,005 and 14. The refusals
    // before it must leave both amounts as they are.
    Have(5, 24);
    EXPECT_EQ(buy(2).status, EErrorCode::CashNotEnough);
    EXPECT_EQ(buy(21).status, EErrorCode::BuyCurrencyTypeError) << "cash costs real money";
    const auto bought = buy(1);
    EXPECT_EQ(bought.data->coin, 2005);
    EXPECT_EQ(bought.data->cash, 14);
}

TEST_F(ShopTest, PackagesComeAndGo) {
    constexpr int kCoins = 1; // 30,000 for 100 cash; a day, and back after 12 hours
    Have(0, 150);
    const ShopPackage first = PackageOf(kCoins).value();
    EXPECT_EQ(first.timeRemain, 24 * kHour);
    // Looking again neither restarts the time nor changes the uuid, so the client can buy with the
    // one it saw first.
    now += 10;
    EXPECT_EQ(PackageOf(kCoins).value().timeRemain, 24 * kHour - 10);
    EXPECT_EQ(PackageOf(kCoins).value().uuid, first.uuid);
    EXPECT_EQ(BuyPackage(PackageOf(2).value().uuid), EErrorCode::ProductNotFound)
        << "that one costs real money";
    EXPECT_EQ(BuyPackage(first.uuid), EErrorCode::None);
    EXPECT_EQ(Owned(client).coin, 30'000);
    EXPECT_EQ(Owned(client).cash, 50);
    // With enough cash again, the refusal can only come from the package, which is sold once each
    // time it appears.
    Have(0, 150);
    EXPECT_EQ(BuyPackage(first.uuid), EErrorCode::ProductNotFound);
    EXPECT_FALSE(PackageOf(kCoins));
    // The day of the offer and the break of 12 hours make 36 hours, so buying early doesn't bring
    // the package back sooner. It returns with a new uuid.
    now += 36 * kHour;
    const ShopPackage second = PackageOf(kCoins).value();
    EXPECT_NE(second.uuid, first.uuid);
    now += 24 * kHour;
    EXPECT_EQ(BuyPackage(second.uuid), EErrorCode::ProductNotFound) << "too late";
}

TEST_F(ShopTest, OnePackADayIsFree) {
    const auto take = [&](int id) {
        return StatusOf<GiftBagRewardResponse>(client, "LimitFreeGiftBag", GiftBagRewardRequest{.id = id});
    };
    // The dot shows as long as the free pack of the day is waiting, and goes out once it is taken.
    EXPECT_TRUE(SignIn(client).data->limitGiftDot);
    EXPECT_EQ(take(2), EErrorCode::ProductNotFound) << "that one is sold";
    // The second round shows that a day later the pack can be taken again, for 5 cash each time.
    for (int day = 0; day < 2; day++) {
        const std::int64_t before = Owned(client).cash;
        EXPECT_EQ(take(1), EErrorCode::None);
        EXPECT_EQ(take(1), EErrorCode::ProductNotFound);
        EXPECT_EQ(Owned(client).cash, before + 5);
        EXPECT_FALSE(SignIn(client).data->limitGiftDot);
        now += kDay;
    }
}

TEST_F(ShopTest, AChestFallsFromTheSky) {
    const auto look = [&] {
        return Ask<SkyFallPackageResponse>(client, "SkyFallPackage", SkyFallPackageRequest{}).data.value();
    };
    const auto take = [&](const std::string& uuid, GetMethod method) {
        return StatusOf<GetSkyFallPackageResponse>(
            client, "GetSkyFallPackage", GetSkyFallPackageRequest{.packageUuid = uuid, .method = method});
    };
    Have(0, 79);
    const std::string uuid = look().uuid;
    EXPECT_EQ(look().uuid, "") << "once is enough";
    EXPECT_EQ(take("", GetMethod::watchAd), EErrorCode::ProductNotFound);
    // Too little cash must not use up the chest, as the same uuid is taken for a video right
    // after. Once taken, it can't be had again.
    EXPECT_EQ(take(uuid, GetMethod::cash), EErrorCode::CashNotEnough);
    EXPECT_EQ(take(uuid, GetMethod::watchAd), EErrorCode::None);
    EXPECT_EQ(take(uuid, GetMethod::watchAd), EErrorCode::ProductNotFound);
    now += kDay;
    EXPECT_NE(look().uuid, "");
}

// ---- for real money

TEST_F(ShopTest, DeliversWhateverIsPaidOnce) {
    constexpr int kEndlessBag = 46; // 140,000 coins and 1,050 cash
    struct Sale {
        PurchaseType type;
        std::string what, product;
        int cash; // that comes with it
    };
    // The uuids have to be read here, while the packages are on offer, because the clock moves on
    // by 30 days before anything is paid.
    const std::vector<Sale> sales{
        {PurchaseType::Cash, "21", "lanecrest.cash.60", 60},
        {PurchaseType::ShopPackage, PackageOf(2).value().uuid, "lanecrest.pack.small", 200},
        {PurchaseType::ShopPackage, PackageOf(kEndlessBag).value().uuid, "lanecrest.pack.large", 1050},
        {PurchaseType::LimitGiftBag, "2", "lanecrest.pack.small", 80},
        {PurchaseType::Placard, "54", "lanecrest.season.pass", 0},
        {PurchaseType::ClubBox, "club_box", "lanecrest.club.chest", 0},
        {PurchaseType::Subscription, "Basic", "lanecrest.vip.week", 0},
        {PurchaseType::DailyChallenge, "3", "lanecrest.tries.3", 0},
    };
    Client other = SignedIn("other");
    now += 30 * kDay; // nothing of it is on offer any more, but somebody has paid
    for (const Sale& sale : sales) {
        SCOPED_TRACE(engine::Concat(int(sale.type), ' ', sale.what));
        const std::int64_t before = Owned(client).cash;
        // A product that the store does sell, but not the one that belongs to this sale. The sale
        // of 60 cash needs another one to be wrong.
        const std::string wrong =
            sale.product == "lanecrest.cash.60" ? "lanecrest.cash.330" : "lanecrest.cash.60";
        EXPECT_EQ(Pay(client, sale.type, sale.what, wrong, "cheap").status, EErrorCode::ProductNotFound);
        // The order is named after the thing sold, which differs in each row, so no sale meets the
        // order of an earlier one.
        EXPECT_EQ(Pay(client, sale.type, sale.what, sale.product, sale.what).status, EErrorCode::None);
        EXPECT_EQ(Owned(client).cash, before + sale.cash);
        // A delivered order is used up for everybody: neither the buyer nor another player gets
        // anything for it again.
        for (Client* buyer : {&client, &other})
            EXPECT_EQ(Pay(*buyer, sale.type, sale.what, sale.product, sale.what).status,
                      EErrorCode::OrderAlreadyVerified);
        EXPECT_EQ(Owned(client).cash, before + sale.cash);
    }
    EXPECT_EQ(Subscribed(client).type, ESubsriptionType::Basic);
    // The other player sent the same receipts and still has no subscription.
    EXPECT_EQ(Subscribed(other).type, ESubsriptionType::None);
    EXPECT_TRUE(Ask<TokenRefreshResponse>(client, "TokenRefresh", TokenRefreshRquest{}).data->tokenBuy);
}

TEST_F(ShopTest, PinsStayLonger) {
    constexpr int kNeonPins = 38, kWeek = 168 * kHour; // of package 4
    // The answer names only the 168 hours just bought, while the belongings hold the sum: 168
    // hours after the first purchase and 336 after the second.
    for (int weeks : {1, 2}) {
        // Each payment needs an order of its own, or the second would be refused as already
        // verified.
        const auto bought = Pay(client, PurchaseType::ShopPackage, "4-0", "lanecrest.pack.start",
                                engine::Concat("order ", weeks));
        const auto& pins = NeedBy(bought.data->rewardItems, kNeonPins, &RewardItem::itemId);
        EXPECT_EQ(pins.equipItem->remainDuration, kWeek) << "clients add it to what they have";
        EXPECT_EQ(Find(kNeonPins).value().remainDuration, weeks * kWeek);
    }
}

// ---- subscriptions

TEST_F(ShopTest, SubscribersGiveBackWhatWasLent) {
    Have(0, 1000);
    // One day of the pins is bought before the subscription, to tell what was paid for from what
    // is lent.
    const BuyPinDurationRequest day{.pinId = kCrownPins, .buyDurationIndex = 0};
    EXPECT_EQ(StatusOf<BuyPinDurationResponse>(client, "EquipmentAddPinDuration", day), EErrorCode::None);
    // Picture 7 is the one that has to come back when the subscription ends.
    EXPECT_EQ(Wear(7), EErrorCode::None);
    EXPECT_EQ(Wear(kSubscribersPicture), EErrorCode::ItemLocked);

    EXPECT_FALSE(Subscribed(client).hadFreeDays);
    Pay(client, PurchaseType::Subscription, "Basic", "lanecrest.vip.week", "week");
    constexpr std::int64_t kFirstWeek = 10 * kDay; // three days are free
    // Despite its name, leftDay is compared in seconds here: the 7 days of the week and 3 free
    // ones.
    EXPECT_EQ(Subscribed(client).leftDay, kFirstWeek);
    // The lent time is added to the bought day, which makes 11 days in all.
    EXPECT_EQ(Find(kCrownPins).value().remainDuration, kFirstWeek + kDay);
    EXPECT_EQ(Wear(kSubscribersPicture), EErrorCode::None);

    // In the last second everything lent is still there. At the very end the picture falls back to
    // 7 and the pins keep just their bought day, which runs out a day later.
    now += double(kFirstWeek) - 1;
    EXPECT_EQ(Subscribed(client).avatarId, kSubscribersPicture);
    now += 1;
    const Subscription over = Subscribed(client);
    EXPECT_EQ(over.type, ESubsriptionType::None);
    EXPECT_EQ(over.avatarId, 7);
    EXPECT_TRUE(over.hadFreeDays);
    EXPECT_EQ(Find(kCrownPins).value().remainDuration, kDay) << "what was paid for";
    now += kDay;
    EXPECT_FALSE(Find(kCrownPins));
}

TEST_F(ShopTest, ABetterSubscriptionKeepsTheDaysOfTheOther) {
    Pay(client, PurchaseType::Subscription, "Basic", "lanecrest.vip.week", "first");
    // The first subscription ends exactly now, so none of its days count below.
    now += 10 * kDay; // with three free days, which come once
    Pay(client, PurchaseType::Subscription, "Basic", "lanecrest.vip.week", "again");
    Pay(client, PurchaseType::Subscription, "Upgrade", "lanecrest.vip.month", "more");
    EXPECT_EQ(Subscribed(client).type, ESubsriptionType::Premium);
    // The second week has no free days, so its 7 days and the 30 of the month make 37.
    EXPECT_EQ(Subscribed(client).leftDay, 37 * kDay);
}

TEST_F(ShopTest, RestoresSubscriptionsOnce) {
    // The cash receipt is no subscription; it is there to show that the list may hold other
    // purchases too.
    QuerySubscriptionRequest restore{.googleReceiptList = {{"game", "lanecrest.vip.month", "token of it"},
                                                           {"game", "lanecrest.cash.60", "cash"}},
                                     .isRestore = false};
    Client other = SignedIn("other");
    // Uses the request by reference, so the change of isRestore below applies to later calls.
    const auto ask = [&](Client& who) {
        return Ask<QuerySubscriptionResponse>(who, "QuerySubscription", restore).data->subscriptionData;
    };
    EXPECT_EQ(ask(other)->type, ESubsriptionType::None) << "somebody else may be buying it";
    restore.isRestore = true;
    // The first player to restore gets the days. The same token adds nothing when sent again, and
    // gives another player nothing.
    const int days = ask(client)->leftDay;
    EXPECT_GT(days, 0);
    EXPECT_EQ(ask(client)->leftDay, days);
    EXPECT_EQ(ask(other)->type, ESubsriptionType::None);
    // Paying with order "it" yields the token that was just restored, so the purchase counts as
    // delivered although it never came in as an order.
    EXPECT_EQ(Pay(client, PurchaseType::Subscription, "Premium", "lanecrest.vip.month", "it").status,
              EErrorCode::OrderAlreadyVerified);
}

TEST_F(ShopTest, RenewsSubscriptionsThatTheStoreStillLists) {
    Pay(client, PurchaseType::Subscription, "Basic", "lanecrest.vip.week", "it");
    EXPECT_EQ(Wear(kSubscribersPicture), EErrorCode::None);
    // This is the token that the payment above produced, so the server can match the listed
    // receipt to that subscription.
    QuerySubscriptionRequest listed{.googleReceiptList = {{"game", "lanecrest.vip.week", "token of it"}}};
    const auto ask = [&] {
        return Ask<QuerySubscriptionResponse>(client, "QuerySubscription", listed)
            .data.value()
            .subscriptionData.value();
    };
    now += 9 * kDay;
    // Of the 10 paid days 9 are over. A listed subscription that still runs isn't extended.
    EXPECT_EQ(ask().leftDay, kDay);
    now += 16 * kDay; // two weeks have been paid since, and this is the third
    // Merely asking for the subscription doesn't renew it; that takes the store's list.
    EXPECT_EQ(Subscribed(client).type, ESubsriptionType::None);
    const Subscription renewed = ask();
    EXPECT_EQ(renewed.type, ESubsriptionType::Basic);
    // The first 10 days are followed by weeks that end on days 17, 24 and 31. On day 25 this
    // leaves 6 days, not a full week from the day of asking.
    EXPECT_EQ(renewed.leftDay, 6 * kDay);
    // The picture returns without being chosen again, and the pins are lent for the same 6 days.
    EXPECT_EQ(renewed.avatarId, kSubscribersPicture) << "as before";
    EXPECT_EQ(Find(kCrownPins).value().remainDuration, 6 * kDay);

    // The store no longer lists it, so on day 31 nothing is renewed and what was lent has to go
    // back.
    listed.googleReceiptList.clear();
    now += 6 * kDay;
    const Subscription over = ask();
    EXPECT_EQ(over.type, ESubsriptionType::None);
    EXPECT_NE(over.avatarId, kSubscribersPicture);
    // A remaining time of 0 in the answer names the pins that are gone, and the server's own list
    // no longer has them either.
    EXPECT_EQ(over.rewardItem.value().equipItem.value().remainDuration, 0) << "clients take them back";
    EXPECT_FALSE(Find(kCrownPins));
}
}
}
