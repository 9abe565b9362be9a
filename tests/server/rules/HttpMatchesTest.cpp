// Matches of the older kind, whose games only send requests to the game server, and ask for news.
#include "server/rules/HttpMatches.h"
#include "server/rules/Belongings.h"
#include "server/rules/Matches.h"
#include "server/rules/Rows.h"
#include "tests/server/Guards.h"
#include "tests/server/HttpPlayer.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

constexpr int kRack = (1 << kPinCount) - 1;

class HttpMatchesTest : public ServerTest {
protected:
    HttpMatchesTest() { Open(); }

    // With the same `error` and `seed`, players throw alike. `error`: how badly; 0 is perfect.
    HttpPlayer Make(const std::string& name, float error = 0.1f, std::uint64_t seed = 1) {
        HttpPlayer player([this]() -> GameServer& { return servers->game; }, tables, name, error, seed);
        Visit visit(servers->store, {servers->store.PlayerOf(player.token)});
        visit.Mine<Profile>().eloScore = kRating;
        visit.Save();
        return player;
    }
    static SyncDataResponse Owned(HttpPlayer& player) {
        return player.Ask<SyncDataResponse>("UserSyncData", SyncDataRequest{}).data.value();
    }
    // Both search until they have found each other.
    void Meet(HttpPlayer& one, HttpPlayer& other) {
        for (HttpPlayer* each : {&one, &other}) EXPECT_EQ(each->Search().status, EErrorCode::MatchSearching);
        Wait(1);
        for (HttpPlayer* each : {&one, &other}) ASSERT_EQ(each->Search().status, EErrorCode::None);
        EXPECT_EQ(one.match.uuid, other.match.uuid);
        EXPECT_EQ(one.match.opponentInfo->userId, other.account.userId);
    }
    // All throws of the player's round. Afterwards, `thrown` is one more than they were.
    void ThrowRound(HttpPlayer& player) {
        for (player.thrown = 1; !player.scores.IsRoundFinish(player.round); player.thrown++) {
            Wait(5);
            ASSERT_EQ(player.Enter().status, EErrorCode::None);
            Wait(7);
            const auto answer = player.Upload(player.Throw());
            ASSERT_EQ(answer.status, EErrorCode::None);
            EXPECT_FALSE(answer.data->isTimeout);
        }
    }
    // Gets what the other one has thrown in the round.
    static void Watch(HttpPlayer& player, const HttpPlayer& other) {
        for (int thrown = 1; thrown < other.thrown; thrown++) {
            const auto reply = player.Fetch(thrown);
            ASSERT_EQ(reply.status, EErrorCode::None);
            EXPECT_EQ(reply.data->pinStatus, other.scores.GetScoreMask(other.round, thrown));
            const std::string bytes(reply.data->throwData.begin(), reply.data->throwData.end());
            EXPECT_EQ(GameUtil::UnpackThrowData<ThrowData>(bytes).value().pinStatus, reply.data->pinStatus);
        }
    }

    static constexpr int kRating = 300;
    const ServerTables tables{engine::Assets::PackageFolder()};
};

TEST_F(HttpMatchesTest, IsPlayedToItsEnd) {
    HttpPlayer one = Make("one", 0.02f), other = Make("other", 0.6f, 2);
    const std::int64_t coins = Owned(one).coin;
    Meet(one, other);
    const std::int64_t fee = coins - Owned(one).coin;
    EXPECT_GT(fee, 0);
    for (int round = 1; round <= one.scores.totalRound(); round++) {
        one.round = other.round = round;
        ThrowRound(other);
        EXPECT_EQ(other.Fetch(1).status, EErrorCode::ThrowDataNotReceived);
        if (round == 1) Open(); // the server begins anew
        ThrowRound(one);
        Watch(one, other);
        Watch(other, one);
    }
    ASSERT_GT(one.scores.totalScore(), other.scores.totalScore());
    {
        const NoRoomFor states(servers->store.database, "INSERT ON state");
        Wait(60);
    }
    Wait(1);
    EXPECT_TRUE(one.Result().data->win);
    EXPECT_FALSE(other.Result().data->win);
    EXPECT_EQ(Owned(one).coin, coins + fee + RowOf<SceneConfigData>(tables, 0).housePrize)
        << "the other one's fee, and what the house adds";
    EXPECT_EQ(Owned(other).coin, coins - fee);
    EXPECT_GT(Owned(one).eloScore, kRating);
    EXPECT_EQ(one.Enter().status, EErrorCode::MatchOver);
}

TEST_F(HttpMatchesTest, GoesOnAfterAFullDisk) {
    HttpPlayer one = Make("one"), other = Make("other");
    Meet(one, other);
    Wait(5);
    ASSERT_EQ(one.Enter().status, EErrorCode::None);
    Wait(7);
    const ThrowData record = one.Throw();
    {
        const NoRoomFor turns(servers->store.database, "INSERT ON turn");
        EXPECT_EQ(one.Upload(record).status, EErrorCode::ServerInnerError);
    }
    EXPECT_EQ(one.Upload(record).status, EErrorCode::None);
    ThrowRound(other);
    Open();
    EXPECT_EQ(other.Fetch(1).data->pinStatus, record.pinStatus);
}

