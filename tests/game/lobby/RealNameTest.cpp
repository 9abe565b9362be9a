#include "common/records/AccountRecords.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/managers/AntiAddictionSdkManager.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

namespace {

// Stands in for the authority that knows the names and ages of players: this one is 17.
class RealNames final : public IAntiAddiction {
public:
    static inline bool knowsName, mayPlay;
    static inline int leftTime, reported;

    void InitAntiAddictionManager() override {}
    void Register(const std::string&, const std::string&) override {
        auto& limits = AntiAddictionSdkManager::Instance();
        if (knowsName)
            limits.RegisterSuccessCallBack();
        else
            limits.RegisterFailCallBack("1001-No such card");
    }
    void Login(const std::string&) override { AntiAddictionSdkManager::Instance().LoginSuccessCallBack(); }
    void SubmitPayAmount(const std::string&, const std::string&) override {}
    bool QueryCanPay(const std::string&) override { return true; }
    bool QueryCanPlay() override { return mayPlay; }
    int QueryLeftTime() override { return leftTime; }
    int QueryLeftAmount() override { return 0; }
    int QueryMaxTime() override { return 5400; }
    int QueryMaxAmount() override { return 100000; }
    bool QueryAtadSwitch() override { return true; }
    int QueryUserType() override { return USER_AGE_UNDER_18; }
    std::string QueryUserId() override { return "17"; }
    void Logout() override {}
    void TimeReportWithUserID(const std::string&, int seconds) override { reported = seconds; }
    void ClearData() override {}
};

class RealNameTest : public GameWindowTest {
protected:
    RealNameTest() {
        RealNames::knowsName = false;
        RealNames::mayPlay = true;
        RealNames::leftTime = 60;
        limits.SetService(std::make_unique<RealNames>());
        Player().AntiAddictionSwitch = true;
    }
    ~RealNameTest() override { limits.SetService(nullptr); }

    void SubmitKnownName() {
        RealNames::knowsName = true;
        ReplyTo("UploadAntiUserId", UploadAntiUserIdResponse{.isSuccess = true});
        TapAndWait("submit");
    }
    AntiAddictionSdkManager& limits = AntiAddictionSdkManager::Instance();
};

TEST_F(RealNameTest, AsksUntilTheNameIsRight) {
    bool isIn = false;
    auto in = SignalMgr::Subscribe<EGameEvent::AntiLoginSuccess>([&] { isIn = true; });
    Open(EWindow::CertificationWnd);
    Tap("submit");
    EXPECT_EQ(Front(), EWindow::CertificationWnd) << "nothing was written yet";
    Type("inputName", " Ada ");
    Type("inputCardId", "1");
    TapAndWait("submit");
    EXPECT_EQ(TextOf("content"), "No such card");
    TapAndWait("ok");
    SubmitKnownName();
    EXPECT_TRUE(isIn);
    EXPECT_EQ(limits.UserName, "Ada");
    EXPECT_FALSE(ui->Front());
}

TEST_F(RealNameTest, CountsTheTimeAndSaysOnceThatItIsOver) {
    int left = 0, ticks = 0;
    auto tick = SignalMgr::Subscribe<EGameEvent::AntiRefreshTime>([&](int, int now) {
        left = now;
        ticks++;
    });
    Open(EWindow::CertificationWnd);
    Type("inputName", "Ada");
    Type("inputCardId", "1");
    SubmitKnownName();
    for (int second = 0; second < 3; second++) {
        Run(1.1);
        limits.Update();
        limits.Update(); // a frame later
    }
    EXPECT_EQ(ticks, 3);
    EXPECT_EQ(left, 57);
    limits.OnForceQuit();
    EXPECT_EQ(RealNames::reported, 3);
    RealNames::mayPlay = false;
    for (const char* moment : {"when it is over", "after a play has taken the message away"}) {
        for (int second = 0; second < 2; second++) {
            Run(1.1);
            limits.Update();
        }
        EXPECT_EQ(TextOf("content"), "By law, players under 18 have no play time left today.") << moment;
        ui->ClearStage();
        Run(1);
        EXPECT_FALSE(ui->Front()) << "it says so once";
    }
}

TEST_F(RealNameTest, LimitsOnlyMinorsWhereTheServerSaysSo) {
    EXPECT_FALSE(limits.IsCanPay(1)) << "nothing is left this month";
    Player().AntiAddictionSwitch = false;
    EXPECT_TRUE(limits.IsCanPay(1));
}

}

}
