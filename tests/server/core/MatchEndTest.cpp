// How matches end before their last throw, and what that costs.
#include "tests/server/core/MatchServerTest.h"

using namespace testing;

namespace game::server {

namespace {

// Plays matches up to some point, ends them by a message, a closed line, a new sign-in or mere
// waiting, and then compares coins, ratings and letters with what they were. Send speaks for a
// connection, Wait moves the clock, and Heard collects what has come since it was last called.
// Last reads from what was collected, so Heard has to come first. `match` names the match in what
// is sent. Coins and Rating count the players from 0, while the connections mostly count from 1.
class MatchEndTest : public MatchServerTest {
protected:
    static constexpr std::int64_t kBet = 2000;

    // Both players have signed in. The first game knows of the match.
    void BeginBet() {
        servers->store.lobby.absences.Clear(); // else they met no more
        SetBoth(0, kCoinsBefore);
        ConnectBoth();
        for (ConnectionId id : {1, 2})
            Send(id, "MatchSearch", MatchSearchRequestData{.matchType = EMatchType::BigWin, .betCoin = kBet});
        // The stake is taken as soon as the two are matched, not when they begin to play.
        EXPECT_EQ(Coins(0), kCoinsBefore - kBet);
        Heard(1);
        match = Last<MatchSearchResponseData>("MatchSearch").uuid;
        // By asking for the state of the match, a game shows that it knows of it. The second one
        // hasn't done so yet, and the cases decide whether it will.
        Send(1, "SyncMatchData");
    }
    std::ptrdiff_t LettersOfLoss(Client& client) {
        return std::ranges::count_if(TitlesOfMails(client),
                                     [](const std::string& title) { return title.ends_with("is lost"); });
    }
};

TEST_F(MatchEndTest, ComesWhenOneLeaves) {
    Begin();
    ComeBoth();
    Wait(kFirstRound);
    // Takes away what was said so far, so that the next lines hold nothing but the end.
    HearBoth();
    Send(first, "LeaveMatch");
    EXPECT_EQ(Heard(first), "LeaveMatch MatchEnd");
    EXPECT_EQ(Last<MatchEndResponseData>("MatchEnd").reason, EMatchEndReason::PlayerLeave);
    const std::vector<int> scores = Last<MatchEndResponseData>("MatchEnd").scores;
    EXPECT_EQ(Heard(second), "MatchEnd");
    const auto end = Last<MatchEndResponseData>("MatchEnd");
    // Each player gets their own score first, so the other one's list is the same backwards.
    EXPECT_EQ(end.scores, std::vector<int>(scores.rbegin(), scores.rend()));
    EXPECT_EQ(end.reason, EMatchEndReason::OpponentLeave);
    EXPECT_TRUE(end.win);
    EXPECT_EQ(end.counts, end.soloRewardInfo->winScore > 0);
    // A new player begins with a rating of 0, so the whole rating is what this win brought.
    EXPECT_EQ(Rating(1), end.soloRewardInfo->winScore);
}

TEST_F(MatchEndTest, PaysOnceHoweverOftenTheResultIsAskedFor) {
    Begin();
    ComeBoth();
    Wait(kFirstRound);
    Send(first, "LeaveMatch");
    HearBoth();
    const int rating = Rating(1);
    for (int i = 0; i < 2; i++) Send(second, "MatchResult");
    // Comes after the end and must change nothing: below, only the two answers are heard.
    Throw();
    EXPECT_EQ(Heard(second), "MatchResult MatchResult");
    EXPECT_EQ(Rating(1), rating);
    for (Client& client : clients) EXPECT_EQ(Owned(client).matchCount, 1);

    Open(2); // the result outlives the match
    // The second player comes back over connection 1, as the token tells who it is, not the
    // connection.
    servers->match.OnOpened(1, clients[1].token);
    Send(1, "MatchResult");
    Heard(1);
    EXPECT_TRUE(Last<MatchResultResponseData>("MatchResult").win);
    // What is sent from here on names a match that the server doesn't know.
    match = "another";
    Send(1, "MatchResult");
    Heard(1);
    EXPECT_EQ(last["MatchResult"].status, EErrorCode::ServerInnerError);
}

TEST_F(MatchEndTest, ComesWhenOneStaysAway) {
    Begin();
    Enter();
    const auto isAway = [&] { return Last<OpponentAwayResponseData>("OpponentAway").isAway; };
    servers->match.OnClosed(first);
    Heard(second);
    EXPECT_TRUE(isAway());
    Send(second, "SyncMatchData");
    Heard(second);
    EXPECT_TRUE(Last<SyncMatchDataResponseData>("SyncMatchData").isOpponentAway);
    Wait(20);
    servers->match.OnOpened(8, clients[0].token);
    Heard(second);
    EXPECT_FALSE(isAway());
    // 20 and 30 seconds make 50, as much as ends the match below. But the player was back in
    // between, and the time away doesn't add up.
    Wait(30);
    Heard(second);
    EXPECT_FALSE(last.contains("MatchEnd"));
    servers->match.OnClosed(8);
    Wait(50);
    Heard(second);
    EXPECT_EQ(Last<MatchEndResponseData>("MatchEnd").reason, EMatchEndReason::OpponentDisconnected);
    EXPECT_TRUE(Last<MatchEndResponseData>("MatchEnd").isShort);
    servers->match.OnOpened(9, clients[0].token);
    // Back too late, the player is told of the end when asking for the match.
    Send(9, "SyncMatchData");
    EXPECT_EQ(Heard(9), "MatchEnd");
    EXPECT_EQ(Last<MatchEndResponseData>("MatchEnd").reason, EMatchEndReason::PlayerDisconnected);
    EXPECT_TRUE(Last<MatchEndResponseData>("MatchEnd").isShort) << "both tell the same";
}

TEST_F(MatchEndTest, ComesSoonWhenOneNeverCame) {
    Begin();
    Send(second, "SyncMatchData");
    Heard(second);
    Wait(50);
    EXPECT_THAT(Heard(second), HasSubstr("MatchEnd"));
    EXPECT_TRUE(Last<MatchEndResponseData>("MatchEnd").win);
}

TEST_F(MatchEndTest, PaysWhatTheHallPays) {
    constexpr int kHall = 1;
    constexpr std::int64_t kCoins = 1000;
    const auto& hall = RowOf<SceneConfigData>(servers->store.tables, kHall);
    Arrive();
    // Gives both just the rating that opens the hall, so that the win and the loss can be read off
    // from there.
    SetBoth(hall.unlock, kCoins);
    for (ConnectionId id : {2, 1}) Search(id, 0, kHall);
    Heard(1);
    match = Last<MatchSearchResponseData>("MatchSearch").uuid;
    ComeBoth();
    Wait(kFirstRound);
    Send(2, "LeaveMatch");
    Heard(1);
    // The winner's own fee comes back with the other's and the prize. With a fee of 200 and a
    // prize of 50, say, 1000 - 200 + 450 = 1250.
    EXPECT_EQ(Coins(0), kCoins + hall.enterFee + hall.housePrize);
    EXPECT_EQ(Coins(1), kCoins - hall.enterFee);
    const auto end = Last<MatchEndResponseData>("MatchEnd");
    EXPECT_EQ(end.soloRewardInfo->winNum, 2 * hall.enterFee + hall.housePrize);
    for (int id : {0, kHall}) EXPECT_EQ(end.eloSceneList->at(id).score, hall.unlock + hall.winAdd);
    EXPECT_EQ(Rating(1), hall.unlock - hall.loseCut);
    // The rating falls below what the hall asks for, yet the hall stays open to whoever had
    // reached it.
    SetPlayer(0, 0, kCoins);
    EXPECT_TRUE(SignIn(clients[0]).data->eloSceneList.at(kHall).isUnlock) << "whatever was lost since";
}

TEST_F(MatchEndTest, ReturnsTheFeesOfMatchesThatNeverBegin) {
    Begin();
    // Begin has already taken the fee, so it is added to get the coins from before.
    const std::int64_t before = Coins(0) + RowOf<SceneConfigData>(servers->store.tables, 0).enterFee;
    for (ConnectionId id : {first, second}) servers->match.OnClosed(id);
    Wait(50);
    EXPECT_EQ(Coins(0), before);
    EXPECT_EQ(Coins(1), before);
    EXPECT_EQ(Rating(0) + Rating(1), 0);

    ConnectBoth();
    Search(1);
    Search(2);
    EXPECT_LT(Coins(1), before);
    Open(2); // the match is still there, but nobody comes back to it
    Wait(50);
    EXPECT_EQ(Coins(0), before);
    EXPECT_EQ(Coins(1), before);
}

TEST_F(MatchEndTest, ReturnsBetsUnlessBothHavePlayed) {
    // Until the second game has asked for the match, it counts as not knowing of it and can't lose
    // its stake.
    const auto come = [this] { Send(2, "SyncMatchData"); };
    const struct {
        const char* what;
        std::function<void()> happens;
        // Measured against the coins before the stake was taken. If the second player leaves
        // before anything is won, the first gets only their own 2000 back: 0 and -2000. After a
        // round, the first gets both stakes: +2000 and -2000.
        std::int64_t won, otherWon; // by the first player and the second
    } cases[] = {
        {"the line of one is down before they hear of it",
         [&] {
             servers->match.OnClosed(2);
             Wait(50);
         },
         0, 0},
        {"one searches on the ladder, as if there were no match",
         [&] {
             Search(2);
             EXPECT_EQ(HeardOfSearch(2), EErrorCode::MatchSearching);
         },
         0, 0},
        {"nobody throws",
         [&] {
             come();
             Wait(2 * kFirstRound);
         },
         0, 0},
        {"one knows of it, and leaves before anything is won", [&] { Send(2, "LeaveMatch"); }, 0, -kBet},
        {"one leaves after a round",
         [&] {
             come();
             Wait(kFirstRound);
             Send(2, "LeaveMatch");
         },
         kBet, -kBet},
    };
    SignInBoth();
    for (const auto& [what, happens, won, otherWon] : cases) {
        SCOPED_TRACE(what);
        // Sets the coins anew and connects both again, so no case builds on the one before.
        BeginBet();
        happens();
        EXPECT_EQ(Coins(0), kCoinsBefore + won);
        EXPECT_EQ(Coins(1), kCoinsBefore + otherWon);
    }
}

TEST_F(MatchEndTest, TellsByMailWhoHasWonABetWithoutALine) {
    SignInBoth();
    BeginBet();
    Send(2, "SyncMatchData");
    Wait(kFirstRound);
    // The winner's line goes down first, so the end can't be told over it.
    servers->match.OnClosed(1);
    Send(2, "LeaveMatch");
    EXPECT_EQ(Coins(0), kCoinsBefore + kBet);
    const auto mails = MailsOf(clients[0]);
    EXPECT_THAT(mails.back().title, StartsWith("You won against"));
    // The letter names both stakes, 4000. Half of that was the winner's own, so the coins have
    // grown by 2000 only.
    EXPECT_THAT(mails.back().reward, ElementsAre(Field(&Item::num, 2 * kBet)));
}

TEST_F(MatchEndTest, ComesWhenAPlayersGameBeginsAnew) {
    for (const bool hasHeard : {true, false}) { // the player of the match
        SCOPED_TRACE(hasHeard);
        ConnectWithSavings();
        Meet();
        Send(1, "SyncMatchData");
        if (hasHeard) Send(2, "SyncMatchData");
        servers->match.OnClosed(2);
        // Signing in during a match means that the game has begun anew and gives the match up,
        // without waiting for the line to come back.
        const LoginResponse back = SignIn(clients[1]).data.value();
        EXPECT_EQ(back.eloScore < kRatingBefore, hasHeard);
        EXPECT_EQ(Coins(1) < kCoinsBefore, hasHeard);
        EXPECT_THAT(Heard(1), HasSubstr("MatchEnd"));
        // Counts all letters so far: the first turn writes one, and the second, of which the game
        // never heard, must add none.
        EXPECT_EQ(LettersOfLoss(clients[1]), 1) << "only of the one that it knew of";
    }
}

TEST_F(MatchEndTest, IsExplainedByALetterAfterAShutdown) {
    // The match without a shutdown comes first, as a letter from the other one would still be
    // there and be counted.
    for (const bool isShutDown : {false, true}) {
        Begin();
        ComeBoth();
        Send(second, "LeaveMatch", LeaveMatchRequestData{.isShutDown = isShutDown});
        EXPECT_EQ(LettersOfLoss(clients[1]), isShutDown) << "others were asked";
    }
}

TEST_F(MatchEndTest, IsADefeatOnlyForWhoWasThere) {
    const char* const kOwn = ""; // the server is a player's own
    const char* const kShared = "key";
    std::string pin;
    // The pin belongs to the store, which Open replaces, so it has to be set again after each
    // start.
    const auto restart = [&] {
        Open(2);
        servers->store.keyPin = pin;
    };
    const auto comeBack = [this](int client) { // over connection 5 or 6
        servers->match.OnOpened(5 + client, clients[std::size_t(client)].token);
    };
    // The same steps end differently with each pin. On a shared server the restart isn't the
    // player's doing, and nothing is lost. On a player's own, it means that they closed the game
    // themselves.
    const auto restartAndBeginAnew = [&] {
        restart();
        comeBack(0);
        SignIn(clients[1]);
    };
    const struct {
        const char* what;
        std::function<void()> happens;
        bool isLost; // by clients[1]
        const char* pin;
    } cases[] = {
        {"a router fails",
         [&] {
             // The lines fail seven seconds apart, and nobody is there when the time runs out.
             // Being the first to vanish is no defeat then.
             servers->match.OnClosed(second);
             Wait(7);
             servers->match.OnClosed(first);
             Wait(60);
         },
         false, kShared},
        {"a plug is pulled while the other line is down",
         [&] {
             // Here the first player comes back after 30 seconds and waits, so the one who stays
             // away loses, though their line was the second to fail.
             servers->match.OnClosed(first);
             Wait(5);
             servers->match.OnClosed(second);
             Wait(30);
             comeBack(0);
             Wait(50);
         },
         true, kShared},
        {"both lines are down, and one begins the game anew",
         [&] {
             // The other player is away too, so beginning anew leaves nobody in the lurch.
             for (ConnectionId id : {first, second}) servers->match.OnClosed(id);
             Wait(20);
             SignIn(clients[1]);
         },
         false, kShared},
        {"who hosts the server restarts it, and only one comes back",
         [&] {
             // The restart has cut both lines. Whoever doesn't come back after that isn't blamed
             // for it.
             restart();
             comeBack(0);
             Wait(50);
         },
         false, kShared},
        {"who comes back has begun the game anew", restartAndBeginAnew, false, kShared},
        {"both come back, and then one leaves",
         [&] {
             // Once both are back, the restart no longer excuses anything, and leaving costs as
             // usual.
             restart();
             comeBack(0);
             comeBack(1);
             Send(6, "LeaveMatch");
         },
         true, kShared},
        {"a player's own server ends with the game", restartAndBeginAnew, true, kOwn},
    };
    for (const auto& [what, happens, isLost, itsPin] : cases) {
        SCOPED_TRACE(what);
        now += kDay; // else they have met often enough
        // Has to be set before the restart, which hands it to the new store.
        pin = itsPin;
        restart();
        SignInBoth();
        SetBoth(kRatingBefore, kCoinsBefore);
        Begin();
        ComeBoth();
        Enter();
        happens();
        const PlayerId loser = IdOf(clients[1]);
        EXPECT_FALSE(servers->match.Playing(loser));
        EXPECT_EQ(Rating(1) < kRatingBefore, isLost);
        EXPECT_EQ(Coins(1) < kCoinsBefore, isLost);
        // Even when the other one is defeated, the first player gets no more than their own fee
        // back.
        EXPECT_EQ(Coins(0), kCoinsBefore) << "nothing was won yet";
        // An absence is noted for a defeat and for nothing else, as too many of them keep players
        // from being matched.
        EXPECT_EQ(servers->store.lobby.absences.Of(loser), isLost);
    }
}

TEST_F(MatchEndTest, CostsNothingWhoNeverHeardOfTheMatch) {
    ConnectWithSavings();
    Meet();
    servers->match.OnClosed(2);
    Send(1, "SyncMatchData");
    Wait(50);
    EXPECT_THAT(Heard(1), EndsWith("MatchEnd"));
    // The one who came is told of a win, but it is worth nothing: neither coins nor ratings move.
    EXPECT_TRUE(Last<MatchEndResponseData>("MatchEnd").win);
    ExpectNothingWonOrLost();
}

TEST_F(MatchEndTest, CostsNobodyAnythingOnceTheOtherOneHoldsItUp) {
    const struct {
        bool hasCome; // the other one, who has to begin
        double seconds;
    } cases[] = {{true, 22}, {true, 40}, {false, 22}};
    for (const auto& [hasCome, seconds] : cases) {
        SCOPED_TRACE(seconds);
        servers->store.lobby.absences.Clear(); // else they met no more
        SignInBoth();
        // Taken before the fees are, so the sums agree only if both fees come back.
        const std::int64_t before = Coins(0) + Coins(1);
        Begin();
        // The second player shows that they are ready to watch the throw that the first one owes.
        Send(second, "RemoteRoundEnter", RemoteRoundRequestData{.roundIndex = 1, .throwIndex = 1});
        if (hasCome) Send(first, "SyncMatchData");
        Wait(seconds);
        EXPECT_TRUE(MayLeave());
        Send(second, "LeaveMatch");
        EXPECT_EQ(Coins(0) + Coins(1), before);
        // The sum alone would also be right if one had got both fees.
        EXPECT_EQ(Coins(0), Coins(1));
    }
}

TEST_F(MatchEndTest, TellsWhenLeavingCostsAgain) {
    Begin();
    ComeBoth();
    Wait(22);
    EXPECT_TRUE(MayLeave());
    // The first player has begun the throw at last, which takes back the leave to go for nothing.
    Enter();
    EXPECT_FALSE(MayLeave());
    // The fee is already gone from these coins, so staying the same means that it isn't returned.
    const std::int64_t before = Coins(1);
    Send(second, "LeaveMatch");
    EXPECT_EQ(Coins(1), before);
}

// Both may still show what the first one did last, when the next turn is already prepared.
TEST_F(MatchEndTest, IsADefeatForWhoLeavesWhateverIsShown) {
    // Announces the second throw while the first one may still be running on the screens.
    const auto prepareNext = [this] {
        Send(first, "RoundEnter", RoundEnterRequestData{.roundIndex = 1, .throwIndex = 2});
    };
    const auto letBothPass = [this] { // then it is the other one's turn
        LetPass(1);
        Enter(1, 2);
        LetPass(2);
    };
    // After each of these, the leaving player could seem to be waiting for the other one, which
    // would make it free to go.
    const std::pair<const char*, std::function<void()>> tricks[] = {
        {"a slow throw",
         [&] {
             Throw();
             Upload(0, 0, 1, 10);
             prepareNext();
         }},
        {"a throw that was let pass",
         [&] {
             LetPass(1);
             prepareNext();
         }},
        {"both throws let pass", letBothPass},
        {"both throws let pass, and the other one waits to be watched",
         [&] {
             letBothPass();
             Send(second, "RoundEnter", RoundEnterRequestData{.roundIndex = 1, .throwIndex = 1});
         }},
    };
    for (const auto& [name, trick] : tricks)
        for (int seconds = 8; seconds <= 22; seconds += 2) {
            SCOPED_TRACE(engine::Concat(name, ", left after ", seconds));
            Open();
            // The clock is part of the names, so each round has new players without earlier
            // meetings or absences.
            clients = {Client{engine::Concat("one", now)}, Client{engine::Concat("other", now)}};
            Begin();
            // At a rating of 0, a loss might not show.
            SetBoth(100, 1000);
            ComeBoth();
            Enter();
            trick();
            // Moves on in quarters of a second, 32 of them for 8 seconds, with a step after each,
            // as a running server would. One great leap would skip what falls due on the way.
            for (double left = seconds; left > 0; left -= 0.25) {
                now += 0.25;
                servers->match.Step();
            }
            // Leaves between two steps, so the server has to judge by the present time and not by
            // what its last step has found.
            now += 0.1; // in between
            Send(first, "LeaveMatch");
            EXPECT_LT(Rating(0), 100);
        }
}

}

}
