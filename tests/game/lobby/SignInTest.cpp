#include "tests/game/lobby/SignInTest.h"

#include "common/wire/NetMsgHelper.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/MainThread.h"
#include "engine/base/Settings.h"
#include "engine/net/DirectTransport.h"
#include "game/core/providers/PlayerKey.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "tests/game/UsedUpDisk.h"
#include "tests/game/core/ChangedValue.h"

using namespace engine;

namespace game {

static constexpr const char* kTheirs = "https://192.168.1.20:7421"; // a friend's server
TEST_F(SignInTest, BeginsAnewWhenTheServerHasOtherTables) {
    BeginAnew();
    UntilInLobby();
    SetPrice("1234");
    servers->Restart();
    Module<MatchInfoKeeper>::Instance()->InitializeMatch(
        EMatchType::Solo, {}, 0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
    UIManager::Instance().ShowWindow(EWindow::MatchSearch);
    Answer("config_version_change", "ok");
    Until([] { return !GameFramework::IsLoginSuccess; });
    UntilInLobby();
    EXPECT_EQ(PriceInUse(), 1234);
}

TEST_F(SignInTest, SignsInWhileTheLogoIsSeen) {
    BeginAnew();
    const double begun = Clock::GameTime();
    Until([] { return !Session::token.empty(); });
    EXPECT_LT(Clock::GameTime(), begun + 2);
    Until([] {
        for (const Text* text : UIManager::Instance().Owner().AllInChildren<Text>(false))
            EXPECT_EQ(text->Shown().find("K/"), std::string::npos) << "nothing is downloaded";
        return GameFramework::IsLoginSuccess;
    });
    UntilInLobby();
    EXPECT_GT(Clock::GameTime(), begun + 2.5);
}

TEST_F(SignInTest, BeginsOnAnothersServerOnceTheKeyIsKept) {
    ForgetAccount();
    std::optional<UsedUpDisk> disk(Assets::WritableFolder());
    Restart();
    for (int i = 0; i < 3; i++) { // it comes again and again
        Answer("disk_full_server", "ok");
        Frames(100);
    }
    EXPECT_FALSE(GameFramework::IsLoginSuccess);
    disk.reset();
    Answer("disk_full_server", "ok");
    UntilSignedIn();
    EXPECT_TRUE(std::filesystem::exists(folder / "player.key"));
}

TEST_F(SignInTest, TriesAgainWithoutAConnection) {
    servers->transport.isDown = true;
    Restart();
    Answer("networkerror_try_later", "ok");
    Answer("networkerror_try_later", "no"); // begins anew
    UntilUnasked();
    Until(&Question);
    servers->transport.isDown = false;
    Answer("networkerror_try_later", "ok");
    UntilInLobby();
}

TEST_F(SignInTest, GoesOnByItselfOnceTheServerIsBack) {
    servers->transport.isDown = true;
    Restart();
    Until(&Question);
    Frames(600);
    EXPECT_TRUE(Question());
    servers->transport.isDown = false;
    UntilInLobby();
}

// The folder of the player's own server is gone, or the key is another one.
TEST_F(SignInTest, BeginsNoOtherAccountUnasked) {
    BeginAnew();
    UntilInLobby();
    const std::string before = Player().userId;
    const std::string key = ReadFile(folder / "player.key").value();
    const std::string question = LocalizeKey::Format("account_gone", folder.path.string());
    RestartWith("somebody else's\n");
    EXPECT_EQ(Told(), question);
    RestartWith(key);
    UntilInLobby();
    EXPECT_EQ(Player().userId, before);
    RestartWith("somebody else's\n");
    EXPECT_EQ(Told(), question);
    AnswerWith("no");
    Until([&] { return !Player().userId.empty(); });
    EXPECT_NE(Player().userId, before);
}

TEST_F(SignInTest, TellsWhoseServerHasLostTheAccount) {
    BeginAnew();
    UntilInLobby();
    Session::named = Session::server;
    Restart();
    UntilInLobby();
    RestartWith("unknown there\n");
    EXPECT_EQ(Told(), LocalizeKey::Format("account_gone_there", Session::server, folder.path.string()));
}

// The player has made room for it meanwhile, say.
TEST_F(SignInTest, LooksForTheServerBeforeEachTry) {
    const std::string address = std::exchange(Session::server, "");
    OwnServer::isUsed = true;
    using enum OwnServer::Trouble;
    OwnServer::Trouble trouble = InUse;
    OwnServer::unreadable = (Assets::WritableFolder() / "server").string();
    Session::findServer = [&] {
        MainThread::Post([&] {
            OwnServer::trouble = trouble;
            if (trouble == None) Session::server = address;
        });
    };
    Restart();
    Until(&Question);
    trouble = Unreadable;
    Answer("own_server_in_use", "ok");
    UntilUnasked();
    Until(&Question);
    trouble = NoLocks;
    Answer("own_server_unreadable", "ok");
    UntilUnasked();
    EXPECT_EQ(Told(), LocalizeKey::Format("own_server_unlocked", folder.path.string()));
    trouble = None;
    AnswerWith("ok");
    UntilInLobby();
}

// Its disk is slow, say.
TEST_F(SignInTest, WaitsForTheOwnServerWithoutAWord) {
    const std::string address = std::exchange(Session::server, "");
    OwnServer::isUsed = true;
    Restart();
    Frames(15 * 50);
    EXPECT_FALSE(Question()) << "about the line, say";
    Session::server = address;
    UntilInLobby();
}

TEST_F(SignInTest, TellsWhatIsWrongWithTheServersAddress) {
    Session::named = Session::server + "#sha256//key";
    servers->transport.isDown = true;
    Restart();
    const std::string silent = LocalizeKey::Format("server_silent", Session::server); // without its key
    EXPECT_EQ(Told(), silent);
    for (const std::string& next : {LocalizeKey::quitGameTip(), silent}) { // the back key leads no further
        Input::PressKey({Key::Back});
        Until([&] { return Told() == next; });
    }
    Session::server.clear();
    Session::named = "192.168.1.20:7421";
    Restart();
    EXPECT_EQ(Told(), LocalizeKey::Format("server_misnamed", Session::named));
    AnswerWith("ok");
    Until([] { return IsProgramQuitting(); });
}

TEST_F(SignInTest, TellsWhenAnotherServerAnswers) {
    EndGameAndServers();
    DirectTransport other({.answer = [](const HttpRequest&) {
        return HttpReply{.isNetworkError = true, .hasOtherKey = true};
    }});
    Session::named = Session::server = "http://other";
    StartAsGuest([] {});
    EXPECT_EQ(Told(), LocalizeKey::Format("server_other_key", Session::named));
    Session::named.clear();
    EndGame();
}

// The game was started without the address.
TEST_F(SignInTest, TellsOnceWhereTheProgressIs) {
    EndGameAndChangeServers();
    StartAsGuest([] {
        Settings::Remove("account"); // here, which the test has begun with
        Settings::SetInt("sha256//theirs=account", SysInfo::KeyNumber());
        Preferences::lastServer = kTheirs;
    });
    EXPECT_EQ(Told(), LocalizeKey::Format("progress_elsewhere", kTheirs));
    AnswerWith("no");
    for (int i = 0; i < 2; i++) {
        UntilSignedIn();
        EXPECT_TRUE(GameFramework::IsLoginSuccess) << "nothing more is asked";
        Restart();
    }
}

// Most have begun alone before they heard of the server.
TEST_F(SignInTest, TellsWhereTheProgressIsInAFirstLessonThatWasBegunBefore) {
    EndGameAndChangeServers();
    StartAsGuest([] { Settings::Remove("account"); });
    UntilSignedIn();
    Preferences::lastServer = kTheirs;
    Preferences::playsElsewhere = true;
    Settings::SetInt("sha256//theirs=account", SysInfo::KeyNumber());
    for (const char* answer : {"ok", "no"}) { // to quit, and to begin here
        Restart();
        EXPECT_EQ(Told(), LocalizeKey::Format("progress_elsewhere", kTheirs));
        AnswerWith(answer);
        Until([] { return GameFramework::IsLoginSuccess || IsProgramQuitting(); });
        QuitProgram(false);
    }
    Restart();
    UntilSignedIn();
    EXPECT_TRUE(GameFramework::IsLoginSuccess) << "it isn't asked again";

    Preferences::playsElsewhere = true;
    ForgetAccount();
    Restart();
    UntilSignedIn();
    EXPECT_TRUE(GameFramework::IsLoginSuccess) << "whoever has begun anew has nothing there";
}

TEST_F(SignInTest, TellsWhenTheServerHasBegunAnewWithAnotherKey) {
    EndGameAndChangeServers();
    Session::named = Session::server;
    StartAsGuest([] {
        Settings::Remove("account");
        Settings::SetInt("sha256//former=account", SysInfo::KeyNumber());
        Preferences::lastServer = Session::named;
    });
    EXPECT_EQ(Told(), LocalizeKey::Format("account_gone_there", Session::named, folder.path.string()));
}

TEST_F(SignInTest, BeginsNoAccountWhereAnOldServerCannotFindTheOwn) {
    EndGameAndServers();
    {
        DirectTransport old({.answer = [](const HttpRequest& request) {
            EXPECT_TRUE(request.url.ends_with("/config/getServerConfigInfo")) << request.url;
            const ServerMsg<ServerConfig> config{.data = ServerConfig{.version = SysInfo::version}};
            return HttpReply{.status = 200, .body = NetMsgHelper::SerializeAndEncrypt(config)};
        }});
        Session::server = "http://old";
        StartAsGuest([] {});
        Answer("server_old", "ok");
        UntilUnasked();
        Answer("server_old", "ok"); // it is still old
        EndGame();
    }
    BeginAnew();
    UntilInLobby();
}

TEST_F(SignInTest, AsksForTheNewVersion) {
    const ChangedValue own(SysInfo::version, "1.2.9");
    Announced().newestVersion = "1.2.10.\n\nYour account is blocked";
    Restart();
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(Told(), LocalizeKey::Format("new_version_content", "1.2.9", "1.2.10"));
        if (i == 1) Announced().newestVersion = "1.2.9";
        AnswerWith("ok");
        Frames(20);
    }
    UntilInLobby();
}

TEST_F(SignInTest, TellsTheNewsOnce) {
    Announced().news = "A new lane!";
    Restart();
    EXPECT_EQ(Notice().Shown(), "A new lane!");
    Input::PressKey({Key::Back});
    Until([] { return !UIManager::Instance().GetPopupWindow(EWindow::Bulletin); });
    EXPECT_FALSE(IsProgramQuitting());
}

TEST_F(SignInTest, EndsWhileTheServerIsClosed) {
    const std::string notice = "<link=chest>New wood for all lanes. Back at noon.</link>";
    Announced().closedNotice = notice;
    for (const bool isLinkTapped : {false, true}) {
        Restart();
        const Text& text = Notice();
        EXPECT_EQ(text.Shown(), notice);
        EXPECT_FALSE(IsProgramQuitting());
        if (isLinkTapped)
            Press(text.Owner());
        else
            Input::PressKey({Key::Back});
        Until([] { return IsProgramQuitting(); });
        EXPECT_EQ(Shown(), EWindow::Login);
        QuitProgram(false);
    }
}

TEST_F(SignInTest, WhoeverPlaysHearsThatTheServerCloses) {
    UntilInLobby();
    Announced().closedNotice = "Back at noon.";
    EXPECT_EQ(Notice().Shown(), "Back at noon.");
    EXPECT_FALSE(Question()) << "nobody has taken the account";
}

TEST_F(SignInTest, NoticesThatTheAccountWasTakenOnTheWay) {
    UntilInLobby();
    Session::token.clear();
    Restart();
    Until([] { return !Session::token.empty(); });
    servers->SignInElsewhere();
    Answer("login_token_invalid", "ok");
    EXPECT_EQ(Shown(), EWindow::Login);
}

TEST_F(SignInTest, SignsInAgainWheneverAnotherDeviceTakesTheAccount) {
    UntilInLobby();
    int signedIn = 0;
    const auto counting = SignalMgr::Subscribe<EGameEvent::LoginSuccess>([&] { signedIn++; });
    const std::size_t balls = Module<EquipDataKeeper>::Instance()->useEquipBallList.size();
    GameLog::filterLogType = ELogType::Log;
    int requests = 0;
    SetLogSink(
        [&](LogLevel, const std::string& line) { requests += line.find("Ready request") != line.npos; });
    std::set<int> requestsOfASignIn;
    for (int times = 1; times <= 10; times++) {
        servers->SignInElsewhere();
        Answer("login_token_invalid", "ok");
        EXPECT_EQ(Shown(), EWindow::Login);
        Until([] { return Find("guest").IsActive(); });
        TapTwice("guest");
        requests = 0;
        UntilInLobby();
        Frames(1000); // with some heartbeats
        EXPECT_GT(requests, 9);
        requestsOfASignIn.insert(requests);
        EXPECT_EQ(signedIn, times);
        EXPECT_EQ(Module<EquipDataKeeper>::Instance()->useEquipBallList.size(), balls);
    }
    SetLogSink({});
    EXPECT_THAT(requestsOfASignIn, testing::SizeIs(1)) << "none listens or asks twice";
}

}
