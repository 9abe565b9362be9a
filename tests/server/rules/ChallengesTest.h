// Two friends who challenge each other.
#pragma once
#include "common/records/ChallengeAnswers.h"
#include "common/records/FriendRecords.h"
#include "server/rules/Friends.h"
#include "tests/server/ServerTest.h"

namespace game::server {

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
    Client& OtherOf(const Client& client) { return &client == &one ? other : one; }
    void Befriend(Client& client, FriendOperation operation) {
        Ask<FriendOperationResponse>(client, "FriendOperation",
                                     FriendOperationRequest{{}, UserIdOf(OtherOf(client)), operation});
    }
    Answered<ChallengeResponse> Operate(Client& client, ChallengeOperation operation,
                                        const Client& opponent) {
        return Ask<ChallengeResponse>(client, "Challenge",
                                      ChallengeRequest{{}, operation, UserIdOf(opponent), match});
    }
    Answered<ChallengeResponse> Operate(Client& client,
                                        ChallengeOperation operation) { // on the other of the two
        return Operate(client, operation, OtherOf(client));
    }
    EErrorCode Status(Client& client, ChallengeOperation operation) {
        return Operate(client, operation).status;
    }
    // A heartbeat, which tells the game who challenges it.
    std::vector<ChallengerInfo> Challengers(Client& client) {
        return Ask<HeartbeatResponse>(client, "Heartbeat", HeartbeatRequest{}).data->challengeFriend.value();
    }
    // What the game hears of the other one at the result.
    GetOpponentEmojiResponse Hear(Client& client) {
        return Ask<GetOpponentEmojiResponse>(client, "BattleGetOpponentEmojiList",
                                             GetOpponentEmojiRequest{{}, match})
            .data.value();
    }
    EErrorCode Leave(Client& client) {
        return StatusOf<MatchLeaveResponse>(client, "BattleLeaveMatch", MatchLeaveRequest{{}, match});
    }
    Client MakeFriendOf(const Client& client) { // a third one
        Client third = SignedIn("third");
        Change(third, [&](Visit& visit) {
            visit.Mine<FriendCircle>().friends.push_back(IdOf(client));
            visit.Of<FriendCircle>(IdOf(client)).friends.push_back(visit.me);
        });
        return third;
    }
    bool Plays(const Client& client) { return servers->match.Playing(IdOf(client)); }

    // ---- the way to a match

    void Arrange() {
        ASSERT_EQ(Status(one, ChallengeOperation::Challenge), EErrorCode::None);
        match = Operate(other, ChallengeAccept).data->matchUuid;
    }
    void SayReady(ConnectionId from) { Send(from, "FriendChallengeReady"); }
    void Begin() {
        Arrange();
        servers->match.OnOpened(1, one.token);
        servers->match.OnOpened(2, other.token);
        SayReady(1);
        EXPECT_THAT(sent, testing::IsEmpty()) << "until both are ready";
        SayReady(2);
        EXPECT_EQ(sent.size(), 2);
    }
    void PlayTogether() { // and leave again
        Begin();
        Send(1, "LeaveMatch");
    }

    Client one{"one"}, other{"other"};
};

}
