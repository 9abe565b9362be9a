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
    if (isOfOther) return "club_player_waits";                                       // names no time
    return HasBeenRemoved() ? "club_removed_time" : "club_quit_time";
}

// What most answers mean. Nobody reads those that aren't listed, such as steps of a match.
namespace UsualTerms {
using enum EErrorCode;
constexpr std::pair<EErrorCode, const char*> kAll[] = {
    {ServerInnerError, "server_trouble"},
    {ConfigChanged, "config_version_change"},
    {VersionError, "match_erro_popup"},

    {MatchFailed, "match_failed"},
    {TournamentNotExist, "result_cup_over"},
    {TourWatchAdRepeat, "already_received"},
    {RepeatGetReward, "already_received"},
    {RepeatAward, "already_received"},
    {ClubAwardRepeat, "already_received"},
    {ItemLocked, "featureLocked"},
    {BuyCountLimited, "purchase_exhausted"},
    {CountOver, "purchase_exhausted"},
    {PlayCountLimited, "challenges_exhausted"},
    {OpponentDisconnected, "opponent_disconected"},
    {PlayerDisconnected, "connection_disconnect_lose"},
    {MatchOver, "match_end"},
    {FreeCardCountOver, "card_count_over"},
    {OpenCardCntNone, "card_none_left"},

    {LackUpgradeMaterial, "lack_of_material"},
    {EquipMaxGrade, "equip_max"},
    {EquipMaxLevel, "equip_max"},
    {EquipLevelNotMax, "equip_level_not_max"},
    {EquipNotFound, "equip_gone"},
    {FragmentNotEnough, "not_enough_pieces"},
    {ProductNotFound, "offer_over"},
    {BuyCurrencyTypeError, "offer_over"},
    {OrderAlreadyVerified, "subscription_repeat"},
    {RepeatRestore, "subscription_repeat"},
    {OrderVerifyFailed, "order_verify_failed"},
    {ChestAdCD, "not_ready_yet"},
    {WheelAdCd, "not_ready_yet"},
    {GetBonusRewardError, "not_ready_yet"},
    {CoinNotEnough, "coin_not_enough"},
    {CashNotEnough, "cash_not_enough"},
    {LevelNotEnough, "token_locked"},
    {TokenNotBuy, "token_not_purchased"},
    {WheelUuidError, "wheel_changed"},
    {SubscriptionEnd, "subscription_expired"},
    {AchievementNotFinish, "achievement_not_reached"},
    {ActivityOver, "activity_finished"},
    {ActivityAbort, "activity_closed_abnormally"},

    {FriendRequestRepeatSend, "repeat_request_sended"},
    {AlreadyFriended, "already_friend"},
    {FriendReachMaxNum, "friend_num_max"},
    {FriendInfoQueryError, "player_dont_exist"},
    {Unfriended, "friend_gone"},
    {RepeatInvite, "friend_repeat_send"},
    {InviteCntOver, "friend_gift_runout"},
    {AwardCntOver, "friend_get_runout"},
    {InviteNoReceive, "friend_not_get"},
    {InviteCodeUsed, "friend_invite_code_used"},
    {InviteCodeNoExist, "friend_invite_null"},
    {InviteCodeSelf, "friend_own_invitation"},
    {InviteCntObtain, "friend_no_invite_reward"},

    {FriendOffline, "friend_offline"},
    {ChallengeOffline, "club_player_offline"},
    {ClubPlayerOffLine, "club_player_offline"},
    {FriendBusy, "friend_busy"},
    {ChallengeBusy, "club_player_busy"},
    {FriendRefuseChallenge, "sorry_im_busy"},
    {ChallengeExpired, "challenge_expired"},
    {WaitChallengeExpired, "challenge_expired"},

    {ClubNameRepeat, "club_duplicate_name"},
    {ClubPlayerJoined, "club_player_joined"},
    {ClubPlayerNoJoin, "club_player_not_join"},
    {ClubNoPermission, "club_cannot_manage"},
    {ClubRankNotEnough, "club_ladder_score_unreach"},
    {ClubLeaderAudit, "club_wait_review"},
    {ClubPlayerJoinedOther, "club_player_in_other"},
    {ClubPlayerExit, "club_player_left"},
    {ClubPlayerNoLeader, "club_not_president"},
    {ClubManageLimit, "club_administrator_full"},
    {ClubNoApplyData, "club_message_processed"},
    {ClubChallengeInvited, "club_invitation_sent"},
    {ClubApplyProcess, "club_join_process_hint"},
    {ClubMemberFull, "club_full"},
    {ClubBoxNotOpen, "club_no_chest"},
    {ClubNotExit, "club_null"},
    {ClubCantGetAward, "club_unclaimable"},
    {ClubJoinReaptCD, "club_verify_cd"},
};
}

