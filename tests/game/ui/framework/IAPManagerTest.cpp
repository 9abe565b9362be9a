// Purchases for real money, with stores and servers that fail in between.
#include "game/ui/actions/IAPManager.h"

#include "engine/base/Files.h"
#include "game/api/PurchaseRoutes.h"
#include "game/core/providers/SDKHelper.h"
#include "game/data/managers/AntiAddictionSdkManager.h"
#include "game/data/managers/PerttyManager.h"
#include "game/makers/services/TestStore.h"
#include "game/ui/framework/GameUtil.h"
#include "tests/game/core/ChangedValue.h"
#include "tests/game/play/PlayTest.h"

using namespace engine;
namespace fs = std::filesystem;

namespace game {

class IAPManagerTest : public PlayTest {
protected:
    static constexpr int kOffer = 21, kCash = 60; // the smallest offer of cash, and how much it is
    // Two packs of the same product, by what the server calls them.
    static constexpr const char *kProduct = "lanecrest.pack.start", *kSmallPack = "4-0", *kLargePack = "47-0";
    static constexpr int kSmallPackCash = 50, kLargePackCash = 180;

    IAPManagerTest() : PlayTest(StageServers::Outside::Everybody) {}

    void UntilTheStoreIsAsked() { // which takes its time
        Frames(900);
        Until([] { return !IAPManager::Instance().inPurchasing(); });
        Frames(20);
    }
    void Buy() {
        IAPManager::Instance().PurchaseShopCash(
            kOffer, [this](EErrorCode code, const auto&) { answers.push_back(code); });
    }
    static void BuyPack(const char* pack) { IAPManager::Instance().PurchaseShopPackage(kProduct, pack, {}); }
    static void Subscribe() {
        constexpr int kSubscription = 51;
        IAPManager::Instance().PurchaseSubscription(kSubscription, ESubsriptionType::Basic, {});
    }
    // The program is started again, on the same device.
    void StartAgain() {
        World::Quit();
        Frames(1);
        servers->StartAsKnownGuest();
        GameFramework::IsLoginSuccess = false;
        Until([] { return GameFramework::IsLoginSuccess; });
        Frames(10);
    }
    std::int64_t Gained() const { return Player().cash - cashBefore; } // since the test began
    // The game keeps on the disk what was ordered ("IndentResult"), and then what was paid ("CacheResult").
    fs::path CacheOf(const char* record) const { return folder / Concat("cache_", record); }
    bool IsCached(const char* record) const { return fs::exists(CacheOf(record)); }
    bool IsAnythingOpen() const { return IsCached("IndentResult") || IsCached("CacheResult"); }

