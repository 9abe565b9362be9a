// Every window has a number. The lobby's own pages, which have no template, are part of the lobby.
#pragma once
#include <optional>
#include <string_view>

namespace game {

// Name, whether it takes the screen or opens above it, template below layouts/Window, and what the record of
// windows that players quit on calls it. A new window is one more row.
// clang-format off
#define GAME_WINDOWS(WINDOW) \
    WINDOW(Login, Page, "Login", "登录界面") \
    WINDOW(MainPage, Page, "MainLobby", "主界面") \
    WINDOW(LobbyPage, Page, nullptr, nullptr) \
    WINDOW(ShopPage, Page, nullptr, nullptr) \
    WINDOW(EquipPage, Page, nullptr, nullptr) \
    WINDOW(RankPage, Page, nullptr, nullptr) \
    WINDOW(SocialPage, Page, nullptr, nullptr) \
    WINDOW(Shop, Page, "Shop", "商店界面") \
    WINDOW(Equip, Page, "Equip", "装备界面") \
    WINDOW(EquipLevelup, Popup, "Popup/EquipLevelup", "装备升级界面") \
    WINDOW(MatchMode, Page, "MatchMode", "匹配模式界面") \
    WINDOW(Rank, Page, "Rank", "排行榜界面") \
    WINDOW(Social, Page, "Social", "社交界面") \
    WINDOW(Mail, Page, "Mail", "邮件界面") \
    WINDOW(MailList, Popup, "MailList", "邮件列表界面") \
    WINDOW(MailInfo, Popup, "MailInfo", "邮件详情界面") \
    WINDOW(Bulletin, Popup, "Popup/Bulletin", "公告界面") \
    WINDOW(LadderTournament, Page, "LadderTournament", "天梯详情界面") \
    WINDOW(LadderCoinWnd, Popup, "LadderCoinWnd", "天梯金币详情界面") \
    WINDOW(MapChooseWnd, Page, "MapChooseWnd", "天梯选择地图界面") \
    WINDOW(ChestPopup, Popup, "Popup/ChestPopup", nullptr) \
    WINDOW(Wheel, Popup, "Popup/Wheel", "转盘界面") \
    WINDOW(WheelRewardPreview, Popup, "Popup/WheelRewardPreview", "转盘奖励预览界面") \
    WINDOW(Bonus, Popup, "Popup/Bonus", "免费/登录奖励界面") \
    WINDOW(Battle, Page, "Battle", "战斗界面") \
    WINDOW(MatchSearch, Page, "MatchSearch", "匹配寻找界面") \
    WINDOW(Tournament, Page, "Tournament", "锦标赛界面") \
    WINDOW(Setting, Popup, "Popup/Setting", "系统设置界面") \
    WINDOW(BattleSetting, Popup, "Popup/BattleSettingWnd", "战斗中系统设置界面") \
    WINDOW(GiftBag, Popup, "Popup/GiftBagWnd", "新手礼包界面") \
    WINDOW(LanguageSetting, Popup, "Popup/LanguageSetting", "语言设置界面") \
    WINDOW(ContactUs, Popup, "Popup/Contact", "联系我们界面") \
    WINDOW(MatchResult, Page, "MatchResult", "匹配结算界面") \
    WINDOW(Profile, Popup, "Popup/Profile", "个人生涯界面") \
    WINDOW(ChooseAvatar, Popup, "Popup/ChooseAvatar", "选择头像界面") \
    WINDOW(ChooseNation, Popup, "Popup/ChooseNation", "选择国家界面") \
    WINDOW(Achievement, Popup, "Popup/Achievement", "成就界面") \
    WINDOW(ActivityBattle, Page, "ActivityBattle", "单机玩法战斗界面") \
    WINDOW(OpenBox, Popup, "OpenBox", "开宝箱界面") \
    WINDOW(RewardWindow, Popup, "Popup/RewardWindow", "奖励界面") \
    WINDOW(CommonPopup, Popup, "Popup/CommonPopup", "通用提示界面") \
    WINDOW(FunPlayChooseMode, Page, "FunPlayChooseMode", "单机玩法选择界面") \
    WINDOW(FunPlayStart, Page, "FunPlayStart", "单机玩法开始界面") \
    WINDOW(FunPlayResult, Page, "FunPlayResult", "单机玩法结算界面") \
    WINDOW(ChooseLevel, Page, "ChooseLevel", "单人模式选择关卡界面") \
    WINDOW(SingleLevelResult, Page, "SingleLevelResult", "单人模式结算界面") \
    WINDOW(ChallengeWait, Popup, "Popup/ChallengeWait", "好友挑战等待界面") \
    WINDOW(BuyPinDuration, Popup, "Popup/BuyPinDuration", "购买瓶子时间界面") \
    WINDOW(SeasonReward, Popup, "Popup/SeasonReward", "赛季奖励界面") \
    WINDOW(SevenRewardPopup, Popup, "Popup/SevenRewardPopup", "七日奖励看广告加倍弹窗界面") \
    WINDOW(Log, Popup, "Log", "日志界面") \
    WINDOW(Toturial, Page, "Toturial", "新手教程界面") \
    WINDOW(License, Popup, "Popup/License", "许可协议界面") \
    WINDOW(OpenCardPopup, Popup, "Popup/OpenCardPopup", "选择开卡方式界面") \
    WINDOW(EloChange, Popup, "Popup/EloChange", "新段位开启界面") \
    WINDOW(GainEquipBox, Popup, "Popup/GainEquipBox", "增加装备宝箱界面") \
    WINDOW(PackagePopup, Popup, "Popup/PackagePopup", "礼包弹窗界面") \
    WINDOW(Quest, Popup, "Popup/Quest", "问答界面") \
    WINDOW(Rate, Popup, "Popup/Rate", "等级界面") \
    WINDOW(MatchChangeEquip, Popup, "Popup/MatchChangeEquip", "匹配换装备界面") \
    WINDOW(ShopChestPopup, Popup, "Popup/ShopChestPopup", "商城礼包奖励内容界面") \
    WINDOW(EquipBallPopup, Popup, "Popup/EquipBallPopup", "球升级界面") \
    WINDOW(EquipBallCompare, Popup, "Popup/EquipBallCompare", "球比较界面") \
    WINDOW(EquipPinPopup, Popup, "Popup/EquipPinPopup", "选择瓶子界面") \
    WINDOW(BonusVideoChestPopup, Popup, "Popup/VideoChestPopup", "视频奖励内容界面") \
    WINDOW(SetRoute, Page, "SetRoute", "选服界面") \
    WINDOW(SkyFallPackage, Popup, "Popup/SkyFallPackage", "天降礼包界面") \
    WINDOW(LuckyReward, Popup, "Popup/LuckyReward", "幸运奖励界面") \
    WINDOW(BonusDoubleCash, Popup, "Popup/BonusDoubleCash", "奖励双倍钞票界面") \
    WINDOW(TestMessage, Page, "TestMessage", nullptr) \
    WINDOW(TokenWnd, Page, "TokenWnd", "令牌界面") \
    WINDOW(BowlingRace, Page, "BowlingRace", "赛事界面") \
    WINDOW(BowlingRaceBigWin, Page, "BowlingRaceBigWin", "赛事界面-大奖赛") \
    WINDOW(TokenBuyWnd, Popup, "Popup/TokenBuyWnd", "令牌购买界面") \
    WINDOW(PettyWnd, Popup, "Popup/PettyWnd", "订阅/限定礼包界面") \
    WINDOW(PettyExplainWnd, Popup, "Popup/PettyExplainWnd", "订阅说明界面") \
    WINDOW(LuckTreasureChangeWnd, Popup, "Popup/LuckTreasureChangeWnd", "幸运宝藏更换球界面") \
    WINDOW(ActivityWnd, Popup, "Popup/ActivityWnd", "运营活动界面") \
    WINDOW(ClubManagerWnd, Popup, "Popup/ClubManagerWnd", "俱乐部管理界面") \
    WINDOW(ClubBuffWnd, Popup, "Popup/ClubBuffWnd", "俱乐部福利界面") \
    WINDOW(ClubAvatarWnd, Popup, "Popup/ClubAvatarWnd", "俱乐部头像界面") \
    WINDOW(ClubVerificationWnd, Popup, "Popup/ClubVerificationWnd", "俱乐部验证界面") \
    WINDOW(ClubTransferWnd, Popup, "Popup/ClubTransferWnd", "俱乐部转让会长界面") \
    WINDOW(TestDataPlay, Page, "TestDataPlay", nullptr) \
    WINDOW(CertificationWnd, Popup, "Popup/CertificationWnd", nullptr) \
    WINDOW(BowlingChallenge, Page, "BowlingChallenge", "挑战活动") \
    WINDOW(BowlingChallengeResult, Page, "BowlingChallengeResult", "挑战活动结算界面")
// clang-format on

enum class EWindow {
#define WINDOW(name, kind, path, comment) name,
    GAME_WINDOWS(WINDOW)
#undef WINDOW
};

inline constexpr int kWindowCount = 0
#define WINDOW(name, kind, path, comment) +1
    GAME_WINDOWS(WINDOW)
#undef WINDOW
    ;

enum class EWindowKind { Page, Popup };

// Ids come from links too: one that doesn't exist has no texts.
const char* NameOf(EWindow id);
const char* GetString(EWindow id);        // the template, or null
const char* GetCommentString(EWindow id); // or null
bool IsPopup(EWindow id);
std::optional<EWindow> FindWindow(std::string_view layout); // "Window/Popup/Setting"

}
