// The signals by which parts of the game tell each other what has happened, each with what it carries.
// Pointers and references among that are only valid during the call. SignalMgr raises them. Their numbers and
// names stay, also of misspelt ones and of those that nobody raises: add new ones at the end.
//
// Some look alike:
//     EquipmentUpdate     balls or pins have changed, or are used or no longer
//     ChangeBall          the window about one ball closes
//     ChangeEquipBall     the player wants to use this ball
//     SyncMailList        the letters have come anew
//     UpdateMail          the window with one letter closes; UpdateMailDot: the one with all
//     OnGetFriendList     the friends have come anew
//     FriendListRefresh   the player has changed something about them
#pragma once
#include "engine/base/Entity.h"

#include <string>
#include <vector>

namespace engine {
class RectTransform;
}

namespace game {

class BowlingBall;
class BowlingScoreKeeper;
class TokenSingleAwardItem;
struct EquipItem;
struct LevelConfig;
struct WebAdjustResponse;
enum class CurrencyType;
enum class EErrorCode;
enum class EModeType;
enum class EmojiPlayerType;
enum class EPlayer;

// clang-format off
#define GAME_SIGNALS(SIGNAL) \
    SIGNAL(SceneInitialized) \
    SIGNAL(SwitchToBackground) \
    SIGNAL(SwitchToGame) \
    SIGNAL(LoginSuccess) \
    SIGNAL(EquipmentUpdate) \
    SIGNAL(ChangeBall) \
    SIGNAL(WheelSpinFinish) \
    SIGNAL(RefreshShopInfo) \
    SIGNAL(PlayerRoundEnter, EPlayer player) \
    SIGNAL(CheckThrowScore) \
    SIGNAL(CoinChanged, bool instant) \
    SIGNAL(CashChanged, bool instant) \
    SIGNAL(SyncMailList) \
    SIGNAL(GoToShopCurrencyPage, CurrencyType) \
    SIGNAL(RoundScored, const BowlingScoreKeeper*, int round) \
    SIGNAL(ChooseMainMode, EModeType) \
    SIGNAL(ChooseLevelNode, const LevelConfig*) \
    SIGNAL(TestPlayDataThrow) \
    SIGNAL(TestPlayDataUpdated) \
    SIGNAL(FriendListRefresh) \
    SIGNAL(FriendChallenge) \
    SIGNAL(EnterMainLobby) \
    SIGNAL(LeaveMainLobby) \
    SIGNAL(SoloToMap) \
    SIGNAL(HideBottom) \
    SIGNAL(ShowBottom) \
    SIGNAL(OnBuyPinDuration) \
    SIGNAL(OnObtainMaterial) \
    SIGNAL(OnChangeNation) \
    SIGNAL(OnChangeAvatar) \
    SIGNAL(UpdateAchievement) \
    SIGNAL(UpdateMailDot) \
    SIGNAL(ChangeTopBarInteractable, bool) \
    SIGNAL(UpdateMail) \
    SIGNAL(UpdateFreeRewardInfo) \
    SIGNAL(UpdateBonusDot) \
    SIGNAL(UpdateWheelDot) \
    SIGNAL(OnGetFriendList) \
    SIGNAL(OnNewEquipmentViewed) \
    SIGNAL(OnGetNewEquipment) \
    SIGNAL(OnGetPlayerFacebookAvatar) \
    SIGNAL(OnBallLevelUp) \
    SIGNAL(OnBallChangePos, int step /* of exchanging two balls: 0 it begins, 1 the first is chosen */) \
    SIGNAL(OnClickLink, std::string id) \
    SIGNAL(GuidePVP) \
    SIGNAL(GuideOpenFreeChest) \
    SIGNAL(OnClickGuideMask) \
    SIGNAL(OnGetShopInfo) \
    SIGNAL(OnSyncData) \
    SIGNAL(LicenseAgree) \
    SIGNAL(LoadResourceLength, float megabytes) \
    SIGNAL(OnCloseBonus, bool sevenRewarded) \
    SIGNAL(EnterLobbyPage) \
    SIGNAL(EnableHold, bool) \
    SIGNAL(OnTutorialSevenDayAnimFinish) \
    SIGNAL(GuidePinToggle) \
    SIGNAL(GuideShopChest) \
    SIGNAL(ShopPackageChanged) \
    SIGNAL(DisplayPackagePopup) \
    SIGNAL(PackageAnimation, engine::Handle<engine::RectTransform> package) \
    SIGNAL(SevenDayCardAnimation, engine::Handle<engine::RectTransform> card) \
    SIGNAL(ChangeEquip) \
    SIGNAL(ChangeLanguage) \
    SIGNAL(OnSetting) \
    SIGNAL(OnMapClicked, int scene) \
    SIGNAL(MatchChangeEquipShow) \
    SIGNAL(MatchChangeEquipHide) \
    SIGNAL(GetSevenDayReward, bool isWatchAd) \
    SIGNAL(ClickSevenRewardItem) \
    SIGNAL(ShopDotPackageChanged) \
    SIGNAL(WatchAdSuccess) \
    SIGNAL(OnCloseSettingPop) \
    SIGNAL(OnWndClose) \
    SIGNAL(OnWndOpen) \
    SIGNAL(GiftBagTimeRefesh) \
    SIGNAL(TokenRefresh) \
    SIGNAL(SubscriptionSyncData) \
    SIGNAL(SubscriptionQuery) \
    SIGNAL(TokenGuide) \
    SIGNAL(OnCloseOpenBox) \
    SIGNAL(BoxRefreshCount) \
    SIGNAL(LeaveLuckyReward) \
    SIGNAL(ChangeEquipBall, EquipItem) \
    SIGNAL(ExchangeEquipBall) \
    SIGNAL(ChooseBallClick, int ball) \
    SIGNAL(ChooseBallComplete) \
    SIGNAL(ChooseBallEnter, std::vector<EquipItem>, std::vector<BowlingBall*>) \
    SIGNAL(ChooseBallConfirm) \
    SIGNAL(ChooseBallLate) \
    SIGNAL(WebMatchSuccess, EErrorCode) \
    SIGNAL(WebPrepareAdjust, const WebAdjustResponse&) \
    SIGNAL(TriggerBattleChangeBtn, bool on) \
    SIGNAL(ShowPausePanel) \
    SIGNAL(EmojiCallBack, int id, EmojiPlayerType) \
    SIGNAL(TriggerChatBtn, bool on) \
    SIGNAL(ResetBowlingBall) \
    SIGNAL(DisplayPopupMask, bool show) \
    SIGNAL(OnTouchEnd) \
    SIGNAL(AutoArchiveGetReward, int id, int value) \
    SIGNAL(AntiLoginSuccess) \
    SIGNAL(AnitLoginFail) \
    SIGNAL(AntiRefreshPreice) \
    SIGNAL(AntiRefreshTime, int secondsLeft, int secondsLeftToday) \
    SIGNAL(ActivityRefresh) \
    SIGNAL(ActivityTimer) \
    SIGNAL(ActivityFindAward, const TokenSingleAwardItem&) \
    SIGNAL(OnEquipSceneLoad) \
    SIGNAL(OnPopGiftBag) \
    SIGNAL(OnCloseGiftBag, int index) \
    SIGNAL(OnActiveClicked) \
    SIGNAL(RefreshLimitDot) \
    SIGNAL(SyncChatList) \
    SIGNAL(ClubDataRefresh) \
    SIGNAL(ClubChangeIcon, int id) \
    SIGNAL(InviteRefresh) \
    SIGNAL(ON_COIN_ANIM_FIRST_REACH) \
    SIGNAL(ConnectionError) \
    SIGNAL(OnConnectionOpen) \
    SIGNAL(UnlockBowlingRace) \
    SIGNAL(SetCanFreeEdit, bool) \
    SIGNAL(ServerChangedLanguage)
// clang-format on

enum class EGameEvent {
#define SIGNAL(name, ...) name,
    GAME_SIGNALS(SIGNAL)
#undef SIGNAL
        Max
};

// SignalType<EGameEvent::CoinChanged>::Call is void(bool instant).
template <EGameEvent> struct SignalType;
#define SIGNAL(name, ...)                                                                                    \
    template <> struct SignalType<EGameEvent::name> {                                                        \
        using Call = void(__VA_ARGS__);                                                                      \
    };
GAME_SIGNALS(SIGNAL)
#undef SIGNAL

}
