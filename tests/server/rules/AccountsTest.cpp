// What players are: their name, nation and sign-in, and what they begin with.
#include "common/records/EquipmentRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/ReportRecords.h"
#include "common/records/RewardRecords.h"
#include "server/rules/Belongings.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class AccountsTest : public NewPlayerTest {
protected:
    EErrorCode Choose(const std::string& name) {
        return StatusOf<EmptyResponse>(client, "UserUpdateName",
                                       UploadFacebookInfoRequest{.facebookName = name});
    }
    Answered<BindAccountResponse> Bind(Client& who, const char* outsideId) {
        return Ask<BindAccountResponse>(who, "UserCheckAccount", BindAccountRequest{.bindId = outsideId});
    }
};

TEST_F(AccountsTest, PlayersChooseTheirNames) {
    EXPECT_EQ(Choose("  Keiko T. "), EErrorCode::None);
    EXPECT_EQ(SignIn(client).data->name, "Keiko T.");
    for (const char* name : {"", "   ", "\u3000", "\u00A0", "Maximiliana Wolfeschlegel"})
        EXPECT_NE(Choose(name), EErrorCode::None);
    EXPECT_EQ(SignIn(client).data->name, "Keiko T.");
}

TEST_F(AccountsTest, NobodyIsCalledLikeTheMakers) {
    for (const char* name :
         {"Lanecrest",     "LANE CREST", "Ianecrest",      "Lаnecrest",   "Lánecrest 2", "Support",
          "S.u.p.p.o.r.t", "SUPP0RT 24", "Support Team",   "The Admin",   "官方客服",    "ʟᴀɴᴇᴄʀᴇsᴛ",
          "Supporт",       "Admin Tom",  "Moderators",     "サポート",    "Game Master", "GM Tom",
          "Help Desk",     "Lanecr3st",  "5upp0rt 24",     "Adm1n",       "AdmIn 7",     "LANΕCREST",
          "ADМIN",         "Laneϲrest",  "System Message", "5ystem News", "系统消息",    "🅛🅐🅝🅔🅒🅡🅔🅢🅣",
          "🆂🆄🅿🅿🅾🆁🆃",       "🇦🇩🇲🇮🇳",      "Laпecrest",      "Adтin",       "GM_Tom",      "Tom★Admin"})
        EXPECT_EQ(Choose(name), EErrorCode::ClubNameRepeat) << name;
}

TEST_F(AccountsTest, ManyNamesOnlyLookLikeTheMakers) {
    for (const char* name : {"Supporter", "Lane Crew", "Steam", "Adam", "Modesty", "Nguyễn", "7",
                             "Master Tom", "Gemma 3", "Newsom", "Bill", "Emil 11", "Solar System", "Tom 🇬🇲",
                             "Антон", "T.G.M.", "王\u3000小明", "Ann-Marie"})
        EXPECT_EQ(Choose(name), EErrorCode::None) << name;
}

TEST_F(AccountsTest, BeginWithWhatTheTablesGive) {
    const GlobalConfigData& config = servers->store.tables.Global();
    EXPECT_EQ(me.coin, config.initCoins);
    EXPECT_EQ(me.cash, config.initCash);
    EXPECT_EQ(me.currentLevelId, -1);
    EXPECT_EQ(me.equipBallUuids.size(), 6);
    for (const std::string& uuid : me.equipBallUuids)
        EXPECT_THAT(me.ownedEquipList, Contains(Field(&EquipItem::uuid, uuid)));
    EXPECT_THAT(me.ownedEquipList, Contains(Field(&EquipItem::uuid, me.equipPinUuid)));
}

TEST_F(AccountsTest, CountTheDaysOnWhichThePlayerCame) {
    EXPECT_EQ(me.loginDayIndex, 1);
    now += 3 * kDay;
    EXPECT_EQ(SignIn(client).data->loginDayIndex, 2);
    now += kDay;
    for (int i = 0; i < 2; i++)
        EXPECT_EQ(Ask<HeartbeatResponse>(client, "Heartbeat", HeartbeatRequest{}).data->loginDayIndex, 3);
    now -= kDay; // the clock was wrong
    EXPECT_EQ(SignIn(client).data->loginDayIndex, 3);
}

