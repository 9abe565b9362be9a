#include "tests/server/ServerTest.h"

#include "common/records/Envelopes.h"
#include "common/records/EquipmentRecords.h"
#include "common/records/LevelRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/PurchaseRecords.h"
#include "common/records/ReportRecords.h"
#include "common/records/RewardRecords.h"
#include "server/rules/Belongings.h"
#include "server/rules/Mails.h"
#include "server/rules/Reports.h"
#include "server/rules/Times.h"

using namespace testing;

namespace game::server {

namespace {

class RulesTest : public ServerTest {
protected:
    void SetUp() override {
        Open();
        me = SignIn(client).data.value();
    }
    void Enclose(std::vector<Item> reward) {
        Visit visit(servers->store, {servers->store.PlayerOf(client.token), client.token, "", 0});
        SendMail(visit, visit.me, {.title = "Gift", .reward = std::move(reward)});
        visit.Save();
    }

    std::vector<std::string> Titles(Client& who) {
        std::vector<std::string> titles;
        const auto mails = Ask<std::vector<Mail>>(who, "InboxList", RequestPlayer{});
        for (const Mail& mail : mails.data.value()) titles.push_back(mail.title);
        return titles;
    }

    Client client{"device"};
    LoginResponse me;
};

TEST_F(RulesTest, PlayersChooseTheirNames) {
    const auto choose = [&](const std::string& name) {
        return Ask<EmptyResponse>(client, "UserUpdateName", UploadFacebookInfoRequest{.facebookName = name})
            .status;
    };
    EXPECT_EQ(choose("  Keiko T. "), EErrorCode::None);
    EXPECT_EQ(SignIn(client).data->name, "Keiko T.");
    for (const char* name : {"", "   ", "\u3000", "\u00A0", "Maximiliana Wolfeschlegel"})
        EXPECT_NE(choose(name), EErrorCode::None);
    EXPECT_EQ(SignIn(client).data->name, "Keiko T.");
    for (const char* name :
         {"Lanecrest",     "LANE CREST", "Ianecrest",      "Lаnecrest",   "Lánecrest 2", "Support",
          "S.u.p.p.o.r.t", "SUPP0RT 24", "Support Team",   "The Admin",   "官方客服",    "ʟᴀɴᴇᴄʀᴇsᴛ",
          "Supporт",       "Admin Tom",  "Moderators",     "サポート",    "Game Master", "GM Tom",
          "Help Desk",     "Lanecr3st",  "5upp0rt 24",     "Adm1n",       "AdmIn 7",     "LANΕCREST",
          "ADМIN",         "Laneϲrest",  "System Message", "5ystem News", "系统消息",    "🅛🅐🅝🅔🅒🅡🅔🅢🅣",
          "🆂🆄🅿🅿🅾🆁🆃",       "🇦🇩🇲🇮🇳",      "Laпecrest",      "Adтin",       "GM_Tom",      "Tom★Admin"})
        EXPECT_EQ(choose(name), EErrorCode::ClubNameRepeat) << name;
    for (const char* name : {"Supporter", "Lane Crew", "Steam", "Adam", "Modesty", "Nguyễn", "7",
                             "Master Tom", "Gemma 3", "Newsom", "Bill", "Emil 11", "Solar System", "Tom 🇬🇲",
                             "Антон", "T.G.M.", "王\u3000小明", "Ann-Marie"})
        EXPECT_EQ(choose(name), EErrorCode::None) << name;
}

TEST_F(RulesTest, BeginsWithWhatTheTablesGive) {
    const GlobalConfigData& config = servers->store.tables.Global();
    EXPECT_EQ(me.coin, config.initCoins);
    EXPECT_EQ(me.cash, config.initCash);
    EXPECT_EQ(me.currentLevelId, -1);
    EXPECT_EQ(me.loginDayIndex, 1);
    EXPECT_EQ(me.equipBallUuids.size(), 6);
    for (const std::string& uuid : me.equipBallUuids)
        EXPECT_THAT(me.ownedEquipList, Contains(Field(&EquipItem::uuid, uuid)));
    EXPECT_THAT(me.ownedEquipList, Contains(Field(&EquipItem::uuid, me.equipPinUuid)));
    now += 3 * 24 * 3600;
    EXPECT_EQ(SignIn(client).data->loginDayIndex, 2); // days on which the player came
    now += 24 * 3600;
    for (int i = 0; i < 2; i++)
        EXPECT_EQ(Ask<HeartbeatResponse>(client, "Heartbeat", HeartbeatRequest{}).data->loginDayIndex, 3);
    now -= 24 * 3600; // the clock was wrong
    EXPECT_EQ(SignIn(client).data->loginDayIndex, 3);
}

TEST_F(RulesTest, LevelsAreWonInTheirOrder) {
    const int needed = servers->store.tables.Level(0)->completeScore;
    const auto end = [&](int level, bool isPassed, int score) {
        return Ask<PassLevelResponse>(
            client, "UploadCheckpoint",
            PassLevelRequest{.levelId = level, .passResult = isPassed, .score = score});
    };
    const auto doubled = [&](int level) {
        return Ask<PassLevelResponse>(client, "UploadCheckpointDouble",
                                      DoubleGetLevelRewardRequest{.levelId = level});
    };
    EXPECT_EQ(end(1, true, servers->store.tables.Level(1)->completeScore).status, EErrorCode::LevelNotEnough);
    EXPECT_EQ(doubled(0).status, EErrorCode::LevelNotEnough);
    EXPECT_EQ(end(0, true, needed - 1).status, EErrorCode::LevelNotEnough);
    EXPECT_EQ(end(-1, true, 999).status, EErrorCode::LevelNotEnough);
    EXPECT_FALSE(end(0, false, 0).data->rewardItem);
    const auto won = end(0, true, needed).data.value();
    ASSERT_TRUE(won.rewardItem);
    EXPECT_EQ(won.coin + won.cash, me.coin + me.cash + won.rewardItem->num);
    EXPECT_FALSE(end(0, true, needed).data->rewardItem);
    const auto more = doubled(0).data.value();
    EXPECT_EQ(more.coin + more.cash, won.coin + won.cash + won.rewardItem->num);
    EXPECT_EQ(doubled(0).status, EErrorCode::RepeatGetReward);
    EXPECT_EQ(SignIn(client).data->currentLevelId, 0);

    EXPECT_EQ(end(1, true, 0).status, EErrorCode::LevelNotEnough) << "no video";
    now += 15; // which the other one took
    Ask<EmptyResponse>(client, "AdLog",
                       VideoEventRequest{.activity = EVideoActivity::VideoButtonClick,
                                         .channel = EVideoChannel::single_unlock_video});
    EXPECT_EQ(end(1, true, 1).status, EErrorCode::LevelNotEnough);
    for (int i = 0; i < 2; i++) EXPECT_EQ(end(1, true, 0).status, EErrorCode::None) << "asked again";
    EXPECT_EQ(end(2, true, 0).status, EErrorCode::LevelNotEnough) << "one for each";
    end(0, true, needed);
    EXPECT_EQ(SignIn(client).data->currentLevelId, 1) << "who plays an earlier one again";
}

TEST_F(RulesTest, MailGivesItsRewardsOnce) {
    Enclose({{.type = EItemType::Coin, .num = 50}, {.id = 1, .type = EItemType::Material, .num = 2}});
    const auto list = [&] {
        auto mails = Ask<std::vector<Mail>>(client, "InboxList", RequestPlayer{}).data.value();
        std::erase_if(mails, [](const Mail& mail) { return mail.title != "Gift"; });
        return mails;
    };
    ASSERT_EQ(list().size(), 1);
    const GetMailRewardRequest take{.rewardMails = {list()[0].uuid, "no such mail"}};
    EXPECT_EQ(Ask<MailRewardResponse>(client, "InboxReceiveEmail", take).data->rewardItem.size(), 2);
    const auto again = Ask<MailRewardResponse>(client, "InboxReceiveEmail", take).data.value();
    EXPECT_EQ(again.rewardItem.size(), 0);
    EXPECT_THAT(again.rewardMail, ElementsAre(Field(&Mail::status, EMailStatus::Reward)))
        << "so they learn it";
    EXPECT_EQ(Owned(client).coin, me.coin + 50);
    EXPECT_THAT(Owned(client).materialList, ElementsAre(Field(&MaterialItem::num, 2)));
    EXPECT_EQ(list()[0].status, EMailStatus::Reward);
    Enclose({{.type = EItemType::Coin, .num = 7}});
    now += 31 * 24 * 3600;
    ASSERT_THAT(list(), SizeIs(1)) << "what wasn't taken waits";
    Ask<EmptyResponse>(client, "InboxDeleteEmail", DeleteMailRequest{.deleteMails = {list()[0].uuid}});
    EXPECT_TRUE(list().at(0).CanGetReward());
}

// Its games count a level as won by these scores.
TEST_F(RulesTest, LevelsAskForNoMoreThanInVersion1) {
    constexpr int kGoals[] = {21, 22, 23, 34, 35, 47,  26, 38, 38, 50, 51,  63,  43, 41, 54, 54,  69,  81,
                              46, 59, 72, 67, 88, 100, 64, 77, 80, 92, 105, 123, 78, 92, 93, 106, 126, 135};
    for (int level = 0; level < int(std::size(kGoals)); level++)
        EXPECT_LE(servers->store.tables.Level(level)->completeScore, kGoals[level]) << level;
}

TEST_F(RulesTest, AFullMailboxKeepsWhatWasNotTaken) {
    constexpr int kMost = 100;
    Enclose({{.type = EItemType::Coin, .num = 50}});
    Visit visit(servers->store, {});
    for (int i = 0; i < kMost; i++) SendMail(visit, servers->store.PlayerOf(client.token), {.title = "News"});
    visit.Save();
    EXPECT_THAT(Titles(client), AllOf(SizeIs(kMost), Contains("Gift")));
}

TEST_F(RulesTest, ALetterOutlivesAnUnreadOneThatSaysTheSame) {
    for (int i = 0; i < 2; i++, now += 29 * 24 * 3600) {
        Visit visit(servers->store, {});
        SendLetter(visit, servers->store.PlayerOf(client.token), Letter::LeftMatch, "Ann");
        visit.Save();
    }
    EXPECT_THAT(Titles(client), ElementsAre(StartsWith("Welcome"), EndsWith("is lost")));
}

TEST_F(RulesTest, MailToAllComesOnceToEach) {
    const std::string welcome = "Welcome to Lanecrest!";
    EXPECT_THAT(Titles(client), ElementsAre(welcome));
    SendToAll(servers->store, {.title = "Sorry"});
    std::string told;
    engine::SetLogWatch([&](auto, auto& line) { told = line; });
    SendToAll(servers->store, {.title = "Sorry"});
    engine::SetLogWatch({});
    EXPECT_THAT(told, HasSubstr("\"Sorry\" before")) << "who runs the server waits for it";
    Client late{"late"};
    SignIn(late);
    for (Client* who : {&client, &late})
        for (int i = 0; i < 2; i++) EXPECT_THAT(Titles(*who), ElementsAre(welcome, "Sorry"));
}

TEST_F(RulesTest, AGiftToAllWaitsForWhoWasThere) {
    const std::string welcome = "Welcome to Lanecrest!";
    SendToAll(servers->store, {.title = "News"});
    SendToAll(servers->store, {.title = "A gift", .reward = {{.type = EItemType::Coin, .num = 7}}});
    now += 40 * 24 * 3600;
    SendToAll(servers->store, {.title = "Sorry"});
    Client late{"late"};
    SignIn(late);
    EXPECT_THAT(Titles(client), ElementsAre(welcome, "A gift", "Sorry"));
    EXPECT_THAT(Titles(late), ElementsAre(welcome, "Sorry"));
}

TEST_F(RulesTest, MailToAllEnclosesOnlyWhatCanBeTaken) {
    const std::tuple<Item, const char*> rewards[] = {
        {{.type = EItemType::Card, .num = 3000}, "more than 200 things"},
        {{.id = 99, .type = EItemType::Card, .num = 1}, "doesn't exist"},
        {{.id = 999, .type = EItemType::Material, .num = 1}, "doesn't exist"},
        {{.type = EItemType(77), .num = 1}, "doesn't exist"},
        {{.type = EItemType::Coin}, "wrong"},
        {{.type = EItemType::Coin, .num = 3000}, ""},
        {{.type = EItemType::Card, .num = 10}, ""},
        {{.id = 1, .type = EItemType::Material, .num = 200}, ""},
    };
    for (const auto& [reward, fault] : rewards) {
        const std::string found = FaultOf(servers->store, {.reward = {reward}});
        EXPECT_THAT(found, *fault ? Matcher<std::string>(HasSubstr(fault)) : IsEmpty());
    }
    EXPECT_ANY_THROW(SendToAll(servers->store, {.reward = {get<0>(rewards[0])}}));
}

TEST_F(RulesTest, ANewSeasonIsToldOnce) {
    const std::string season = "A new season has begun";
    now += double(SeasonLeft(Visit(servers->store, {})) - 1);
    SignIn(client);
    EXPECT_THAT(Titles(client), Not(Contains(season)));
    for (int i = 0; i < 3; i++, now += kDay) SignIn(client);
    now += 2;
    SignIn(client);
    EXPECT_THAT(Titles(client), Contains(season).Times(1));
}

TEST_F(RulesTest, NationsCostCashAfterTheTutorial) {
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

TEST_F(RulesTest, PlayersTakeAlongWhatTheyOwn) {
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

TEST_F(RulesTest, FreeGiftsComeBackAfterTheirTime) {
    const FreeRewardData gift = servers->store.tables.GetAllData<FreeRewardData>().at(1);
    const auto take = [&] {
        return Ask<GetFreeRewardResponse>(client, "RewardReceiveFreeCoin",
                                          GetFreeRewardRequest{.id = gift.id});
    };
    const auto first = take();
    ASSERT_EQ(first.status, EErrorCode::None);
    EXPECT_EQ(first.data->reward->num, gift.rewardNum);
    EXPECT_EQ(first.data->freeRewardInfo->rewardCD, gift.coolDown);
    now += gift.coolDown - 1;
    EXPECT_EQ(take().status, EErrorCode::GetBonusRewardError);
    const auto all = Ask<BonusInfo>(client, "RewardFreeCoinInfo", RequestPlayer{});
    EXPECT_THAT(all.data->freeRewardList, Contains(Field(&FreeRewardInfo::rewardCD, 1)));
    now += 1;
    EXPECT_EQ(take().status, EErrorCode::None);
    EXPECT_EQ(SignIn(client).data->coin, me.coin + 2 * gift.rewardNum);
    now += 100 * kDay;
    EXPECT_EQ(take().status, EErrorCode::None);
    now -= 100 * kDay;
    EXPECT_EQ(take().status, EErrorCode::None) << "a wrong clock was set right";
}

TEST_F(RulesTest, QuestionsPayOnce) {
    constexpr int kClosed = 0, kYes = 1;
    const auto answer = [&](int question, int words) {
        const AnswerQuestRequest request{.questId = question, .answer = words};
        return Ask<AnswerQuestResponse>(client, "AnswerQuest", request).status;
    };
    constexpr int kAboutLessons = 11;
    EXPECT_EQ(answer(3, kYes), EErrorCode::RepeatGetReward) << "before the first matches";
    EXPECT_EQ(answer(kAboutLessons, kYes), EErrorCode::None);
    EXPECT_EQ(answer(kAboutLessons, kYes), EErrorCode::RepeatGetReward);
    EXPECT_EQ(answer(3, kYes), EErrorCode::RepeatGetReward) << "still before them";
    now += kDay;
    {
        Visit visit(servers->store, {servers->store.PlayerOf(client.token)});
        visit.Mine<Profile>().matchCount = 3;
        visit.Save();
    }
    EXPECT_EQ(answer(3, kYes), EErrorCode::None);
    EXPECT_EQ(answer(3, kYes), EErrorCode::RepeatGetReward);
    EXPECT_EQ(answer(4, kYes), EErrorCode::RepeatGetReward) << "one a day";
    now += kDay;
    EXPECT_EQ(answer(4, kClosed), EErrorCode::None);
    EXPECT_EQ(answer(4, kYes), EErrorCode::RepeatGetReward);
    for (int unasked : {-1, 0, 13, 33}) EXPECT_EQ(answer(unasked, kYes), EErrorCode::Unknow) << unasked;
    EXPECT_EQ(Owned(client).cash, me.cash + 2 * servers->store.tables.Global().questCashReward);
}

TEST_F(RulesTest, OneQuestionOpensADay) {
    const auto open = [&] {
        const int closed = SignIn(client).data->questStatus;
        std::vector<int> questions;
        for (int question = 1; question <= 12; question++)
            if (!(closed >> question & 1)) questions.push_back(question);
        return questions;
    };
    EXPECT_THAT(open(), ElementsAre(11)) << "about the lessons, at their end";
    {
        Visit visit(servers->store, {servers->store.PlayerOf(client.token)});
        visit.Mine<Profile>().matchCount = 3;
        visit.Save();
    }
    ASSERT_THAT(open(), SizeIs(1));
    const int first = open()[0];
    Ask<AnswerQuestResponse>(client, "AnswerQuest", AnswerQuestRequest{.questId = first});
    EXPECT_THAT(open(), IsEmpty());
    now += kDay;
    EXPECT_THAT(open(), ElementsAre(Ne(first)));
    std::set<int> offered; // one that is never asked doesn't hold up the others
    for (int day = 0; day < 14; day++, now += kDay) offered.insert(open().at(0));
    EXPECT_GT(offered.size(), 5u);
}

TEST_F(RulesTest, WhatPlayersTellIsKeptWithoutWhatSignsThemIn) {
    ContactRequest letter{
        .requestPlayer = {.deviceId = "device"}, .content = "Hello", .deviceInfo = "device"};
    const auto write = [&] { return Ask<EmptyResponse>(client, "Feedback", letter).status; };
    EXPECT_EQ(write(), EErrorCode::None);
    EXPECT_THAT(servers->store.database.Text("SELECT record FROM letter").value(),
                AllOf(HasSubstr("Hello"), Not(HasSubstr("\"device\""))));
    {
        Visit visit(servers->store, {servers->store.PlayerOf(client.token)});
        visit.Mine<Profile>().matchCount = 3;
        visit.Save();
    }
    Ask<AnswerQuestResponse>(client, "AnswerQuest", AnswerQuestRequest{.questId = 9, .answer = 2});
    Ask<EmptyResponse>(client, "Rate", RateRequest{.rate = 4});
    EXPECT_THAT(ReportsOf(servers->store.database),
                AllOf(HasSubstr("Hello"), HasSubstr("Question 9: 0 yes, 1 no\n"), HasSubstr("4 stars: 1\n")));
    letter.email = "me\x1b[2J";
    letter.content = "Two\nFrom you (1): lines\x1b]0;\x07\xc2\x9b";
    EXPECT_EQ(write(), EErrorCode::None);
    EXPECT_THAT(ReportsOf(servers->store.database),
                HasSubstr("From me[2J ():\n    Two\n    From you (1): lines]0;\n"))
        << "strange to read, but without commands to a terminal";
    letter.email.assign(10'000, 'a');
    letter.content.assign(10'000, 'a');
    EXPECT_EQ(write(), EErrorCode::Unknow);
}

TEST_F(RulesTest, FloodsOfLettersReachOnlyTheirOwn) {
    const auto write = [&](const char* text) {
        return Ask<EmptyResponse>(client, "Feedback", ContactRequest{.content = text}).status;
    };
    EXPECT_EQ(write("Hello"), EErrorCode::None);
    servers->store.database.Run(
        "WITH RECURSIVE each(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM each WHERE i < 999) "
        "INSERT INTO letter (player, at, record) SELECT 1000 + i / 5, 0, '{\"content\":\"noise\"}' FROM "
        "each");
    client = {"another"};
    SignIn(client);
    for (int i = 0; i < 7; i++) EXPECT_EQ(write(i < 6 ? "noise" : "the latest"), EErrorCode::None);
    EXPECT_EQ(servers->store.database.Number("SELECT count(*) FROM letter"), 1000);
    EXPECT_THAT(ReportsOf(servers->store.database), AllOf(HasSubstr("Hello"), HasSubstr("the latest")));
}

TEST_F(RulesTest, RemembersWhatHasOpened) {
    EXPECT_THAT(me.unlockInfo.value(), IsEmpty());
    const auto report = [&](LogEventType type, const char* detail) {
        EXPECT_EQ(
            Ask<EmptyResponse>(client, "EventLog", EventLogRequest{.eventType = type, .stringParam = detail})
                .status,
            EErrorCode::None);
    };
    {
        Visit visit(servers->store, {servers->store.PlayerOf(client.token)});
        visit.Mine<Profile>().matchCount = 2; // enough for the wheel, not for bets
        visit.Save();
    }
    for (const char* detail : {"2", "2", "7", "11", "-1", "wheel"})
        report(LogEventType::PlayerUnlockStep, detail);
    report(LogEventType::Tutorial, "3");
    EXPECT_THAT(SignIn(client).data->unlockInfo.value(), ElementsAre(2));
}

TEST_F(RulesTest, CountsTheVideosOfADay) {
    const auto watch = [&](EVideoActivity activity, EVideoChannel channel) {
        Ask<EmptyResponse>(client, "AdLog", VideoEventRequest{.activity = activity, .channel = channel});
        return SignIn(client).data->videoRemainCnt;
    };
    const int all = me.videoRemainCnt;
    EXPECT_EQ(watch(EVideoActivity::VideoReward, EVideoChannel::box_video), all - 1);
    EXPECT_EQ(watch(EVideoActivity::VideoPlayTime, EVideoChannel::box_video), all - 1);
    EXPECT_EQ(watch(EVideoActivity::VideoReward, EVideoChannel::arena_video), all - 1) << "opens cards";
    now += 24 * 3600;
    EXPECT_EQ(SignIn(client).data->videoRemainCnt, all);
}

TEST_F(RulesTest, OutsideIdsNeedSomebodyWhoVouchesForThem) {
    EXPECT_EQ(SignIn(client, "friend").status, EErrorCode::ServerInnerError);
    trustsOutsideIds = true;
    Open();
    const auto bind = [&](Client& who, const char* id) {
        return Ask<BindAccountResponse>(who, "UserCheckAccount", BindAccountRequest{.bindId = id});
    };
    const auto takeChest = [&] {
        return Ask<GetTaskRewardResponse>(client, "RewardReceiveTaskReward",
                                          GetTaskRewardRequest{.type = ETaskRewardType::BindFacebook});
    };
    EXPECT_EQ(takeChest().status, EErrorCode::GetBonusRewardError);
    EXPECT_TRUE(bind(client, "friend").data->bindSuccess);
    const auto chest = takeChest().data.value();
    EXPECT_THAT(chest.rewardItems, Not(IsEmpty()));
    EXPECT_TRUE(chest.bonusInfo->bindFacebookRewarded);
    EXPECT_EQ(takeChest().status, EErrorCode::RepeatGetReward);
    EXPECT_EQ(bind(client, "another").status, EErrorCode::ServerInnerError);
    Client tablet{"tablet"};
    const std::string guest = SignIn(tablet).data->userId;
    EXPECT_FALSE(bind(tablet, "friend").data->bindSuccess); // taken: the client signs in with it instead
    EXPECT_EQ(SignIn(tablet, "friend").data->userId, me.userId);
    EXPECT_EQ(SignIn(tablet).data->userId, guest);
    EXPECT_TRUE(SignIn(tablet, "new").data->firstBindFacebook);
    EXPECT_EQ(SignIn(tablet, "new").data->userId, guest);
}

TEST_F(RulesTest, ChecksReceipts) {
    const PurchaseVerifyRequest genuine{
        .identifierId = "lanecrest.cash.60",
        .receipt = engine::WriteJson(PurchaseData{"order+1", "game", "lanecrest.cash.60"}),
        .transactionId = "order+1",
        .type = PurchaseType::Cash,
        .productId = "21"};
    const auto verify = [&](Client& buyer, const PurchaseVerifyRequest& request) {
        return Ask<PurchaseVerifyResponse>(buyer, "ShopOrderVerify", request).status;
    };
    EXPECT_EQ(verify(client, genuine), EErrorCode::OrderVerifyFailed) << "nobody vouches for it";
    trustsOutsideIds = true;
    Open();
    PurchaseVerifyRequest forged[] = {genuine, genuine, genuine, genuine};
    forged[0].receipt = "{";
    forged[1].transactionId = "order+2";
    forged[2].identifierId = "lanecrest.cash.8400";
    forged[3].identifierId = "free";
    for (const auto& request : forged) EXPECT_EQ(verify(client, request), EErrorCode::OrderVerifyFailed);
    PurchaseVerifyRequest dearer = genuine;
    dearer.productId = "26";
    EXPECT_EQ(verify(client, dearer), EErrorCode::ProductNotFound);

    EXPECT_EQ(verify(client, genuine), EErrorCode::None);
    EXPECT_EQ(Owned(client).cash, me.cash + 60);
    Client other{"other"};
    SignIn(other);
    for (Client* buyer : {&client, &other})
        EXPECT_EQ(verify(*buyer, genuine), EErrorCode::OrderAlreadyVerified);
    EXPECT_EQ(SignIn(client).data->consumeMoney, 99);
}

}

}
