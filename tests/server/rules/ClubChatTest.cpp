/*
 * Sends stamps and challenges to a running server and checks who in a club is told of them.
 * Requests go in by connection with Send, while what the server has for a connection gathers in
 * sent until Hear takes it out. Hear first lets the match server take a step, and it removes what
 * it reads, so a second call sees only what is new, and frames for other connections wait for
 * their own turn. Tests that count messages rely on that.
 */
#include "server/rules/ClubChat.h"

#include "common/records/ChallengeRecords.h"
#include "server/rules/Belongings.h"
#include "server/store/DatabaseCopy.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

// Ann and Bob are in a club, Cleo isn't.
class ClubChatTest : public ServerTest {
protected:
    static constexpr ConnectionId kAnn = 1, kBob = 2, kCleo = 3;

    ClubChatTest() {
        Open();
        for (Client* client : {&ann, &bob, &cleo}) SignIn(*client);
        Change(ann, [&](Visit& visit) {
            const ClubId club = FoundClub(visit, {.name = "Owls"}, visit.me);
            JoinClub(visit, club, IdOf(bob));
        });
        servers->match.OnOpened(kAnn, ann.token);
        servers->match.OnOpened(kBob, bob.token);
        servers->match.OnOpened(kCleo, cleo.token);
    }

    // ---- what they say. `lastKnown`: the newest message that their game has

    void SendStamp(ConnectionId from, const std::string& stamp, int lastKnown = 0,
                   EChatMsgType type = EChatMsgType::Emoji) {
        SendMessageRequest request;
        // The server's answer depends on this number: with the newest one known, only later
        // messages come back.
        request.chatId = lastKnown;
        request.type = type;
        request.message = stamp;
        Send(from, "SendMessage", request, requestId);
    }
    void Sync(ConnectionId from, int lastKnown) {
        SyncChatListRequest request;
        request.chatId = lastKnown;
        Send(from, "SyncChatList", request, requestId);
    }
    Answered<ChallengeResponse> Challenge(Client& from, ChallengeOperation operation, const Client& to) {
        return Ask<ChallengeResponse>(from, "Challenge",
                                      ChallengeRequest{{}, operation, UserIdOf(to), "", ChallengeType::Club});
    }
    // A failed ASSERT_EQ leaves only this function, so the calling test would go on with match as
    // it was.
    void AcceptChallenge() { // Ann's to Bob
        Ask<HeartbeatResponse>(bob, "Heartbeat", HeartbeatRequest{});
        ASSERT_EQ(Challenge(ann, ChallengeOperation::Challenge, bob).status, EErrorCode::None);
        match = Challenge(bob, ChallengeOperation::ChallengeAccept, ann).data->matchUuid;
    }

    // ---- what has reached them since the last time

    struct Heard {
        // Each frame overwrites it, so it's the status of the last one heard, while messages of
        // several frames add up.
        EErrorCode status{};
        std::vector<ChatMsg> messages;
    };
    // The predicate does the reading: a frame for this connection is noted and then dropped. One
    // that yields no list of messages still counts for the status.
    Heard Hear(ConnectionId connection) {
        servers->match.Step();
        Heard heard;
        std::erase_if(sent, [&](const Frame& frame) {
            if (frame.connection != connection) return false;
            heard.status = frame.content.status;
            if (const auto reply = NetMsgHelper::GetResponseData<SyncChatListResponse>(frame.content))
                heard.messages.insert(heard.messages.end(), reply->msgList.begin(), reply->msgList.end());
            return true;
        });
        return heard;
    }
    // Messages of other types aren't left out; they would show up here with their emojiId.
    std::vector<int> HearStamps(ConnectionId connection) {
        std::vector<int> stamps;
        for (const ChatMsg& message : Hear(connection).messages) stamps.push_back(message.emojiId);
        return stamps;
    }

    Client ann{"ann"}, bob{"bob"}, cleo{"cleo"};
    int requestId = 0; // 0: any
};

TEST_F(ClubChatTest, StampsReachAllMembers) {
    SendStamp(kAnn, "3");
    const Heard heard = Hear(kBob);
    ASSERT_EQ(heard.messages.size(), 1);
    EXPECT_EQ(heard.messages[0].emojiId, 3);
    EXPECT_EQ(heard.messages[0].playerInfo.value().userId, UserIdOf(ann));
    // Ann hears nothing before this, so a push to her besides the answer would show as 3, 3.
    EXPECT_THAT(HearStamps(kAnn), ElementsAre(3)) << "the answer, and nothing more";
    EXPECT_THAT(HearStamps(kCleo), IsEmpty());
}

TEST_F(ClubChatTest, TellsWhoComesBackWhatTheyMissed) {
    SendStamp(kAnn, "3");
    const int known = Hear(kBob).messages.at(0).chatId;
    servers->match.OnClosed(kBob);
    SendStamp(kAnn, "4", known);
    SendStamp(kAnn, "5", known);
    // Without a step here, the stamps 4 and 5 might first be dealt with when Bob is back, and then
    // he wouldn't have missed them.
    servers->match.Step();
    constexpr ConnectionId kBobAgain = 4;
    servers->match.OnOpened(kBobAgain, bob.token);
    Sync(kBobAgain, known);
    EXPECT_THAT(HearStamps(kBobAgain), ElementsAre(4, 5));
    // Who claims to know nothing gets the whole list, the 3 from before the break included.
    Sync(kBobAgain, 0);
    EXPECT_THAT(HearStamps(kBobAgain), ElementsAre(3, 4, 5));
}

