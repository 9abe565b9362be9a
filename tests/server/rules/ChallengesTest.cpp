#include "common/records/ChallengeAnswers.h"
#include "common/records/FriendRecords.h"
#include "common/records/MailRecords.h"
#include "server/core/MatchServer.h"
#include "server/rules/Friends.h"
#include "server/rules/HttpMatches.h"
#include "server/store/SetBack.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class ChallengesTest : public ServerTest {
protected:
    using enum ChallengeOperation;
    ChallengesTest() {
        Open();
        for (Client* client : {&one, &other}) {
            SignIn(*client);
            Challengers(*client);
        }
        Befriend(one, FriendOperation::AddFriend);
        Befriend(other, FriendOperation::AcceptFriendRequest);
    }
    void Befriend(Client& client, FriendOperation operation) {
        Ask<FriendOperationResponse>(
            client, "FriendOperation",
            FriendOperationRequest{{}, IdOf(&client == &one ? other : one), operation});
    }
    std::string IdOf(const Client& client) { return std::to_string(servers->store.PlayerOf(client.token)); }
    ServerMsg<ChallengeResponse> Operate(Client& client, ChallengeOperation operation) {
        return Ask<ChallengeResponse>(
            client, "Challenge", ChallengeRequest{{}, operation, IdOf(&client == &one ? other : one), match});
    }
    EErrorCode Status(Client& client, ChallengeOperation operation) {
        return Operate(client, operation).status;
    }
    std::vector<ChallengerInfo> Challengers(Client& client) {
        return Ask<HeartbeatResponse>(client, "Heartbeat", HeartbeatRequest{}).data->challengeFriend.value();
    }
    GetOpponentEmojiResponse Hear(Client& client) {
        return Ask<GetOpponentEmojiResponse>(client, "BattleGetOpponentEmojiList",
                                             GetOpponentEmojiRequest{{}, match})
            .data.value();
    }
    EErrorCode Leave(Client& client) {
        return Ask<MatchLeaveResponse>(client, "BattleLeaveMatch", MatchLeaveRequest{{}, match}).status;
    }
    template <class T> void Send(ConnectionId connection, const char* action, T data) {
        if constexpr (requires { data.matchUuid; }) data.matchUuid = match;
        servers->match.OnReceived(
            connection, engine::WriteJson(RequestWrapper{.action = action,
                                                         .data = NetMsgHelper::SerializeAndEncrypt(data)}));
    }
    void Begin() {
        ASSERT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
        match = Operate(other, ChallengeAccept).data.value().matchUuid;
        servers->match.OnOpened(1, one.token);
        servers->match.OnOpened(2, other.token);
        Send(1, "FriendChallengeReady", FriendChallengeReadyRequestData{});
        EXPECT_THAT(sent, IsEmpty()) << "until both are ready";
        Send(2, "FriendChallengeReady", FriendChallengeReadyRequestData{});
        EXPECT_EQ(sent.size(), 2);
    }
    void PlayTogether() { // and leave again
        Begin();
        Send(1, "LeaveMatch", LeaveMatchRequestData{});
    }

    Client one{"one"}, other{"other"};
    std::string match;
};

TEST_F(ChallengesTest, AreAcceptedRefusedOrCancelled) {
    EXPECT_EQ(Status(one, ChallengeWaiting), EErrorCode::ChallengeExpired);
    EXPECT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
    EXPECT_EQ(Status(one, ChallengeWaiting), EErrorCode::WaitChallengeResponse);
    EXPECT_THAT(Challengers(other), ElementsAre(Field(&PlayerInfo::userId, IdOf(one))));
    const auto crossed = Operate(other, ChallengeOperation::Challenge);
    EXPECT_EQ(crossed.status, EErrorCode::FriendStartsChallenge);
    EXPECT_EQ(crossed.data.value().playerInfo.value().userId, IdOf(one));

    EXPECT_EQ(Status(other, ChallengeRefuse), EErrorCode::None);
    EXPECT_EQ(Status(one, ChallengeWaiting), EErrorCode::FriendRefuseChallenge);
    EXPECT_THAT(Challengers(other), IsEmpty());

    now += 60;
    for (Client* client : {&one, &other}) Challengers(*client);
    Operate(one, ChallengeOperation::Challenge);
    EXPECT_EQ(Status(one, ChallengeOperation::ChallengeCancel), EErrorCode::None);
    EXPECT_EQ(Status(other, ChallengeAccept), EErrorCode::ChallengeCancel);

    Operate(one, ChallengeOperation::Challenge);
    const auto accepted = Operate(other, ChallengeAccept);
    ASSERT_EQ(accepted.status, EErrorCode::None);
    const auto late = Operate(one, ChallengeOperation::ChallengeCancel);
    EXPECT_EQ(late.status, EErrorCode::FriendAcceptCancelFailed);
    EXPECT_EQ(late.data.value().matchUuid, accepted.data.value().matchUuid);

    now += 60;
    EXPECT_EQ(Status(other, ChallengeAccept), EErrorCode::ChallengeExpired);
    EXPECT_EQ(Status(other, ChallengeOperation::Challenge), EErrorCode::FriendOffline);
}

