/*
 * Sends the requests about invitations and gifts and writes the answers into InviteManager's data.
 * SendInviteInfoRequest raises the manager's change counter, and InviteRefreshRequest compares it
 * at sending and at the answer, so that an older snapshot can't overwrite a newer gift. Items
 * received go to UserInfoKeeper.
 */
#include "game/api/InviteRoutes.h"

#include "common/records/InviteRecords.h"
#include "game/api/MailRoutes.h"
#include "game/api/SendRequest.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/InviteManager.h"

namespace game::NetworkManager {

namespace {

// Dereferenced unchecked, so the module must exist before a route here is used.
InviteManager& Manager() { return *Module<InviteManager>::Instance(); }
InviteData& Invitations() { return Manager().data; }

}

IRequest* InviteFriendRequest(EInviteType type, const std::vector<std::string>& ids, Callback<> callback) {
    return SendRequest<InviteFriendResponse>(
        Casual("InviteFriend"), game::InviteFriendRequest{.type = type, .inviteId = ids},
        [type](const InviteFriendResponse& reply) {
            Invitations().num = reply.num;
            // Only an entered code sets this; inviting Facebook friends leaves it alone.
            if (type == EInviteType::InviteCode) Invitations().usedInviteCode = true;
        },
        callback);
}

IRequest* InviteRefreshRequest(Callback<> callback) {
    return SendRequest<InviteRefreshResponse>(
        Casual("InviteRefesh"), PlayerRequest{},
        [changes = Manager().changes](const InviteRefreshResponse& reply) {
            // With a counter of 2 at sending and 3 now, this snapshot would show a collected gift
            // as still waiting.
            const bool isTooOld = Manager().changes != changes; // a gift was given or taken meanwhile
            if (isTooOld) {
                InviteRefreshRequest({}); // whose answer windows hear of by the signal below
                return;
            }
            // Replaces everything at once. Without data the old stays, but the signal is raised
            // all the same.
            if (reply.data) Invitations() = *reply.data;
            SignalMgr::Raise<EGameEvent::InviteRefresh>();
        },
        callback);
}

IRequest* GetInviteAwardRequest(Callback<std::vector<RewardItem>> callback) {
    return SendRequest<GetInviteAwardResponse>(
        "GetInviteAward", PlayerRequest{},
        [](const GetInviteAwardResponse& reply) {
            Player().GetRewardItem(reply.items);
            Invitations().num = reply.num;
        },
        callback, &GetInviteAwardResponse::items);
}

IRequest* SendInviteInfoRequest(EFrendAwardType type, const std::string& userId,
                                Callback<std::vector<RewardItem>> callback) {
    return SendRequest<SendInviteInfoResponse>(
        "InviteGift", game::SendInviteInfoRequest{.type = type, .userId = userId},
        [](const SendInviteInfoResponse& reply) {
            // Must be raised along with the new lists, or a refresh that is under way would put
            // the old ones back.
            Manager().changes++;
            Invitations().inviteUsers = reply.inviteUsers;
            Invitations().receiveUsers = reply.receiveUsers;
            Player().GetRewardItem(reply.items);
            if (!reply.items.empty()) GetMailRequest({}); // the server has deleted the letter about them
            SignalMgr::Raise<EGameEvent::InviteRefresh>();
        },
        callback, &SendInviteInfoResponse::items);
}

}
