#include "server/rules/ClubChat.h"

#include "common/records/ChallengeRecords.h"
#include "server/rules/Belongings.h"
#include "server/store/DatabaseCopy.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class ClubChatTest : public ServerTest {
protected:
    ClubChatTest() {
        Open();
        for (Client* client : {&ann, &bob, &cleo}) SignIn(*client);
        Visit visit(servers->store, {});
        club = FoundClub(visit, {.name = "Owls"}, Id(ann));
        JoinClub(visit, club, Id(bob));
        visit.Save();
        servers->match.OnOpened(1, ann.token);
        servers->match.OnOpened(2, bob.token);
        servers->match.OnOpened(3, cleo.token);
    }
    PlayerId Id(const Client& client) { return servers->store.PlayerOf(client.token); }
    template <class T> void Send(ConnectionId from, EMessageType type, const T& data) {
        servers->match.OnReceived(
            from, engine::WriteJson(RequestWrapper{.action = GetString(type),
                                                   .requestId = number,
                                                   .data = NetMsgHelper::SerializeAndEncrypt(data)}));
    }
    void SendStamp(ConnectionId from, const std::string& stamp, int lastKnown = 0,
                   EChatMsgType type = EChatMsgType::Emoji) {
        SendMessageRequest request;
        request.chatId = lastKnown;
        request.type = type;
        request.message = stamp;
        Send(from, EMessageType::SendMessage, request);
    }
    void Sync(ConnectionId from, int lastKnown) {
        SyncChatListRequest request;
        request.chatId = lastKnown;
        Send(from, EMessageType::SyncChatList, request);
    }
    struct Heard {
        EErrorCode status{};
        std::vector<ChatMsg> messages;
    };
    // What has reached a connection since.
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
    std::vector<int> HearStamps(ConnectionId connection) {
        std::vector<int> stamps;
        for (const ChatMsg& message : Hear(connection).messages) stamps.push_back(message.emojiId);
        return stamps;
    }

    Client ann{"ann"}, bob{"bob"}, cleo{"cleo"};
    ClubId club = 0;
    int number = 0; // of the next request
};

TEST_F(ClubChatTest, StampsReachAllMembers) {
    SendStamp(1, "3");
    const Heard heard = Hear(2);
    ASSERT_EQ(heard.messages.size(), 1);
    EXPECT_EQ(heard.messages[0].emojiId, 3);
    EXPECT_EQ(heard.messages[0].playerInfo.value().userId, std::to_string(Id(ann)));
    EXPECT_THAT(HearStamps(1), ElementsAre(3)) << "the answer, and nothing more";
    EXPECT_THAT(HearStamps(3), IsEmpty());

    servers->match.OnClosed(2);
    SendStamp(1, "4", heard.messages[0].chatId);
    SendStamp(1, "5", heard.messages[0].chatId);
    servers->match.Step();
    servers->match.OnOpened(4, bob.token);
    Sync(4, heard.messages[0].chatId);
    EXPECT_THAT(HearStamps(4), ElementsAre(4, 5)) << "what was missed";
    Sync(4, 0);
    EXPECT_THAT(HearStamps(4), ElementsAre(3, 4, 5));
}

// Games know messages by numbers that only the lost part of the database had given.
TEST_F(ClubChatTest, GoesOnAfterTheDatabaseWasSetBack) {
    const std::filesystem::path file = folder / "server.db", saved = folder / "saved";
    servers.reset();
    std::filesystem::copy_file(file, saved);
    Open();
    servers->match.OnOpened(1, ann.token);
    for (const char* stamp : {"3", "4"}) SendStamp(1, stamp);
    const int newest = Hear(1).messages.back().chatId;
    servers.reset();
    for (const auto& copy : DatabaseCopy::Of(file)) std::filesystem::remove(copy);
    std::filesystem::rename(saved, file);
    Open();
    servers->match.OnOpened(1, ann.token);
    servers->match.OnOpened(2, bob.token);
    SendStamp(1, "5", newest);
    EXPECT_THAT(HearStamps(1), ElementsAre(5));
    Sync(2, newest);
    EXPECT_THAT(HearStamps(2), Contains(5));
}

