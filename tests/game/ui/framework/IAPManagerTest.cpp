// Purchases for real money, with stores and servers that fail in between.
#include "game/ui/actions/IAPManager.h"

#include "engine/base/Files.h"
#include "engine/scene/World.h"
#include "game/api/PurchaseRoutes.h"
#include "game/core/providers/SDKHelper.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/AntiAddictionSdkManager.h"
#include "game/data/managers/PerttyManager.h"
#include "game/makers/services/TestStore.h"
#include "game/ui/framework/GameUtil.h"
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
    // The program is started again, on the same device.
    void StartAgain() {
        World::Quit();
        Frames(1);
        servers->StartAsKnownGuest();
        GameFramework::IsLoginSuccess = false;
        Until([] { return GameFramework::IsLoginSuccess; });
        Frames(10);
    }
    static std::int64_t Cash() { return Player().cash; }
    // The game keeps on the disk what was ordered ("IndentResult"), and then what was paid ("CacheResult").
    bool IsCached(const char* record) const { return fs::exists(folder / Concat("cache_", record)); }
    bool IsAnythingOpen() const { return IsCached("IndentResult") || IsCached("CacheResult"); }

    std::vector<EErrorCode> answers;
};

TEST_F(IAPManagerTest, DeliversWhatWasPaid) {
    const std::int64_t before = Cash();
    Buy();
    EXPECT_FALSE(IsCached("IndentResult")) << "there is no store";
    TestStore::Use({EPayment::Refused, EPayment::Cancelled});
    for (int i = 0; i < 2; i++) {
        Buy();
        EXPECT_TRUE(IsCached("IndentResult"));
        Frames(10);
        EXPECT_FALSE(IAPManager::Instance().inPurchasing() || IsCached("IndentResult"));
        EXPECT_EQ(Cash(), before);
    }

    TestStore::Use();
    Buy();
    Buy(); // a second finger
    Frames(10);
    EXPECT_THAT(answers, testing::ElementsAre(EErrorCode::None));
    EXPECT_EQ(Cash(), before + kCash);
    EXPECT_FALSE(IsAnythingOpen());
}

TEST_F(IAPManagerTest, DeliversOnceWhateverBreaks) {
    const std::function<void()> faults[] = {
        [this] { servers->transport.SpoilNext("ShopOrderVerify", Spoil::Lose); }, // it was delivered
        [this] { servers->transport.isDown = true; },                             // it wasn't
        [] { TestStore::Use(EPayment::Untold); },
    };
    for (const auto& fault : faults) {
        const std::int64_t before = Cash();
        TestStore::Use();
        fault();
        Buy();
        Frames(10);
        EXPECT_EQ(Cash(), before);
        servers->transport.isDown = false;
        for (int i = 0; i < 2; i++) {
            StartAgain();
            EXPECT_EQ(Cash(), before + kCash);
            EXPECT_FALSE(IsAnythingOpen());
        }
    }
}

TEST_F(IAPManagerTest, ChargesOnceForWhatWaits) {
    TestStore::Use();
    const std::int64_t before = Cash();
    const int spent = AntiAddictionSdkManager::Instance().TotalConsumse;
    servers->transport.SpoilNext("ShopOrderVerify", Spoil::Garble);
    Buy();
    Until([this] { return !answers.empty(); });
    Buy(); // the player sees no cash yet
    Until([this] { return answers.size() == 2; });
    EXPECT_EQ(answers.back(), EErrorCode::None);
    Frames(20);
    EXPECT_EQ(Cash(), before + kCash);
    EXPECT_EQ(AntiAddictionSdkManager::Instance().TotalConsumse, spent + 99) << "cents";
}

TEST_F(IAPManagerTest, DeliversAsSoonAsTheServerIsBack) {
    TestStore::Use();
    const std::int64_t before = Cash();
    servers->transport.isDown = true;
    Buy();
    Frames(100);
    EXPECT_EQ(Cash(), before);
    servers->transport.isDown = false;
    Until([before] { return Cash() != before; });
    Frames(100);
    EXPECT_EQ(Cash(), before + kCash);
    EXPECT_FALSE(IsCached("CacheResult"));
}

TEST_F(IAPManagerTest, AGiftBagLeavesAlsoWhenItIsDeliveredLate) {
    constexpr int kStarter = 47;
    TestStore::Use();
    const std::int64_t before = Cash();
    Bags().SetNoviceBagData({{.uuid = "47-0", .id = kStarter, .timeRemain = -1, .buyCount = 1}});
    servers->transport.isDown = true;
    bool isGivenUp = false;
    IAPManager::Instance().PurchaseShopPackage(kProduct, kLargePack, [&](auto...) { isGivenUp = true; });
    Until([&] { return isGivenUp; });
    EXPECT_EQ(Bags().GiftBagList.size(), 1u);
    servers->transport.isDown = false;
    Until([before] { return Cash() != before; });
    EXPECT_TRUE(Bags().GiftBagList.empty());
}

