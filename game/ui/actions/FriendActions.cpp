#include "game/ui/actions/FriendActions.h"

#include "common/records/ChallengeRecords.h"
#include "engine/text/Markup.h"
#include "game/api/ClubRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/ui/framework/PlayerName.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"

namespace game {

namespace {

bool Always() { return true; }

// After these refusals, the lists are out of date: asks for them again.
void RefreshListsAfter(EErrorCode code) {
    using enum EErrorCode;
    if (code == Unfriended || code == AlreadyFriended || code == FriendInfoQueryError)
        NetworkManager::FriendListRequest({});
    if (code == ClubPlayerExit) NetworkManager::ClubDashboardRequest({});
    if (code == FriendRequestRepeatSend) SignalMgr::Raise<EGameEvent::FriendListRefresh>();
    if (code == FriendStartsChallenge || code == ChallengetartsChallenge)
        SignalMgr::Raise<EGameEvent::FriendChallenge>(); // unfolds the banner with their challenge
}

// The other player has refused a while ago, and sees no more challenges from this one for now.
void TellOfRefusedChallenge(const std::string& name) {
    const std::string time = FormatCountdown(CountdownFormat::Short, Friends().refusedFor.Left());
    UIManager::Instance().ShowTip(LocalizeKey::Format("challenge_refused", name, time), true);
}

// For RequestFailure::answer: true if the player has been told.
bool AnswerRefusal(EErrorCode code, const std::string& name) {
    RefreshListsAfter(code);
    if (code == EErrorCode::FriendRefuseChallenge) {
        TellOfRefusedChallenge(name);
        return true;
    }
    const bool isOwnListFull = int(Friends().friendList.size()) >= Friends().maxFriendNum;
    if (code != EErrorCode::FriendReachMaxNum || isOwnListFull) return false;
    TipTerm("friend_num_max_other");
    return true;
}

RequestFailure FailureAbout(const PlayerInfo& player) {
    const std::string name = engine::EscapeMarkup(PlayerName(player));
    return {.answer = [name](EErrorCode code) { return AnswerRefusal(code, name); },
            .player = name,
            .isVital = false};
}

void Challenge(const PlayerInfo& player, ChallengeType type) {
    const auto send = [player, type](auto reply) {
        return NetworkManager::ChallengeOperation(ChallengeOperation::Challenge, player.userId, type,
                                                  std::move(reply));
    };
    const auto wait = [player, type] {
        Friends().SetChallengeFriend(player);
        Friends().SetChallengeType(type);
        UIManager::Instance().ShowPopupWindow(EWindow::ChallengeWait);
    };
    SendWithRetry(Always, send, wait, FailureAbout(player));
}

}

void OperateFriend(FriendOperation operation, const std::string& userId) {
    const auto send = [=](auto reply) {
        return NetworkManager::FriendOperation(operation, userId, std::move(reply));
    };
    const auto tell = [=] {
        if (operation == FriendOperation::AddFriend) // they are friends at once if both have asked
            TipTerm(Friends().IsFriend(userId) ? "friend_new" : "friend_request_sended");
        if (operation == FriendOperation::Delete) TipTerm("friend_deleted");
        SignalMgr::Raise<EGameEvent::FriendListRefresh>();
    };
    RequestFailure failure = FailureAbout({});
    if (operation == FriendOperation::AcceptFriendRequest)
        failure.answer = [usual = failure.answer](EErrorCode code) {
            if (code != EErrorCode::FriendInfoQueryError) return usual(code);
            RefreshListsAfter(code);
            TipTerm("friend_request_over"); // the other player exists, but has taken the request back
            return true;
        };
    SendWithRetry(Always, send, tell, std::move(failure));
}

void ChallengeFriend(const PlayerInfo& player) { Challenge(player, ChallengeType::Friend); }
void ChallengeClubMember(const PlayerInfo& player) { Challenge(player, ChallengeType::Club); }

}
