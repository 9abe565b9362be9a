// Buys whatever is for sale, of each row of the tables, and compares what was said with what the server did.
#include "common/tables/EquipmentTables.h"
#include "common/tables/MatchTables.h"
#include "game/api/EquipmentRoutes.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "game/ui/openings/WheelWindowData.h"
#include "server/rules/Belongings.h"
#include "server/rules/MatchResults.h"
#include "server/rules/Matches.h"
#include "tests/game/play/PlayTest.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

std::unique_ptr<::Expectation> MakePricesAndPrizes();

namespace {

class PricesTest : public PlayTest {
protected:
    static void SetUpTestSuite() { PrepareToSuppose(); }
    PricesTest() : PlayTest(StageServers::Outside::Nobody, 20) {
        expectation->tell = [this](const std::string& words) { told += words + '\n'; };
        Prepare(0, [](server::Visit& visit) { visit.Mine<server::Wallet>() = {1'000'000, 100'000}; });
    }

    // Signs in again, so many days later.
    void Prepare(int days, const std::function<void(server::Visit&)>& change) {
        constexpr double kDay = 24 * 3600;
        servers->ahead += days * kDay;
        OnServer(change);
        SignInToLobby();
    }

    void TryAll() {
        constexpr int kMost = 20; // one at a time
        ComeToRest();
        for (int i = 0; i < kMost; i++) expectation->AtRest();
    }

    static void OpenRent(const EquipmentData& pins) {
        UIManager::Instance().CloseAllPopupWindow();
        UIManager::Instance().ShowPopupWindow(EWindow::BuyPinDuration, ShowOption::Data(pins));
        ComeToRest();
    }
    static std::vector<const EquipmentData*> PinsForRent() {
        std::vector<const EquipmentData*> pins;
        for (const EquipmentData& row : Tables().GetAllData<EquipmentData>())
            if (row.equipType == EquipType::Pin && row.duration.size() > 1) pins.push_back(&row);
        return pins;
    }

    std::unique_ptr<::Expectation> expectation = MakePricesAndPrizes();
    std::string told;
};

}

TEST_F(PricesTest, OfPins) {
    for (const EquipmentData* pins : PinsForRent()) {
        OpenRent(*pins);
        TryAll();
    }
    EXPECT_EQ(told, "");
}

TEST_F(PricesTest, OfTheShop) {
    for (EShopPage page :
         {EShopPage::Package, EShopPage::Box, EShopPage::Currency, EShopPage::UpgradeMaterial}) {
        UIManager::Instance().BackToMainPage(
            ShowOption::Data(MainLobbyWindowData{ELobbyPage::Shop, ShopWindowData{page}}));
        TryAll();
    }
    EXPECT_EQ(told, "");
}

TEST_F(PricesTest, OfEachWeeksTreasure) {
    constexpr int kWeeks = 4;
    for (int week = 0; week < kWeeks; week++) {
        UIManager::Instance().ShowPopupWindow(EWindow::ActivityWnd);
        TryAll();
        Prepare(7, [](server::Visit&) {});
    }
    EXPECT_EQ(told, "");
}

TEST_F(PricesTest, OfHallsAndCups) {
    const auto leagues = Tables().GetAllData<EloData>(); // who signs in reads it anew
    for (const EloData& league : leagues) {
        Prepare(0, [&](server::Visit& visit) {
            visit.Mine<server::Profile>().eloScore = league.scoreMin;
            // The day's free cup has been played.
            visit.store.database.Run(
                "INSERT OR REPLACE INTO state (player, topic, record) VALUES (?, 'cup', ?)",
                {visit.me, Concat("{\"freeDay\":", visit.now / (24 * 3600), '}')});
        });
        for (EWindow page : {EWindow::Tournament, EWindow::MapChooseWnd}) {
            UIManager::Instance().ShowWindow(page);
            TryAll();
        }
    }
    EXPECT_EQ(told, "");
}

TEST_F(PricesTest, OfBalls) {
    for (const EquipItem& ball : Equipment().GetOwnedBallList()) {
        Equipment().curSelectBallId = ball.id;
        UIManager::Instance().ShowPopupWindow(EWindow::EquipBallPopup);
        TryAll();
        UIManager::Instance().CloseAllPopupWindow();
    }
    EXPECT_EQ(told, "");
}

TEST_F(PricesTest, OfTheWheel) {
    UIManager::Instance().ShowPopupWindow(EWindow::Wheel,
                                          ShowOption::Data(WheelWindowData{EWheelType::SuperWheel}));
    TryAll();
    EXPECT_EQ(told, "");
}

// Each costs what the next row says, however many are open.
TEST_F(PricesTest, OfGoldCards) {
    constexpr std::int64_t kBet = 500;
    server::Store& store = servers->Now().store;
    const auto other = store.database.Number("SELECT id FROM player WHERE id <> ?", {Me()}).value();
    const server::MatchWish wish{.type = EMatchType::BigWin, .bet = kBet};
    const server::MatchPlan plan = server::EnterMatch(store, Me(), wish, other, wish);
    const int seat = plan.SeatOf(Me());
    const auto results = server::SettleMatch(store, plan, {.winner = seat}, MatchProgress(plan.rounds));

    Match().InitializeMatch(EMatchType::BigWin, {}, kBet, Equipment().useEquipBallList);
    Match().matchUuid = plan.id;
    Match().opponent = PlayerInfoInMatch{};
    Match().matchResult =
        MatchResultResponse{.win = true, .soloRewardInfo = results[std::size_t(seat)].soloRewardInfo};
    UIManager::Instance().ShowWindow(EWindow::MatchResult, {Windows::KindOf(EWindow::MatchResult).sample()});
    for (const char* card : {"card3", "card1", "card4", "card2"}) {
        TryAll();
        const Object& shown = Find(card);
        const auto price = WhereReached(PartOf(shown, "price").Need<Button>());
        ASSERT_TRUE(price) << card;
        Tap(*price);
        ComeToRest();
        Tap({1, 1}); // the reward has been seen
        ComeToRest();
        EXPECT_TRUE(PartOf(shown, "item").IsActive()) << card;
    }
    EXPECT_EQ(told, "");
}

// ---- what a fault looks like

TEST_F(PricesTest, AnotherPriceIsNoticed) {
    OpenRent(*PinsForRent().at(0));
    const auto costOf = [](const char* row) -> auto& {
        return PartOf(FindInFront(row), "cost").Need<Text>();
    };
    costOf("third").SetText(costOf("first").Shown());
    Go(1); // it is read first
    TryAll();
    EXPECT_THAT(told, testing::HasSubstr("costs"));
    EXPECT_THAT(told, testing::HasSubstr("third/buy"));
}

TEST_F(PricesTest, ASecondPaymentIsNoticed) {
    const EquipmentData& pins = *PinsForRent().at(0);
    OpenRent(pins);
    const Connection again = PartOf(FindInFront("first"), "buy").Need<Button>().clicked.Add([&] {
        NetworkManager::BuyPinDuration(pins.id, 0, {});
    });
    TryAll();
    EXPECT_THAT(told, testing::HasSubstr("more: BuyPinDuration"));
}

TEST_F(PricesTest, AnUntoldPrizeIsNoticed) {
    OpenRent(*PinsForRent().at(0));
    FindInFront("name").SetActive(false);
    TryAll();
    EXPECT_THAT(told, testing::HasSubstr("seen nowhere"));
}
