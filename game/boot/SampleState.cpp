#include "game/boot/SampleState.h"

#include "game/core/service/Module.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/keepers/WheelDataKeeper.h"
#include "game/data/managers/ActivityManager.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/data/managers/InviteManager.h"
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

void FillOffers() {
    LuckyTreasureRefreshData treasure;
    treasure.timer = int(2 * kDay + 4 * 3600);
    treasure.enterIcon = "17";
    Module<ActivityManager>::Instance()->RefreshData(ServerActivityData{.luckyData = treasure});
    Module<GiftBagManager>::Instance()->SetNoviceBagData(
        {{.uuid = "bag", .id = 1, .timeRemain = kDay - 600}});
    Module<BonusWheelDataKeeper>::Instance()->StoreBonusInfo({.sevenDayInfo = {.canReward = true}});
    Module<WheelDataKeeper>::Instance()->UpdateWheelData({.spinType = EWheelSpinType::Free});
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
    FillMail();
    FillOffers();
    Module<InviteManager>::Instance()->data = {.inviteCodeSwith = true, .inviteCode = "K7QM2P"};
}

}
