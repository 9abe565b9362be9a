// The status of every reply of both servers: None, or why a request was refused. The numbers are sent, and
// games show the player a text for each.
//
// Some are no refusals. While it is WaitingResult, MatchSearching, WaitEvaluating, ThrowDataNotReceived,
// MatchResultNotFinish, WaitChallengeResponse or ChallengeWaitResponse, games ask again. ConfigChanged lets
// them load the server's tables, and NetworkError sign in anew. ClubJoinCD is a pause before joining any
// club, ClubJoinReaptCD one before asking the same club again.
#pragma once
#include <string>

namespace game {

// clang-format off
#define GAME_ERROR_CODES(X) \
    X(None, 0) X(Unknow, 1) X(WaitingResult, 2) X(ConfigChanged, 3) X(VersionError, 4) \
    X(MatchSearching, 101) X(TournamentNotExist, 103) X(MatchFailed, 104) X(TourWatchAdRepeat, 105) \
    X(LeaveMatchFailed, 106) X(BuyCountLimited, 108) X(PlayCountLimited, 109) X(ItemLocked, 110) \
    X(MatchResultNotFinish, 201) X(WaitEvaluating, 202) X(ThrowDataNotReceived, 203) \
    X(OpenCardCntNone, 206) X(OpponentDisconnected, 208) X(PlayerDisconnected, 210) X(MatchOver, 211) \
    X(FreeCardCountOver, 212) X(NetworkError, 400) X(DeserializeFailed, 401) X(DecryptFailed, 402) \
    X(RequestTimeout, 403) X(ServerInnerError, 500) X(NullResponseData, 501) X(LackUpgradeMaterial, 604) \
    X(EquipMaxGrade, 607) X(EquipLevelNotMax, 608) X(EquipMaxLevel, 609) X(EquipNotFound, 610) \
    X(ProductNotFound, 651) X(OrderAlreadyVerified, 652) X(OrderVerifyFailed, 653) \
    X(BuyCurrencyTypeError, 655) X(ChestAdCD, 656) X(CountOver, 657) X(CoinNotEnough, 701) \
    X(CashNotEnough, 702) X(FragmentNotEnough, 703) X(LevelNotEnough, 705) X(TokenNotBuy, 706) \
    X(FriendRequestRepeatSend, 801) X(AlreadyFriended, 802) X(ChallengeCancel, 805) \
    X(ChallengeExpired, 806) X(FriendStartsChallenge, 807) X(FriendOffline, 808) \
    X(FriendRefuseChallenge, 809) X(WaitChallengeExpired, 810) X(FriendInfoQueryError, 811) \
    X(WaitChallengeResponse, 812) X(FriendBusy, 813) X(FriendAcceptCancelFailed, 814) \
    X(FriendReachMaxNum, 815) X(Unfriended, 816) X(RepeatInvite, 817) X(RepeatAward, 818) \
    X(InviteCntOver, 819) X(AwardCntOver, 820) X(InviteNoReceive, 821) X(InviteCodeUsed, 822) \
    X(InviteCntObtain, 823) X(InviteCodeNoExist, 824) X(InviteCodeSelf, 825) X(WheelUuidError, 901) \
    X(WheelAdCd, 902) X(SubscriptionEnd, 903) X(RepeatRestore, 904) X(GetBonusRewardError, 1001) \
    X(AchievementNotFinish, 1101) X(RepeatGetReward, 1102) X(ActivityOver, 1201) X(ActivityAbort, 1202) \
    X(ClubNameRepeat, 1301) X(ClubPlayerJoined, 1302) X(ClubPlayerNoJoin, 1303) X(ClubNoPermission, 1304) \
    X(ClubRankNotEnough, 1305) X(ClubLeaderAudit, 1306) X(ClubPlayerJoinedOther, 1307) \
    X(ClubPlayerExit, 1308) X(ClubPlayerNoLeader, 1309) X(ClubManageLimit, 1310) X(ClubNoApplyData, 1311) \
    X(ClubPlayerOffLine, 1312) X(ClubChallengeInvited, 1313) X(ClubApplyProcess, 1314) \
    X(ClubMemberFull, 1315) X(ClubBoxNotOpen, 1317) X(ClubNotExit, 1318) X(ClubAwardRepeat, 1319) \
    X(ClubCantGetAward, 1320) X(ClubJoinCD, 1321) X(ClubJoinReaptCD, 1322) X(ChallengetartsChallenge, 2007) \
    X(ChallengeOffline, 2008) X(ChallengeWaitResponse, 2012) X(ChallengeBusy, 2013)
// clang-format on

enum class EErrorCode {
#define GAME_ERROR_CODE(name, value) name = value,
    GAME_ERROR_CODES(GAME_ERROR_CODE)
#undef GAME_ERROR_CODE
};

std::string NameOf(EErrorCode code); // such as "CoinNotEnough"; the number of a code that isn't listed

}