TEST_F(HttpMatchesTest, ATieIsPlayedAgain) {
    HttpPlayer one = Make("one"), other = Make("other");
    Meet(one, other);
    for (int round = 1; round <= one.scores.totalRound(); round++) {
        one.round = other.round = round;
        ThrowRound(one);
        ThrowRound(other);
    }
    one.replay = one.thrown = 1;
    Wait(3);
    EXPECT_EQ(one.Enter().status, EErrorCode::None);
    EXPECT_EQ(one.Upload(one.Throw()).status, EErrorCode::None);
}

// Whatever else a client sends with them.
TEST_F(HttpMatchesTest, KeepsOnlyRecordsThatSomebodyWatches) {
    HttpPlayer one = Make("one", 0.02f), other = Make("other", 0.6f, 2);
    Meet(one, other);
    const auto kept = [&] {
        std::size_t bytes = 0;
        for (auto& [id, match] : servers->store.lobby.httpMatches)
            for (const auto& thrown : match.throws) bytes += thrown.record.size();
        return bytes;
    };
    const auto letPass = [&](HttpPlayer& player, std::size_t size) {
        Wait(5);
        player.Ask<RoundThrowResponse>("BattleRoundThrow",
                                       RoundThrowRequest{.matchUuid = player.match.uuid,
                                                         .roundIndex = player.round,
                                                         .throwIndex = player.thrown++,
                                                         .isTimeout = true},
                                       std::string(size, 'A'));
    };
    letPass(one, 89'000);
    EXPECT_EQ(kept(), 0);
    letPass(one, 3000); // how it has aimed
    EXPECT_EQ(other.Fetch(2).data->throwData.size(), 3000 / 4 * 3);
    ThrowRound(other);
    Watch(one, other);
    const std::size_t first = kept();
    one.round = other.round = 2;
    ThrowRound(other);
    EXPECT_LT(kept(), 2 * first) << "it has watched the first round";
    one.Result(); // leaves
    Wait(1);
    EXPECT_EQ(kept(), 0);
}

TEST_F(HttpMatchesTest, WhoComesFirstWaitsForTheOther) {
    HttpPlayer one = Make("one"), other = Make("other");
    Meet(one, other);
    const auto wait = [&] {
        return one.Ask<WaitDelayResponse>("BattleGetWaitTime",
                                          WaitDelayRequest{.matchUuid = one.match.uuid, .roundIndex = 1});
    };
    EXPECT_TRUE(one.Enter().data->shouldWait);
    EXPECT_EQ(wait().status, EErrorCode::WaitEvaluating);
    Wait(3);
    EXPECT_FALSE(other.Enter().data->shouldWait);
    EXPECT_EQ(wait().data->waitTime, 3);
}

TEST_F(HttpMatchesTest, GoesOnOnlyWithoutAnotherMatch) {
    HttpPlayer one = Make("one"), other = Make("other");
    const auto searchElsewhere = [&] {
        Send(1, "MatchSearch", MatchSearchRequestData{});
        return sent.back().content.status;
    };
    Meet(one, other);
    EXPECT_EQ(other.Enter().status, EErrorCode::None);
    servers->match.OnOpened(1, one.token);
    EXPECT_EQ(searchElsewhere(), EErrorCode::MatchSearching);
    EXPECT_TRUE(servers->match.WaitingFor(0).empty());
    Wait(1);
    EXPECT_TRUE(other.Result().data->win);
    searchElsewhere();
    EXPECT_EQ(servers->match.WaitingFor(0).size(), 1);
    for (HttpPlayer* each : {&one, &other}) EXPECT_EQ(each->Search().status, EErrorCode::MatchSearching);
    Wait(2);
    EXPECT_EQ(other.Search().status, EErrorCode::MatchSearching) << "the other one is busy";
}

TEST_F(HttpMatchesTest, EndsForWhoeverIsGone) {
    struct {
        const char* name;
        std::function<void(HttpPlayer& gone)> go; // each second
    } const cases[] = {
        {"leaves", [](HttpPlayer& gone) { gone.Result(); }},
        {"goes back to the lobby",
         [](HttpPlayer& gone) {
             gone.Ask<MatchLeaveResponse>("BattleLeaveMatch",
                                          MatchLeaveRequest{.matchUuid = gone.match.uuid});
         }},
        {"looks for somebody else", [](HttpPlayer& gone) { gone.Search(); }},
        {"is silent", [](HttpPlayer&) {}},
        {"is there, but throws nothing", [](HttpPlayer& gone) { Owned(gone); }},
    };
    for (const auto& [name, go] : cases) {
        SCOPED_TRACE(name);
        HttpPlayer one = Make(engine::Concat("one ", name)), gone = Make(engine::Concat("gone ", name));
        Meet(one, gone);
        EXPECT_EQ(gone.Enter().status, EErrorCode::None);
        ThrowRound(one);
        EErrorCode status{};
        for (int seconds = 0; seconds < 200 && status != EErrorCode::OpponentDisconnected; seconds++) {
            go(gone);
            Wait(1);
            status = one.Fetch(1).status;
        }
        EXPECT_EQ(status, EErrorCode::OpponentDisconnected);
        Wait(1);
        EXPECT_TRUE(one.Result().data->win);
        EXPECT_EQ(gone.Enter().status, EErrorCode::PlayerDisconnected);
        EXPECT_LT(Owned(gone).eloScore, kRating);
    }
}

TEST_F(HttpMatchesTest, IsLostOnlyToWhoWasThere) {
    const auto waitWith = [this](HttpPlayer& there) {
        for (int seconds = 0; seconds < 60; seconds++) {
            Owned(there);
            Wait(1);
        }
    };
    const struct {
        const char* what;
        std::function<void(HttpPlayer& one, HttpPlayer& other)> happens;
        bool isLost;  // by the first one
        int come = 2; // players who come to the lane
    } cases[] = {
        {"both are silent", [&](auto&&...) { Wait(60); }, false},
        {"the server begins anew, and only the other one comes back",
         [&](HttpPlayer& one, HttpPlayer& other) {
             ThrowRound(one);
             Open();
             LetOthersIn();
             waitWith(other);
         },
         false},
        {"one is silent", [&](HttpPlayer&, HttpPlayer& other) { waitWith(other); }, true},
        {"one leaves, and there is no room to note it until both have gone",
         [&](HttpPlayer& one, HttpPlayer&) {
             one.Result();
             {
                 const NoRoomFor states(servers->store.database, "INSERT ON state");
                 Wait(60);
             }
             Wait(1);
         },
         true},
        {"one leaves because the other one never comes",
         [&](HttpPlayer& one, HttpPlayer&) {
             Wait(30);
             one.Result();
             Wait(1);
         },
         false, 1},
        {"neither comes", [&](HttpPlayer&, HttpPlayer& other) { waitWith(other); }, false, 0},
    };
    for (const auto& [what, happens, isLost, come] : cases) {
        SCOPED_TRACE(what);
        HttpPlayer one = Make(engine::Concat("one: ", what)), other = Make(engine::Concat("other: ", what));
        Meet(one, other);
        LetOthersIn();
        for (int i = 0; i < come; i++) EXPECT_EQ((i == 0 ? one : other).Enter().status, EErrorCode::None);
        happens(one, other);
        const PlayerId player = servers->store.PlayerOf(one.token),
                       opponent = servers->store.PlayerOf(other.token);
        EXPECT_FALSE(PlaysOverHttp(servers->store, player));
        // How often they have let somebody wait.
        EXPECT_EQ(servers->store.lobby.absences.Of(player), isLost);
        EXPECT_EQ(servers->store.lobby.absences.Of(opponent), come == 1);
        EXPECT_EQ(Owned(one).eloScore < kRating, isLost);
        EXPECT_EQ(Owned(other).eloScore, kRating);
        const auto mails = one.Ask<std::vector<Mail>>("InboxList", RequestPlayer{}).data.value();
        EXPECT_EQ(mails.back().title.ends_with("is lost"), isLost) << "which nobody has seen";
    }
}

TEST_F(HttpMatchesTest, ASearchThatArrivesLateEndsNothing) {
    HttpPlayer one = Make("one"), other = Make("other");
    Meet(one, other);
    ASSERT_EQ(one.Enter().status, EErrorCode::None);
    const std::string match = one.match.uuid;
    EXPECT_EQ(one.Search().data->uuid, match);
    Wait(1);
    EXPECT_EQ(other.Enter().status, EErrorCode::None);
}

TEST_F(HttpMatchesTest, WhatCantBeCountsNothing) {
    HttpPlayer one = Make("one"), other = Make("other");
    Meet(one, other);
    ASSERT_EQ(one.Enter().status, EErrorCode::None);
    ThrowData record = one.Throw();
    one.thrown = 2; // that isn't its turn
    EXPECT_EQ(one.Upload(record).status, EErrorCode::WaitingResult);
    one.thrown = 1;
    record.pinStatus = kRack;
    EXPECT_EQ(one.Upload(record).status, EErrorCode::WaitingResult);
    Wait(7);
    EXPECT_TRUE(one.Upload(record).data->isTimeout);
    EXPECT_EQ(other.Fetch(1).data->pinStatus, 0);
    one.token = Make("stranger").token;
    EXPECT_EQ(one.Fetch(1).status, EErrorCode::MatchOver);
}

TEST_F(HttpMatchesTest, SearchesCanBeCancelled) {
    HttpPlayer one = Make("one"), other = Make("other");
    const auto cancel = [&] {
        return one.Ask<MatchSearchCancelResponse>("CancelMatch", MatchRequest{}).data.value();
    };
    one.Search();
    EXPECT_TRUE(cancel().cancelSuccess);
    other.Search();
    Wait(1);
    EXPECT_EQ(other.Search().status, EErrorCode::MatchSearching);
    one.Search();
    Wait(1);
    const auto late = cancel();
    EXPECT_FALSE(late.cancelSuccess);
    EXPECT_EQ(late.matchInfo->opponentInfo->userId, other.account.userId);
}

}

}
