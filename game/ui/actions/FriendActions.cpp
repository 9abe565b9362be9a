#include "game/ui/actions/FriendActions.h"

#include "common/records/ChallengeRecords.h"
#include "engine/text/Markup.h"
#include "game/api/ClubRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {

struct Notice {
    EErrorCode code;
    const char* term;
};

bool Always() { return true; }

// The lists don't tell how things are now.
void LookAgainAfter(EErrorCode code) {
    using enum EErrorCode;
    if (code == Unfriended || code == AlreadyFriended || code == FriendInfoQueryError)
        NetworkManager::FriendListRequest({});
    if (code == ClubPlayerExit) NetworkManager::ClubDashboardRequest({});
}

template <std::size_t n> RequestFailure ToldBy(const Notice (&notices)[n], const std::string& player = {}) {
    return {.answer =
                [&notices, player](EErrorCode code) {
                    const auto notice = std::ranges::find(notices, code, &Notice::code);
                    if (notice == std::end(notices)) return false;
                    TipTerm(notice->term, player);
                    LookAgainAfter(code);
                    return true;
                },
            .asks = false};
}

void Challenge(const PlayerInfo& player, ChallengeType type, RequestFailure failure) {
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
        std::move(failure));
}

}

void OperateFriend(FriendOperation operation, const std::string& userId) {
    using enum EErrorCode;
    static constexpr Notice kNotices[] = {{FriendRequestRepeatSend, "repeat_request_sended"},
                                          {AlreadyFriended, "already_friend"},
                                          {FriendReachMaxNum, "friend_num_max"},
                                          {FriendInfoQueryError, "player_dont_exist"}};
    if (operation == FriendOperation::AddFriend && Friends().IsRequestPlayer(userId))
        operation = FriendOperation::AcceptFriendRequest;
    SendWithRetry(
        Always,
        [=](auto reply) { return NetworkManager::FriendOperation(operation, userId, std::move(reply)); },
        [=] {
            if (operation == FriendOperation::AddFriend) // both have asked, or only the player
                TipTerm(Friends().IsFriend(userId) ? "friend_new" : "friend_request_sended");
            if (operation == FriendOperation::Delete) TipTerm("friend_deleted");
            SignalMgr::Raise<EGameEvent::FriendListRefresh>();
        },
        ToldBy(kNotices));
}

void ChallengeFriend(const PlayerInfo& player) {
    using enum EErrorCode;
    static constexpr Notice kNotices[] = {{VersionError, "match_erro_popup"},
                                          {FriendStartsChallenge, "friend_start_challenge"},
                                          {FriendOffline, "friend_offline"},
                                          {Unfriended, "friend_offline"},
                                          {FriendBusy, "friend_busy"}};
    Challenge(player, ChallengeType::Friend, ToldBy(kNotices, engine::EscapeMarkup(player.GetDisplayName())));
}

void ChallengeClubMember(const PlayerInfo& player) {
    using enum EErrorCode;
    static constexpr Notice kNotices[] = {{VersionError, "match_erro_popup"},
                                          {Unfriended, "club_player_offline"},
                                          {ClubPlayerExit, "club_player_left"},
                                          {ChallengeOffline, "club_player_offline"},
                                          {ChallengetartsChallenge, "club_invitation_sent"},
                                          {ChallengeBusy, "club_player_busy"}};
    Challenge(player, ChallengeType::Club, ToldBy(kNotices));
}

}
