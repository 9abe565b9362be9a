// The game's own requests and keepers against the real servers, with faults between them.
#include "common/records/FriendRecords.h"
#include "common/records/LoginRecords.h"
#include "engine/base/Clock.h"
#include "engine/base/Settings.h"
#include "game/api/AccountRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/api/LevelRoutes.h"
#include "game/boot/RunningModules.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/keepers/WheelDataKeeper.h"
#include "game/net/Session.h"
#include "game/net/WebRequestManager.h"
#include "server/core/Ask.h"
#include "server/net/DirectServers.h"
#include "server/rules/Belongings.h"

#include "engine/assets/Assets.h"
#include "engine/base/Guard.h"
#include "engine/base/TempFolder.h"

#include <gmock/gmock.h>

using engine::Spoil;

namespace game {

namespace {

// Runs the game's modules and the servers in one program, on a clock that is moved by hand.
// Requests of the game wait until Run steps the clock, the request manager and the transport, so a
// test sends something, runs some seconds and then looks at the keepers. Faults are set on the
// transport for the next request of a route. A second player has no game here and asks the game
// server directly, with a token and a request count of its own. SignIn comes first, since most
// steps need the player's id or token.
class GameAgainstServer : public testing::Test {
protected:
    GameAgainstServer() {
        // What the game writes goes to the temporary folder, so this has to come before the
        // settings are opened and the modules are created.
        engine::Assets::SetFolders({}, folder / "player");
        engine::Clock::SetStepped(true);
        engine::Settings::Open(folder / "settings.json");
        engine::SetLogSink([this](engine::LogLevel level, const std::string& line) {
            if (level == engine::LogLevel::Error) errors.push_back(line);
            if (line.find("Ready request") != line.npos) requests++;
        });
        Session::server = server::DirectServers::kAddress;
        Module<GameResManager>::Create();
        Module<WebRequestManager>::Create();
        RunningModules::Create();
        EXPECT_TRUE(Module<GameDataHub>::Instance()->LoadGameData(0));
    }
    ~GameAgainstServer() override {
        // The reverse of the order in which they were created.
        RunningModules::Destroy();
        Module<WebRequestManager>::Destroy();
        Module<GameResManager>::Destroy();
        Session::server = Session::token = "";
        // The sink holds `this` and writes to `errors` and `requests`, so it has to go before the
        // members do.
        engine::SetLogSink({});
        engine::Clock::SetStepped(false);
        engine::Assets::SetFolders({}, writable);
    }

    static UserInfoKeeper& Player() { return *Module<UserInfoKeeper>::Instance(); }
    // Goes in steps of a tenth of a second: Run(16) makes 160 steps and Run(0.1) a single one.
    // Rounding keeps a product such as 0.9999 from losing its step.
    void Run(double seconds = 1) {
        const long tenths = std::lround(seconds * 10);
        for (long i = 0; i < tenths; i++) {
            engine::Clock::Advance(0.1f);
            Module<WebRequestManager>::Instance()->Update();
            servers.transport.Step();
        }
    }
    EErrorCode SignIn() {
        // Stays Unknow when no answer comes within the second, so that a test which expects None
        // also fails on silence.
        EErrorCode result = EErrorCode::Unknow;
        NetworkManager::DownloadServerConfig({});
        Run();
        NetworkManager::LoginRequest("", "", [&](EErrorCode code, auto&, auto&) { result = code; });
        Run();
        return result;
    }

    // Wins with just the score that the level's table asks for. It returns before the answer is
    // there; the caller has to Run.
    static void PassLevel(int level, NetworkManager::Callback<std::optional<RewardItem>> done = {}) {
        const int score = Module<GameDataHub>::Instance()->GetLevelConfig(level)->completeScore;
        NetworkManager::PassLevelRequest(level, true, score, std::move(done));
    }

    // ---- another player, whose game isn't here