    const std::int64_t cashBefore = Player().cash;
    std::vector<EErrorCode> answers;
};

TEST_F(IAPManagerTest, DeliversWhatWasPaidAndNothingElse) {
    Buy();
    EXPECT_FALSE(IsCached("IndentResult")) << "there is no store";
    TestStore::Use({EPayment::Refused, EPayment::Cancelled});
    for (int i = 0; i < 2; i++) {
        Buy();
        EXPECT_TRUE(IsCached("IndentResult"));
        Frames(10);
        EXPECT_FALSE(IAPManager::Instance().inPurchasing() || IsCached("IndentResult"));
        EXPECT_EQ(Gained(), 0);
    }

    TestStore::Use();
    Buy();
    Buy(); // a second finger
    Frames(10);
    EXPECT_THAT(answers, testing::ElementsAre(EErrorCode::None));
    EXPECT_EQ(Gained(), kCash);
    EXPECT_FALSE(IsAnythingOpen());
}

TEST_F(IAPManagerTest, DeliversOnceWhateverBreaks) {
    std::int64_t paid = 0;
    const std::function<void()> faults[] = {
        [this] { servers->transport.SpoilNext("ShopOrderVerify", Spoil::Lose); }, // it was delivered
        [this] { servers->transport.isDown = true; },                             // it wasn't
        [] { TestStore::Use(EPayment::Untold); },
    };
    for (const auto& fault : faults) {
        TestStore::Use();
        fault();
        Buy();
        Frames(10);
        EXPECT_EQ(Gained(), paid) << "not yet";
        paid += kCash;
        servers->transport.isDown = false;
        for (int i = 0; i < 2; i++) {
            StartAgain();
            EXPECT_EQ(Gained(), paid);
            EXPECT_FALSE(IsAnythingOpen());
        }
    }
}

TEST_F(IAPManagerTest, ChargesOnceForWhatWaits) {
    TestStore::Use();
    const int spent = AntiAddictionSdkManager::Instance().TotalConsumse;
    servers->transport.SpoilNext("ShopOrderVerify", Spoil::Garble);
    Buy();
    Until([this] { return !answers.empty(); });
    Buy(); // the player sees no cash yet
    Until([this] { return answers.size() == 2; });
    EXPECT_EQ(answers.back(), EErrorCode::None);
    Frames(20);
    EXPECT_EQ(Gained(), kCash);
    EXPECT_EQ(AntiAddictionSdkManager::Instance().TotalConsumse, spent + 99) << "cents";
}

TEST_F(IAPManagerTest, DeliversAsSoonAsTheServerIsBack) {
    TestStore::Use();
    servers->transport.isDown = true;
    Buy();
    Frames(100);
    EXPECT_EQ(Gained(), 0);
    servers->transport.isDown = false;
    Until([this] { return Gained() != 0; });
    Frames(100);
    EXPECT_EQ(Gained(), kCash);
    EXPECT_FALSE(IsCached("CacheResult"));
}

TEST_F(IAPManagerTest, AGiftBagLeavesAlsoWhenItIsDeliveredLate) {
    TestStore::Use();
    Bags().SetNoviceBagData({{.uuid = kLargePack, .id = 47, .timeRemain = -1, .buyCount = 1}});
    servers->transport.isDown = true;
    bool isGivenUp = false;
    IAPManager::Instance().PurchaseShopPackage(kProduct, kLargePack, [&](auto...) { isGivenUp = true; });
    Until([&] { return isGivenUp; });
    EXPECT_EQ(Bags().GiftBagList.size(), 1u);
    servers->transport.isDown = false;
    Until([this] { return Gained() != 0; });
    EXPECT_TRUE(Bags().GiftBagList.empty());
}

TEST_F(IAPManagerTest, TheLatestOrderOfAProductIsMeant) {
    TestStore::Use({EPayment::Silent, EPayment::Untold});
    BuyPack(kSmallPack);
    UntilTheStoreIsAsked();
    BuyPack(kLargePack);
    StartAgain();
    EXPECT_EQ(Gained(), kLargePackCash);
}

TEST_F(IAPManagerTest, DeliversWhatIsPaidOrToldAfterARestart) {
    const auto buy = [&](const char* package) {
        BuyPack(package);
        StartAgain();
    };
    TestStore::Use({EPayment::Late, EPayment::Pending});
    buy(kSmallPack);
    EXPECT_EQ(Gained(), kSmallPackCash) << "the store has listed it";
    buy(kLargePack);
    EXPECT_EQ(Gained(), kSmallPackCash) << "nobody has paid yet";
    Frames(400); // and the store has told of the first again
    EXPECT_EQ(Gained(), kSmallPackCash + kLargePackCash);
    EXPECT_FALSE(IsAnythingOpen());
}

TEST_F(IAPManagerTest, FinishesAPurchaseThatTheStoreKeepsOpen) {
    TestStore::Use({EPayment::Stuck, EPayment::Silent});
    BuyPack(kSmallPack);
    Frames(20);
    EXPECT_EQ(Gained(), kSmallPackCash);
    BuyPack(kLargePack);
    UntilTheStoreIsAsked(); // and tells of the first again
    EXPECT_EQ(Gained(), kSmallPackCash) << "nothing else was paid";
    EXPECT_FALSE(IsCached("CacheResult"));
    EXPECT_EQ(ReadFile(folder / "test_store"), R"({"bought":[],"subscriptions":[]})");
}

TEST_F(IAPManagerTest, TheStoreKeepsWhatTheDiskCant) {
    TestStore::Use();
    fs::create_directories(CacheOf("CacheResult") / "in the way");
    servers->transport.isDown = true;
    Buy();
    Frames(10);
    fs::remove_all(CacheOf("CacheResult"));
    servers->transport.isDown = false;
    StartAgain();
    EXPECT_EQ(Gained(), kCash);
    EXPECT_FALSE(IsAnythingOpen());
}

TEST_F(IAPManagerTest, ASubscriptionGoesOnUntilTheStoreEndsIt) {
    constexpr int kCrownPins = 41;
    for (const auto& [end, goesOn] : {std::pair(EPayment::Once, false), {EPayment::Told, true}}) {
        TestStore::Use(end);
        Subscribe();
        Until([] { return Perks().IsSubscription(); });
        Frames(10);
        EXPECT_TRUE(Equipment().IsPinOwned(kCrownPins));
        const double left = Perks().SubscriptionTime.Left();
        NetworkManager::SubscriptionQueryRequest("", PerttyManager::GetGoogleSubscriptionReceiptList(), true,
                                                 {});
        Frames(10);
        EXPECT_LT(Perks().SubscriptionTime.Left(), left + 1) << "it is restored already";

        Clock::Advance(float(left) + 5);
        Frames(100);
        EXPECT_EQ(Perks().IsSubscription(), goesOn);
        EXPECT_EQ(Equipment().IsPinOwned(kCrownPins), goesOn);
    }
}

TEST_F(IAPManagerTest, AsksAStoreThatTellsNothing) {
    TestStore::Use(EPayment::Untold);
    Buy();
    Frames(500);
    EXPECT_TRUE(UIManager::Instance().loadingShow());
    Until([] { return !IAPManager::Instance().inPurchasing(); });
    Frames(10);
    EXPECT_THAT(answers, testing::ElementsAre(EErrorCode::None));
    EXPECT_EQ(Gained(), kCash);
    EXPECT_FALSE(UIManager::Instance().loadingShow());
}

TEST_F(IAPManagerTest, FindsWhatWasPaidOnALostDevice) {
    TestStore::Use(EPayment::Untold);
    Buy();
    fs::remove(CacheOf("IndentResult"));
    StartAgain();
    EXPECT_EQ(Gained(), kCash);
}

TEST_F(IAPManagerTest, FindsWhatAStorePaidBeforeTheGameWasKilled) {
    TestStore::Use(EPayment::Untold);
    Subscribe();
    TestStore::Use(); // another process, with the same account at the store
    StartAgain();
    EXPECT_EQ(Gained(), 0);
    EXPECT_TRUE(Perks().IsSubscription());
}

TEST_F(IAPManagerTest, TellsTheStoresPrices) {
    TestStore::Use();
    StartAgain();
    EXPECT_EQ(GameUtil::GetCpPrice(1), "$0.99");
    EXPECT_EQ(SDKHelper::GetPrice("lanecrest.cash.60"), "$0.99?990000?USD");
}

TEST_F(IAPManagerTest, KeepsAReceiptForWhoeverPaid) {
    TestStore::Use();
    servers->transport.isDown = true;
    Buy();
    Frames(10);
    servers->transport.isDown = false;
    {
        const ChangedValue another(Player().userId, "somebody else");
        IAPManager::Instance().FinishPurchases();
        Frames(10);
        EXPECT_EQ(Gained(), 0);
        EXPECT_TRUE(IsCached("CacheResult"));
    }
    IAPManager::Instance().FinishPurchases();
    Frames(10);
    EXPECT_EQ(Gained(), kCash);
}

}
