// From a challenge to its match.
#include "tests/server/rules/ChallengesTest.h"
#include "server/rules/HttpMatches.h"
#include "server/store/SetBack.h"

using namespace testing;

namespace game::server {

namespace {

TEST_F(ChallengesTest, WaitForAnAnswer) {
    EXPECT_EQ(Status(one, ChallengeWaiting), EErrorCode::ChallengeExpired);
    EXPECT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
    EXPECT_EQ(Status(one, ChallengeWaiting), EErrorCode::WaitChallengeResponse);
    EXPECT_THAT(Challengers(other), ElementsAre(Field(&PlayerInfo::userId, UserIdOf(one))));
    const auto crossed = Operate(other, ChallengeOperation::Challenge);
    EXPECT_EQ(crossed.status, EErrorCode::FriendStartsChallenge);
    EXPECT_EQ(crossed.data->playerInfo.value().userId, UserIdOf(one));
}

TEST_F(ChallengesTest, CanBeRefused) {
    Operate(one, ChallengeOperation::Challenge);
    EXPECT_EQ(Status(other, ChallengeRefuse), EErrorCode::None);
    EXPECT_EQ(Status(one, ChallengeWaiting), EErrorCode::FriendRefuseChallenge);
    EXPECT_THAT(Challengers(other), IsEmpty());
}

TEST_F(ChallengesTest, CanBeCancelledUntilTheyAreAccepted) {
    Operate(one, ChallengeOperation::Challenge);
    EXPECT_EQ(Status(one, ChallengeCancel), EErrorCode::None);
    EXPECT_EQ(Status(other, ChallengeAccept), EErrorCode::ChallengeCancel);

    Operate(one, ChallengeOperation::Challenge);
    const auto accepted = Operate(other, ChallengeAccept);
    ASSERT_EQ(accepted.status, EErrorCode::None);
    const auto late = Operate(one, ChallengeCancel);
    EXPECT_EQ(late.status, EErrorCode::FriendAcceptCancelFailed);
    EXPECT_EQ(late.data->matchUuid, accepted.data->matchUuid);

    now += 60;
    EXPECT_EQ(Status(other, ChallengeAccept), EErrorCode::ChallengeExpired);
    EXPECT_EQ(Status(other, ChallengeOperation::Challenge), EErrorCode::FriendOffline);
}

TEST_F(ChallengesTest, RestForAMinuteAfterANo) {
    const auto refuse = [&](bool isAway) {
        EXPECT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
        ChallengeAnswer answer{{.operation = ChallengeRefuse, .opponentId = UserIdOf(one)}, isAway};
        Ask<ChallengeResponse>(other, "Challenge", answer);
        return Status(one, ChallengeWaiting);
    };
    EXPECT_EQ(refuse(true), EErrorCode::FriendBusy) << "the game has refused, and nobody has seen it";
    EXPECT_EQ(refuse(false), EErrorCode::FriendRefuseChallenge);
    now += 20;
    const auto early = Operate(one, ChallengeOperation::Challenge);
    EXPECT_EQ(early.status, EErrorCode::FriendRefuseChallenge);
    EXPECT_EQ(early.data->timeLeft, 40);
    EXPECT_THAT(Challengers(other), IsEmpty());
    EXPECT_EQ(Status(other, ChallengeOperation::Challenge), EErrorCode::None) << "has changed their mind";
    EXPECT_THAT(Challengers(one), SizeIs(1));
    Operate(other, ChallengeOperation::ChallengeCancel);

    EXPECT_EQ(refuse(false), EErrorCode::FriendRefuseChallenge);
    now += 60;
    for (Client* client : {&one, &other}) Challengers(*client);
    EXPECT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
    EXPECT_THAT(Challengers(other), SizeIs(1));
    Operate(one, ChallengeOperation::ChallengeCancel);
    Operate(other, ChallengeRefuse);
    EXPECT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::FriendRefuseChallenge)
        << "the challenger gave up just before the no";
}

TEST_F(ChallengesTest, TellWhatIsLeftAndTakeAnAnswerInTheLastMoment) {
    const auto wait = [&](double seconds) { // as long as the challenger's game asks
        for (; seconds > 0; seconds -= 3) {
            now += std::min(seconds, 3.);
            Status(one, ChallengeWaiting);
        }
    };
    Operate(one, ChallengeOperation::Challenge);
    wait(14); // until the other one's game asks
    EXPECT_GT(Operate(one, ChallengeWaiting).data->timeLeft, 30) << "it hasn't begun";
    const float left = Challengers(other).at(0).timeLeft;
    EXPECT_NEAR(left, 27, 0.1f);
    EXPECT_NEAR(Operate(one, ChallengeWaiting).data->timeLeft, 30, 0.1f);
    wait(5);
    EXPECT_NEAR(Challengers(other).at(0).timeLeft, left - 5, 0.1f);
    wait(double(left) - 4);
    EXPECT_THAT(Challengers(other), IsEmpty());
    const auto accepted = Operate(other, ChallengeAccept); // that was on its way
    ASSERT_EQ(accepted.status, EErrorCode::None);
    wait(20);
    EXPECT_EQ(Operate(one, ChallengeWaiting).data->matchUuid, accepted.data->matchUuid);
}

TEST_F(ChallengesTest, AreBetweenFriendsOnly) {
    Operate(one, ChallengeOperation::Challenge);
    Befriend(other, FriendOperation::Delete);
    EXPECT_THAT(Challengers(other), IsEmpty());
    EXPECT_EQ(Status(other, ChallengeAccept), EErrorCode::ChallengeExpired);
    EXPECT_EQ(Status(other, ChallengeOperation::Challenge), EErrorCode::Unfriended);
    for (auto type : {ChallengeType::Club, ChallengeType::Solo})
        EXPECT_NE(StatusOf<ChallengeResponse>(
                      one, "Challenge",
                      ChallengeRequest{{}, ChallengeOperation::Challenge, UserIdOf(other), "", type}),
                  EErrorCode::None);
}

// A game in a match sends no heartbeats.
TEST_F(ChallengesTest, CallNobodyAwayWhoPlays) {
    Begin();
    Client third = MakeFriendOf(other);
    const auto challenge = [&](ChallengeOperation operation = ChallengeOperation::Challenge) {
        return Operate(third, operation, other).status;
    };
    now += 100;
    EXPECT_EQ(challenge(), EErrorCode::FriendBusy);
    Send(2, "SyncMatchData");
    Send(1, "LeaveMatch");
    now += 40;
    EXPECT_EQ(challenge(), EErrorCode::None) << "the match is over";
    EXPECT_EQ(challenge(ChallengeWaiting), EErrorCode::WaitChallengeResponse);
    now += 10;
    EXPECT_EQ(challenge(ChallengeWaiting), EErrorCode::FriendOffline) << "closed meanwhile";
    EXPECT_THAT(Challengers(other), IsEmpty()) << "back again: the challenger has gone on";
    now += 46;
    EXPECT_EQ(challenge(), EErrorCode::FriendOffline);
}

TEST_F(ChallengesTest, EndWhenTheOtherOneBeginsToPlay) {
    Challengers(other);
    ASSERT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
    servers->match.OnOpened(1, other.token);
    Send(1, "MatchSearch", MatchSearchRequestData{});
    EXPECT_EQ(Status(one, ChallengeWaiting), EErrorCode::FriendBusy);
    Send(1, "MatchSearchCancel");
    Wait(1);
    EXPECT_EQ(Status(one, ChallengeWaiting), EErrorCode::FriendBusy) << "it has been said";
    EXPECT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
}

TEST_F(ChallengesTest, EndWhenTheChallengerAcceptsAnotherOne) {
    Client third = MakeFriendOf(one);
    Challengers(third);
    const auto operate = [this](Client& client, ChallengeOperation operation, const Client& opponent) {
        return Operate(client, operation, opponent).status;
    };
    for (bool isAnswered : {false, true}) {
        ASSERT_EQ(operate(one, ChallengeOperation::Challenge, other), EErrorCode::None);
        if (isAnswered) operate(other, ChallengeAccept, one);
        ASSERT_EQ(operate(third, ChallengeOperation::Challenge, one), EErrorCode::None);
        EXPECT_EQ(operate(one, ChallengeAccept, third), EErrorCode::None);
        EXPECT_EQ(operate(other, ChallengeAccept, one), EErrorCode::ChallengeCancel);
        EXPECT_THAT(servers->store.lobby.arranged, SizeIs(1));
        operate(one, ChallengeRefuse, third);
    }
}

TEST_F(ChallengesTest, LeadNobodyToWhoHasGone) {
    ASSERT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
    now += 20; // without a word from the challenger
    EXPECT_EQ(Status(other, ChallengeAccept), EErrorCode::ChallengeExpired);

    Challengers(other);
    ASSERT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
    servers->match.OnOpened(1, one.token);
    Send(1, "MatchSearch", MatchSearchRequestData{});
    EXPECT_EQ(Status(other, ChallengeAccept), EErrorCode::ChallengeExpired);
}

// ---- from the answer to the match

TEST_F(ChallengesTest, CanBeLeftUntilBothAreThere) {
    for (Client* leaves : {&one, &other}) {
        Arrange();
        Client& stays = leaves == &one ? other : one;
        servers->match.OnOpened(1, stays.token);
        EXPECT_EQ(Status(*leaves, ChallengeRefuse), EErrorCode::None);
        sent.clear();
        SayReady(1);
        ASSERT_EQ(sent.size(), 1);
        EXPECT_EQ(sent[0].content.status, EErrorCode::ChallengeExpired) << "and waits no longer";
        Operate(stays, ChallengeRefuse); // games call off what has failed
    }
    EXPECT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
    EXPECT_THAT(Challengers(other), SizeIs(1)) << "nobody has said no";
}

TEST_F(ChallengesTest, AreCalledOffByWhoLeavesTheMatchBeforeItBegins) {
    Arrange();
    Client third = SignedIn("third");
    Leave(third);
    EXPECT_THAT(servers->store.lobby.arranged, SizeIs(1)) << "it isn't theirs";
    EXPECT_EQ(Leave(other), EErrorCode::None);
    EXPECT_EQ(Status(one, ChallengeWaiting), EErrorCode::ChallengeCancel);
}

TEST_F(ChallengesTest, AreCalledOffByWhoLeavesTheMatchAtItsBeginning) {
    Begin();
    Client third = SignedIn("third");
    Leave(third);
    EXPECT_TRUE(Plays(one));
    EXPECT_EQ(Leave(other), EErrorCode::None);
    EXPECT_FALSE(Plays(one)) << "who has begun it would wait for nobody";
    EXPECT_TRUE(Hear(one).leave);
    EXPECT_EQ(servers->store.lobby.absences.Of(IdOf(other)), 0);
    for (const Frame& frame : sent) {
        if (frame.content.action != "MatchEnd") continue;
        const auto end = NetMsgHelper::GetResponseData<MatchEndResponseData>(frame.content);
        EXPECT_FALSE(end.value().counts) << "no lane was there yet";
    }
}

TEST_F(ChallengesTest, WaitOnlyForWhoeverPlaysNothingElse) {
    Arrange();
    Client third = SignedIn("third");
    ConnectionId connection = 0;
    for (const Client* client : {&one, &other, &third}) servers->match.OnOpened(++connection, client->token);

    Send(1, "MatchSearch", MatchSearchRequestData{});
    SayReady(1);
    Send(3, "MatchSearch", MatchSearchRequestData{});
    const PlayerId player = IdOf(one);
    EXPECT_FALSE(servers->match.Playing(player)) << "waits for a friend";
    servers->match.Step();
    Ask<MatchResponse>(one, "MatchPlayer", MatchRequest{});
    EXPECT_TRUE(PlaysOverHttp(servers->store, player)) << "searches over HTTP";
    SayReady(1);
    EXPECT_FALSE(PlaysOverHttp(servers->store, player));
    Send(1, "MatchSearch", MatchSearchRequestData{});
    SayReady(2);
    ASSERT_TRUE(servers->match.Playing(player));
    EXPECT_EQ(servers->match.Playing(player)->plan.type, EMatchType::Solo) << "for a fee, and not left";
}

TEST_F(ChallengesTest, AreLostByWhoseGameIsClosed) {
    Begin();
    Send(1, "SyncMatchData");
    servers->match.OnClosed(1);
    servers->store.database.Run("INSERT INTO granted VALUES (0, ?, 0)",
                                {kSetBack}); // which brings a letter, too
    SignIn(one);
    EXPECT_THAT(TitlesOfMails(one), AllOf(Contains(HasSubstr("is lost")), Contains(HasSubstr("set back"))));
}

}

}
