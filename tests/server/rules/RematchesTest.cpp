// After a friendly match, both see the result, and can agree on another one.
#include "tests/server/rules/ChallengesTest.h"

using namespace testing;

namespace game::server {

namespace {

class RematchesTest : public ChallengesTest {
protected:
    void AgreeOnNext() { // `match` is the next one then
        for (Client* client : {&one, &other}) Operate(*client, ChallengeAgain);
        match = Hear(one).matchUuid;
    }
};

TEST_F(RematchesTest, LeadToAnotherMatchInEitherOrder) {
    PlayTogether();
    Ask<EmptyResponse>(one, "BattleSendEmoji", SendEmojiRequest{{}, match, 3});
    Ask<EmptyResponse>(one, "BattleSendEmoji", SendEmojiRequest{{}, match, 20});
    EXPECT_THAT(Hear(other).emojiIdList, ElementsAre(3));
    EXPECT_THAT(Hear(other).emojiIdList, IsEmpty());
    Operate(other, ChallengeAgain);
    EXPECT_TRUE(Hear(one).challengeAgain);
    EXPECT_EQ(Hear(one).matchUuid, "");
    Operate(one, ChallengeAgain);
    EXPECT_NE(Hear(one).matchUuid, "");
    EXPECT_EQ(Hear(one).matchUuid, Hear(other).matchUuid);
    EXPECT_EQ(Leave(one), EErrorCode::LeaveMatchFailed) << "it was agreed in time";
    match = Hear(one).matchUuid;
    EXPECT_EQ(Leave(one), EErrorCode::None) << "the other one may never come";
    for (ConnectionId each : {1, 2}) SayReady(each);
    EXPECT_FALSE(Plays(one));
}

TEST_F(RematchesTest, StayPossibleAsLongAsBothAreThere) {
    PlayTogether();
    const auto wait = [&](double seconds, bool isOtherThere) {
        for (; seconds > 0; seconds -= 10) {
            now += 10;
            servers->match.Step();
            EXPECT_FALSE(Hear(one).leave);
            if (isOtherThere) Hear(other);
        }
    };
    wait(1000, true);
    EXPECT_EQ(Status(other, ChallengeAgain), EErrorCode::None);
    EXPECT_TRUE(Hear(one).challengeAgain);
    wait(40, false);
    now += 10;
    EXPECT_TRUE(Hear(one).leave) << "it was closed";
    EXPECT_EQ(Status(one, ChallengeAgain), EErrorCode::FriendOffline);
    match = "forgotten";
    EXPECT_TRUE(Hear(one).leave) << "nobody will come";
    EXPECT_EQ(Status(one, ChallengeAgain), EErrorCode::ChallengeExpired);
}

TEST_F(RematchesTest, LeadToAnotherMatchWheneverTheServerBeginsAnew) {
    for (int restart = 0; restart < 4; restart++) {
        SCOPED_TRACE(restart);
        sent.clear();
        PlayTogether();
        int moment = 0;
        const auto mayRestart = [&] {
            if (moment++ == restart) Open();
        };
        mayRestart();
        EXPECT_FALSE(Hear(one).leave);
        EXPECT_EQ(Status(one, ChallengeAgain), EErrorCode::None);
        mayRestart();
        EXPECT_TRUE(Hear(other).challengeAgain);
        EXPECT_EQ(Status(other, ChallengeAgain), EErrorCode::None);
        mayRestart();
        EXPECT_EQ(Hear(one).matchUuid, Hear(other).matchUuid);
        match = Hear(one).matchUuid;
        mayRestart();
        servers->match.OnOpened(1, one.token);
        servers->match.OnOpened(2, other.token);
        for (ConnectionId each : {1, 2}) SayReady(each);
        EXPECT_TRUE(Plays(one));
        Send(1, "LeaveMatch");
    }
}

TEST_F(RematchesTest, CanBeRefusedRightAfterAMatch) {
    PlayTogether();
    ASSERT_EQ(Status(other, ChallengeOperation::Challenge), EErrorCode::None);
    Operate(one, ChallengeRefuse);
    EXPECT_EQ(Status(other, ChallengeWaiting), EErrorCode::FriendRefuseChallenge);
    EXPECT_THAT(Challengers(one), IsEmpty());
}

TEST_F(RematchesTest, EndWithWhoeverLeaves) {
    PlayTogether();
    EXPECT_EQ(Leave(other), EErrorCode::None);
    EXPECT_TRUE(Hear(one).leave);
    Operate(other, ChallengeAgain);
    Operate(one, ChallengeAgain);
    EXPECT_EQ(Hear(one).matchUuid, "");
    EXPECT_EQ(Status(one, ChallengeAgain), EErrorCode::FriendRefuseChallenge);
}

TEST_F(RematchesTest, EndWithWhoeverLeavesTheNextMatchBeforeItBegins) {
    PlayTogether();
    const std::string played = match;
    AgreeOnNext();
    EXPECT_EQ(Leave(other), EErrorCode::None);
    EXPECT_THAT(servers->store.lobby.arranged, IsEmpty());
    match = played;
    EXPECT_TRUE(Hear(one).leave);
    EXPECT_EQ(Leave(one), EErrorCode::None);
}

TEST_F(RematchesTest, EndWithWhoeverIsNoLongerAtTheResult) {
    for (const bool hasCome : {true, false}) {
        PlayTogether();
        if (hasCome) Hear(other);
        for (double since = 0; since <= 60; since += 10) {
            EXPECT_EQ(Hear(one).leave, since > 45) << since;
            now += 10;
            if (since == 20) SignIn(other); // and stays in the lobby
            Challengers(other);
        }
        EXPECT_NE(Status(one, ChallengeAgain), EErrorCode::None);
        sent.clear();
    }
}

TEST_F(RematchesTest, EndWithWhoeverPlaysWithSomebodyElse) {
    PlayTogether();
    for (Client* client : {&one, &other}) Operate(*client, ChallengeAgain);
    const std::string next = Hear(one).matchUuid;
    Client third = SignedIn("third");
    servers->match.OnOpened(3, third.token);
    for (ConnectionId each : {2, 3}) Send(each, "MatchSearch", MatchSearchRequestData{});
    ASSERT_TRUE(Plays(other));
    EXPECT_TRUE(Hear(one).leave);
    match = next;
    sent.clear();
    SayReady(1);
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(sent[0].content.status, EErrorCode::ChallengeExpired) << "and waits no longer";
}

TEST_F(RematchesTest, EndWithWhoeverDoesNotComeToTheResult) {
    PlayTogether();
    now += 40;
    EXPECT_FALSE(Hear(one).leave) << "may still see the last throw";
    now += 10;
    EXPECT_TRUE(Hear(one).leave);
}

TEST_F(RematchesTest, EndWithWhoseGameBeginsAnew) {
    Begin();
    SignIn(other);
    EXPECT_TRUE(Hear(one).leave);
}

TEST_F(RematchesTest, WaitForWhoIsOnTheWayBackToAServerThatHasBegunAnew) {
    Begin();
    Open();
    servers->match.OnOpened(1, one.token);
    Send(1, "LeaveMatch");
    EXPECT_FALSE(Hear(one).leave);
    EXPECT_EQ(Status(one, ChallengeAgain), EErrorCode::None);
    now += 50;
    EXPECT_TRUE(Hear(one).leave);
}

TEST_F(RematchesTest, EndWithWhoeverHasLeftBeforeTheServerBeginsAnew) {
    const auto toTheLobby = [this] {
        PlayTogether();
        Leave(other);
    };
    const auto inTheMiddle = [this] {
        Begin();
        SignIn(other);
    };
    const auto beforeTheNextMatch = [this] {
        PlayTogether();
        const std::string played = match;
        AgreeOnNext();
        Open();
        Leave(other);
        match = played;
    };
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"to the lobby", toTheLobby},
        {"in the middle", inTheMiddle},
        {"before the next match", beforeTheNextMatch}};
    for (const auto& [way, leave] : ways) {
        SCOPED_TRACE(way);
        sent.clear();
        for (Client* client : {&one, &other}) Challengers(*client);
        leave();
        Open();
        EXPECT_TRUE(Hear(one).leave);
    }
}

}

}
