// Who searches for an opponent, and whom they find.
#include "tests/server/core/MatchServerTest.h"

using namespace testing;

namespace game::server {

namespace {

using MatchSearchTest = MatchServerTest;

TEST_F(MatchSearchTest, AnswersWhoIsSignedIn) {
    SignIn(clients[0]);
    servers->match.OnOpened(1, "a guess");
    EXPECT_THAT(closed, ElementsAre(1));
    Search(1);
    EXPECT_THAT(sent, IsEmpty());
    servers->match.OnOpened(2, clients[0].token);
    servers->match.OnReceived(2, "{");
    Send(2, "No such action");
    EXPECT_EQ(Heard(2), "No such action");
    EXPECT_EQ(last["No such action"].status, EErrorCode::MatchOver);
}

TEST_F(MatchSearchTest, GivesTheSeatToTheNewestConnection) {
    SignIn(clients[0]);
    servers->match.OnOpened(1, clients[0].token);
    servers->match.OnOpened(2, clients[0].token);
    EXPECT_THAT(closed, ElementsAre(1));
    servers->match.OnClosed(1); // late, and of no meaning
    Search(1);
    EXPECT_THAT(sent, IsEmpty());
    Search(2);
    EXPECT_THAT(sent, ElementsAre(Field(&Frame::connection, 2)));
}

TEST_F(MatchSearchTest, EndsTheSearchOfAGameThatBeganAnew) {
    Arrive();
    Search(1);
    servers->match.OnOpened(3, clients[0].token);
    Search(2);
    EXPECT_EQ(HeardOfSearch(2), EErrorCode::MatchSearching) << "it would pay for a match unseen";
}

TEST_F(MatchSearchTest, PairsThoseWhoSearch) {
    Arrive();
    for (int i = 0; i < 20; i++) {
        Search(1);
        EXPECT_EQ(Heard(1), "MatchSearch");
        EXPECT_EQ(last["MatchSearch"].status, EErrorCode::MatchSearching);
        Wait(3);
    }
    Search(2);
    EXPECT_EQ(Heard(1), "MatchSearch");
    const auto found = Last<MatchSearchResponseData>("MatchSearch");
    EXPECT_EQ(found.ballItem.size(), 6);
    EXPECT_TRUE(found.pinItem);
    EXPECT_EQ(Heard(2), "MatchSearch");
    EXPECT_NE(Last<MatchSearchResponseData>("MatchSearch").firstThrow, found.firstThrow);
    Search(1, 8); // the answer was lost with its window
    Heard(1);
    EXPECT_EQ(Last<MatchSearchResponseData>("MatchSearch").uuid, found.uuid);
}

TEST_F(MatchSearchTest, CancelsNoSearchWhoseMatchHasBegun) {
    Arrive();
    Meet();
    Send(1, "SyncMatchData");
    Send(1, "MatchSearchCancel");
    Heard(1);
    EXPECT_FALSE(Last<MatchSearchCancelResponseData>("MatchSearchCancel").cancelSuccess);
}

TEST_F(MatchSearchTest, TakesUpNoSearchThatWasCancelled) {
    Arrive();
    Search(1, 7);
    Send(1, "MatchSearchCancel");
    Search(1, 7); // games repeat it until they have heard
    Search(2);
    EXPECT_EQ(HeardOfSearch(2), EErrorCode::MatchSearching);
    Search(1, 8);
    EXPECT_EQ(HeardOfSearch(2), EErrorCode::None);
}

TEST_F(MatchSearchTest, CostsNobodyAnythingWhenASearchIsCancelledAsItEnds) {
    ConnectWithSavings();
    Search(1);
    Search(2);
    EXPECT_LT(Coins(0), kCoinsBefore);
    Send(1, "MatchSearchCancel");
    Search(1); // that was on its way
    EXPECT_EQ(HeardOfSearch(1), EErrorCode::MatchSearching);
    EXPECT_TRUE(Last<MatchSearchCancelResponseData>("MatchSearchCancel").cancelSuccess);
    EXPECT_THAT(servers->match.WaitingFor(0), IsEmpty());
    EXPECT_THAT(Heard(2), EndsWith("MatchEnd"));
    EXPECT_FALSE(Last<MatchEndResponseData>("MatchEnd").counts);
    ExpectNothingWonOrLost();
}

TEST_F(MatchSearchTest, ForgetsWhoeverFallsSilentWhileSearching) {
    Arrive();
    Search(1);
    Wait(20);
    Search(2);
    EXPECT_EQ(HeardOfSearch(2), EErrorCode::MatchSearching);
}

TEST_F(MatchSearchTest, LooksForNobodyWithOtherTables) {
    SignIn(clients[0]);
    servers->match.OnOpened(1, clients[0].token);
    MatchSearchRequestData search;
    search.requestPlayer.configVersion = "former";
    Send(1, "MatchSearch", search);
    EXPECT_EQ(Heard(1), "MatchSearch");
    EXPECT_EQ(last["MatchSearch"].status, EErrorCode::ConfigChanged);
}

TEST_F(MatchSearchTest, EndsSearchesForAMatchThatCannotBeKept) {
    Arrive();
    Search(1);
    Heard(1);
    {
        const FullDisk full;
        Search(2);
    }
    for (ConnectionId id : {1, 2}) {
        EXPECT_EQ(Heard(id), "MatchSearch");
        EXPECT_EQ(last["MatchSearch"].status, EErrorCode::ServerInnerError);
    }
    Search(1);
    Search(2);
    Heard(2);
    EXPECT_NE(Last<MatchSearchResponseData>("MatchSearch").uuid, "") << "there is room again";
}

TEST_F(MatchSearchTest, PairsWithinAHallOfThosePaying) {
    constexpr int kHall = 1;
    constexpr std::int64_t kCoins = 1000;
    const auto& hall = RowOf<SceneConfigData>(servers->store.tables, kHall);
    const auto search = [&](ConnectionId connection, int wanted) {
        Search(connection, 0, wanted);
        return HeardOfSearch(connection);
    };
    Arrive();
    EXPECT_EQ(search(1, kHall), EErrorCode::ItemLocked);
    EXPECT_EQ(search(1, -1), EErrorCode::ItemLocked);
    SetPlayer(0, hall.unlock, hall.enterFee - 1);
    EXPECT_EQ(search(1, kHall), EErrorCode::CoinNotEnough);
    SetBoth(hall.unlock, kCoins);
    EXPECT_EQ(search(1, kHall), EErrorCode::MatchSearching);
    EXPECT_EQ(search(2, 0), EErrorCode::MatchSearching) << "elsewhere";
    SetPlayer(0, hall.unlock, 0);
    EXPECT_EQ(search(2, kHall), EErrorCode::MatchSearching) << "the other one has spent it all";
    SetPlayer(0, hall.unlock, kCoins);
    EXPECT_EQ(search(1, kHall), EErrorCode::None);
    const auto found = Last<MatchSearchResponseData>("MatchSearch");
    EXPECT_EQ(RowOf<EloData>(servers->store.tables, found.matchConfigId).sceneId, kHall);
    EXPECT_EQ(found.currentCoin, kCoins - hall.enterFee);
    EXPECT_EQ(Coins(1), kCoins - hall.enterFee);
}

}

}
