#include "game/ui/framework/TroubleText.h"

#include "common/rules/Limits.h"
#include "common/tables/RewardTables.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/ClubManager.h"
#include "game/net/OwnServer.h"
#include "game/net/Session.h"
#include "game/ui/framework/UIManager.h"

#include <filesystem>

namespace game::GameUtil {

namespace {

// Nobody knows whether the server has got the request.
bool IsUnheard(EErrorCode code) {
    return code == EErrorCode::NetworkError || code == EErrorCode::RequestTimeout;
}

// After leaving a club, players can't join any for a while; after they were removed, only that one: then
// their own wait is over, though the server refuses. It speaks of clubs only after the sign-in.
bool HasBeenRemoved() { return Module<ClubManager>::Instance()->RejoinCD.IsOver(); }

const char* TermOfWait() {
    const bool isOfOther = Module<ClubManager>::Instance()->CurClubInfo.has_value(); // a manager has asked
    if (isOfOther) return "club_player_waits";
    return HasBeenRemoved() ? "club_removed_time" : "club_quit_time";
}

constexpr const char* kLineIsPoor = "networkerror_try_later";

// The key of the text. With `hasName`, it may be one that names a player.
const char* TermOf(EErrorCode code, bool hasName, ESent sent) {
    using enum EErrorCode;
    if (sent == ESent::Result && (code == PlayCountLimited || code == LevelNotEnough))
        return "result_refused";
    const bool isFinal = code == OrderVerifyFailed || code == OrderAlreadyVerified || code == ConfigChanged;
    if (sent == ESent::Payment && !isFinal) return "purchase_waits";
    if (sent == ESent::Deed && IsUnheard(code)) return "not_done";
    switch (code) {
    case NetworkError:
    case DeserializeFailed:
    case DecryptFailed:
    case RequestTimeout:
    case NullResponseData:
        return kLineIsPoor;
    case ServerInnerError:
        return "server_trouble";
    case ConfigChanged:
        return "config_version_change";
    case VersionError:
        return "match_erro_popup";

    case MatchFailed:
        return "match_failed";
    case TournamentNotExist:
        return "result_cup_over";
    case TourWatchAdRepeat:
    case RepeatGetReward:
    case RepeatAward:
    case ClubAwardRepeat:
        return "already_received";
    case ItemLocked:
        return "featureLocked";
    case BuyCountLimited:
    case CountOver:
        return "purchase_exhausted";
    case PlayCountLimited:
        return "challenges_exhausted";
    case OpponentDisconnected:
        return "opponent_disconected";
    case PlayerDisconnected:
        return "connection_disconnect_lose";
    case MatchOver:
        return "match_end";
    case FreeCardCountOver:
        return "card_count_over";
    case OpenCardCntNone:
        return "card_none_left";

    case LackUpgradeMaterial:
        return "lack_of_material";
    case EquipMaxGrade:
    case EquipMaxLevel:
        return "equip_max";
    case EquipLevelNotMax:
        return "equip_level_not_max";
    case EquipNotFound:
        return "equip_gone";
    case FragmentNotEnough:
        return "not_enough_pieces";
    case ProductNotFound:
    case BuyCurrencyTypeError:
        return "offer_over";
    case OrderAlreadyVerified:
    case RepeatRestore:
        return "subscription_repeat";
    case OrderVerifyFailed:
        return "order_verify_failed";
    case ChestAdCD:
    case WheelAdCd:
    case GetBonusRewardError:
        return "not_ready_yet";
    case CoinNotEnough:
        return "coin_not_enough";
    case CashNotEnough:
        return "cash_not_enough";
    case LevelNotEnough:
        return "token_locked";
    case TokenNotBuy:
        return "token_not_purchased";
    case WheelUuidError:
        return "wheel_changed";
    case SubscriptionEnd:
        return "subscription_expired";
    case AchievementNotFinish:
        return "achievement_not_reached";
    case ActivityOver:
        return "activity_finished";
    case ActivityAbort:
        return "activity_closed_abnormally";

    case FriendRequestRepeatSend:
        return "repeat_request_sended";
    case AlreadyFriended:
        return "already_friend";
    case FriendReachMaxNum:
        return "friend_num_max";
    case FriendInfoQueryError:
        return "player_dont_exist";
    case Unfriended:
        return "friend_gone";
    case RepeatInvite:
        return "friend_repeat_send";
    case InviteCntOver:
        return "friend_gift_runout";
    case AwardCntOver:
        return "friend_get_runout";
    case InviteNoReceive:
        return "friend_not_get";
    case InviteCodeUsed:
        return "friend_invite_code_used";
    case InviteCodeNoExist:
        return "friend_invite_null";
    case InviteCodeSelf:
        return "friend_own_invitation";
    case InviteCntObtain:
        return "friend_no_invite_reward";

    case FriendStartsChallenge:
    case ChallengetartsChallenge:
        return hasName ? "friend_start_challenge" : "friend_challenges_you";
    case FriendOffline:
        return "friend_offline";
    case ChallengeOffline:
    case ClubPlayerOffLine:
        return "club_player_offline";
    case FriendBusy:
        return "friend_busy";
    case ChallengeBusy:
        return "club_player_busy";
    case FriendRefuseChallenge:
        return "sorry_im_busy";
    case ChallengeCancel:
        return hasName ? "friend_cancel_challenge" : "club_challenge_cancel";
    case ChallengeExpired:
    case WaitChallengeExpired:
        return "challenge_expired";

    case ClubNameRepeat:
        return "club_duplicate_name";
    case ClubPlayerJoined:
        return "club_player_joined";
    case ClubPlayerNoJoin:
        return "club_player_not_join";
    case ClubNoPermission:
        return "club_cannot_manage";
    case ClubRankNotEnough:
        return "club_ladder_score_unreach";
    case ClubLeaderAudit:
        return "club_wait_review";
    case ClubPlayerJoinedOther:
        return "club_player_in_other";
    case ClubPlayerExit:
        return "club_player_left";
    case ClubPlayerNoLeader:
        return "club_not_president";
    case ClubManageLimit:
        return "club_administrator_full";
    case ClubNoApplyData:
        return "club_message_processed";
    case ClubChallengeInvited:
        return "club_invitation_sent";
    case ClubApplyProcess:
        return "club_join_process_hint";
    case ClubMemberFull:
        return "club_full";
    case ClubBoxNotOpen:
        return "club_no_chest";
    case ClubNotExit:
        return "club_null";
    case ClubCantGetAward:
        return "club_unclaimable";
    case ClubJoinCD:
        return TermOfWait();
    case ClubJoinReaptCD:
        return "club_verify_cd";

    case None: // steps of a match and other answers that nobody reads
    case Unknow:
    case WaitingResult:
    case MatchSearching:
    case LeaveMatchFailed:
    case MatchResultNotFinish:
    case WaitEvaluating:
    case ThrowDataNotReceived:
    case WaitChallengeResponse:
    case ChallengeWaitResponse:
    case FriendAcceptCancelFailed:
        break;
    }
    return "request_refused";
}

// What {0} stands for in the text: a time, or the player.
std::string ValueFor(EErrorCode code, const std::string& player) {
    constexpr int kHour = 3600, kMinute = 60;
    if (code != EErrorCode::ClubJoinCD && code != EErrorCode::ClubJoinReaptCD) return player;
    const auto tables = Module<GameDataHub>::Instance(); // not before sign-in
    const ClubConfigData* club = tables ? tables->ClubConfig() : nullptr;
    if (!club) return {};
    const auto begun = [](int seconds, int unit) { return std::to_string((seconds + unit - 1) / unit); };
    if (code == EErrorCode::ClubJoinReaptCD) return begun(club->verifyCD, kMinute);
    return HasBeenRemoved() ? std::to_string(kRemovedHours) : begun(club->exitClubCD, kHour);
}

// ---- the server that runs on the player's own machine

constexpr std::uintmax_t kLeastSpace = 1 << 20; // bytes

// Tries to write as much as must be free. Nothing else tells that a user's share of the disk is used up, or
// that the disk can only be read since a fault.
std::error_code WhyNothingIsWritten() {
    const std::filesystem::path file = engine::Assets::WritableFolder() / "space";
    std::error_code why, ignored;
    engine::WriteFile(file, std::string(kLeastSpace, '.'), engine::Sync::Later, &why);
    std::filesystem::remove(file, ignored);
    return why;
}

// Empty if nothing is known to be wrong with it, or if the game uses another server.
std::optional<std::string> TroubleOfOwnServer(EErrorCode code) {
    using OwnServer::Trouble;
    const bool hasNotStarted = OwnServer::trouble != Trouble::None;
    if (!OwnServer::isUsed || (!hasNotStarted && !IsFailure(code))) return {};
    if (OwnServer::trouble == Trouble::Package)
        return LocalizeKey::Format("package_damaged", engine::Assets::PackageFolder().string());
    const std::error_code fault = WhyNothingIsWritten();
    if (IsDiskFull() || engine::IsDiskFull(fault)) return LocalizeKey::Get("disk_full_server");
    if (OwnServer::trouble == Trouble::Unreadable)
        return LocalizeKey::Format("own_server_unreadable", OwnServer::unreadable);
    if (OwnServer::trouble == Trouble::NoLocks)
        return LocalizeKey::Format("own_server_unlocked", engine::Assets::WritableFolder().string());
    if (hasNotStarted || fault) {
        const bool isInUse = OwnServer::trouble == Trouble::InUse;
        return LocalizeKey::Format(isInUse ? "own_server_in_use" : "own_server_stuck",
                                   (engine::Assets::WritableFolder() / "server").string());
    }
    if (code == EErrorCode::ServerInnerError) return LocalizeKey::Get("own_server_trouble");
    return {};
}

}

bool IsFailure(EErrorCode code) {
    using enum EErrorCode;
    return IsUnheard(code) || code == DeserializeFailed || code == DecryptFailed ||
           code == ServerInnerError || code == NullResponseData;
}

bool IsDiskFull() {
    std::error_code error;
    const auto space = std::filesystem::space(engine::Assets::WritableFolder(), error);
    return !error && space.available < kLeastSpace;
}

std::string TroubleText(EErrorCode code, const std::string& player, ESent sent) {
    if (sent != ESent::Payment) {
        if (const auto trouble = TroubleOfOwnServer(code)) return *trouble;
        const bool isStranger = Session::hasOtherKey && !Session::named.empty(); // at the server's address
        if (IsUnheard(code) && isStranger)
            return LocalizeKey::Format("server_other_key", engine::PinnedUrl(Session::named).url);
    }
    const std::string term = TermOf(code, !player.empty(), sent);
    if (OwnServer::isUsed && term == kLineIsPoor)
        return LocalizeKey::requestTimeout(); // there is no line to speak of
    return LocalizeKey::Format(term, ValueFor(code, player));
}

void TipTrouble(EErrorCode code) { UIManager::Instance().ShowTip(TroubleText(code), true); }

}