TEST_F(ClubChatTest, WhatArrivesTwiceIsSaidOnce) {
    number = 7;
    for (int i = 0; i < 3; i++) SendStamp(1, "3");
    EXPECT_THAT(HearStamps(1), ElementsAre(3, 3, 3)) << "each is answered";
    EXPECT_THAT(HearStamps(2), ElementsAre(3));
    number = 8;
    SendStamp(1, "3");
    EXPECT_THAT(HearStamps(2), ElementsAre(3));
}

TEST_F(ClubChatTest, NobodySaysWhatIsntTheirs) {
    for (const char* stamp : {"-1", "20", "x", ""}) {
        SendStamp(1, stamp);
        EXPECT_EQ(Hear(1).status, EErrorCode::Unknow) << stamp;
    }
    SendStamp(1, "1", 0, EChatMsgType::ShareBox);
    EXPECT_EQ(Hear(1).status, EErrorCode::Unknow);
    SendStamp(3, "1");
    EXPECT_EQ(Hear(3).status, EErrorCode::ClubPlayerNoJoin);
    Sync(3, 0);
    EXPECT_EQ(Hear(3).status, EErrorCode::ClubPlayerNoJoin);
    EXPECT_THAT(HearStamps(2), IsEmpty());
}

TEST_F(ClubChatTest, NobodyFloodsIt) {
    for (int i = 0; i < 30; i++) SendStamp(1, "1");
    EXPECT_EQ(Hear(1).status, EErrorCode::Unknow);
    EXPECT_THAT(HearStamps(2), SizeIs(10));
    now += 11;
    SendStamp(1, "1");
    EXPECT_THAT(HearStamps(2), SizeIs(1));
}

TEST_F(ClubChatTest, TellsOfChallengesAndCountsThem) {
    const auto challenge = [&](Client& client, ChallengeOperation operation, const Client& other) {
        return Ask<ChallengeResponse>(
            client, "Challenge",
            ChallengeRequest{{}, operation, std::to_string(Id(other)), "", ChallengeType::Club});
    };
    EXPECT_EQ(challenge(ann, ChallengeOperation::Challenge, cleo).status, EErrorCode::ClubPlayerExit);
    Ask<HeartbeatResponse>(bob, "Heartbeat", HeartbeatRequest{});
    ASSERT_EQ(challenge(ann, ChallengeOperation::Challenge, bob).status, EErrorCode::None);
    const std::string match = challenge(bob, ChallengeOperation::ChallengeAccept, ann).data.value().matchUuid;
    const auto begun = Hear(1).messages;
    ASSERT_EQ(begun.size(), 1);
    EXPECT_EQ(begun[0].type, EChatMsgType::ChallengeStart);
    EXPECT_EQ(begun[0].challengeMsg.value().promoterUser.value().playerInfo.value().userId,
              std::to_string(Id(ann)));

    FriendChallengeReadyRequestData ready;
    ready.matchUuid = match;
    SyncMatchDataRequestData come;
    come.matchUuid = match;
    for (ConnectionId each : {1, 2}) Send(each, EMessageType::FriendChallengeReady, ready);
    for (ConnectionId each : {1, 2}) Send(each, EMessageType::SyncMatchData, come);
    for (int seconds = 0; seconds < 200; seconds++) { // some turns
        now++;
        servers->match.Step();
    }
    sent.clear();
    LeaveMatchRequestData leave;
    leave.matchUuid = match;
    Send(1, EMessageType::LeaveMatch, leave);
    servers->match.Step();
    std::erase_if(sent, [](const Frame& frame) {
        return frame.content.action != GetString(EMessageType::SendMessage);
    });
    const auto ended = Hear(2).messages;
    ASSERT_EQ(ended.size(), 1);
    EXPECT_EQ(ended[0].type, EChatMsgType::ChallengeResule);
    const ChatMsgChallenge& result = ended[0].challengeMsg.value();
    const auto& winner = result.promoterUser.value().isWin ? result.promoterUser : result.receiverUser;
    EXPECT_EQ(winner.value().playerInfo.value().userId, std::to_string(Id(bob)));
    Visit visit(servers->store, {});
    EXPECT_GT(visit.Of<Membership>(Id(bob)).earned.points, 0);
    EXPECT_EQ(visit.Of<Membership>(Id(ann)).earned.points, 0);
}

}

}
