#include "game/api/FriendRoutes.h"

#include "common/records/AccountRecords.h"
#include "common/records/ChallengeAnswers.h"
#include "common/records/FriendRecords.h"
#include "game/api/InviteRoutes.h"
#include "game/api/RankRoutes.h"
#include "game/api/SendRequest.h"
#include "game/core/state/GameState.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/UserFeatureManager.h"

namespace game::NetworkManager {

namespace {

constexpr int kFriendListKept = 60, kChallengeSeconds = 3, kHeartbeatSeconds = 15;

// What the answer to a challenge brings about: a match to come, or a challenge from the other side.
void TakeChallenge(game::ChallengeOperation operation, ChallengeType type, EErrorCode code,
                   const ChallengeResponse& reply) {
    using enum game::ChallengeOperation;
    const bool isAccepted =
        (code == EErrorCode::None && (operation == ChallengeAccept || operation == ChallengeWaiting)) ||
        (code == EErrorCode::FriendAcceptCancelFailed && operation == ChallengeCancel);
    if (isAccepted) Friends().SetChallengeInfo(reply, type);
    const bool isFirst =
        code == EErrorCode::FriendStartsChallenge || code == EErrorCode::ChallengetartsChallenge;
    if (isFirst && operation == Challenge && reply.playerInfo)
        Friends().FriendChallengePlayer({{*reply.playerInfo, reply.timeLeft}});
    if (code == EErrorCode::None && operation == Challenge) Friends().answerLeft = Countdown(reply.timeLeft);
    // Shorter once the other one knows of it.
    const bool isWaiting =
        code == EErrorCode::WaitChallengeResponse || code == EErrorCode::ChallengeWaitResponse;
    if (isWaiting && reply.timeLeft < Friends().answerLeft.Left())
        Friends().answerLeft = Countdown(reply.timeLeft);
    if (code == EErrorCode::FriendRefuseChallenge) Friends().refusedFor = Countdown(reply.timeLeft);
}

}

// Strangers can become friends after their first match, before the page of friends has opened.
static IRequest* AskForFriends(Callback<> callback) {
    Friends().friendListKept = Countdown(kFriendListKept);
    return SendRequest<FriendListResponse>(
        Casual("FriendList"), PlayerRequest{},
        [changes = Friends().changes](const FriendListResponse& reply) {
            FriendDataKeeper& keeper = Friends();
            if (keeper.changes != changes) return void(AskForFriends({}));
            if (reply.asked) keeper.asked = {reply.asked->begin(), reply.asked->end()};
            keeper.state = reply.friendState;
            keeper.SetFriendList(reply.friendList.value_or(keeper.friendList),
                                 reply.requestFriendList.value_or(keeper.requestPlayerList),
                                 reply.maxFriendNum);
        },
        callback);
}

IRequest* FriendListRequest(Callback<> callback) {
    return UserFeatureManager::Instance().IsUnlocked(Features::Friends) ? AskForFriends(std::move(callback))
                                                                        : nullptr;
}

IRequest* SearchPlayer(const std::string& name, Callback<std::vector<PlayerInfo>> callback) {
    return SendRequest<SearchPlayerResponse>(Casual("FriendSearchPlayer"),
                                             SearchPlayerRequest{.searchName = name}, {}, callback,
                                             &SearchPlayerResponse::searchPlayerList);
}

IRequest* FriendOperation(game::FriendOperation operation, const std::string& userId, Callback<> callback) {
    using enum game::FriendOperation;
    if (operation == AddFriend) GAHelper::DesignEvent("add_friend");
    return SendRequest<FriendOperationResponse>(
        Casual("FriendOperation"), FriendOperationRequest{.friendUserId = userId, .operation = operation},
        [=](EErrorCode code, const std::optional<FriendOperationResponse>& reply) {
            Friends().changes++;
            const bool hasAsked = code == EErrorCode::None || code == EErrorCode::FriendRequestRepeatSend;
            if (operation == AddFriend && hasAsked) Friends().asked.insert(userId);
            if (code != EErrorCode::None || !reply) return;
            if (reply->playerInfo && operation != Delete) { // also if both have asked
                Friends().AddFriend(*reply->playerInfo);
            } else if (operation == RefuseFriendRequest) {
                Friends().RemoveRequestPlayer(userId);
            } else if (operation == Delete) {
                Friends().RemoveFriend(userId);
            }
        },
        callback);
}

IRequest* ChallengeOperation(game::ChallengeOperation operation, const std::string& opponentId,
                             ChallengeType type, Callback<> callback) {
    using enum game::ChallengeOperation;
    ChallengeRequest request{.operation = operation, .opponentId = opponentId, .challengeType = type};
    if (operation == ChallengeAgain) request.matchUuid = Module<MatchInfoKeeper>::Instance()->matchUuid;
    // Somebody waits for what these say: it has to arrive.
    const bool isNews = operation == ChallengeAccept || operation == ChallengeCancel;
    const ERequestType sent = operation == ChallengeWaiting ? ERequestType::HaltByUser
                              : isNews                      ? ERequestType::HaltOnceReceived
                                                            : ERequestType::Once;
    Route route("Challenge", sent, kChallengeSeconds);
    route.isUntiring = operation == ChallengeWaiting;
    route.isCasual = true;
    return SendRequest<ChallengeResponse>(
        route, request,
        [=](EErrorCode code, const std::optional<ChallengeResponse>& reply) {
            if (reply) TakeChallenge(operation, type, code, *reply);
        },
        callback);
}

IRequest* RefuseForNow(const std::string& challengerId, ChallengeType type, Callback<> callback) {
    ChallengeAnswer answer;
    answer.operation = game::ChallengeOperation::ChallengeRefuse;
    answer.opponentId = challengerId;
    answer.challengeType = type;
    answer.isAway = true;
    return SendRequest<ChallengeResponse>("Challenge", answer, {}, callback);
}

IRequest* Heartbeat(Callback<> callback) {
    Route route("Heartbeat", ERequestType::HaltByUser, kHeartbeatSeconds);
    route.isUntiring = true;
    return SendRequest<HeartbeatResponse>(
        route, PlayerRequest{},
        [](const HeartbeatResponse& reply) {
            if (reply.challengeFriend) Friends().FriendChallengePlayer(*reply.challengeFriend);
            if (reply.challengeClub) Friends().ClubMemberChallengePlayer(*reply.challengeClub);
            // What others have done shows at once, and needn't wait until the lists are old.
            if (reply.friendState && reply.friendState != Friends().state && AskForFriends({}))
                InviteRefreshRequest({}); // gifts
            UserInfoKeeper& player = Player();
            if (reply.eloSeason && reply.eloSeason != player.eloSeason && !IsInMatch()) GetSeasonInfo({});
            if (reply.loginDayIndex && reply.loginDayIndex != player.loginDay) {
                player.questStatus = reply.questStatus.value_or(player.questStatus);
                player.BeginDay(reply.loginDayIndex);
            }
            player.RefreshLoginToken(reply.token);
        },
        callback);
}

void AskWhetherSignedIn() {
    SendRequest<HeartbeatResponse>(Casual("Heartbeat"), PlayerRequest{}, [](const HeartbeatResponse& reply) {
        Module<UserInfoKeeper>::Instance()->RefreshLoginToken(reply.token);
    });
}

}
