// The turns of a match: what the two games hear of each other.
#include "tests/server/core/MatchServerTest.h"

using namespace testing;

namespace game::server {

namespace {

TEST_F(MatchServerTest, BeginsATurnOnceBothAreReady) {
    Begin();
    Send(first, "RoundEnter",
         RoundEnterRequestData{.roundIndex = 1, .throwIndex = 1, .ballIndexList = {2, 2, 9, 0}});
    EXPECT_EQ(Heard(first), "") << "the other game is still on its way";
    Send(second, "RemoteRoundEnter", RemoteRoundRequestData{.roundIndex = 1, .throwIndex = 1});
    EXPECT_EQ(Heard(first), "RoundEnter");
    EXPECT_EQ(Heard(second), "RemoteRoundEnter");
    EXPECT_THAT(Last<RemoteRoundEnterResponseData>("RemoteRoundEnter").ballIndexList, ElementsAre(2, 0));
}

TEST_F(MatchServerTest, PassesOnWhichBallWhoThrowsHasChosen) {
    Begin();
    Enter();
    HearBoth();
    const auto choose = [&](ConnectionId who, int ball) {
        Send(
            who, "BallOperation",
            BallOperationRequestData{.ballOperation = {.ballIndex = ball, .roundIndex = 1, .throwIndex = 1}});
    };
    choose(second, 1);
    choose(first, 6); // there are six, from 0
    EXPECT_THAT(sent, IsEmpty());
    choose(first, 1);
    EXPECT_EQ(Heard(second), "BallOperation");
}

TEST_F(MatchServerTest, PassesOnWhatIsThrownAndChecksIt) {
    Begin();
    Enter();
    HearBoth();
    Upload(1, 1);
    EXPECT_EQ(Heard(first), "") << "not thrown yet";
    Throw();
    Throw(); // sent again
    EXPECT_EQ(Heard(first), "ThrowBall ThrowBall");
    EXPECT_EQ(Heard(second), "RemoteThrowBall");
    Upload(0b111, 9);
    Upload(0x7ff, 10);
    EXPECT_EQ(Heard(first), "") << "no such pins";
    Upload(0b111, 3);
    Upload(kAll, 10); // too late to think better of it
    EXPECT_EQ(Heard(first), "UploadThrowData UploadThrowData");
    EXPECT_EQ(Heard(second), "TransmitThrowData");
    EXPECT_EQ(Last<TransmitThrowDataResponseData>("TransmitThrowData").pinStatus, 0b111);

    Enter(1, 2);
    Throw(2);
    HearBoth();
    Upload(0b1, 1, 2);
    EXPECT_EQ(Heard(first), "") << "it lies already";
    Upload(0b1000, 1, 2);
    EXPECT_EQ(Heard(first), "UploadThrowData");
}

TEST_F(MatchServerTest, TellsOfTheTurnThatBeginsWhateverElseIsAsked) {
    Begin();
    Enter();
    Throw();
    Upload(kAll, 10);
    Send(first, "RemoteRoundEnter", RemoteRoundRequestData{.roundIndex = 1, .throwIndex = 1});
    Send(first, "RoundEnter", RoundEnterRequestData{.roundIndex = 1, .throwIndex = 1}); // the last turn, late
    Heard(first);
    Send(second, "RoundEnter", RoundEnterRequestData{.roundIndex = 1, .throwIndex = 1, .ballIndexList = {3}});
    Wait(4); // no turn is shorter
    EXPECT_THAT(Heard(first), StartsWith("RemoteRoundEnter"));
    EXPECT_THAT(Last<RemoteRoundEnterResponseData>("RemoteRoundEnter").ballIndexList, ElementsAre(3));
}

TEST_F(MatchServerTest, TellsAgainWhatWasLostWithAConnection) {
    Begin();
    Enter();
    servers->match.OnClosed(second);
    Throw();
    Upload(0b111, 3);
    servers->match.OnOpened(9, clients[1].token);
    Send(9, "SyncMatchData", SyncMatchDataRequestData{.roundIndex = 1, .throwIndex = 1});
    EXPECT_EQ(Heard(9), "SyncMatchData RemoteThrowBall TransmitThrowData");

    second = 9;
    Enter(1, 2);
    Throw(2);
    Upload(0b1000, 1, 2);
    Send(9, "RoundEnter", RoundEnterRequestData{.roundIndex = 1, .throwIndex = 1});
    Heard(9);
    Send(9, "SyncMatchData", SyncMatchDataRequestData{.roundIndex = 1, .throwIndex = 1});
    EXPECT_EQ(Heard(9), "SyncMatchData") << "the throw would be taken for one after a tie";
}

// A game that waits for it asks every second, which is less than a slow line takes.
TEST_F(MatchServerTest, SendsNoThrowAgainThatIsUnderWay) {
    Begin();
    Enter();
    Throw();
    Upload(0b111, 3);
    Heard(second);
    const auto ask = [&] {
        Send(second, "RemoteRoundCheck", RemoteRoundRequestData{.roundIndex = 1, .throwIndex = 1});
        return Heard(second);
    };
    for (int i = 0; i < 3; i++) EXPECT_EQ(ask(), "RemoteRoundCheck");
    Wait(5);
    EXPECT_EQ(ask(), "RemoteRoundCheck RemoteThrowBall TransmitThrowData") << "it may be lost";
}

// Also turns wait for whoever comes back.
TEST_F(MatchServerTest, StandsStillWhileNobodyIsThere) {
    Begin();
    Enter();
    for (int outage = 0; outage < 3; outage++) {
        for (ConnectionId id : {first, second}) servers->match.OnClosed(id);
        Wait(40);
        second = 20 + outage;
        servers->match.OnOpened(second, clients[1].token);
        Wait(3);
        first = 10 + outage;
        servers->match.OnOpened(first, clients[0].token);
    }
    Send(first, "SyncMatchData");
    Heard(first);
    EXPECT_NEAR(Last<SyncMatchDataResponseData>("SyncMatchData").turnTime.value(), 13, 1)
        << "4 seconds before the outages, and 3 in each";
    Throw();
    EXPECT_EQ(Heard(first), "ThrowBall");
    EXPECT_FALSE(Last<ThrowBallResponseData>("ThrowBall").isTimeout);
}

TEST_F(MatchServerTest, CountsNothingForWhoeverDoesNotThrow) {
    Begin();
    Enter();
    Wait(25);
    EXPECT_EQ(Heard(second), "RemoteRoundEnter RemoteThrowBall");
    EXPECT_TRUE(Last<RemoteThrowResponseData>("RemoteThrowBall").isTimeout);
    Throw();
    Heard(first);
    EXPECT_TRUE(Last<ThrowBallResponseData>("ThrowBall").isTimeout);
}

TEST_F(MatchServerTest, GoesOnWithWhoeverThrowsNowAndThen) {
    Begin();
    for (int round : {1, 2, 3})
        for (int player = 0; player < 2; player++) {
            for (int throwIndex : {1, 2}) {
                Enter(round, throwIndex);
                if (round == 2 && throwIndex == 1) {
                    Throw(throwIndex, round);
                    Upload(0, 0, throwIndex, 6, round);
                } else {
                    LetPass(throwIndex, round);
                }
            }
            std::swap(first, second);
        }
    EXPECT_THAT(Heard(first) + Heard(second), Not(HasSubstr("MatchEnd")));
    EXPECT_TRUE(Last<ThrowBallResponseData>("ThrowBall").isTimeout);
}

TEST_F(MatchServerTest, WarnsBeforeMissedTurnsLoseTheMatch) {
    Begin();
    const auto missTurn = [this](int round, int throwIndex) { // true: after a warning
        Enter(round, throwIndex);
        Heard(first);
        LetPass(throwIndex, round);
        return Last<RoundEnterResponseData>("RoundEnter").isLastChance;
    };
    for (int player : {0, 1}) {
        EXPECT_FALSE(missTurn(1, 1)) << player;
        EXPECT_FALSE(missTurn(1, 2)) << player;
        std::swap(first, second);
    }
    EXPECT_FALSE(missTurn(2, 1));
    EXPECT_THAT(Heard(first), Not(HasSubstr("MatchEnd")));
    EXPECT_TRUE(missTurn(2, 2));
    EXPECT_THAT(Heard(first), HasSubstr("MatchEnd"));
}

TEST_F(MatchServerTest, WaitsForAThrowThatMayBeHeldUp) {
    for (const bool isClosed : {true, false}) {
        SCOPED_TRACE(isClosed);
        Begin();
        Enter();
        if (isClosed) servers->match.OnClosed(first);
        heardAt = now; // nobody knows yet that the connection is dead
        Wait(30);
        servers->match.OnOpened(9, clients[0].token);
        first = 9;
        Throw();
        EXPECT_EQ(Heard(first), "ThrowBall");
        EXPECT_FALSE(Last<ThrowBallResponseData>("ThrowBall").isTimeout);
        Upload(0b111, 3);
        heardAt.reset();
        Enter(1, 2);
        Heard(first);
        heardAt = now;
        Wait(45);
        Throw(2);
        Heard(first);
        EXPECT_TRUE(Last<ThrowBallResponseData>("ThrowBall").isTimeout) << "but not for ever";
        heardAt.reset();
        Send(first, "LeaveMatch");
    }
}

TEST_F(MatchServerTest, CrowdsNobodysLine) {
    Begin();
    Enter();
    Heard(second);
    const auto count = [&] { return std::ranges::count(sent, second, &Frame::connection); };
    for (int i = 0; i < 500; i++) {
        Send(first, "BallOperation",
             BallOperationRequestData{.ballOperation = {.roundIndex = 1, .throwIndex = 1}});
        Send(first, "SendEmoji", EmojiRequestData{.emojiId = 1});
    }
    EXPECT_THAT(count(), AllOf(Gt(20), Lt(150)));
}

TEST_F(MatchServerTest, LooksAtFewRecordsOfOneThrow) {
    Begin();
    Enter();
    Throw();
    Heard(first);
    for (int i = 0; i < 10; i++) Upload(0x7ff, 10);
    Upload(0b111, 3);
    EXPECT_EQ(Heard(first), "") << "a sound one comes too late";
    Wait(6);
    Upload(0b111, 3);
    EXPECT_EQ(Heard(first), "UploadThrowData");
    EXPECT_TRUE(Last<UploadThrowDataResponseData>("UploadThrowData").isTimeout);
}

}

}
