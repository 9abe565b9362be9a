#include "game/boot/SampleState.h"

#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/keepers/WheelDataKeeper.h"
#include "game/data/managers/ActivityManager.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/FragmentManager.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/data/managers/InviteManager.h"
#include "game/data/managers/PerttyManager.h"
#include "game/data/managers/TokenManager.h"

namespace game {

namespace {

constexpr std::int64_t kDay = 24 * 3600;
constexpr std::int64_t kNow = 1766599500; // in December 2025, so that pictures stay the same

void FillPlayer() {
    UserInfoKeeper& user = *Module<UserInfoKeeper>::Instance();
    user.userId = "204118";
    user.guestName = "Marlow";
    user.avatarId = 1;
    user.nationId = 71;
    user.UpdateCurrencies(48250, 1320);
    user.SetEloScore(1480);
    user.eloSceneList = {{0, 600, true}, {1, 1000, true}, {2, 1400, true}, {3, 1480, true}};
    Module<TokenManager>::Instance()->Info.tokenVitality = 2300;
    user.seasonUpdateRemain = Countdown(double(12 * kDay + 4 * 3600));
}

// A match that has been won against a friend.
void FillMatch() {
    const PlayerInfo friendly{
        .name = "Keiko T.",
        .userId = "204119",
        .nationId = 110,
        .eloScore = 1512,
        .avatarId = 5,
        .clubInfo = ClubInfo{.clubIcon = 6, .clubName = "Night Owls", .buffLevel = 3},
    };
    Module<FriendDataKeeper>::Instance()->SetChallengeFriend(friendly);
    MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
    match.opponent = PlayerInfoInMatch{.Info = friendly};
    match.eloScoreBeforeMatch = 1453;
    match.matchResult = MatchResultResponse{
        .win = true,
        .soloRewardInfo = MatchRewardInfo{.winScore = 27,
                                          .winNum = 4000,
                                          .cardItems = {{int(EquipQuality::A), EItemType::Card, 1}}},
        .opponentEloScore = 1492};
    UserInfoKeeper& user = *Module<UserInfoKeeper>::Instance();
    user.MaxFreeAwardCount = 6;
    user.NormalCardColdTime = Countdown(double(kDay));
}

void FillFriends() {
    const std::vector<PlayerInfo> friends{
        {.name = "Keiko T.", .userId = "187402", .nationId = 110, .eloScore = 1988, .avatarId = 5},
        {.name = "Mateo", .userId = "190077", .nationId = 10, .eloScore = 1512, .avatarId = 8},
        {.name = "Bartholomew the Unbeatable",
         .userId = "203310",
         .nationId = 80,
         .eloScore = 640,
         .avatarId = 12}};
    Module<FriendDataKeeper>::Instance()->SetFriendList(
        friends, {{.name = "Aino", .userId = "204500", .nationId = 71, .eloScore = 820, .avatarId = 3}}, 50);
    Module<InviteManager>::Instance()->data = {.inviteCodeSwith = true,
                                               .inviteCode = "K7QM2P",
                                               .cash = 10,
                                               .num = 2,
                                               .inviteUsers = {"187402"},
                                               .receiveUsers = {{InviteManager::kWaits, "190077"}}};
}

void FillClub() {
    const auto member = [](const char* id, const char* name, int avatar, int rating, EClubPosition position,
                           int points, int away) {
        return ClubMember{.userId = id,
                          .name = name,
                          .avatarId = avatar,
                          .eloScore = rating,
                          .position = position,
                          .integral = points,
                          .outLineTime = away};
    };
    using enum EClubPosition;
    ClubDetail club;
    club.clubId = 7;
    club.clubIcon = 6;
    club.clubName = "Night Owls";
    club.clubIntroduce = "For everyone who bowls after dark. We help each other up the ladder.";
    club.clubAnnouncement = "Club night on Friday at 20:00. Bring your best ball and beat the Gutter Gang!";
    club.conditionVerify = true;
    club.conditionEloScore = 1400;
    club.buffLevel = 4;
    club.rankLevel = 2;
    club.clubIntegral = 12480;
    club.inviteBoxCount = 2;
    club.coolDown = 5 * 3600 + 760;
    club.maxMembers = 30;
    club.membersList = {member("204118", "Marlow", 1, 1480, Preside, 1204, 0),
                        member("187402", "Keiko T.", 5, 1988, Manager, 1840, 0),
                        member("190077", "Mateo", 8, 1512, Manager, 966, 12000),
                        member("204500", "Aino", 3, 820, None, 455, 0),
                        member("203310", "Bartholomew the Unbeatable", 12, 640, None, 12, 2 * kDay),
                        member("203311", "Sunniva", 18, 1104, None, 310, kDay)};
    club.membersCount = int(club.membersList.size());
    club.applyList = {{"301", "Anouk", "", 1910}, {"302", "Tiberiu", "Friend of Aino :)", 1466}};
    ClubManager& clubs = *Module<ClubManager>::Instance();
    clubs.RefreshClubInfo(club);

    const auto player = [&](std::size_t index) {
        const ClubMember& shown = club.membersList[index];
        return PlayerInfo{.name = shown.name, .userId = shown.userId, .avatarId = shown.avatarId};
    };
    const ChatMsgChallenge match{ClubChallengeUser{.playerInfo = player(2), .isWin = true},
                                 ClubChallengeUser{.playerInfo = player(5)}};
    clubs.AddMessages({{.chatId = 1, .playerInfo = player(1), .emojiId = 14},
                       {.chatId = 2, .type = EChatMsgType::ChallengeStart, .challengeMsg = match},
                       {.chatId = 3, .playerInfo = player(2), .emojiId = 9},
                       {.chatId = 4, .playerInfo = player(0), .emojiId = 15},
                       {.chatId = 5, .playerInfo = player(0), .emojiId = 1},
                       {.chatId = 6, .playerInfo = player(1), .type = EChatMsgType::ShareBox},
                       {.chatId = 7, .type = EChatMsgType::ChallengeResule, .challengeMsg = match},
                       {.chatId = 8, .playerInfo = player(3), .emojiId = 6}});
}

void FillOffers() {
    LuckyTreasureRefreshData treasure;
    treasure.timer = int(2 * kDay + 4 * 3600);
    treasure.enterIcon = "17";
    Module<ActivityManager>::Instance()->RefreshData(ServerActivityData{.luckyData = treasure});
    GiftBagManager& bags = *Module<GiftBagManager>::Instance();
    bags.wasShown = true; // else one would open by itself
    bags.SetNoviceBagData({{.uuid = "challenger", .id = 45, .timeRemain = kDay - 600, .buyCount = 1},
                           {.uuid = "growth", .id = 46, .timeRemain = -1, .buyCount = 1},
                           {.uuid = "junior", .id = 47, .timeRemain = 2 * kDay, .buyCount = 1}});
    PerttyManager& subscriptions = *Module<PerttyManager>::Instance();
    subscriptions.RefreshSubscriptionData(game::Subscription{});
    subscriptions.SubscriptionSwitch = true;
    subscriptions.GiftBagDatas = {{.id = 2, .count = 3}};
    subscriptions.Time = Countdown(kDay / 5.);
    Module<BonusWheelDataKeeper>::Instance()->StoreBonusInfo({.sevenDayInfo = {.canReward = true}});
    Module<WheelDataKeeper>::Instance()->UpdateWheelData({.spinType = EWheelSpinType::Free});
}

void FillChallenge() {
    const auto cash = [](int pins, int count) {
        return ScoreReward{pins, {{.type = ERewardItemType::Cash, .num = count}}};
    };
    Module<BowlingChallengeManager>::Instance()->StoreInfo(
        {.endTime = kDay / 2 - 600,
         .freeCount = 2,
         .isOpen = true,
         .cfgInfo = DailyChallengeCfg{.pinId = 30,
                                      .scene = 1,
                                      .shapes = {1},
                                      .ballList = {{11, 1}, {19, 1}, {17, 1}},
                                      .freeRewards = {cash(10, 20), cash(8, 8), cash(6, 4), cash(4, 1)},
                                      .identifierId = 22}});
}

// What weeks of play have brought: on top of a new player's balls.
void FillEquipment() {
    const struct {
        int id, level, exp;
    } balls[] = {{20, 3, 2}, {19, 2, 4}, {18, 4, 8}, {11, 2, 5},
                 {9, 5, 18}, {5, 3, 12}, {3, 2, 4},  {4, 1, 3}};
    auto& equipment = *Module<EquipDataKeeper>::Instance();
    std::vector<std::string> loadout;
    for (const auto& [id, level, exp] : balls) {
        const auto* row = FindRow<EquipmentData>(id);
        equipment.UpdateItem(EquipItem{.uuid = std::to_string(id),
                                       .id = id,
                                       .level = level,
                                       .exp = exp,
                                       .remainDuration = -1,
                                       .quality = int(row->equipQuality)});
        if (loadout.size() < 5) loadout.push_back(std::to_string(id));
    }
    loadout.push_back("42");
    equipment.SetEquipBallUuid(loadout);
    for (auto [id, hours] : {std::pair(35, 123), {34, 30}, {32, 18}})
        equipment.UpdateItem(EquipItem{
            .uuid = std::to_string(id), .id = id, .remainDuration = std::int64_t(hours) * 3600 + 1800});
    equipment.SetEquipPinUuid("35");
    equipment.curSelectBallId = 11;
    for (const EquipItem& item : equipment.GetOwnedBallList()) equipment.MarkEquipViewed(item.uuid);
    for (int pins : {35, 32}) equipment.MarkEquipViewed(std::to_string(pins));

    std::vector<FragmentSingleItem> fragments;
    for (auto [id, count] : {std::pair(201, 12),
                             {202, 7},
                             {203, 9},
                             {2, 4},
                             {3, 14},
                             {5, 31},
                             {6, 22},
                             {42, 7},
                             {7, 3},
                             {12, 40}})
        fragments.push_back({std::to_string(id), id, count});
    Module<FragmentManager>::Instance()->InitData(fragments);
    Module<UserInfoKeeper>::Instance()->UpdateMaterials({{1, 12}, {2, 5}, {3, 1}});
}

void FillMail() {
    const struct {
        const char *title, *content;
        EMailStatus status;
        std::vector<Item> reward;
    } mails[] = {
        {"Season rewards",
         "Well played! You finished the season in the Neon League, in place 12. Here is your share.\n\n"
         "<link=ladder><color=#4a2fc4>See the new season</color></link>",
         EMailStatus::Unread,
         {{.type = EItemType::Coin, .num = 5000},
          {.type = EItemType::Cash, .num = 40},
          {.id = 17, .type = EItemType::Fragment, .num = 12},
          {.id = 36, .type = EItemType::Equip, .num = 1}}},
        {"A gift from Keiko T.", "For you!", EMailStatus::Unread, {{.type = EItemType::Coin, .num = 200}}},
        {"Lantern Pier is open", "Come and see.", EMailStatus::Unread, {}},
        {"Thanks for your help!", "We found it.", EMailStatus::Read, {{.type = EItemType::Cash, .num = 10}}},
        {"Ladder season 7 begins", "Good luck!", EMailStatus::Read, {}},
        {"Welcome to Lanecrest", "Have fun.", EMailStatus::Read, {}},
        {"Your first strike", "May many follow.", EMailStatus::Read, {}},
        {"Hello", "Here is your mail.", EMailStatus::Read, {}},
    };
    std::vector<Mail> mailbox;
    for (auto& mail : mails)
        mailbox.push_back({.uuid = std::to_string(mailbox.size()),
                           .title = mail.title,
                           .sender = "The Lanecrest team",
                           .sendTime = kNow - std::int64_t(mailbox.size()) * kDay,
                           .content = mail.content,
                           .status = mail.status,
                           .reward = mail.reward});
    Module<MailDataKeeper>::Instance()->SetMailData(mailbox);
}

}

void FillSampleState() {
    FillPlayer();
    FillMatch();
    FillEquipment();
    FillMail();
    FillOffers();
    FillFriends();
    FillClub();
    FillChallenge();
}

}