    template <class Reply, class Request> auto AskAsOther(const char* route, const Request& request) {
        // The count goes up with each request, as the other player's requests need numbers of
        // their own. This way leads around `servers.transport`, so a fault that waits there is
        // left for the game.
        return server::Ask<Reply>(servers.Now().game, route, tokenOfOther, ++lastOfOther, request);
    }
    void SignInOther() {
        const LoginRequest request{.deviceId = "another"};
        const LoginResponse account = AskAsOther<LoginResponse>("UserLogin", request).data.value();
        tokenOfOther = account.token;
        other = account.userId;
    }
    // Does it to the player, whose game hears of it by its next heartbeat.
    void DoAsOther(FriendOperation operation) {
        // Aims at the signed-in player's id, so SignIn and SignInOther must both have been called.
        AskAsOther<FriendOperationResponse>("FriendOperation",
                                            FriendOperationRequest{{}, Player().userId, operation});
        Run(kHeartbeat);
    }

    static constexpr double kHeartbeat = 16; // seconds until the game has asked for news
    std::string other, tokenOfOther;         // the other player's id and sign-in
    int lastOfOther = 0;
    // Read before the constructor's body changes the folder, for the destructor to put it back.
    const std::filesystem::path writable = engine::Assets::WritableFolder();
    // Stands before `servers`, which keep their files in it: members end in reverse order, so the
    // servers are gone before their folder is.
    const engine::TempFolder folder;
    std::vector<std::string> errors;
    int requests = 0; // that were sent, without heartbeats, which aren't logged
    server::DirectServers servers{{.folder = folder / "server",
                                   .package = engine::Assets::PackageFolder(),
                                   .seed = 1,
                                   .durability = server::Durability::Crash}};
};

TEST_F(GameAgainstServer, SigningInFillsTheKeepers) {
    ASSERT_EQ(SignIn(), EErrorCode::None);
    // Levels count from 0, so -1 is a player who has won none.
    EXPECT_EQ(Player().currentLevel, -1);
    EXPECT_GT(Player().coin, 0);
    SignalMgr::Raise<EGameEvent::LoginSuccess>();
    Run(5);
    const int askedByKeepers = requests;
    EXPECT_GT(askedByKeepers, 5);
    // Long enough for three heartbeats of 16 seconds, which don't count as requests. Any other
    // request in this minute fails the test.
    Run(60);
    EXPECT_EQ(requests, askedByKeepers) << "something asks in a loop";
    const auto& wheel = Module<WheelDataKeeper>::Instance()->freeWheelInfo;
    ASSERT_TRUE(wheel);
    EXPECT_EQ(wheel->wheelItemIdList.size(), 10);
    EXPECT_EQ(Module<EquipDataKeeper>::Instance()->useEquipBallList.size(), 6);
    EXPECT_TRUE(Module<EquipDataKeeper>::Instance()->currentPin());
    EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(GameAgainstServer, ALateOrLostAnswerLeavesTheRightBalance) {
    ASSERT_EQ(SignIn(), EErrorCode::None);
    // Looks into the server's own store at each call, by the token of the player who is signed in
    // now.
    const auto balance = [&] {
        server::Visit visit(servers.Now().store, {servers.Now().store.PlayerOf(Session::token)});
        return std::pair(visit.Mine<server::Wallet>().coin, visit.Mine<server::Wallet>().cash);
    };
    const auto known = [] { return std::pair(Player().coin, Player().cash); }; // to the game
    int changes = 0;
    const auto coins = SignalMgr::Subscribe<EGameEvent::CoinChanged>([&](bool) { changes++; });
    // Level 0's answer is held for 25 seconds and level 1 is sent after 20, so the old balance
    // arrives about 5 seconds into the second run, behind the newer one.
    servers.transport.SpoilNext("UploadCheckpoint", Spoil::Delay, 25);
    for (int level : {0, 1}) {
        PassLevel(level);
        Run(20); // as long as it is played
    }
    EXPECT_EQ(known(), balance()) << "the first one's answer came last";
    // Equal balances alone wouldn't show that the game was told of a change.
    EXPECT_GT(changes, 0);

    servers.transport.SpoilNext("UploadCheckpoint", Spoil::Cut);
    PassLevel(2);
    Run(20);
    EXPECT_EQ(known(), balance()) << "asked for after the answer was lost";
}

TEST_F(GameAgainstServer, ShowsWhatFriendsHaveDoneWithTheNextHeartbeat) {
    using enum FriendOperation;
    ASSERT_EQ(SignIn(), EErrorCode::None);
    // Opens the feature by hand, before the signal at which the keepers begin to ask.
    Player().unlcokedInfo = {int(Features::Friends)};
    SignalMgr::Raise<EGameEvent::LoginSuccess>();
    SignInOther();
    FriendDataKeeper& friends = Friends();
    NetworkManager::FriendOperation(AddFriend, other, {});
    Run(1);
    EXPECT_FALSE(friends.CanAsk(other));
    NetworkManager::FriendListRequest({});
    Run(1);
    EXPECT_FALSE(friends.CanAsk(other)) << "there is no answer yet";
    DoAsOther(AcceptFriendRequest);
    EXPECT_TRUE(friends.IsFriend(other));
    DoAsOther(Delete);
    EXPECT_TRUE(friends.CanAsk(other));
    DoAsOther(AddFriend);
    EXPECT_TRUE(friends.IsRequestPlayer(other));

    // A list that was asked for before the answer comes after it.
    servers.transport.SpoilNext("FriendList", Spoil::Delay, 3);
    NetworkManager::FriendListRequest({});
    Run(1);
    NetworkManager::FriendOperation(AcceptFriendRequest, other, {});
    // Fifty steps are 5 seconds. The list is held for 3 and was asked for one second earlier, so
    // it lands about 2 seconds into the loop, and each step checks that it doesn't undo the
    // friendship. The first step is let off, as the answer to the request may still be on its way.
    for (int i = 0; i < 50; i++) {
        Run(0.1);
        ASSERT_TRUE(i == 0 || friends.IsFriend(other)) << "forgotten after " << i;
    }
    EXPECT_FALSE(friends.IsRequestPlayer(other));
}

// Unlike the test before, this one neither unlocks the feature nor asks for the list, so the
// friend has to come by what the game does itself.
TEST_F(GameAgainstServer, HearsOfTheFirstFriendBeforeThePageOfFriendsOpens) {
    ASSERT_EQ(SignIn(), EErrorCode::None);
    SignalMgr::Raise<EGameEvent::LoginSuccess>();
    SignInOther();
    NetworkManager::FriendOperation(FriendOperation::AddFriend, other, {});
    Run(1);
    DoAsOther(FriendOperation::AcceptFriendRequest);
    EXPECT_TRUE(Friends().IsFriend(other));
}

TEST_F(GameAgainstServer, KeepsWhatItHasAnswered) {
    ASSERT_EQ(SignIn(), EErrorCode::None);
    // The sum of both, so that it doesn't matter which of them a level pays.
    const auto money = [] { return Player().coin + Player().cash; };
    const auto before = money();
    const auto win = [&](int level) {
        EErrorCode result = EErrorCode::Unknow;
        PassLevel(level, [&](EErrorCode code, auto&, auto&) { result = code; });
        // Time enough for a request to be given up: a lost one must end as NetworkError, not stay
        // Unknow.
        Run(70);
        return result;
    };
    servers.transport.SpoilNext("UploadCheckpoint", Spoil::Double);
    EXPECT_EQ(win(0), EErrorCode::None);
    const auto after = money();
    EXPECT_GT(after, before);

    servers.transport.SpoilNext("UploadCheckpoint", Spoil::Lose);
    EXPECT_EQ(win(1), EErrorCode::NetworkError);
    EXPECT_EQ(Player().currentLevel, 1) << "the game asks what the server has";
    servers.Restart();
    ASSERT_EQ(SignIn(), EErrorCode::None); // the reply was lost, the level is won
    EXPECT_EQ(Player().currentLevel, 1);
    const auto both = money();
    // The win was reported as an error, yet its reward has arrived.
    EXPECT_GT(both, after);
    // Winning the same level again is accepted but pays nothing more.
    EXPECT_EQ(win(1), EErrorCode::None);
    EXPECT_EQ(money(), both);
}

}

}