TEST_F(ChallengesTest, AreLostByWhoseGameIsClosed) {
    Begin();
    Send(1, "SyncMatchData", SyncMatchDataRequestData{});
    servers->match.OnClosed(1);
    servers->store.database.Run("INSERT INTO granted VALUES (0, ?, 0)",
                                {kSetBack}); // which brings a letter, too
    SignIn(one);
    const auto mails = *Ask<std::vector<Mail>>(one, "InboxList", RequestPlayer{}).data;
    for (const char* told : {"is lost", "set back"})
        EXPECT_THAT(mails, Contains(Field(&Mail::title, HasSubstr(told))));
}

TEST_F(ChallengesTest, RestForAMinuteAfterANo) {
    const auto refuse = [&](bool isAway) {
        EXPECT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
        ChallengeAnswer answer{{.operation = ChallengeRefuse, .opponentId = IdOf(one)}, isAway};
        Ask<ChallengeResponse>(other, "Challenge", answer);
        return Status(one, ChallengeWaiting);
    };
    EXPECT_EQ(refuse(true), EErrorCode::FriendBusy) << "the game has refused, and nobody has seen it";
    EXPECT_EQ(refuse(false), EErrorCode::FriendRefuseChallenge);
    now += 20;
    const auto early = Operate(one, ChallengeOperation::Challenge);
    EXPECT_EQ(early.status, EErrorCode::FriendRefuseChallenge);
    EXPECT_EQ(early.data.value().timeLeft, 40);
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

TEST_F(ChallengesTest, CanBeRefusedRightAfterAMatch) {
    PlayTogether();
    ASSERT_EQ(Status(other, ChallengeOperation::Challenge), EErrorCode::None);
    Operate(one, ChallengeRefuse);
    EXPECT_EQ(Status(other, ChallengeWaiting), EErrorCode::FriendRefuseChallenge);
    EXPECT_THAT(Challengers(one), IsEmpty());
}

// A game in a match sends no heartbeats.
TEST_F(ChallengesTest, CallNobodyAwayWhoPlays) {
    Begin();
    Client third{"third"};
    SignIn(third);
    server::Visit visit(servers->store, {servers->store.PlayerOf(third.token)});
    const PlayerId player = servers->store.PlayerOf(other.token);
    visit.Mine<FriendCircle>().friends.push_back(player);
    visit.Of<FriendCircle>(player).friends.push_back(visit.me);
    visit.Save();
    const auto challenge = [&](ChallengeOperation operation = {}) {
        const ChallengeRequest request{.operation = operation, .opponentId = IdOf(other)};
        return Ask<ChallengeResponse>(third, "Challenge", request).status;
    };
    now += 100;
    EXPECT_EQ(challenge(), EErrorCode::FriendBusy);
    Send(2, "SyncMatchData", SyncMatchDataRequestData{});
    Send(1, "LeaveMatch", LeaveMatchRequestData{});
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
    Send(1, "MatchSearchCancel", MatchSearchCancelRequestData{});
    now += 1;
    servers->match.Step();
    EXPECT_EQ(Status(one, ChallengeWaiting), EErrorCode::FriendBusy) << "it has been said";
    EXPECT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
}

TEST_F(ChallengesTest, EndWhenTheChallengerAcceptsAnotherOne) {
    Client third{"third"};
    SignIn(third);
    Challengers(third);
    server::Visit visit(servers->store, {servers->store.PlayerOf(third.token)});
    const PlayerId player = servers->store.PlayerOf(one.token);
    visit.Mine<FriendCircle>().friends.push_back(player);
    visit.Of<FriendCircle>(player).friends.push_back(visit.me);
    visit.Save();
    const auto operate = [&](Client& client, ChallengeOperation operation, const Client& opponent) {
        return Ask<ChallengeResponse>(client, "Challenge",
                                      ChallengeRequest{.operation = operation, .opponentId = IdOf(opponent)})
            .status;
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

TEST_F(ChallengesTest, CanBeLeftUntilBothAreThere) {
    for (Client* leaves : {&one, &other}) {
        Operate(one, ChallengeOperation::Challenge);
        match = Operate(other, ChallengeAccept).data.value().matchUuid;
        Client& stays = leaves == &one ? other : one;
        servers->match.OnOpened(1, stays.token);
        EXPECT_EQ(Status(*leaves, ChallengeRefuse), EErrorCode::None);
        sent.clear();
        Send(1, "FriendChallengeReady", FriendChallengeReadyRequestData{});
        ASSERT_EQ(sent.size(), 1);
        EXPECT_EQ(sent[0].content.status, EErrorCode::ChallengeExpired) << "and waits no longer";
        Operate(stays, ChallengeRefuse); // games call off what has failed
    }
    EXPECT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
    EXPECT_THAT(Challengers(other), SizeIs(1)) << "nobody has said no";
}

TEST_F(ChallengesTest, AreCalledOffByTheMatchWhetherItHasBegunOrNot) {
    Operate(one, ChallengeOperation::Challenge);
    match = Operate(other, ChallengeAccept).data.value().matchUuid;
    Client third{"third"};
    SignIn(third);
    Leave(third);
    EXPECT_THAT(servers->store.lobby.arranged, SizeIs(1)) << "it isn't theirs";
    EXPECT_EQ(Leave(other), EErrorCode::None);
    EXPECT_EQ(Status(one, ChallengeWaiting), EErrorCode::ChallengeCancel);

    Begin();
    const PlayerId player = servers->store.PlayerOf(one.token);
    Leave(third);
    EXPECT_TRUE(servers->match.Playing(player));
    EXPECT_EQ(Leave(other), EErrorCode::None);
    EXPECT_FALSE(servers->match.Playing(player)) << "who has begun it would wait for nobody";
    EXPECT_TRUE(Hear(one).leave);
    EXPECT_THAT(servers->store.lobby.absences.Of(servers->store.PlayerOf(other.token)), 0);
    for (const Frame& frame : sent)
        if (frame.content.action == "MatchEnd") {
            EXPECT_FALSE(NetMsgHelper::GetResponseData<MatchEndResponseData>(frame.content)->counts)
                << "no lane was there yet";
        }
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
    EXPECT_GT(Operate(one, ChallengeWaiting).data.value().timeLeft, 30) << "it hasn't begun";
    const float left = Challengers(other).at(0).timeLeft;
    EXPECT_NEAR(left, 27, 0.1f);
    EXPECT_NEAR(Operate(one, ChallengeWaiting).data.value().timeLeft, 30, 0.1f);
    wait(5);
    EXPECT_NEAR(Challengers(other).at(0).timeLeft, left - 5, 0.1f);
    wait(double(left) - 4);
    EXPECT_THAT(Challengers(other), IsEmpty());
    const auto accepted = Operate(other, ChallengeAccept); // that was on its way
    ASSERT_EQ(accepted.status, EErrorCode::None);
    wait(20);
    EXPECT_EQ(Operate(one, ChallengeWaiting).data.value().matchUuid, accepted.data.value().matchUuid);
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

TEST_F(ChallengesTest, AreBetweenFriendsOnly) {
    Operate(one, ChallengeOperation::Challenge);
    Befriend(other, FriendOperation::Delete);
    EXPECT_THAT(Challengers(other), IsEmpty());
    EXPECT_EQ(Status(other, ChallengeAccept), EErrorCode::ChallengeExpired);
    EXPECT_EQ(Status(other, ChallengeOperation::Challenge), EErrorCode::Unfriended);
    for (auto type : {ChallengeType::Club, ChallengeType::Solo})
        EXPECT_NE(
            Ask<ChallengeResponse>(one, "Challenge",
                                   ChallengeRequest{{}, ChallengeOperation::Challenge, IdOf(other), "", type})
                .status,
            EErrorCode::None);
}

TEST_F(ChallengesTest, WaitOnlyForWhoeverPlaysNothingElse) {
    Operate(one, ChallengeOperation::Challenge);
    match = Operate(other, ChallengeAccept).data.value().matchUuid;
    Client third{"third"};
    SignIn(third);
    ConnectionId connection = 0;
    for (const Client* client : {&one, &other, &third}) servers->match.OnOpened(++connection, client->token);

    Send(1, "MatchSearch", MatchSearchRequestData{});
    Send(1, "FriendChallengeReady", FriendChallengeReadyRequestData{});
    Send(3, "MatchSearch", MatchSearchRequestData{});
    const PlayerId player = servers->store.PlayerOf(one.token);
    EXPECT_FALSE(servers->match.Playing(player)) << "waits for a friend";
    servers->match.Step();
    Ask<MatchResponse>(one, "MatchPlayer", MatchRequest{});
    EXPECT_TRUE(PlaysOverHttp(servers->store, player)) << "searches over HTTP";
    Send(1, "FriendChallengeReady", FriendChallengeReadyRequestData{});
    EXPECT_FALSE(PlaysOverHttp(servers->store, player));
    Send(1, "MatchSearch", MatchSearchRequestData{});
    Send(2, "FriendChallengeReady", FriendChallengeReadyRequestData{});
    ASSERT_TRUE(servers->match.Playing(player));
    EXPECT_EQ(servers->match.Playing(player)->plan.type, EMatchType::Solo) << "for a fee, and not left";
}

TEST_F(ChallengesTest, LeadToAnotherMatchInEitherOrder) {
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
    for (ConnectionId each : {1, 2}) Send(each, "FriendChallengeReady", FriendChallengeReadyRequestData{});
    EXPECT_FALSE(servers->match.Playing(servers->store.PlayerOf(one.token)));
}

TEST_F(ChallengesTest, EndWithWhoeverLeaves) {
    PlayTogether();
    EXPECT_EQ(Leave(other), EErrorCode::None);
    EXPECT_TRUE(Hear(one).leave);
    Operate(other, ChallengeAgain);
    Operate(one, ChallengeAgain);
    EXPECT_EQ(Hear(one).matchUuid, "");
    EXPECT_EQ(Status(one, ChallengeAgain), EErrorCode::FriendRefuseChallenge);
}

TEST_F(ChallengesTest, EndWithWhoeverLeavesTheNextMatchBeforeItBegins) {
    PlayTogether();
    for (Client* client : {&one, &other}) Operate(*client, ChallengeAgain);
    const std::string last = std::exchange(match, Hear(one).matchUuid);
    EXPECT_EQ(Leave(other), EErrorCode::None);
    EXPECT_THAT(servers->store.lobby.arranged, IsEmpty());
    match = last;
    EXPECT_TRUE(Hear(one).leave);
    EXPECT_EQ(Leave(one), EErrorCode::None);
}

TEST_F(ChallengesTest, EndWithWhoeverIsNoLongerAtTheResult) {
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

TEST_F(ChallengesTest, EndWithWhoeverPlaysWithSomebodyElse) {
    PlayTogether();
    for (Client* client : {&one, &other}) Operate(*client, ChallengeAgain);
    const std::string next = Hear(one).matchUuid;
    Client third{"third"};
    SignIn(third);
    servers->match.OnOpened(3, third.token);
    for (ConnectionId each : {2, 3}) Send(each, "MatchSearch", MatchSearchRequestData{});
    ASSERT_TRUE(servers->match.Playing(servers->store.PlayerOf(other.token)));
    EXPECT_TRUE(Hear(one).leave);
    match = next;
    sent.clear();
    Send(1, "FriendChallengeReady", FriendChallengeReadyRequestData{});
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(sent[0].content.status, EErrorCode::ChallengeExpired) << "and waits no longer";
}

TEST_F(ChallengesTest, EndWithWhoeverDoesNotComeToTheResult) {
    PlayTogether();
    now += 40;
    EXPECT_FALSE(Hear(one).leave) << "may still see the last throw";
    now += 10;
    EXPECT_TRUE(Hear(one).leave);
}

TEST_F(ChallengesTest, WaitForWhoIsOnTheWayBackToAServerThatHasBegunAnew) {
    Begin();
    Open();
    servers->match.OnOpened(1, one.token);
    Send(1, "LeaveMatch", LeaveMatchRequestData{});
    EXPECT_FALSE(Hear(one).leave);
    EXPECT_EQ(Status(one, ChallengeAgain), EErrorCode::None);
    now += 50;
    EXPECT_TRUE(Hear(one).leave);
}

TEST_F(ChallengesTest, EndWithWhoseGameBeginsAnew) {
    Begin();
    SignIn(other);
    EXPECT_TRUE(Hear(one).leave);
}

TEST_F(ChallengesTest, StayPossibleAsLongAsBothAreThere) {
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

TEST_F(ChallengesTest, LeadToAnotherMatchWheneverTheServerBeginsAnew) {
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
        for (ConnectionId each : {1, 2})
            Send(each, "FriendChallengeReady", FriendChallengeReadyRequestData{});
        EXPECT_TRUE(servers->match.Playing(servers->store.PlayerOf(one.token)));
        Send(1, "LeaveMatch", LeaveMatchRequestData{});
    }
}

TEST_F(ChallengesTest, EndWithWhoeverHasLeftBeforeTheServerBeginsAnew) {
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"to the lobby", [&] { PlayTogether(), Leave(other); }},
        {"in the middle", [&] { Begin(), SignIn(other); }},
        {"before the next match", [&] {
             PlayTogether();
             for (Client* client : {&one, &other}) Operate(*client, ChallengeAgain);
             const std::string last = std::exchange(match, Hear(one).matchUuid);
             Open();
             Leave(other);
             match = last;
         }}};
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
