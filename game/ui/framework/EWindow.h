// Every window has a number. The lobby's own pages, which have no template, are part of the lobby.
#pragma once

namespace game {

// Name, template below layouts/Window, and what the record of windows that players quit on calls it. A new
// window is one more row.
// clang-format off
#define GAME_WINDOWS(WINDOW) \
    WINDOW(Login, "Login", "登录界面") \
    WINDOW(MainPage, "MainLobby", "主界面") \
    WINDOW(LobbyPage, nullptr, nullptr) \
    WINDOW(ShopPage, nullptr, nullptr) \
    WINDOW(EquipPage, nullptr, nullptr) \
    WINDOW(RankPage, nullptr, nullptr) \
    WINDOW(SocialPage, nullptr, nullptr) \
    WINDOW(Shop, "Shop", "商店界面") \
    WINDOW(Equip, "Equip", "装备界面") \
    WINDOW(EquipLevelup, "Popup/EquipLevelup", "装备升级界面") \
    WINDOW(MatchMode, "MatchMode", "匹配模式界面") \
    WINDOW(Rank, "Rank", "排行榜界面") \
    WINDOW(Social, "Social", "社交界面") \
    WINDOW(Mail, "Mail", "邮件界面") \
    WINDOW(MailList, "MailList", "邮件列表界面") \
    WINDOW(MailInfo, "MailInfo", "邮件详情界面") \
    WINDOW(Bulletin, "Popup/Bulletin", "公告界面") \
    WINDOW(LadderTournament, "LadderTournament", "天梯详情界面") \
    WINDOW(LadderCoinWnd, "LadderCoinWnd", "天梯金币详情界面") \
    WINDOW(MapChooseWnd, "MapChooseWnd", "天梯选择地图界面") \
    WINDOW(ChestPopup, "Popup/ChestPopup", nullptr) \
    WINDOW(Wheel, "Popup/Wheel", "转盘界面") \
    WINDOW(WheelRewardPreview, "Popup/WheelRewardPreview", "转盘奖励预览界面") \
    WINDOW(Bonus, "Popup/Bonus", "免费/登录奖励界面") \
    WINDOW(Battle, "Battle", "战斗界面") \
    WINDOW(MatchSearch, "MatchSearch", "匹配寻找界面") \
    WINDOW(Tournament, "Tournament", "锦标赛界面") \
    WINDOW(Setting, "Popup/Setting", "系统设置界面") \
    WINDOW(BattleSetting, "Popup/BattleSettingWnd", "战斗中系统设置界面") \
    WINDOW(GiftBag, "Popup/GiftBagWnd", "新手礼包界面") \
    WINDOW(LanguageSetting, "Popup/LanguageSetting", "语言设置界面") \
    WINDOW(ContactUs, "Popup/Contact", "联系我们界面") \
    WINDOW(MatchResult, "MatchResult", "匹配结算界面") \
    WINDOW(Profile, "Popup/Profile", "个人生涯界面") \
    WINDOW(ChooseAvatar, "Popup/ChooseAvatar", "选择头像界面") \
    WINDOW(ChooseNation, "Popup/ChooseNation", "选择国家界面") \
    WINDOW(Achievement, "Popup/Achievement", "成就界面") \
    WINDOW(ActivityBattle, "ActivityBattle", "单机玩法战斗界面") \
    WINDOW(OpenBox, "OpenBox", "开宝箱界面") \
    WINDOW(RewardWindow, "Popup/RewardWindow", "奖励界面") \
    WINDOW(CommonPopup, "Popup/CommonPopup", "通用提示界面") \
    WINDOW(FunPlayChooseMode, "FunPlayChooseMode", "单机玩法选择界面") \
    WINDOW(FunPlayStart, "FunPlayStart", "单机玩法开始界面") \
    WINDOW(FunPlayResult, "FunPlayResult", "单机玩法结算界面") \
    WINDOW(ChooseLevel, "ChooseLevel", "单人模式选择关卡界面") \
    WINDOW(SingleLevelResult, "SingleLevelResult", "单人模式结算界面") \
    WINDOW(ChallengeWait, "Popup/ChallengeWait", "好友挑战等待界面") \
    WINDOW(BuyPinDuration, "Popup/BuyPinDuration", "购买瓶子时间界面") \
    WINDOW(SeasonReward, "Popup/SeasonReward", "赛季奖励界面") \
    WINDOW(SevenRewardPopup, "Popup/SevenRewardPopup", "七日奖励看广告加倍弹窗界面") \
    WINDOW(Log, "Log", "日志界面") \
    WINDOW(Toturial, "Toturial", "新手教程界面") \
    WINDOW(License, "Popup/License", "许可协议界面") \
    WINDOW(OpenCardPopup, "Popup/OpenCardPopup", "选择开卡方式界面") \
    WINDOW(EloChange, "Popup/EloChange", "新段位开启界面") \
    WINDOW(GainEquipBox, "Popup/GainEquipBox", "增加装备宝箱界面") \
    WINDOW(PackagePopup, "Popup/PackagePopup", "礼包弹窗界面") \
    WINDOW(Quest, "Popup/Quest", "问答界面") \
    WINDOW(Rate, "Popup/Rate", "等级界面") \
    WINDOW(MatchChangeEquip, "Popup/MatchChangeEquip", "匹配换装备界面") \
    WINDOW(ShopChestPopup, "Popup/ShopChestPopup", "商城礼包奖励内容界面") \
    WINDOW(EquipBallPopup, "Popup/EquipBallPopup", "球升级界面") \
    WINDOW(EquipBallCompare, "Popup/EquipBallCompare", "球比较界面") \
    WINDOW(EquipPinPopup, "Popup/EquipPinPopup", "选择瓶子界面") \
    WINDOW(BonusVideoChestPopup, "Popup/VideoChestPopup", "视频奖励内容界面") \
    WINDOW(SetRoute, "SetRoute", "选服界面") \
    WINDOW(SkyFallPackage, "Popup/SkyFallPackage", "天降礼包界面") \
    WINDOW(LuckyReward, "Popup/LuckyReward", "幸运奖励界面") \
    WINDOW(BonusDoubleCash, "Popup/BonusDoubleCash", "奖励双倍钞票界面") \
    WINDOW(TestMessage, "TestMessage", nullptr) \
    WINDOW(TokenWnd, "TokenWnd", "令牌界面") \
    WINDOW(BowlingRace, "BowlingRace", "赛事界面") \
    WINDOW(BowlingRaceBigWin, "BowlingRaceBigWin", "赛事界面-大奖赛") \
    WINDOW(TokenBuyWnd, "Popup/TokenBuyWnd", "令牌购买界面") \
    WINDOW(PettyWnd, "Popup/PettyWnd", "订阅/限定礼包界面") \
    WINDOW(PettyExplainWnd, "Popup/PettyExplainWnd", "订阅说明界面") \
    WINDOW(LuckTreasureChangeWnd, "Popup/LuckTreasureChangeWnd", "幸运宝藏更换球界面") \
    WINDOW(ActivityWnd, "Popup/ActivityWnd", "运营活动界面") \
    WINDOW(ClubManagerWnd, "Popup/ClubManagerWnd", "俱乐部管理界面") \
    WINDOW(ClubBuffWnd, "Popup/ClubBuffWnd", "俱乐部福利界面") \
    WINDOW(ClubAvatarWnd, "Popup/ClubAvatarWnd", "俱乐部头像界面") \
    WINDOW(ClubVerificationWnd, "Popup/ClubVerificationWnd", "俱乐部验证界面") \
    WINDOW(ClubTransferWnd, "Popup/ClubTransferWnd", "俱乐部转让会长界面") \
    WINDOW(TestDataPlay, "TestDataPlay", nullptr) \
    WINDOW(CertificationWnd, "Popup/CertificationWnd", nullptr) \
    WINDOW(BowlingChallenge, "BowlingChallenge", "挑战活动") \
    WINDOW(BowlingChallengeResult, "BowlingChallengeResult", "挑战活动结算界面")
// clang-format on

enum class EWindow {
#define WINDOW(name, path, comment) name,
    GAME_WINDOWS(WINDOW)
#undef WINDOW
};

inline constexpr int kWindowCount = 0
#define WINDOW(name, path, comment) +1
    GAME_WINDOWS(WINDOW)
#undef WINDOW
    ;

// Ids come from links too: one that doesn't exist has no texts.
const char* NameOf(EWindow id);
const char* GetString(EWindow id);        // the template, or null
const char* GetCommentString(EWindow id); // or null

}