TEST_F(IAPManagerTest, TheLatestOrderOfAProductIsMeant) {
    const std::int64_t before = Cash();
    TestStore::Use({EPayment::Silent, EPayment::Untold});
    IAPManager::Instance().PurchaseShopPackage(kProduct, kSmallPack, {});
    UntilTheStoreIsAsked();
    IAPManager::Instance().PurchaseShopPackage(kProduct, kLargePack, {});
    StartAgain();
    EXPECT_EQ(Cash(), before + kLargePackCash);
}

TEST_F(IAPManagerTest, DeliversWhatIsPaidOrToldAfterARestart) {
    const std::int64_t before = Cash();
    const auto buy = [&](const char* package) {
        IAPManager::Instance().PurchaseShopPackage(kProduct, package, {});
        StartAgain();
    };
    TestStore::Use({EPayment::Late, EPayment::Pending});
    buy(kSmallPack);
    EXPECT_EQ(Cash(), before + kSmallPackCash) << "the store has listed it";
    buy(kLargePack);
    EXPECT_EQ(Cash(), before + kSmallPackCash) << "nobody has paid yet";
    Frames(400); // and the store has told of the first again
    EXPECT_EQ(Cash(), before + kSmallPackCash + kLargePackCash);
    EXPECT_FALSE(IsAnythingOpen());
}

TEST_F(IAPManagerTest, FinishesAPurchaseThatTheStoreKeepsOpen) {
    const std::int64_t before = Cash();
    TestStore::Use({EPayment::Stuck, EPayment::Silent});
    IAPManager::Instance().PurchaseShopPackage(kProduct, kSmallPack, {});
    Frames(20);
    EXPECT_EQ(Cash(), before + kSmallPackCash);
    IAPManager::Instance().PurchaseShopPackage(kProduct, kLargePack, {});
    UntilTheStoreIsAsked(); // and tells of the first again
    EXPECT_EQ(Cash(), before + kSmallPackCash) << "nothing else was paid";
    EXPECT_FALSE(IsCached("CacheResult"));
    EXPECT_EQ(ReadFile(folder / "test_store"), R"({"bought":[],"subscriptions":[]})");
}

TEST_F(IAPManagerTest, TheStoreKeepsWhatTheDiskCant) {
    const std::int64_t before = Cash();
    TestStore::Use();
    fs::create_directories(folder / "cache_CacheResult" / "in the way");
    servers->transport.isDown = true;
    Buy();
    Frames(10);
    fs::remove_all(folder / "cache_CacheResult");
    servers->transport.isDown = false;
    StartAgain();
    EXPECT_EQ(Cash(), before + kCash);
    EXPECT_FALSE(IsAnythingOpen());
}

TEST_F(IAPManagerTest, ASubscriptionGoesOnUntilTheStoreEndsIt) {
    constexpr int kCrownPins = 41;
    for (const auto& [end, goesOn] : {std::pair(EPayment::Once, false), {EPayment::Told, true}}) {
        TestStore::Use(end);
        IAPManager::Instance().PurchaseSubscription(51, ESubsriptionType::Basic, {});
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
    const std::int64_t before = Cash();
    TestStore::Use(EPayment::Untold);
    Buy();
    Frames(500);
    EXPECT_TRUE(UIManager::Instance().loadingShow());
    Until([] { return !IAPManager::Instance().inPurchasing(); });
    Frames(10);
    EXPECT_THAT(answers, testing::ElementsAre(EErrorCode::None));
    EXPECT_EQ(Cash(), before + kCash);
    EXPECT_FALSE(UIManager::Instance().loadingShow());
}

TEST_F(IAPManagerTest, FindsWhatWasPaidOnALostDevice) {
    const std::int64_t before = Cash();
    TestStore::Use(EPayment::Untold);
    Buy();
    fs::remove(folder / "cache_IndentResult");
    StartAgain();
    EXPECT_EQ(Cash(), before + kCash);
}

TEST_F(IAPManagerTest, FindsWhatAStorePaidBeforeTheGameWasKilled) {
    const std::int64_t before = Cash();
    TestStore::Use(EPayment::Untold);
    IAPManager::Instance().PurchaseSubscription(51, ESubsriptionType::Basic, {});
    TestStore::Use(); // another process, with the same account at the store
    StartAgain();
    EXPECT_EQ(Cash(), before);
    EXPECT_TRUE(Module<PerttyManager>::Instance()->IsSubscription());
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
    const std::int64_t before = Cash();
    UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
    const std::string payer = player.userId;
    player.userId = "somebody else";
    IAPManager::Instance().FinishPurchases();
    Frames(10);
    EXPECT_EQ(Cash(), before);
    EXPECT_TRUE(IsCached("CacheResult"));
    player.userId = payer;
    IAPManager::Instance().FinishPurchases();
    Frames(10);
    EXPECT_EQ(Cash(), before + kCash);
}

}