const char* UsualTermOf(EErrorCode code) {
    for (const auto& [known, term] : UsualTerms::kAll)
        if (known == code) return term;
    return "request_refused";
}

// The key of the text. With `hasName`, it may be one that names a player.
const char* TermOf(EErrorCode code, bool hasName, ESent sent) {
    using enum EErrorCode;
    if (sent == ESent::Result && (code == PlayCountLimited || code == LevelNotEnough))
        return "result_refused";
    const bool isFinal = code == OrderVerifyFailed || code == OrderAlreadyVerified || code == ConfigChanged;
    if (sent == ESent::Payment && !isFinal) return "purchase_waits";
    if (sent == ESent::Deed && IsUnheard(code)) return "not_done";
    if (IsFailure(code) && code != ServerInnerError) // no line leads to the game's own server
        return OwnServer::isUsed ? "request_timeout" : "networkerror_try_later";
    if (code == FriendStartsChallenge || code == ChallengetartsChallenge)
        return hasName ? "friend_start_challenge" : "friend_challenges_you";
    if (code == ChallengeCancel) return hasName ? "friend_cancel_challenge" : "club_challenge_cancel";
    return code == ClubJoinCD ? TermOfWait() : UsualTermOf(code);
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

// Tries to write as much as must be free: nothing else tells that a user's share is used up, or that the disk
// can only be read.
std::error_code WhyNothingIsWritten() {
    const std::filesystem::path file = engine::Assets::WritableFolder() / "space";
    std::error_code why, ignored;
    engine::WriteFile(file, std::string(kLeastSpace, '.'), engine::Sync::Later, &why);
    std::filesystem::remove(file, ignored);
    return why;
}

// Empty if nothing is known to be wrong with it, or if another one is used. What causes others comes first.
std::optional<std::string> TroubleOfOwnServer(EErrorCode code) {
    using OwnServer::Trouble, OwnServer::trouble;
    const bool hasNotStarted = trouble != Trouble::None;
    if (!OwnServer::isUsed || (!hasNotStarted && !IsFailure(code))) return {};
    if (trouble == Trouble::Package)
        return LocalizeKey::Format("package_damaged", engine::Assets::PackageFolder().string());
    const std::error_code fault = WhyNothingIsWritten();
    if (IsDiskFull() || engine::IsDiskFull(fault)) return LocalizeKey::Get("disk_full_server");
    if (trouble == Trouble::Unreadable)
        return LocalizeKey::Format("own_server_unreadable", OwnServer::unreadable);
    if (trouble == Trouble::NoLocks)
        return LocalizeKey::Format("own_server_unlocked", engine::Assets::WritableFolder().string());
    if (hasNotStarted || fault) {
        const bool isInUse = trouble == Trouble::InUse;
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
    return LocalizeKey::Format(TermOf(code, !player.empty(), sent), ValueFor(code, player));
}

void TipTrouble(EErrorCode code) { Tip(TroubleText(code)); }

}
