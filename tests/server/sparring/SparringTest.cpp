// Whole matches in one thread: sparring partners are games too.
#include "common/records/FriendRecords.h"
#include "common/records/InviteRecords.h"
#include "common/records/RewardRecords.h"
#include "engine/base/Text.h"
#include "server/rules/Belongings.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Friends.h"
#include "server/rules/Matches.h"
#include "tests/server/PairTest.h"

using namespace testing;

namespace game::server {

namespace {

using SparringTest = PairTest;

TEST_F(SparringTest, BothGamesSeeTheSameMatch) {
    Player one = MakePlayer("one", 300), other = MakePlayer("other", 300);
    Connect(1, one, 1);
    Connect(2, other, 2);
    ASSERT_TRUE(Play(one, other));
    const auto totals = [](const Player& player) {
        const MatchProgress& seen = player.game->Progress();
        return std::pair(seen.Scores(0).totalScore(), seen.Scores(1).totalScore());
    };
    EXPECT_EQ(totals(one), totals(other));
    EXPECT_NE(totals(one).first, totals(one).second);

    const SyncDataResponse mine = Owned(one.client), theirs = Owned(other.client);
    const bool haveWon = mine.eloScore > 300;
    EXPECT_NE(haveWon, theirs.eloScore > 300);
    const SceneConfigData& hall = *servers->store.tables.Find<SceneConfigData>(0);
    EXPECT_EQ((haveWon ? mine : theirs).coin, one.account.coin + hall.enterFee + hall.housePrize);
    EXPECT_EQ((haveWon ? theirs : mine).coin, one.account.coin - hall.enterFee);

    const Player& winner = haveWon ? one : other;
    const LeaveMatchRequestData leave{.matchUuid = winner.game->MatchId()};
    sent.clear();
    servers->match.OnReceived(
        haveWon ? 1 : 2, engine::WriteJson(RequestWrapper{.action = GetString(EMessageType::LeaveMatch),
                                                          .data = NetMsgHelper::SerializeAndEncrypt(leave)}));
    ASSERT_EQ(sent.size(), 2);
    const auto end = NetMsgHelper::GetResponseData<MatchEndResponseData>(sent[1].content).value();
    EXPECT_TRUE(end.win);
    EXPECT_EQ(end.reason, EMatchEndReason::None) << "nobody has left it before its end";

    Client client = winner.client;
    const auto open = [&](int card, bool isVideo = false) {
        return Ask<OpenCardResponse>(client, "BattleOpenCard",
                                     OpenCardRequest{{}, winner.game->MatchId(), card, isVideo})
            .status;
    };
    EXPECT_EQ(open(-1), EErrorCode::None);
    EXPECT_EQ(open(-1), EErrorCode::OpenCardCntNone);
    EXPECT_EQ(open(2, true), EErrorCode::None);
    EXPECT_EQ(open(2, true), EErrorCode::OpenCardCntNone);
    EXPECT_EQ(open(3), EErrorCode::None) << "paid for";
    Visit visit(servers->store, {servers->store.PlayerOf(client.token)});
    const auto result = ResultOf(visit, winner.game->MatchId()).value();
    for (const Item& item : result.soloRewardInfo->cardItems)
        EXPECT_TRUE(Give(visit, item.type, item.id, item.num)) << int(item.type);

    client = (haveWon ? other : one).client;
    EXPECT_EQ(open(-1), EErrorCode::OpenCardCntNone);

    const auto offered = [&] {
        return Ask<TriggerLuckyRewardResponse>(client, "UserTriggerLuckyReward", PlayerRequest{}).data->cash;
    };
    const auto cash = Owned(client).cash;
    const int bonus = offered();
    ASSERT_GT(bonus, 0) << "with this seed";
    EXPECT_EQ(offered(), bonus);
    for (int i = 0; i < 2; i++)
        Ask<GetLuckyRewardResponse>(client, "UserGetLuckyReward", GetLuckyRewardRequest{});
    EXPECT_EQ(Owned(client).cash, cash + bonus) << "once";
}

TEST_F(SparringTest, APartnerComesToWhoeverIsAlone) {
    std::optional<SparringHall> hall;
    const auto open = [&] {
        servers.reset();
        hall.emplace(engine::Assets::PackageFolder(), [](auto job, auto done) {
            job();
            done();
        });
        Open(1, &*hall);
    };
    Player one = MakePlayer("one", 1200);
    open();
    Connect(1, one, 1);
    bool aims = false;
    const auto run = [&](int steps, auto reached) {
        while (steps-- > 0 && !reached()) {
            now += 0.1;
            servers->match.Step();
            hall->Step(*servers);
            for (const Frame& frame : std::exchange(sent, {})) {
                aims = frame.content.action == "RoundEnter";
                one.game->OnFrame(frame.content);
            }
            one.game->Step();
        }
        return reached();
    };
    EXPECT_FALSE(run(8, [&] { return !one.game->MatchId().empty(); }));
    EXPECT_TRUE(run(40, [&] { return !one.game->MatchId().empty(); }));
    EXPECT_NEAR(one.game->Opponent().eloScore, 1200, 300);
    for (int restart = 0; restart < 2; restart++) {
        aims = false;
        ASSERT_TRUE(run(2000, [&] { return aims; }));
        open();
        servers->match.OnOpened(1, one.client.token);
    }
    EXPECT_TRUE(run(20'000, [&] { return one.game->HasGone(); }));
    EXPECT_TRUE(one.game->Progress().IsOver());
    EXPECT_NE(Owned(one.client).eloScore, 1200);
}

TEST_F(SparringTest, NoAddressKeepsAllPartnersBusy) {
    SparringHall hall(engine::Assets::PackageFolder(), [](auto, auto) {}); // who never throw
    Open(1, &hall);
    int made = 0;
    const auto findsPartner = [&](const char* address) {
        Player player = MakePlayer(std::to_string(++made).c_str(), 0);
        const PlayerId id = servers->store.PlayerOf(player.client.token);
        servers->store.lobby.addresses[id] = address;
        Connect(made, player, 1);
        for (int i = 0; i < 60 && !servers->match.Playing(id); i++) {
            now += 0.1;
            servers->match.Step();
            hall.Step(*servers);
        }
        const bool isFound = servers->match.Playing(id);
        if (!isFound) servers->match.StopWaiting(id);
        return isFound;
    };
    for (const char* address : {"flood", "another", "a third"}) { // from which nobody comes to play
        int found = 0;
        while (found < 10 && findsPartner(address)) found++;
        EXPECT_GT(found, 4);
        EXPECT_TRUE(findsPartner("elsewhere"));
    }

    constexpr int kSearching = 300;
    for (int i = 0; i < kSearching; i++) {
        Player player = MakePlayer(engine::Concat("searching ", i).c_str(), 0);
        const PlayerId id = servers->store.PlayerOf(player.client.token);
        servers->store.lobby.addresses[id] = "flood";
        Visit visit(servers->store, {id});
        for (int won = 0; won < kMostWins; won++) // so that they don't meet each other
            NoteVictory(visit, {.type = EMatchType::Solo, .players = {id, 0}}, 0);
        visit.Save();
        Connect(1000 + i, player, 1);
    }
    EXPECT_TRUE(findsPartner("far away")) << "at once";
}

TEST_F(SparringTest, WhoeverFindsNobodyHoldsUpNobody) {
    SparringHall hall(engine::Assets::PackageFolder(), [](auto job, auto done) {
        job();
        done();
    });
    Open(1, &hall);
    SceneConfigData best;
    for (const SceneConfigData& row : tables.GetAllData<SceneConfigData>())
        if (row.sceneType == 0 && row.unlock >= best.unlock) best = row;
    std::deque<Player> players;
    const auto findsPartner = [&](const char* name, int rating, int where) {
        Player& player = players.emplace_back(MakePlayer(name, rating));
        Visit visit(servers->store, {servers->store.PlayerOf(player.client.token)});
        visit.Mine<Wallet>().coin = best.enterFee;
        visit.Save();
        Connect(int(players.size()), player, 1, false);
        player.game->Search(where);
        for (int i = 0; i < 80 && player.game->MatchId().empty(); i++) {
            now += 0.1;
            servers->match.Step();
            hall.Step(*servers);
            for (const Frame& frame : std::exchange(sent, {}))
                players[std::size_t(frame.connection) - 1].game->OnFrame(frame.content);
            player.game->Step(); // the others let their matches last
        }
        SyncMatchDataRequestData come;
        come.matchUuid = player.game->MatchId();
        servers->match.OnReceived(int(players.size()), engine::WriteJson(RequestWrapper{
                                                           .action = "SyncMatchData",
                                                           .data = NetMsgHelper::SerializeAndEncrypt(come)}));
        return !player.game->MatchId().empty();
    };
    constexpr int kMany = 45; // fewer partners have got as far
    int found = 0;
    while (found < kMany && findsPartner(std::to_string(found).c_str(), best.unlock, best.id)) found++;
    EXPECT_THAT(found, AllOf(Gt(0), Lt(kMany)));
    EXPECT_TRUE(findsPartner("beginner", 0, 0));

    for (const char* name : {"spender", "other spender"}) { // who search, and then have nothing left
        Player& spender = players.emplace_back(MakePlayer(name, 0));
        Connect(int(players.size()), spender, 1);
        Visit visit(servers->store, {servers->store.PlayerOf(spender.client.token)});
        visit.Mine<Wallet>().coin = 0;
        visit.Save();
    }
    EXPECT_TRUE(findsPartner("next", 0, 0));
}

TEST_F(SparringTest, PartnersMakeRoomForNewFriends) {
    constexpr int kMany = 60; // more than one can have
    SparringHall hall(engine::Assets::PackageFolder(), [](auto job, auto done) {
        job();
        done();
    });
    Open(1, &hall);
    const auto run = [&](double seconds) {
        for (; seconds > 0; seconds -= 0.1) {
            now += 0.1;
            hall.Step(*servers);
        }
    };
    Player first = MakePlayer("first", 0);
    run(20);
    const auto found = Ask<SearchPlayerResponse>(first.client, "FriendSearchPlayer",
                                                 SearchPlayerRequest{.searchName = "Mia"});
    ASSERT_THAT(found.data->searchPlayerList, SizeIs(1));
    const std::string name = found.data->searchPlayerList[0].userId;
    const PlayerId partner = engine::ParseNumber<PlayerId>(name).value();
    const auto ask = [&](const std::string& device, const std::string& from) {
        Client client{device};
        client.from = from;
        SignIn(client);
        Ask<FriendOperationResponse>(
            client, "FriendOperation",
            FriendOperationRequest{.friendUserId = name, .operation = FriendOperation::AddFriend});
        return servers->store.PlayerOf(client.token);
    };
    const PlayerId friendOfOld = ask("friend of old", "a home");
    run(10);
    for (int i = 0; i < kMany; i++) ask(engine::Concat("friend ", i), "one home");
    run(300);
    const FriendCircle circle = Visit(servers->store, {}).Of<FriendCircle>(partner);
    EXPECT_THAT(circle.friends, SizeIs(kMostFriends));
    EXPECT_THAT(circle.requests, IsEmpty()) << "which would come back each time";
    const PlayerId newcomer = ask("newcomer", "another home");
    run(10);
    Visit visit(servers->store, {});
    for (const PlayerId each : {friendOfOld, newcomer}) EXPECT_TRUE(AreFriends(visit, partner, each));
}

TEST_F(SparringTest, PartnersGiveAGiftForAGift) {
    SparringHall hall(engine::Assets::PackageFolder(), [](auto, auto) {});
    Open(1, &hall);
    const auto run = [&](double seconds) {
        for (; seconds > 0; seconds -= 0.1) {
            now += 0.1;
            hall.Step(*servers);
        }
    };
    Player player = MakePlayer("player", 0);
    run(20);
    const std::string partner = Ask<SearchPlayerResponse>(player.client, "FriendSearchPlayer",
                                                          SearchPlayerRequest{.searchName = "Mia"})
                                    .data->searchPlayerList.at(0)
                                    .userId;
    Ask<FriendOperationResponse>(
        player.client, "FriendOperation",
        FriendOperationRequest{.friendUserId = partner, .operation = FriendOperation::AddFriend});
    const auto gifts = [&] {
        run(10);
        return Ask<InviteRefreshResponse>(player.client, "InviteRefesh", InviteRefreshRequest{})
            .data->data->receiveUsers.size();
    };
    EXPECT_EQ(gifts(), 0u);
    Ask<SendInviteInfoResponse>(player.client, "InviteGift",
                                SendInviteInfoRequest{.type = EFrendAwardType::Present, .userId = partner});
    EXPECT_EQ(gifts(), 1u);
}

TEST_F(SparringTest, PartnersTakeIntoTheirClubsWhoeverCanCome) {
    SparringHall hall(engine::Assets::PackageFolder(), [](auto, auto) {});
    Open(1, &hall);
    Player busy = MakePlayer("busy", 0), free = MakePlayer("free", 0);
    const auto run = [&](double seconds) {
        for (; seconds > 0; seconds -= 0.1) {
            now += 0.1;
            hall.Step(*servers);
        }
    };
    run(30);
    const auto club = servers->store.database.Number("SELECT id FROM club WHERE name = 'late frames'");
    for (Player* player : {&busy, &free}) {
        Change(*player, [](Profile& profile) { profile.matchCount = 4; });
        const JoinApplyRequest request{.clubId = int(club.value())};
        EXPECT_EQ(Ask<JoinApplyResponse>(player->client, "JoinApply", request).status,
                  EErrorCode::ClubLeaderAudit);
    }
    const auto membership = [&](const Player& player) {
        return Visit(servers->store, {servers->store.PlayerOf(player.client.token)}).Mine<Membership>();
    };
    {
        Visit visit(servers->store, {servers->store.PlayerOf(busy.client.token)});
        visit.Mine<Membership>().rejoinAt = visit.now + 3600; // has left another one
        visit.Save();
    }
    run(200);
    EXPECT_EQ(membership(free).club, club);
    EXPECT_EQ(membership(busy).club, 0);
    now += 3600;
    run(200);
    EXPECT_EQ(membership(busy).club, club);
}

TEST_F(SparringTest, PartnersPlayWithTheirFriends) {
    std::optional<SparringHall> hall;
    const auto open = [&] {
        servers.reset();
        hall.emplace(engine::Assets::PackageFolder(), [](auto job, auto done) {
            job();
            done();
        });
        Open(1, &*hall);
    };
    Player one = MakePlayer("one", 0);
    open();
    const auto run = [&](double seconds, bool untilItsEnd = false) {
        for (; seconds > 0 && !(untilItsEnd && one.game->HasGone()); seconds -= 0.1) {
            now += 0.1;
            servers->match.Step();
            hall->Step(*servers);
            for (const Frame& frame : std::exchange(sent, {})) one.game->OnFrame(frame.content);
            one.game->Step();
        }
    };
    Connect(1, one, 1);
    run(2000, true);
    const std::string partner = one.game->Opponent().userId;
    const int rating = Owned(one.client).eloScore;

    const FriendOperationRequest add{.friendUserId = partner, .operation = FriendOperation::AddFriend};
    EXPECT_EQ(Ask<FriendOperationResponse>(one.client, "FriendOperation", add).status, EErrorCode::None);
    run(30);
    // As an earlier copy of the database would know them.
    servers->store.database.Run("DELETE FROM identity WHERE player = ?",
                                {engine::ParseNumber<PlayerId>(partner).value()});
    servers->store.database.Run("UPDATE player SET token = 'former' WHERE id = ?",
                                {engine::ParseNumber<PlayerId>(partner).value()});
    const auto challenge = [&](ChallengeOperation operation) {
        return Ask<ChallengeResponse>(one.client, "Challenge",
                                      ChallengeRequest{.operation = operation, .opponentId = partner});
    };
    for (int i = 0; i < 2; i++) { // and think better of it
        EXPECT_EQ(challenge(ChallengeOperation::Challenge).status, EErrorCode::None);
        run(6);
        EXPECT_EQ(challenge(ChallengeOperation::ChallengeWaiting).status, EErrorCode::None);
        challenge(ChallengeOperation::ChallengeRefuse);
        run(25);
    }
    EXPECT_FALSE(LetsPartnersWait(servers->store, servers->store.PlayerOf(one.client.token)));
    ASSERT_EQ(challenge(ChallengeOperation::Challenge).status, EErrorCode::None);
    run(6);
    const auto accepted = challenge(ChallengeOperation::ChallengeWaiting);
    ASSERT_EQ(accepted.status, EErrorCode::None);
    Connect(1, one, 1, false);
    one.game->Accept(accepted.data.value());
    run(20);
    open(); // a restart
    servers->match.OnOpened(1, one.client.token);
    run(2000, true);
    EXPECT_TRUE(one.game->Progress().IsOver());
    EXPECT_EQ(Owned(one.client).eloScore, rating);

    open(); // while they see the result
    const std::string match = accepted.data->matchUuid;
    EXPECT_EQ(Ask<ChallengeResponse>(
                  one.client, "Challenge",
                  ChallengeRequest{.operation = ChallengeOperation::ChallengeAgain, .matchUuid = match})
                  .status,
              EErrorCode::None);
    run(20);
    const auto heard = Ask<GetOpponentEmojiResponse>(one.client, "BattleGetOpponentEmojiList",
                                                     GetOpponentEmojiRequest{.matchUuid = match});
    EXPECT_NE(heard.data->matchUuid, "") << "they play once more";
}

}

}