// Games know messages by numbers that only the lost part of the database had given.
TEST_F(ClubChatTest, GoesOnAfterTheDatabaseWasSetBack) {
    const std::filesystem::path file = folder / "server.db", saved = folder / "saved";
    // The server has to let go of the file before it is copied here, and before it is replaced
    // below.
    servers.reset();
    std::filesystem::copy_file(file, saved);
    Open();
    servers->match.OnOpened(kAnn, ann.token);
    for (const char* stamp : {"3", "4"}) SendStamp(kAnn, stamp);
    // The number of stamp 4. The database that is put back has never given it.
    const int newest = Hear(kAnn).messages.back().chatId;
    servers.reset();
    for (const auto& copy : DatabaseCopy::Of(file)) std::filesystem::remove(copy);
    std::filesystem::rename(saved, file);
    Open();
    servers->match.OnOpened(kAnn, ann.token);
    servers->match.OnOpened(kBob, bob.token);
    SendStamp(kAnn, "5", newest);
    EXPECT_THAT(HearStamps(kAnn), ElementsAre(5));
    Sync(kBob, newest);
    // Bob is connected when Ann sends the 5, so he may hear it twice, at once and as the answer to
    // Sync. Hence Contains and not ElementsAre.
    EXPECT_THAT(HearStamps(kBob), Contains(5));
}

TEST_F(ClubChatTest, WhatArrivesTwiceIsSaidOnce) {
    // A fixed number makes the three sends one request that arrives repeatedly.
    requestId = 7;
    for (int i = 0; i < 3; i++) SendStamp(kAnn, "3");
    EXPECT_THAT(HearStamps(kAnn), ElementsAre(3, 3, 3)) << "each is answered";
    EXPECT_THAT(HearStamps(kBob), ElementsAre(3));
    // The stamp is the same, but the number is new, so it counts as another message: the number
    // decides, not the content.
    requestId = 8;
    SendStamp(kAnn, "3");
    EXPECT_THAT(HearStamps(kBob), ElementsAre(3));
}

TEST_F(ClubChatTest, NobodySaysWhatIsntTheirs) {
    for (const char* stamp : {"-1", "20", "x", ""}) {
        SendStamp(kAnn, stamp);
        // Hearing after each stamp empties sent, so the status belongs to this one.
        EXPECT_EQ(Hear(kAnn).status, EErrorCode::Unknow) << stamp;
    }
    // The same text is accepted as an emoji in other tests, so it's the type that is refused here.
    SendStamp(kAnn, "1", 0, EChatMsgType::ShareBox);
    EXPECT_EQ(Hear(kAnn).status, EErrorCode::Unknow);
    SendStamp(kCleo, "1");
    EXPECT_EQ(Hear(kCleo).status, EErrorCode::ClubPlayerNoJoin);
    Sync(kCleo, 0);
    EXPECT_EQ(Hear(kCleo).status, EErrorCode::ClubPlayerNoJoin);
    // Bob hasn't listened until now, so this covers each refused attempt above.
    EXPECT_THAT(HearStamps(kBob), IsEmpty());
}

TEST_F(ClubChatTest, NobodyFloodsIt) {
    for (int i = 0; i < 30; i++) SendStamp(kAnn, "1");
    // The status is that of the last of 30 answers. Bob gets the ten that came through.
    EXPECT_EQ(Hear(kAnn).status, EErrorCode::Unknow);
    EXPECT_THAT(HearStamps(kBob), SizeIs(10));
    now += 11;
    SendStamp(kAnn, "1");
    EXPECT_THAT(HearStamps(kBob), SizeIs(1));
}

TEST_F(ClubChatTest, TellsOfChallengesBetweenMembers) {
    EXPECT_EQ(Challenge(ann, ChallengeOperation::Challenge, cleo).status, EErrorCode::ClubPlayerExit);
    AcceptChallenge();
    const std::vector<ChatMsg> begun = Hear(kAnn).messages;
    // Ann's first look at the chat: neither the refused challenge to Cleo nor the offer to Bob has
    // left a message, only the acceptance.
    ASSERT_EQ(begun.size(), 1);
    EXPECT_EQ(begun[0].type, EChatMsgType::ChallengeStart);
    EXPECT_EQ(begun[0].challengeMsg.value().promoterUser.value().playerInfo.value().userId, UserIdOf(ann));
}

TEST_F(ClubChatTest, TellsWhoHasWonAChallengeWhichCounts) {
    AcceptChallenge();
    for (ConnectionId each : {kAnn, kBob}) Send(each, "FriendChallengeReady");
    for (ConnectionId each : {kAnn, kBob}) Send(each, "SyncMatchData");
    Wait(200); // some turns
    // Drops the news of the challenge's start, so that what follows comes from Ann's leaving.
    sent.clear();
    Send(kAnn, "LeaveMatch");
    // Hear would take this step itself, but the frames of the match have to be sorted out between
    // the step and the reading.
    servers->match.Step();
    std::erase_if(sent, [](const Frame& frame) { return frame.content.action != "SendMessage"; });
    const std::vector<ChatMsg> ended = Hear(kBob).messages;
    ASSERT_EQ(ended.size(), 1);
    EXPECT_EQ(ended[0].type, EChatMsgType::ChallengeResule);
    const ChatMsgChallenge& result = ended[0].challengeMsg.value();
    // If the promoter hasn't won, the receiver is taken without a look at their own flag. Ann is
    // the promoter and has left, so it should be Bob.
    const auto& winner = result.promoterUser.value().isWin ? result.promoterUser : result.receiverUser;
    EXPECT_EQ(winner.value().playerInfo.value().userId, UserIdOf(bob));

    Visit visit(servers->store, {});
    EXPECT_GT(visit.Of<Membership>(IdOf(bob)).earned.points, 0);
    EXPECT_EQ(visit.Of<Membership>(IdOf(ann)).earned.points, 0);
}

}

}
