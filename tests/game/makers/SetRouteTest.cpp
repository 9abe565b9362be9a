// The window in which makers choose the server to sign in to.
#include "engine/base/Settings.h"
#include "engine/canvas/Toggle.h"
#include "game/core/log/GameLog.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/net/Session.h"
#include "game/ui/framework/widgets/Dropdown.h"
#include "tests/game/makers/MakersTest.h"

using namespace engine;

namespace game {

namespace {

constexpr const char* kOwnServer = "http://127.0.0.1:7421"; // found when the game began
constexpr const char* kOwnRoute = "http://127.0.0.1:7421/prod/Bowling/";
constexpr const char* kSecondRoute = "http://dev2.lanecrest.example:2001/Bowling/";

class SetRouteTest : public MakersTest {
protected:
    ~SetRouteTest() override {
        Session::UseServer(kOwnRoute, ""); // no longer another one
        GameLog::filterLogType = ELogType::Log;
    }

    static constexpr const char *kAddress = "inputField", *kMatchAddress = "battleRouteInputField";
    void ChooseRoute(const char* route) {
        TapAndWait("dropdown");
        TapAndWait(FindText(route));
    }

private:
    // What the window changes.
    const ChangedValue<std::string> server{Session::server, kOwnServer};
    const ChangedValue<bool> encrypt{Session::encrypt, true}, skipPause{Makers::skipPauseServer, false};
    const ChangedValue<MoPubAdManager::AdIdType> ads{MoPubAdManager::adIdType,
                                                     MoPubAdManager::AdIdType::Prod};
};

}

TEST_F(SetRouteTest, EachRouteBringsItsMatchServer) {
    Open(EWindow::SetRoute);
    EXPECT_EQ(Written(kAddress), "http://dev1.lanecrest.example:2001/Bowling/");
    EXPECT_EQ(Written(kMatchAddress), "ws://dev1.lanecrest.example:4001");
    ChooseRoute(kSecondRoute);
    EXPECT_EQ(Written(kAddress), kSecondRoute);
    EXPECT_EQ(Written(kMatchAddress), "ws://dev2.lanecrest.example:4001");
    EXPECT_EQ(Settings::GetInt("Route", -1), 3) << "kept before it is confirmed";
}

TEST_F(SetRouteTest, ConfirmingAppliesAllThatIsSet) {
    Open(EWindow::SetRoute);
    ChooseRoute(kSecondRoute);
    Write(kMatchAddress, "ws://edited:1/x");
    for (const char* toggle : {"battleEncrypt/switch", "logToggle/switch", "skipPauseServerToggle/switch"})
        Tap(toggle);
    Tap("confirmBtn");
    EXPECT_EQ(ui->GetTop()->WindowId(), EWindow::Login);
    EXPECT_EQ(Session::AddressOf("/config/getServerConfigInfo"),
              "http://dev2.lanecrest.example:2001/Bowling/config/getServerConfigInfo");
    EXPECT_EQ(Session::MatchServer(), "ws://edited:1/x");
    EXPECT_FALSE(Session::encrypt);
    EXPECT_TRUE(Makers::skipPauseServer);
    EXPECT_EQ(GameLog::filterLogType, ELogType::Error);
    EXPECT_EQ(MoPubAdManager::adIdType, MoPubAdManager::AdIdType::TestId);

    Open(EWindow::SetRoute);
    EXPECT_FALSE(Find("skipPauseServerToggle").GetInChildren<Toggle>()->IsOn()) << "holds for one sign-in";
}

TEST_F(SetRouteTest, TakesAnAddressAsAServerPrintsIt) {
    Session::UseServer(kSecondRoute, "ws://edited:1/x");
    Open(EWindow::SetRoute);
    ChooseRoute(kOwnRoute);
    Write(kAddress, "https://10.0.0.5:7421#sha256//a/b+c=");
    Tap("confirmBtn");
    EXPECT_EQ(Session::WithKey(Session::AddressOf("/config/getServerConfigInfo")),
              "https://10.0.0.5:7421/prod/Bowling/config/getServerConfigInfo#sha256//a/b+c=");
    EXPECT_EQ(Session::MatchServer(), "wss://10.0.0.5:7421/prod#sha256//a/b+c=");
}

TEST_F(SetRouteTest, FollowsTheOwnServerToAnotherPort) {
    Session::UseServer(kSecondRoute, "ws://edited:1/x");
    Open(EWindow::SetRoute);
    ChooseRoute(kOwnRoute);
    Tap("confirmBtn");
    EXPECT_EQ(Session::MatchServer(), "ws://127.0.0.1:7421/prod");
    Session::server = "http://127.0.0.1:9999"; // as when it is found anew
    EXPECT_EQ(Session::MatchServer(), "ws://127.0.0.1:9999/prod");
}

TEST_F(SetRouteTest, WithoutAnAddressOnlyTheVideosChange) {
    Open(EWindow::SetRoute);
    Write(kAddress, "");
    Tap("logToggle/switch");
    Tap("confirmBtn");
    EXPECT_EQ(ui->GetTop()->WindowId(), EWindow::SetRoute);
    EXPECT_EQ(GameLog::filterLogType, ELogType::Log);
    EXPECT_EQ(MoPubAdManager::adIdType, MoPubAdManager::AdIdType::TestId);
}

}
