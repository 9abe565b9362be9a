#include "server/rules/Mails.h"

#include "server/rules/Belongings.h"
#include "tests/server/Guards.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class MailsTest : public NewPlayerTest {
protected:
    void Enclose(std::vector<Item> reward) { // in a mail called "Gift"
        Change(client, [&](Visit& visit) {
            SendMail(visit, visit.me, {.title = "Gift", .reward = std::move(reward)});
        });
    }
    std::vector<Mail> Gifts() {
        std::vector<Mail> mails = MailsOf(client);
        std::erase_if(mails, [](const Mail& mail) { return mail.title != "Gift"; });
        return mails;
    }
    MailRewardResponse Take(const std::vector<std::string>& uuids) {
        return Ask<MailRewardResponse>(client, "InboxReceiveEmail",
                                       GetMailRewardRequest{.rewardMails = uuids})
            .data.value();
    }

    const std::string kWelcome = "Welcome to Lanecrest!";
};

TEST_F(MailsTest, GiveTheirRewardsOnce) {
    Enclose({{.type = EItemType::Coin, .num = 50}, {.id = 1, .type = EItemType::Material, .num = 2}});
    ASSERT_EQ(Gifts().size(), 1);
    const std::vector<std::string> asked{Gifts()[0].uuid, "no such mail"};
    EXPECT_EQ(Take(asked).rewardItem.size(), 2);
    const MailRewardResponse again = Take(asked);
    EXPECT_EQ(again.rewardItem.size(), 0);
    EXPECT_THAT(again.rewardMail, ElementsAre(Field(&Mail::status, EMailStatus::Reward)))
        << "so they learn it";
    EXPECT_EQ(Owned(client).coin, me.coin + 50);
    EXPECT_THAT(Owned(client).materialList, ElementsAre(Field(&MaterialItem::num, 2)));
    EXPECT_EQ(Gifts().at(0).status, EMailStatus::Reward);
}

TEST_F(MailsTest, WaitUntilTheirRewardIsTaken) {
    Enclose({{.type = EItemType::Coin, .num = 50}});
    Take({Gifts().at(0).uuid});
    Enclose({{.type = EItemType::Coin, .num = 7}});
    now += 31 * kDay;
    ASSERT_THAT(Gifts(), SizeIs(1)) << "the other one has gone";
    Ask<EmptyResponse>(client, "InboxDeleteEmail", DeleteMailRequest{.deleteMails = {Gifts()[0].uuid}});
    EXPECT_TRUE(Gifts().at(0).CanGetReward());
}

TEST_F(MailsTest, StayInAFullMailboxUntilTheirRewardIsTaken) {
    constexpr int kMost = 100;
    Enclose({{.type = EItemType::Coin, .num = 50}});
    Change(client, [](Visit& visit) {
        for (int i = 0; i < kMost; i++) SendMail(visit, visit.me, {.title = "News"});
    });
    EXPECT_THAT(TitlesOfMails(client), AllOf(SizeIs(kMost), Contains("Gift")));
}

TEST_F(MailsTest, OutliveUnreadOnesThatSayTheSame) {
    for (int i = 0; i < 2; i++, now += 29 * kDay)
        Change(client, [](Visit& visit) { SendLetter(visit, visit.me, Letter::LeftMatch, "Ann"); });
    EXPECT_THAT(TitlesOfMails(client), ElementsAre(StartsWith("Welcome"), EndsWith("is lost")));
}

TEST_F(MailsTest, ToAllComeOnceToEach) {
    EXPECT_THAT(TitlesOfMails(client), ElementsAre(kWelcome));
    SendToAll(servers->store, {.title = "Sorry"});
    std::string told;
    {
        const LogWatch watch([&](auto, const std::string& line) { told = line; });
        SendToAll(servers->store, {.title = "Sorry"});
    }
    EXPECT_THAT(told, HasSubstr("\"Sorry\" before")) << "who runs the server waits for it";
    Client late = SignedIn("late");
    for (Client* who : {&client, &late})
        for (int i = 0; i < 2; i++) EXPECT_THAT(TitlesOfMails(*who), ElementsAre(kWelcome, "Sorry"));
}

TEST_F(MailsTest, ToAllWaitWithAGiftForWhoWasThere) {
    SendToAll(servers->store, {.title = "News"});
    SendToAll(servers->store, {.title = "A gift", .reward = {{.type = EItemType::Coin, .num = 7}}});
    now += 40 * kDay;
    SendToAll(servers->store, {.title = "Sorry"});
    Client late = SignedIn("late");
    EXPECT_THAT(TitlesOfMails(client), ElementsAre(kWelcome, "A gift", "Sorry"));
    EXPECT_THAT(TitlesOfMails(late), ElementsAre(kWelcome, "Sorry"));
}

TEST_F(MailsTest, ToAllEncloseOnlyWhatCanBeTaken) {
    const struct {
        Item reward;
        const char* fault; // empty: none
    } cases[] = {
        {{.type = EItemType::Card, .num = 3000}, "more than 200 things"},
        {{.id = 99, .type = EItemType::Card, .num = 1}, "doesn't exist"},
        {{.id = 999, .type = EItemType::Material, .num = 1}, "doesn't exist"},
        {{.type = EItemType(77), .num = 1}, "doesn't exist"},
        {{.type = EItemType::Coin}, "wrong"},
        {{.type = EItemType::Coin, .num = 3000}, ""},
        {{.type = EItemType::Card, .num = 10}, ""},
        {{.id = 1, .type = EItemType::Material, .num = 200}, ""},
    };
    for (const auto& [reward, fault] : cases) {
        const std::string found = FaultOf(servers->store, {.reward = {reward}});
        EXPECT_THAT(found, HasSubstr(fault));
        EXPECT_EQ(found.empty(), std::string_view(fault).empty()) << found;
    }
    EXPECT_ANY_THROW(SendToAll(servers->store, {.reward = {cases[0].reward}}));
}

TEST_F(MailsTest, TellOfANewSeasonOnce) {
    const std::string season = "A new season has begun";
    now += double(SeasonLeft(Visit(servers->store, {})) - 1);
    SignIn(client);
    EXPECT_THAT(TitlesOfMails(client), Not(Contains(season)));
    for (int i = 0; i < 3; i++, now += kDay) SignIn(client);
    now += 2;
    SignIn(client);
    EXPECT_THAT(TitlesOfMails(client), Contains(season).Times(1));
}

}

}
