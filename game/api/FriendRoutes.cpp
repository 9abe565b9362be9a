/*
 * Sends the requests about friends and challenges and stores what the answers tell in
 * FriendDataKeeper. Heartbeat is the regular source of news: when the friend state that it brings
 * differs from the kept one, it has the friend list and the gifts fetched again. FriendOperation
 * raises the keeper's change counter, by which AskForFriends recognises a list that was asked for
 * before the change and asks anew. Challenge replies all go through TakeChallengeReply, where some
 * error codes bring data too.
 */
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

// The poll intervals also bound how stale things get: a challenge from another player may wait
// about 15 seconds for the next heartbeat, an answer to one's own about 3.
constexpr int kSecondsListIsKept = 60, kSecondsBetweenChallengePolls = 3, kSecondsBetweenHeartbeats = 15;

// Sorts a reply by its code first and then by what was asked, since the same body means different
// things. Codes that aren't listed change nothing here; the caller's callback still gets them.
void TakeChallengeReply(game::ChallengeOperation operation, ChallengeType type, EErrorCode code,
                        const ChallengeResponse& reply) {
    using enum game::ChallengeOperation;
    switch (code) {
    case EErrorCode::None:
        if (operation == Challenge) Friends().answerLeft = Countdown(reply.timeLeft);
        if (operation == ChallengeAccept || operation == ChallengeWaiting)
            Friends().SetChallengeInfo(reply, type);
        return;
    case EErrorCode::FriendAcceptCancelFailed: // too late: the other one has accepted
        // The match goes ahead although the player wanted to cancel, so its data is stored just as
        // after an accept.
        if (operation == ChallengeCancel) Friends().SetChallengeInfo(reply, type);
        return;
    case EErrorCode::FriendStartsChallenge:   // the other one was first
    case EErrorCode::ChallengetartsChallenge: // in a club
        // Two players have challenged each other at once. The other one's challenge is shown as if
        // a heartbeat had brought it, which is why it is wrapped into a list of one.
        if (operation == Challenge && reply.playerInfo)
            Friends().FriendChallengePlayer({{*reply.playerInfo, reply.timeLeft}});
        return;
    case EErrorCode::WaitChallengeResponse: // the time gets shorter once the other one sees the challenge
    case EErrorCode::ChallengeWaitResponse: // in a club
        // The countdown may only shrink. With 20 seconds left, a reply of 8 replaces it, while a
        // reply of 25 is ignored, so repeated polls can't prolong the wait.
        if (reply.timeLeft < Friends().answerLeft.Left()) Friends().answerLeft = Countdown(reply.timeLeft);
        return;
    case EErrorCode::FriendRefuseChallenge:
        Friends().refusedFor = Countdown(reply.timeLeft);
        return;
    default:
        return;
    }
}

}

// ---- friends

// Also while friends are locked: players can become friends after their first match, before that opens.
static IRequest* AskForFriends(Callback<> callback) {
    Friends().friendListKept = Countdown(kSecondsListIsKept); // also limits tries after an error
    return SendRequest<FriendListResponse>(
        Casual("FriendList"), PlayerRequest{},
        [changes = Friends().changes](const FriendListResponse& reply) {
            FriendDataKeeper& keeper = Friends();
            const bool isTooOld = keeper.changes != changes; // the player has changed something meanwhile
            // If the counter was 4 at sending and is 5 now, this list may still hold a friend who
            // has just been deleted, or lack a new one. Storing it would undo that change on the
            // screen.
            if (isTooOld) {
                AskForFriends({}); // windows hear of its answer by OnGetFriendList
                return;
            }
            if (reply.asked) keeper.asked = {reply.asked->begin(), reply.asked->end()};
            // Heartbeat compares with this value. It is stored only together with the list that
            // belongs to it, so a dropped list leaves the difference in place.
            keeper.state = reply.friendState;
            // A list that the reply leaves out stays as it was; one that is present but empty
            // clears the kept one.
            keeper.SetFriendList(reply.friendList.value_or(keeper.friendList),
                                 reply.requestFriendList.value_or(keeper.requestPlayerList),
                                 reply.maxFriendNum);
        },
        callback);
}

IRequest* FriendListRequest(Callback<> callback) {
    // Only this entry checks the lock. When it returns null, nothing is sent and the callback
    // isn't called.
    if (!UserFeatureManager::Instance().IsUnlocked(Features::Friends)) return nullptr;
    return AskForFriends(std::move(callback));
}

