#include "game/ui/actions/FriendActions.h"

#include "common/records/ChallengeRecords.h"
#include "engine/text/Markup.h"
#include "game/api/ClubRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/core/service/Module.h"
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

// The lists don't tell how things are now.
void LookAgainAfter(EErrorCode code) {
    using enum EErrorCode;
    if (code == Unfriended || code == AlreadyFriended || code == FriendInfoQueryError)
        NetworkManager::FriendListRequest({});
    if (code == ClubPlayerExit) NetworkManager::ClubDashboardRequest({});
    if (code == FriendRequestRepeatSend) SignalMgr::Raise<EGameEvent::FriendListRefresh>();
    if (code == FriendStartsChallenge || code == ChallengetartsChallenge) // whose banner may be folded up
        SignalMgr::Raise<EGameEvent::FriendChallenge>();
}

RequestFailure Told(const PlayerInfo& player = {}) {
    return {.answer =
                [name = engine::EscapeMarkup(PlayerName(player))](EErrorCode code) {
                    LookAgainAfter(code);
                    if (code == EErrorCode::FriendRefuseChallenge) { // a while ago; they see nothing now
                        const double left = Friends().refusedFor.Left();
                        const std::string time = FormatCountdown(CountdownFormat::Short, left);
                        UIManager::Instance().ShowTip(LocalizeKey::Format("challenge_refused", name, time),
                                                      true);
                        return true;
                    }
                    const bool isOwnFull = int(Friends().friendList.size()) >= Friends().maxFriendNum;
                    if (code != EErrorCode::FriendReachMaxNum || isOwnFull) return false;
                    TipTerm("friend_num_max_other");
                    return true;
                },
            .player = engine::EscapeMarkup(PlayerName(player)),
            .isVital = false};
}

void Challenge(const PlayerInfo& player, ChallengeType type) {
    SendWithRetry(
        Always,
        [player, type](auto reply) {
            return NetworkManager::ChallengeOperation(ChallengeOperation::Challenge, player.userId, type,
                                                      std::move(reply));
        },
        [player, type] {
            Friends().SetChallengeFriend(player);
            Friends().SetChallengeType(type);
            UIManager::Instance().ShowPopupWindow(EWindow::ChallengeWait);
        },
        Told(player));
}

}

void OperateFriend(FriendOperation operation, const std::string& userId) {
    RequestFailure failure = Told();
    if (operation == FriendOperation::AcceptFriendRequest)
        failure.answer = [told = failure.answer](EErrorCode code) {
            if (code != EErrorCode::FriendInfoQueryError) return told(code);
            LookAgainAfter(code);
            TipTerm("friend_request_over"); // the player is there, but asks no more
            return true;
        };
    SendWithRetry(
        Always,
        [=](auto reply) { return NetworkManager::FriendOperation(operation, userId, std::move(reply)); },
        [=] {
            if (operation == FriendOperation::AddFriend) // both have asked, or only the player
                TipTerm(Friends().IsFriend(userId) ? "friend_new" : "friend_request_sended");
            if (operation == FriendOperation::Delete) TipTerm("friend_deleted");
            SignalMgr::Raise<EGameEvent::FriendListRefresh>();
        },
        std::move(failure));
}

void ChallengeFriend(const PlayerInfo& player) { Challenge(player, ChallengeType::Friend); }
void ChallengeClubMember(const PlayerInfo& player) { Challenge(player, ChallengeType::Club); }

}
