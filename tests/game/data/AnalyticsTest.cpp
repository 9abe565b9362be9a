// What analytics are told of players and plays. Names of events have to stay as they are.
#include "game/data/managers/FirebaseAnalyticsHelper.h"
#include "game/data/managers/GAHelper.h"
#include "tests/game/api/RouteFixture.h"
#include "tests/game/core/TestReports.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace game {
namespace {

class AnalyticsTest : public RouteFixture, protected TestReports {};

TEST_F(AnalyticsTest, NamesWhatIsPlayed) {
    Write<EloData>("Elo", {{.id = 1, .scoreMin = 0}, {.id = 7, .scoreMin = 100}});
    ASSERT_TRUE(hub.LoadGameData(0));
    Player().eloScore = 150;
    GAHelper::FailEloMatch();
    GAHelper::StartSingleLevel(0);
    GAHelper::CompleteDomino();
    GAHelper::DesignEvent("buy_material_2", 3);
    EXPECT_THAT(Take(), ElementsAre("2 PVP_7", "0 single_game_1", "1 domino_bowling", "buy_material_2 3"));
}

TEST_F(AnalyticsTest, NamesTheMatchOfACup) {
    const std::pair<EStage, const char*> stages[] = {{EStage::NotEnter, "0 tournament_1"},
                                                     {EStage::Third, "0 tournament_4"},
                                                     {EStage::Fourth, "0 tournament_1"}};
    for (auto [stage, level] : stages) {
        Cups().SetTournamentInfo({.stage = stage});
        GAHelper::StartTournament();
        EXPECT_THAT(Take(), ElementsAre(level));
    }
}

TEST_F(AnalyticsTest, ServersHearOfTheTutorial) {
    ReplyTo("EventLog", EErrorCode::None);
    GAHelper::TutorialLog("fte_1");
    Run();
    EXPECT_THAT(Take(), ElementsAre("fte_1"));
    EXPECT_EQ(received.size(), 1u);
    EXPECT_THAT(LastSent("EventLog"), testing::HasSubstr(R"("stringParam":"fte_1")"));
}

// Some events are told once for each player, others each time.
TEST_F(AnalyticsTest, CountsBuyersAndPurchases) {
    const IdentifierData product{.price = "4.99"}, odd{.price = "soon"};
    FirebaseAnalyticsHelper::OnPay(&product);
    EXPECT_THAT(Take(), ElementsAre("iap_event_buycash_499value", "iap_event_buycash_allevent",
                                    "iap_user_buycash_499value", "iap_user_buycash_alluser",
                                    "iap_value_buycash_allvalue allvalue 4.99"));
    FirebaseAnalyticsHelper::OnPay(&product);
    EXPECT_THAT(Take(), ElementsAre("iap_event_buycash_499value", "iap_event_buycash_allevent",
                                    "iap_value_buycash_allvalue allvalue 9.98"));
    FirebaseAnalyticsHelper::OnPay(&odd);
    FirebaseAnalyticsHelper::OnPay(nullptr);
    EXPECT_EQ(Take().size(), 3u) << "no value";
}

TEST_F(AnalyticsTest, CountsWhoWatchesVideosAndHowMany) {
    const std::string each = "ad_event_moti_allevent";
    const std::vector<std::string> toldOfVideos[] = {{each, "ad_user_moti_alluser"}, {each},
                                                     {each, "ad_user_moti_3c_user"}, {each},
                                                     {each, "ad_user_moti_5c_user"}, {each}};
    for (const auto& told : toldOfVideos) {
        FirebaseAnalyticsHelper::OnShowVideo();
        EXPECT_EQ(Take(), told);
    }
}

TEST_F(AnalyticsTest, CountsSignInsInARow) {
    const auto eventsOfSignIn = [&](int day) {
        Player().loginDay = day;
        FirebaseAnalyticsHelper::OnLogin();
        const std::vector<std::string> told = Take();
        EXPECT_EQ(told.at(0), "user u1");
        return told.size() - 1;
    };
    const std::pair<int, std::size_t> days[] = {{1, 0}, {2, 0}, {3, 2},  {3, 0},  {4, 1},  {6, 0}, {7, 0},
                                                {8, 0}, {9, 1}, {10, 1}, {11, 1}, {12, 1}, {13, 3}};
    for (const auto& [day, events] : days) EXPECT_EQ(eventsOfSignIn(day), events) << day;
}

}
}