// Keeps nothing: the players found go to the callback alone, picked from the reply by the member
// pointer.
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
            // Counted before the code is looked at, so after a failure too. A friend list that is
            // under way then gets asked for again, whatever the server has done.
            Friends().changes++;
            const bool hasAsked = code == EErrorCode::None || code == EErrorCode::FriendRequestRepeatSend;
            // A repeated request means that the server already has one from this player, so the
            // user counts as asked in that case as well.
            if (operation == AddFriend && hasAsked) Friends().asked.insert(userId);
            if (code != EErrorCode::None || !reply) return;
            if (reply->playerInfo && operation != Delete) { // a new friend: perhaps both have asked
                Friends().AddFriend(*reply->playerInfo);
            } else if (operation == RefuseFriendRequest) { // whose reply names nobody
                Friends().RemoveRequestPlayer(userId);
            } else if (operation == Delete) {
                Friends().RemoveFriend(userId);
            }
        },
        callback);
}

// ---- challenges

static ERequestType TypeOf(game::ChallengeOperation operation) {
    using enum game::ChallengeOperation;
    // Waiting is a poll, so it gets the same type as Heartbeat.
    if (operation == ChallengeWaiting) return ERequestType::HaltByUser;
    // The other player waits for these.
    if (operation == ChallengeAccept || operation == ChallengeCancel) return ERequestType::HaltOnceReceived;
    return ERequestType::Once;
}

IRequest* ChallengeOperation(game::ChallengeOperation operation, const std::string& opponentId,
                             ChallengeType type, Callback<> callback) {
    using enum game::ChallengeOperation;
    ChallengeRequest request{.operation = operation, .opponentId = opponentId, .challengeType = type};
    // Only a rematch refers to an earlier match, so that match's uuid must still be in
    // MatchInfoKeeper when this is called.
    if (operation == ChallengeAgain) request.matchUuid = Match().matchUuid;
    Route route("Challenge", TypeOf(operation), kSecondsBetweenChallengePolls);
    // A failed poll must not end the wait for the other player; the other operations may give up.
    route.isUntiring = operation == ChallengeWaiting;
    route.isCasual = true;
    return SendRequest<ChallengeResponse>(
        route, request,
        [=](EErrorCode code, const std::optional<ChallengeResponse>& reply) {
            // Passes error codes on as well, as long as there is a body: a cancel that came too
            // late brings its match data that way.
            if (reply) TakeChallengeReply(operation, type, code, *reply);
        },
        callback);
}

// Goes by the same route as a real refusal; isAway makes the difference. The reply isn't stored.
IRequest* RefuseForNow(const std::string& challengerId, ChallengeType type, Callback<> callback) {
    ChallengeAnswer answer;
    answer.operation = game::ChallengeOperation::ChallengeRefuse;
    answer.opponentId = challengerId;
    answer.challengeType = type;
    answer.isAway = true;
    return SendRequest<ChallengeResponse>("Challenge", answer, {}, callback);
}

// ---- polls

static void TakeHeartbeat(const HeartbeatResponse& reply) {
    if (reply.challengeFriend) Friends().FriendChallengePlayer(*reply.challengeFriend);
    if (reply.challengeClub) Friends().ClubMemberChallengePlayer(*reply.challengeClub);
    UserInfoKeeper& player = Player();
    // An empty state counts as no change.
    const bool haveFriendsChanged = reply.friendState && reply.friendState != Friends().state;
    if (haveFriendsChanged) {
        // The new state isn't noted here but by the list's answer. If that fails, the next
        // heartbeat sees the same difference and asks again.
        AskForFriends({});
        InviteRefreshRequest({}); // their gifts
    }
    const bool hasSeasonBegun = reply.eloSeason && reply.eloSeason != player.eloSeason;
    // The new season isn't noted here either, so if a match holds this back, a later heartbeat can
    // still find it.
    if (hasSeasonBegun && !IsInMatch()) GetSeasonInfo({});
    const bool hasDayBegun = reply.loginDayIndex && reply.loginDayIndex != player.loginDay;
    if (hasDayBegun) {
        // Set first, so that BeginDay already runs with the new day's quests. A reply without them
        // keeps the old ones.
        player.questStatus = reply.questStatus.value_or(player.questStatus);
        player.BeginDay(reply.loginDayIndex);
    }
    player.RefreshLoginToken(reply.token);
}

IRequest* Heartbeat(Callback<> callback) {
    Route route("Heartbeat", ERequestType::HaltByUser, kSecondsBetweenHeartbeats);
    route.isUntiring = true;
    return SendRequest<HeartbeatResponse>(route, PlayerRequest{}, TakeHeartbeat, callback);
}

// Takes only the token from the reply. Challenges, friends or a new day that it may tell of are
// ignored here.
void AskWhetherSignedIn() {
    SendRequest<HeartbeatResponse>(Casual("Heartbeat"), PlayerRequest{}, [](const HeartbeatResponse& reply) {
        Player().RefreshLoginToken(reply.token);
    });
}

}
