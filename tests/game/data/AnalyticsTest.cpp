// What analytics are told of players and plays. Names of events have to stay as they are.
#include "game/data/managers/FirebaseAnalyticsHelper.h"
#include "game/data/managers/GAHelper.h"
#include "tests/game/api/RouteFixture.h"
#include "tests/game/core/TestReports.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace game {
namespace {

// RouteFixture gives the hub, the player and the server's replies. TestReports is a base too, so
// its receivers are in place before a test begins, and they go before the fixture does.
class AnalyticsTest : public RouteFixture, protected TestReports {};

TEST_F(AnalyticsTest, NamesWhatIsPlayed) {
    Write<EloData>("Elo", {{.id = 1, .scoreMin = 0}, {.id = 7, .scoreMin = 100}});
    ASSERT_TRUE(hub.LoadGameData(0));
    // A score of 150 reaches the row from 100 on, whose id is 7: hence "PVP_7".
    Player().eloScore = 150;
    GAHelper::FailEloMatch();
    GAHelper::StartSingleLevel(0);
    GAHelper::CompleteDomino();
    GAHelper::DesignEvent("buy_material_2", 3);
    // The number in front is the status: 0 for a start, 1 for a completion, 2 for a failure.
    // Levels are counted from 0 in the game but named from 1.
    EXPECT_THAT(Take(), ElementsAre("2 PVP_7", "0 single_game_1", "1 domino_bowling", "buy_material_2 3"));
}

TEST_F(AnalyticsTest, NamesTheMatchOfACup) {
    // The stage is the last one reached, and the match that starts is the one after it: Third
    // leads to the fourth match.
    const std::pair<EStage, const char*> stages[] = {{EStage::NotEnter, "0 tournament_1"},
                                                     {EStage::Third, "0 tournament_4"},
                                                     {EStage::Fourth, "0 tournament_1"}}; // the next cup
    for (auto [stage, level] : stages) {
        Cups().SetTournamentInfo({.stage = stage});
        GAHelper::StartTournament();
        EXPECT_THAT(Take(), ElementsAre(level));
    }
}

TEST_F(AnalyticsTest, ServersHearOfTheTutorial) {
    // The reply has to be ready before Run lets the request go out. One call tells both analytics
    // and the server.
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
    // 4.99 becomes "499value", in hundredths. The two "user" lines belong to the first purchase
    // only.
    EXPECT_THAT(Take(), ElementsAre("iap_event_buycash_499value", "iap_event_buycash_allevent",
                                    "iap_user_buycash_499value", "iap_user_buycash_alluser",
                                    "iap_value_buycash_allvalue allvalue 4.99"));
    FirebaseAnalyticsHelper::OnPay(&product);
    // The value is the sum of all purchases so far: 4.99 + 4.99.
    EXPECT_THAT(Take(), ElementsAre("iap_event_buycash_499value", "iap_event_buycash_allevent",
                                    "iap_value_buycash_allvalue allvalue 9.98"));
    FirebaseAnalyticsHelper::OnPay(&odd);
    FirebaseAnalyticsHelper::OnPay(nullptr);
    // A price that is no number, or no product at all, is still counted as a purchase but adds
    // nothing to the sum.
    EXPECT_EQ(Take().size(), 3u) << "no value";
}

TEST_F(AnalyticsTest, CountsWhoWatchesVideosAndHowMany) {
    const std::string each = "ad_event_moti_allevent";
    // The first, third and fifth video each add a line for the player, once; the others bring only
    // the common event.
    const std::vector<std::string> toldOfVideos[] = {{each, "ad_user_moti_alluser"}, {each},
                                                     {each, "ad_user_moti_3c_user"}, {each},
                                                     {each, "ad_user_moti_5c_user"}, {each}};
    for (const auto& told : toldOfVideos) {
        FirebaseAnalyticsHelper::OnShowVideo();
        EXPECT_EQ(Take(), told);
    }
}

TEST_F(AnalyticsTest, CountsSignInsInARow) { // after a gap, the first day doesn't count
    const std::string user = "user u1", three = "ret_event_login_3d_event";
    // The very first day counts as 1, so day 3 is the third in a row; a second login on it adds
    // nothing. Day 6 comes after a gap and counts as 0, which makes day 9 the third and day 13 the
    // seventh. From the third day on the event is told daily, but the "user" line only once.
    const std::pair<int, std::vector<std::string>> days[] = {
        {1, {user}},
        {2, {user}},
        {3, {user, three, "ret_user_login_3d_user"}},
        {3, {user}},
        {4, {user, three}},
        {6, {user}},
        {7, {user}},
        {8, {user}},
        {9, {user, three}},
        {10, {user, three}},
        {11, {user, three}},
        {12, {user, three}},
        {13, {user, three, "ret_event_login_7d_event", "ret_user_login_7d_user"}}};
    for (const auto& [day, told] : days) {
        Player().loginDay = day;
        FirebaseAnalyticsHelper::OnLogin();
        EXPECT_EQ(Take(), told) << day;
    }
}

}
}
