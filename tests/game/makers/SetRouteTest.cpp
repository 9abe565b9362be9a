#include "engine/base/Settings.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Toggle.h"
#include "game/core/log/GameLog.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/net/Session.h"
#include "game/ui/framework/widgets/Dropdown.h"
#include "tests/game/makers/MakersTest.h"

using namespace engine;

namespace game {

namespace {

class SetRouteTest : public MakersTest {
protected:
    SetRouteTest() { before = std::exchange(Session::server, "http://127.0.0.1:7421"); }
    ~SetRouteTest() override {
        Session::UseServer("http://127.0.0.1:7421/prod/Bowling/", "ws://127.0.0.1:7421/prod");
        Session::server = before;
        Session::encrypt = true;
        Makers::skipPauseServer = false;
        GameLog::filterLogType = ELogType::Log;
        MoPubAdManager::adIdType = MoPubAdManager::AdIdType::Prod;
    }
    std::string Field(const char* name) { return Find(name).Need<InputField>().Value(); }
    void Choose(const char* option) {
        Tap("dropdown");
        Run(1);
        Tap(FindText(option));
        Run(1);
    }
    std::string before;
};

}

TEST_F(SetRouteTest, ChoosesTheServerToSignInTo) {
    Open(EWindow::SetRoute);
    EXPECT_EQ(Field("inputField"), "http://dev1.lanecrest.example:2001/Bowling/");
    EXPECT_EQ(Field("battleRouteInputField"), "ws://dev1.lanecrest.example:4001");
    Choose("http://dev2.lanecrest.example:2001/Bowling/");
    EXPECT_EQ(Field("battleRouteInputField"), "ws://dev2.lanecrest.example:4001");
    EXPECT_EQ(Settings::GetInt("Route", -1), 3) << "kept before it is confirmed";
    Find("battleRouteInputField").Need<InputField>().Set("ws://edited:1/x");
    Tap("battleEncrypt/switch");
    Tap("logToggle/switch");
    Tap("skipPauseServerToggle/switch");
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
    Choose("http://127.0.0.1:7421/prod/Bowling/");
    Find("inputField")
        .Need<InputField>()
        .Set("https://10.0.0.5:7421#sha256//a/b+c="); // as a server prints it
    Tap("confirmBtn");
    EXPECT_EQ(Session::WithKey(Session::AddressOf("/config/getServerConfigInfo")),
              "https://10.0.0.5:7421/prod/Bowling/config/getServerConfigInfo#sha256//a/b+c=");
    EXPECT_EQ(Session::MatchServer(), "wss://10.0.0.5:7421/prod#sha256//a/b+c=");

    Open(EWindow::SetRoute);
    EXPECT_FALSE(Find("skipPauseServerToggle").GetInChildren<Toggle>()->IsOn());
    Choose("http://127.0.0.1:7421/prod/Bowling/");
    Tap("confirmBtn");
    EXPECT_EQ(Session::MatchServer(), "ws://127.0.0.1:7421/prod");
    Session::server = "http://127.0.0.1:9999"; // found anew
    EXPECT_EQ(Session::MatchServer(), "ws://127.0.0.1:9999/prod");
}

TEST_F(SetRouteTest, WithoutAnAddressOnlyTheVideosChange) {
    Open(EWindow::SetRoute);
    Find("inputField").Need<InputField>().Set("");
    Tap("logToggle/switch");
    Tap("confirmBtn");
    EXPECT_EQ(ui->GetTop()->WindowId(), EWindow::SetRoute);
    EXPECT_EQ(GameLog::filterLogType, ELogType::Log);
    EXPECT_EQ(MoPubAdManager::adIdType, MoPubAdManager::AdIdType::TestId);
}

}