TEST_F(AccountsTest, NationsCostCashAfterTheTutorial) {
    const auto change = [&](int nation) {
        return Ask<ChangeNationResponse>(client, "UserUpdateNation", ChangeNationRequest{.nationId = nation});
    };
    const int price = servers->store.tables.Global().changeNationCost;
    for (int nation : {2, 1}) EXPECT_EQ(change(nation).data->cash, me.cash);
    EXPECT_EQ(change(99999).status, EErrorCode::Unknow);
    Ask<EmptyResponse>(client, "UserFinishTutorial",
                       FinishTutorialRequest{.tutorialType = ETutorialType::PlayTutorial});
    EXPECT_EQ(change(2).data->cash, me.cash - price);
    for (auto cash = me.cash - price; cash >= price; cash -= price) change(1);
    EXPECT_EQ(change(3).status, EErrorCode::CashNotEnough);
    EXPECT_NE(SignIn(client).data->nationId, 3);
}

TEST_F(AccountsTest, PlayersTakeAlongWhatTheyOwn) {
    auto balls = me.equipBallUuids;
    std::swap(balls[0], balls[5]);
    const auto use = [&](std::vector<std::string> uuids) {
        return Ask<EquipItemResponse>(client, "EquipmentApplyBall", EquipBallRequest{.equipUuid = uuids});
    };
    EXPECT_EQ(use(balls).data->equipBallUuid, balls);
    for (std::string wrong : {balls[1], me.equipPinUuid, std::string("1000")}) {
        auto cheat = balls;
        cheat[0] = wrong;
        EXPECT_EQ(use(cheat).status, EErrorCode::EquipNotFound) << wrong;
    }
    EXPECT_EQ(SignIn(client).data->equipBallUuids, balls);
}

TEST_F(AccountsTest, RememberWhatHasOpened) {
    EXPECT_THAT(me.unlockInfo.value(), IsEmpty());
    const auto report = [&](LogEventType type, const char* detail) {
        EXPECT_EQ(StatusOf<EmptyResponse>(client, "EventLog",
                                          EventLogRequest{.eventType = type, .stringParam = detail}),
                  EErrorCode::None);
    };
    constexpr int kMatches = 2; // enough for the wheel, not for bets
    Set(client, &Profile::matchCount, kMatches);
    for (const char* detail : {"2", "2", "7", "11", "-1", "wheel"})
        report(LogEventType::PlayerUnlockStep, detail);
    report(LogEventType::Tutorial, "3");
    EXPECT_THAT(SignIn(client).data->unlockInfo.value(), ElementsAre(2));
}

TEST_F(AccountsTest, BelongToAnOutsideIdThatSomebodyVouchesFor) {
    EXPECT_EQ(SignIn(client, "friend").status, EErrorCode::ServerInnerError);
    OpenWithStore();
    EXPECT_TRUE(Bind(client, "friend").data->bindSuccess);
    EXPECT_EQ(Bind(client, "another").status, EErrorCode::ServerInnerError);

    Client tablet{"tablet"};
    const std::string guest = SignIn(tablet).data->userId;
    EXPECT_FALSE(Bind(tablet, "friend").data->bindSuccess); // taken: the client signs in with it instead
    EXPECT_EQ(SignIn(tablet, "friend").data->userId, me.userId);
    EXPECT_EQ(SignIn(tablet).data->userId, guest);
    EXPECT_TRUE(SignIn(tablet, "new").data->firstBindFacebook);
    EXPECT_EQ(SignIn(tablet, "new").data->userId, guest);
}

TEST_F(AccountsTest, BringAChestWithAnOutsideId) {
    OpenWithStore();
    const auto takeChest = [&] {
        return Ask<GetTaskRewardResponse>(client, "RewardReceiveTaskReward",
                                          GetTaskRewardRequest{.type = ETaskRewardType::BindFacebook});
    };
    EXPECT_EQ(takeChest().status, EErrorCode::GetBonusRewardError);
    EXPECT_TRUE(Bind(client, "friend").data->bindSuccess);
    const auto chest = takeChest().data.value();
    EXPECT_THAT(chest.rewardItems, Not(IsEmpty()));
    EXPECT_TRUE(chest.bonusInfo->bindFacebookRewarded);
    EXPECT_EQ(takeChest().status, EErrorCode::RepeatGetReward);
}

}

}
