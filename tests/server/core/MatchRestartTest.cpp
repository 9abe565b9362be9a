// Matches outlive the server's end, whether it was told to stop, killed, or had no room on its disk.
#include "tests/server/core/MatchServerTest.h"

#include <sys/wait.h>
#include <unistd.h>

using namespace testing;

namespace game::server {

namespace {

using MatchRestartTest = MatchServerTest;

// At each step of a throw, and at the end.
TEST_F(MatchRestartTest, GoesOnAfterARestart) {
    Begin();
    Enter();
    Throw();
    Restart();
    Send(second, "SyncMatchData", SyncMatchDataRequestData{.roundIndex = 1, .throwIndex = 1});
    EXPECT_EQ(Heard(second), "SyncMatchData RemoteThrowBall");
    Upload(0b111, 3);
    EXPECT_EQ(Heard(first), "UploadThrowData");
    EXPECT_EQ(Heard(second), "TransmitThrowData");

    Restart();
    Enter(1, 2);
    Throw(2);
    Upload(0b111, 3, 2);
    EXPECT_EQ(Heard(first), "RoundEnter ThrowBall") << "they lie already";

    Restart();
    Wait(60);
    Heard(first);
    EXPECT_FALSE(last.contains("MatchEnd"));
    servers->match.OnClosed(second);
    Wait(50);
    Heard(first);
    EXPECT_EQ(Last<MatchEndResponseData>("MatchEnd").reason, EMatchEndReason::OpponentDisconnected);

    const int rating = Rating(0);
    Restart();
    Wait(60);
    EXPECT_EQ(Rating(0), rating) << "paid once";
}

TEST_F(MatchRestartTest, GoesOnAfterItWasKilled) {
    durability = Durability::PowerCut;
    Begin();
    servers.reset(); // the child opens the database itself
    const pid_t child = fork();
    if (child == 0) {
        Restart(2);
        Enter();
        Throw();
        Upload(0b111, 3);
        kill(getpid(), SIGKILL);
    }
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));
    Restart(3);
    Enter(1, 2);
    Throw(2);
    EXPECT_EQ(Heard(first), "RoundEnter ThrowBall") << "after the first throw";
    Upload(0b111, 3, 2);
    EXPECT_EQ(Heard(first), "") << "they lie already";
    Upload(0b11000, 2, 2);
    EXPECT_EQ(Heard(first), "UploadThrowData");
}

TEST_F(MatchRestartTest, CountsAThrowThatWasBegunBeforeARestart) {
    Begin();
    Enter();
    Wait(8);
    Restart();
    released = 12;
    Throw();
    Upload(0b111, 3);
    EXPECT_EQ(Heard(first), "ThrowBall UploadThrowData");
}

TEST_F(MatchRestartTest, GoesOnByAnotherClock) {
    for (const double jump : {-7200., 7200.}) {
        Begin();
        Enter();
        now += jump;
        Restart();
        Wait(1);
        Throw();
        Upload(0b111, 3);
        Enter(1, 2);
        Throw(2);
        EXPECT_EQ(Heard(first), "ThrowBall UploadThrowData RoundEnter ThrowBall");
        EXPECT_FALSE(Last<ThrowBallResponseData>("ThrowBall").isTimeout);
        Send(first, "LeaveMatch");
    }
}

TEST_F(MatchRestartTest, LosesNoThrowToAFullDisk) {
    Begin();
    Enter();
    HearBoth();
    {
        const NoRoomFor turns(servers->store.database, "INSERT ON turn");
        Throw();
    }
    EXPECT_EQ(Heard(first) + Heard(second), "");
    Throw();
    EXPECT_EQ(Heard(second), "RemoteThrowBall");
    {
        const NoRoomFor turns(servers->store.database, "INSERT ON turn");
        Upload(0b111, 3);
    }
    Heard(first);
    Upload(0b111, 3);
    EXPECT_EQ(Heard(first), "UploadThrowData");
    EXPECT_EQ(Heard(second), "TransmitThrowData");
    Enter(1, 2);
    Throw(2);
    EXPECT_EQ(Heard(first), "RoundEnter ThrowBall") << "the match has gone on";
}

TEST_F(MatchRestartTest, LosesNoVictoryToAFullDisk) {
    Begin();
    ComeBoth();
    const std::int64_t coins = Coins(1);
    {
        const NoRoomFor players(servers->store.database, "UPDATE ON player");
        EXPECT_EQ(SignIn(clients[0]).status, EErrorCode::ServerInnerError);
    }
    Wait(1);
    EXPECT_GT(Coins(1), coins);
}

// There is no room to note it before the restart, and neither player comes back.
TEST_F(MatchRestartTest, LosesNoVictoryToARestart) {
    Begin();
    ComeBoth();
    const int rating = Rating(0);
    {
        const NoRoomFor states(servers->store.database, "INSERT ON state");
        const PlayerId winner = IdOf(clients[0]);
        while (const Match* running = servers->match.Playing(winner)) {
            const MatchStep step = running->Progress().Now();
            const bool isWinnersTurn = step.player == 0;
            if (!isWinnersTurn) std::swap(first, second);
            Enter(step.roundIndex, step.throwIndex);
            Throw(step.throwIndex, step.roundIndex);
            const bool hits = isWinnersTurn && step.throwIndex == 1;
            Upload(hits ? 0b111 : 0, hits ? 3 : 0, step.throwIndex, 6, step.roundIndex);
            if (!isWinnersTurn) std::swap(first, second);
        }
    }
    Open(2);
    LetOthersIn();
    Wait(50);
    EXPECT_GT(Rating(0), rating);
}

TEST_F(MatchRestartTest, CostsNothingWhenTheServerIsClosed) {
    SignInBoth();
    const std::int64_t coins = Coins(0);
    Begin();
    EXPECT_LT(Coins(0), coins);
    ServerWorld world = servers->store.world;
    world.closedNotice = "Back at noon.";
    servers.reset();
    servers.emplace(world, Wire{.send = [](auto&&...) {}, .close = [&](auto id) { closed.push_back(id); }});
    servers->match.OnOpened(5, clients[0].token);
    EXPECT_THAT(closed, Contains(5));
    Wait(60);
    Open();
    for (int client : {0, 1}) EXPECT_EQ(Coins(client), coins);
}

TEST_F(MatchRestartTest, CostsNothingToLeaveUntilBothAreBackAfterARestart) {
    Begin();
    ComeBoth();
    Enter();
    Open(2);
    LetOthersIn();
    for (int client : {1, 0}) {
        servers->match.OnOpened(5 + client, clients[std::size_t(client)].token);
        Wait(1);
        Heard(6);
        EXPECT_EQ(Last<OpponentAwayResponseData>("OpponentAway").mayLeave, client == 1);
    }
}

}

}
