// Online matches while the line is bad, or the server silent.
#include "tests/game/play/MatchPlayTest.h"

#include "game/net/GameRequestManager.h"

#include <random>

using namespace engine;

namespace game {

// Frames get lost with their connection, arrive late or twice; answers get lost alone as well.
TEST_F(MatchPlayTest, NothingIsLostOrCountedTwice) {
    const char* const seedWanted = std::getenv("LANECREST_SEED");
    for (unsigned seed = 1; seed <= 6; seed++) {
        std::mt19937 random(seedWanted ? unsigned(std::atoi(seedWanted)) : seed);
        SCOPED_TRACE(seed);
        const EMessageType answers[] = {EMessageType::RoundEnter,       EMessageType::ThrowBall,
                                        EMessageType::UploadThrowData,  EMessageType::MatchResult,
                                        EMessageType::RemoteRoundEnter, EMessageType::SyncMatchData};
        const EMessageType pushes[] = {EMessageType::RemoteThrowBall, EMessageType::TransmitThrowData,
                                       EMessageType::BallOperation};
        for (int i = 0; i < 6; i++) {
            const bool isPush = random() % 3 == 0;
            const EMessageType type = isPush ? pushes[random() % 3] : answers[random() % 6];
            const Spoil ways[] = {Spoil::Cut, Spoil::Delay, Spoil::Double, Spoil::Lose};
            server.transport.SpoilNext(GetString(type), ways[random() % (isPush ? 3 : 4)],
                                       double(random() % 40) / 10);
        }
        PlayWholeMatch(seed % 2 == 0);
    }
}

TEST_F(MatchPlayTest, WhatWasNeverAnsweredIsAskedAgain) {
    for (const bool firstThrow : {true, false}) {
        BeginAnew();
        server.isSilent = true;
        StartMatch(firstThrow);
        for (int i = 0; i < 2000 && !Question(); i++) Frames(1);
        server.isSilent = false;
        PlayToEnd();
        Leave();
    }
}

TEST_F(MatchPlayTest, ARecordThatNeverComesIsAskedFor) {
    server.sendsRecords = false;
    StartMatch(false);
    PlayFor(700);
    EXPECT_TRUE(Play().Thrown().throwReceived);
    EXPECT_FALSE(Play().IsLocalTurn());
    server.opponentIsLate = true; // the server has given up waiting
    PlayUntil([] { return Play().currentThrow == 2; });
    server.opponentIsLate = false;
    server.sendsRecords = true;
    PlayToEnd();
}

TEST_F(MatchPlayTest, NoSecondPullReplacesAThrowWhileTheLineFails) {
    constexpr float kToPins = 270, kToGutter = 520;
    BeginToAimIn(20);
    server.GoDown();
    Frames(2);
    for (const float to : {kToPins, kToGutter}) {
        ThrowBall({to, 60}, 10);
        Frames(2);
    }
    server.transport.isDown = false;
    plays = false;
    PlayUntil([&] { return !server.mine.empty(); }, 10);
    EXPECT_NE(server.mine.begin()->second, 0);
}

// ---- a connection that breaks

TEST_F(MatchPlayTest, ALostConnectionIsAskedAboutUntilItIsBack) {
    StartMatch(true);
    Frames(10);
    server.Cut();
    for (int i = 0; i < 150; i++) {
        Frames(1);
        ASSERT_FALSE(Question()) << "a new one is there at once";
    }
    server.GoDown();
    Frames(120);
    for (int i = 0; i < 3; i++) {
        ASSERT_TRUE(Question());
        PressBack(40);
    }
    PlayFor(50); // "Retry"
    Frames(120);
    ASSERT_TRUE(Question());
    server.transport.isDown = false;
    Frames(150);
    EXPECT_FALSE(Question());
    PlayToEnd();
    EXPECT_GT(server.syncs, 0);
}

TEST_F(MatchPlayTest, AnotherTryGoesOnWithWhatASlowLineCarries) {
    StartMatch(true);
    Frames(10);
    for (int i = 0; i < 2; i++) // it is asked again meanwhile
        server.transport.SpoilNext(GetString(EMessageType::SyncMatchData), Spoil::Delay, 5);
    server.Cut();
    Until(&Question);
    const int connections = server.connections;
    AnswerWith("ok");
    Frames(10);
    for (int i = 0; i < 100; i++) {
        Frames(1);
        ASSERT_FALSE(Question());
    }
    EXPECT_EQ(server.connections, connections);
    EXPECT_FALSE(Play().link.IsPaused()) << "the answer has come";

    server.isSilent = true; // from now on
    server.Cut();
    Until(&Question);
    Frames(200);
    AnswerWith("ok");
    EXPECT_GT(server.connections, connections + 1) << "nothing moves";
}

TEST_F(MatchPlayTest, NobodyIsAskedToRetryWhatAClosedServerRefuses) {
    StartMatch(true);
    Frames(10);
    server.isClosed = true;
    server.Cut();
    Until([] { return !Module<NewMatchPlay>::Instance(); });
    UntilShown(EWindow::Login);
    EXPECT_FALSE(Question());
}

TEST_F(MatchPlayTest, WhoeverWaitsForALostOpponentReadsIt) {
    server.opponentAims = true;
    StartMatch(false);
    const auto isTold = [] {
        const Object& wait = PartOf(UIManager::Instance().Owner(), "whatFor");
        return wait.IsActive() && wait.Need<Text>().Shown() == "Waiting for your opponent…";
    };
    Frames(100);
    EXPECT_FALSE(isTold()) << "the opponent aims";
    server.Push(EMessageType::OpponentAway, OpponentAwayResponseData{true});
    Frames(130);
    EXPECT_TRUE(isTold());
    server.Push(EMessageType::OpponentAway, OpponentAwayResponseData{false});
    Frames(5);
    EXPECT_FALSE(isTold());
}

// ---- who leaves meanwhile

TEST_F(MatchPlayTest, LeavingDuringAnOutageIsToldOnceTheLineIsBack) {
    StartMatch(true);
    Frames(100);
    server.GoDown();
    Frames(10);
    EXPECT_FALSE(Play().Leave());
    Leave();
    Frames(250);
    EXPECT_EQ(server.leaves, 0);
    server.transport.isDown = false;
    Frames(250);
    EXPECT_EQ(server.leaves, 1);
    EXPECT_EQ(Player().matchCount, 1) << "nobody was there to hear the result";
}

TEST_F(MatchPlayTest, SigningInAnewNamesThePriceFirst) {
    StartMatch(true);
    server.isSilent = true;
    server.Cut();
    UntilAsked();
    AnswerWith("no"); // to whether to try again
    UntilAsked();
    EXPECT_EQ(Asked(), "If you leave now, you lose the match and your 300 coins. Leave?");
    AnswerWith("no");
    server.isSilent = false;
    PlayUntil([] { return Play().IsDecided(); });
}

TEST_F(MatchPlayTest, WhoeverLeavesTakesTheirQuestionsAlong) {
    server.isSilent = true;
    StartMatch(true);
    Frames(10);
    Leave();
    server.isSilent = false;
    Module<GameRequestManager>::Instance()->EstablishConnection(); // for the next match
    Frames(200);
    EXPECT_TRUE(server.entered.empty());
}

}
