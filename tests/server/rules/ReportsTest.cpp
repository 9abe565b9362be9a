// What players tell the makers: letters, stars and answers.
#include "server/rules/Reports.h"

#include "common/records/ProfileRecords.h"
#include "common/records/ReportRecords.h"
#include "server/rules/Belongings.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class ReportsTest : public NewPlayerTest {
protected:
    static constexpr int kAboutLessons = 11; // the only question before the first matches

    void PlayFirstMatches() { Set(client, &Profile::matchCount, 3); }
    EErrorCode Write(const ContactRequest& letter) {
        return StatusOf<EmptyResponse>(client, "Feedback", letter);
    }
};

TEST_F(ReportsTest, QuestionsPayOnceAndOneADay) {
    constexpr int kClosed = 0, kYes = 1; // answers
    const auto answer = [&](int question, int words) {
        const AnswerQuestRequest request{.questId = question, .answer = words};
        return StatusOf<AnswerQuestResponse>(client, "AnswerQuest", request);
    };
    EXPECT_EQ(answer(3, kYes), EErrorCode::RepeatGetReward) << "before the first matches";
    EXPECT_EQ(answer(kAboutLessons, kYes), EErrorCode::None);
    EXPECT_EQ(answer(kAboutLessons, kYes), EErrorCode::RepeatGetReward);
    EXPECT_EQ(answer(3, kYes), EErrorCode::RepeatGetReward) << "still before them";
    now += kDay;
    PlayFirstMatches();
    EXPECT_EQ(answer(3, kYes), EErrorCode::None);
    EXPECT_EQ(answer(3, kYes), EErrorCode::RepeatGetReward);
    EXPECT_EQ(answer(4, kYes), EErrorCode::RepeatGetReward) << "one a day";
    now += kDay;
    EXPECT_EQ(answer(4, kClosed), EErrorCode::None);
    EXPECT_EQ(answer(4, kYes), EErrorCode::RepeatGetReward);
    for (int unasked : {-1, 0, 13, 33}) EXPECT_EQ(answer(unasked, kYes), EErrorCode::Unknow) << unasked;
    EXPECT_EQ(Owned(client).cash, me.cash + 2 * servers->store.tables.Global().questCashReward);
}

TEST_F(ReportsTest, OneQuestionOpensADay) {
    const auto open = [&] {
        const int closed = SignIn(client).data->questStatus; // has a bit for each question
        std::vector<int> questions;
        for (int question = 1; question <= 12; question++)
            if ((closed >> question & 1) == 0) questions.push_back(question);
        return questions;
    };
    EXPECT_THAT(open(), ElementsAre(kAboutLessons)) << "at their end";
    PlayFirstMatches();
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

TEST_F(ReportsTest, ListWhatPlayersHaveTold) {
    EXPECT_EQ(Write({.content = "Hello"}), EErrorCode::None);
    PlayFirstMatches();
    Ask<AnswerQuestResponse>(client, "AnswerQuest", AnswerQuestRequest{.questId = 9, .answer = 2});
    Ask<EmptyResponse>(client, "Rate", RateRequest{.rate = 4});
    EXPECT_THAT(ReportsOf(servers->store.database),
                AllOf(HasSubstr("Hello"), HasSubstr("Question 9: 0 yes, 1 no\n"), HasSubstr("4 stars: 1\n")));
}

TEST_F(ReportsTest, KeepNothingThatSignsPlayersIn) {
    Write({.requestPlayer = {.deviceId = "device"}, .content = "Hello", .deviceInfo = "device"});
    EXPECT_THAT(servers->store.database.Text("SELECT record FROM letter").value(),
                AllOf(HasSubstr("Hello"), Not(HasSubstr("\"device\""))));
}

TEST_F(ReportsTest, HoldNoCommandsToATerminal) {
    EXPECT_EQ(Write({.email = "me\x1b[2J", .content = "Two\nFrom you (1): lines\x1b]0;\x07\xc2\x9b"}),
              EErrorCode::None);
    EXPECT_THAT(ReportsOf(servers->store.database),
                HasSubstr("From me[2J ():\n    Two\n    From you (1): lines]0;\n"))
        << "strange to read, but harmless";
}

TEST_F(ReportsTest, TakeNoEndlessLetter) {
    const std::string endless(10'000, 'a');
    EXPECT_EQ(Write({.email = endless, .content = endless}), EErrorCode::Unknow);
}

// Each player's latest letters stay, of a thousand in all.
TEST_F(ReportsTest, LoseNoLetterToAFlood) {
    EXPECT_EQ(Write({.content = "Hello"}), EErrorCode::None);
    servers->store.database.Run(
        "WITH RECURSIVE each(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM each WHERE i < 999) "
        "INSERT INTO letter (player, at, record) SELECT 1000 + i / 5, 0, '{\"content\":\"noise\"}' FROM "
        "each");
    client = {"another"};
    SignIn(client);
    for (int i = 0; i < 6; i++) EXPECT_EQ(Write({.content = "noise"}), EErrorCode::None);
    EXPECT_EQ(Write({.content = "the latest"}), EErrorCode::None);
    EXPECT_EQ(servers->store.database.Number("SELECT count(*) FROM letter"), 1000);
    EXPECT_THAT(ReportsOf(servers->store.database), AllOf(HasSubstr("Hello"), HasSubstr("the latest")));
}

}

}
