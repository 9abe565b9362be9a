#include "common/records/AccountRecords.h"
#include "common/tables/ShopTables.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/makers/AntiAddictionLocalTest.h"
#include "tests/game/makers/MakersTest.h"

#include <chrono>

using namespace testing;

namespace game {

namespace {

class AntiAddictionTest : public MakersTest {
protected:
    AntiAddictionTest() {
        auto local = std::make_unique<AntiAddictionLocalTest>();
        service = local.get();
        limits.SetService(std::move(local));
        ReplyTo("UploadAntiUserId", UploadAntiUserIdResponse{.isSuccess = false});
    }
    ~AntiAddictionTest() override { limits.SetService(nullptr); }

    // Of somebody who turned so many years old some days ago.
    static std::string Card(int years) {
        using namespace std::chrono;
        const auto born = year_month_day(floor<days>(system_clock::now()) - days(years * 366 + 10));
        char date[32];
        std::snprintf(date, sizeof date, "%04d%02u%02u", int(born.year()), unsigned(born.month()),
                      unsigned(born.day()));
        return "110101" + std::string(date) + "0011";
    }

    AntiAddictionSdkManager& limits = AntiAddictionSdkManager::Instance();
    AntiAddictionLocalTest* service;
};

}

TEST_F(AntiAddictionTest, TheShopShowsWhatMinorsMayStillSpend) {
    Open(EWindow::Shop);
    EXPECT_FALSE(IsSeen("allowance"));
    service->Register("Ada", Card(15));
    Player().AntiAddictionSwitch = true;
    limits.TotalConsumse = 1099;
    Open(EWindow::Shop);
    ASSERT_TRUE(IsSeen("allowance"));
    const int left = service->QueryLeftAmount();
    EXPECT_EQ(TextOf("allowance/left"), engine::Format("Left this month: {0:F2}", left / 100.));
    EXPECT_EQ(TextOf("allowance/spent"), "Spent so far: 10.99");
    service->SubmitPayAmount("", "250");
    SignalMgr::Raise<EGameEvent::AntiRefreshPreice>();
    EXPECT_EQ(TextOf("allowance/left"), engine::Format("Left this month: {0:F2}", left / 100. - 2.5));
}

TEST_F(AntiAddictionTest, LimitsPaymentsByAge) {
    struct Case {
        int years, type;
        const char *allowed, *refused;
    };
    for (const Case& each :
         {Case{6, USER_AGE_UNDER_8, "0", "1"}, Case{7, USER_AGE_UNDER_16, "5000", "5001"},
          Case{15, USER_AGE_UNDER_18, "10000", "10001"}, Case{17, USER_AGE_ADULT, "2147483647", "-1"}}) {
        service->Register("Ada", Card(each.years));
        EXPECT_EQ(service->QueryUserType(), each.type) << each.years;
        EXPECT_TRUE(service->QueryCanPay(each.allowed)) << each.years;
        for (const char* refused : {each.refused, "-5", "ten", ""})
            EXPECT_FALSE(service->QueryCanPay(refused));
    }
    service->Register("Ada", Card(8));
    for (const char* paid : {"5000", "-5000", "x", "5000", "5000", "1"}) service->SubmitPayAmount("", paid);
    EXPECT_EQ(service->QueryLeftAmount(), 4999);
    EXPECT_FALSE(service->QueryCanPay("5000"));
}

TEST_F(AntiAddictionTest, KnowsPricesInCents) {
    const auto& rows = Tables().GetAllData<IdentifierData>();
    ASSERT_FALSE(rows.empty());
    for (const IdentifierData& row : rows) {
        const int cents = limits.GetShopItemPrice(row.id);
        EXPECT_EQ(engine::Format("{0}.{1:D2}", cents / 100, cents % 100), row.price);
    }
    EXPECT_EQ(limits.GetShopItemPrice(-1), 0);
    ExpectError("There is no row of");
}

TEST_F(AntiAddictionTest, MinorsPlayByDay) {
    UserData minor{.type = USER_AGE_UNDER_16}, adult;
    minor.initLimit(minor.type);
    for (int hour = 0; hour < 24; hour++) {
        EXPECT_EQ(minor.CanPlayAt(hour), hour >= 9 && hour <= 21) << hour;
        EXPECT_TRUE(adult.CanPlayAt(hour));
    }
}

TEST_F(AntiAddictionTest, WhoComesAfterAClearedRecordHasTheirOwnTime) {
    service->Login("");
    EXPECT_EQ(service->QueryLeftTime(), 0);
    service->ClearData();
    service->Register("Ada", Card(10));
    service->Login(service->QueryUserId());
    EXPECT_GE(service->QueryLeftTime(), 5400);
}

TEST_F(AntiAddictionTest, KeepsWhatWasGivenEvenIfItIsWrong) {
    service->Register("Ada", Card(15));
    for (const char* wrong : {"1101012000010100", "110101200002300011", "1101012000ab010011"}) {
        service->Register("Eve", wrong);
        EXPECT_EQ(service->QueryUserType(), USER_AGE_UNDER_18) << "the limits stay";
        EXPECT_TRUE(IsOpen(EWindow::CommonPopup));
    }
    AntiAddictionLocalTest again;
    again.InitAntiAddictionManager();
    EXPECT_EQ(again.QueryUserType(), USER_AGE_UNDER_18);
    EXPECT_EQ(again.QueryUserId(), service->QueryUserId());
}

}
