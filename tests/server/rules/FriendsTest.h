// Two players who may become friends, and what friends can do.
#pragma once
#include "common/records/FriendRecords.h"
#include "common/records/InviteRecords.h"
#include "server/rules/Belongings.h"
#include "server/rules/Friends.h"
#include "tests/server/ServerTest.h"

namespace game::server {

class FriendsTest : public ServerTest {
protected:
    using enum FriendOperation;
    FriendsTest() {
        Open();
        for (Client* client : {&one, &other}) coins = SignIn(*client).data->coin;
    }
    EErrorCode Operate(Client& client, FriendOperation operation, const std::string& id) {
        return StatusOf<FriendOperationResponse>(client, "FriendOperation",
                                                 FriendOperationRequest{{}, id, operation});
    }
    EErrorCode Operate(Client& client, FriendOperation operation) { // on the other of the two
        return Operate(client, operation, UserIdOf(&client == &one ? other : one));
    }
    struct Lists {
        int maxFriendNum;
        std::vector<PlayerInfo> friendList, requestFriendList;
        std::vector<std::string> asked;
        int state;
    };
    Lists List(Client& client) {
        const auto reply = Ask<FriendListResponse>(client, "FriendList", FriendListRequest{}).data.value();
        return {reply.maxFriendNum, reply.friendList.value(), reply.requestFriendList.value(),
                reply.asked.value(), reply.friendState};
    }
    void Befriend() {
        Operate(one, AddFriend);
        ASSERT_EQ(Operate(other, AcceptFriendRequest), EErrorCode::None);
    }
    std::vector<PlayerInfo> Search(const std::string& text) {
        return Ask<SearchPlayerResponse>(one, "FriendSearchPlayer", SearchPlayerRequest{{}, text})
            .data->searchPlayerList;
    }
    Answered<SendInviteInfoResponse> Gift(Client& client, EFrendAwardType type) {
        return Ask<SendInviteInfoResponse>(
            client, "InviteGift", SendInviteInfoRequest{{}, type, UserIdOf(&client == &one ? other : one)});
    }

    // ---- invitations

    auto InvitationsOf(Client& client) {
        return Ask<InviteRefreshResponse>(client, "InviteRefesh", InviteRefreshRequest{}).data->data.value();
    }
    EErrorCode EnterCode(Client& client, const std::string& code) {
        return StatusOf<InviteFriendResponse>(client, "InviteFriend",
                                              InviteFriendRequest{{}, EInviteType::InviteCode, {code}});
    }

    Client one{"one"}, other{"other"};
    std::int64_t coins = 0; // of both, at first
};

}
