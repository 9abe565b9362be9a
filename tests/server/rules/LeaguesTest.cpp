// Who is ranked with whom on the ladder, and where.
#include "tests/server/rules/LeaguesTest.h"

#include "common/records/ClubRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/TournamentRecords.h"
#include "server/rules/ClubPoints.h"
#include "server/rules/Companions.h"
#include "server/rules/Rows.h"

using namespace testing;

namespace game::server {

namespace {

TEST_F(LeaguesTest, RankTenPlayersWhoAreAsGood) {
    PlaySeasonOfTen();
    const int coins = RowOf<EloSeasonRewardData>(servers->store.tables, kPier - 1).seasonRewardCoin;
    const RankData board = Ranking(ten[2]);
    ASSERT_EQ(board.rankList.size(), 10u);
    EXPECT_EQ(board.selfData->rankPos, 4);
    EXPECT_EQ(board.selfData->level, kPier);
    EXPECT_TRUE(board.isRiseAble);
    EXPECT_GT(board.rankList[0].eloCoin, board.rankList[9].eloCoin);
    EXPECT_EQ(board.rankList[9].eloCoin, coins);
    EXPECT_TRUE(board.lastTopThreeList.empty());

    GoOn(1);
    const auto winners = Ranking(ten[2]).lastTopThreeList;
    ASSERT_EQ(winners.size(), 3);
    for (std::size_t i = 0; i < winners.size(); i++)
        EXPECT_EQ(winners[i].playerInfo->userId, board.rankList[i].playerInfo->userId);
}

TEST_F(LeaguesTest, AreNotLeftAgainByAFewResults) {
    PlaySeasonOfTen();
    GoOn(1);
    const auto levelAfter = [&](Client& client, int points) {
        Reach(client, SignIn(client).data->eloScore + points);
        return Ranking(client).selfData->level;
    };
    EXPECT_EQ(levelAfter(ten[3], -60), 3) << "who has just risen";
    EXPECT_EQ(levelAfter(ten[8], 100), 1) << "who has just fallen";
}

TEST_F(LeaguesTest, RoomsFillUpAndAHigherLeagueOpensAtOnce) {
    std::vector<Client> clients = Begin(11);
    for (const Client& client : clients) Reach(client, 100);
    EXPECT_EQ(Ranking(clients[0]).rankList.size(), 10u);
    EXPECT_EQ(Ranking(clients[10]).rankList.size(), 1u);
    Reach(clients[0], 610);
    EXPECT_EQ(Ranking(clients[0]).selfData->level, 2);
    EXPECT_EQ(Ranking(clients[1]).rankList.size(), 9u);
    Reach(clients[0], 580);
    EXPECT_EQ(Ranking(clients[0]).selfData->level, 2) << "a few defeats don't cost it";
    Reach(clients[0], 470);
    EXPECT_EQ(Ranking(clients[0]).selfData->level, 1);
}

TEST_F(LeaguesTest, WhatAFewDefeatsDoNotCostIsToldAsKept) {
    constexpr int kNeon = 4, kNeonCup = 2;
    Client client = SignedIn("player");
    Reach(client, 1430);
    Change(client, [&](Visit& visit) {
        visit.Mine<Deeds>().bestScore = 1430;
        FoundClub(visit, {.name = "Owls"}, visit.me);
    });
    Reach(client, 1374);
    const LoginResponse mine = SignIn(client).data.value();
    EXPECT_EQ(mine.userEloLevel, kNeon);
    EXPECT_EQ(mine.eloSceneList[2].score, 1400) << "the next hall is open";
    EXPECT_EQ(mine.eloSceneList[3].score, 1374);
    EXPECT_EQ(Ask<TournamentInfo>(client, "MatchGetTournamentInfo", RequestPlayer{}).data->id, kNeonCup);
    const auto club = Ask<ClubDashboardResponse>(client, "ClubDashboard", ClubDashboardRequest{}).data;
    EXPECT_EQ(club->clubDetail->membersList[0].eloLevel, kNeon);
}

TEST_F(LeaguesTest, TellWhereThePlayerWasLast) {
    std::vector<Client> clients = Begin(3);
    for (int i = 0; i < 3; i++) Reach(clients[std::size_t(i)], 100 * (3 - i));
    EXPECT_EQ(Ranking(clients[2]).selfData->lastRankPos, 0);
    Reach(clients[2], 500);
    const PlayerRankData now = Ranking(clients[2]).selfData.value();
    EXPECT_EQ(std::pair(now.lastRankPos, now.rankPos), std::pair(3, 1));
}

TEST_F(LeaguesTest, SparringPartnersMoveAsIfTheyPlayed) {
    SparringHall hall(WorkAtOnce);
    Open(1, &hall);
    Client client = BeginOne();
    Ranking(client);
    Run(hall, 100);
    const auto order = [&] {
        std::vector<std::string> names;
        for (const PlayerRankData& row : Ranking(client).rankList) {
            names.push_back(row.playerInfo->name);
            EXPECT_EQ(row.value, row.playerInfo->eloScore) << "as friends and opponents see it";
            const auto profile = Ask<ViewPlayerInfoResponse>(
                client, "UserGetPlayerInfo", ViewPlayerInfoRequest{{}, row.playerInfo->userId});
            EXPECT_EQ(profile.data->playerInfo->eloScore, row.value);
            EXPECT_GE(profile.data->careerData->bestScore, row.value);
        }
        return names;
    };
    for (int rating : {0, 650, 1000, 1400, 1800, 2300, 2900, 3600}) {
        Reach(client, rating);
        EXPECT_EQ(order().size(), 10u) << rating;
    }
    const auto before = order();
    now += 14 * kDay;
    EXPECT_THAT(order(), UnorderedElementsAreArray(before));
    EXPECT_NE(order(), before);
    EXPECT_FALSE(Ranking(client).isRiseAble);

    GoOn(1);
    const auto winners = [&] {
        std::vector<std::string> ids;
        for (const PlayerRankData& row : Ranking(client).lastTopThreeList)
            ids.push_back(row.playerInfo->userId);
        return ids;
    };
    const auto last = winners();
    for (int rating = 9000; const std::string& id : last) Reach(std::stoll(id), rating += 1000);
    EXPECT_EQ(winners(), last) << "as the season ended";

    GoOn(2);
    const PlayerId partner = std::stoll(last[0]);
    Reach(partner, 9000);
    GoOn(-1); // the clock was wrong
    Reach(partner, 20'000);
    Visit visit(servers->store, {});
    EXPECT_GE(RatingOf(visit, partner), 20'000);
}

TEST_F(LeaguesTest, SparringPartnersLeaveNoRankingEmpty) {
    SparringHall hall(WorkAtOnce);
    Open(1, &hall);
    Client client = BeginOne();
    now += 14 * kDay;
    SignIn(client);
    Run(hall, 200);
    now += 3600; // rankings are looked up now and then
    for (ERankType type : {ERankType::NormalTournament, ERankType::Club}) {
        const auto rows = Ranking(client, type).rankList;
        ASSERT_GE(rows.size(), 3u);
        EXPECT_GT(rows.front().value, rows.back().value);
    }
    const auto firstClub = [&](const char* language) {
        Set(client, &Profile::language, language);
        return Ranking(client, ERankType::Club).rankList.front().clubInfo->clubName;
    };
    EXPECT_NE(firstClub("Chinese"), firstClub("English")) << "whoever has asked before";

    // What members have won is what their club has.
    Set(client, &Profile::matchCount, 4);
    Ask<JoinApplyResponse>(client, "JoinApply", JoinApplyRequest{.clubId = 1});
    Change(client, [&](Visit& visit) { Earn(visit, visit.me, 7); });
    const auto mine =
        Ask<ClubDashboardResponse>(client, "ClubDashboard", ClubDashboardRequest{}).data->clubDetail;
    int won = 0;
    for (const ClubMember& member : mine->membersList) won += member.integral;
    EXPECT_GT(won, 7);
    EXPECT_EQ(mine->clubIntegral, won);
}

TEST_F(LeaguesTest, CupsAreCountedInEachSeason) {
    std::vector<Client> clients = Begin(3);
    for (std::size_t i : {0, 1, 1, 2}) WinCup(clients[i]);
    const RankData cups = Ranking(clients[2], ERankType::NormalTournament);
    EXPECT_EQ(cups.rankList.front().playerInfo->userId, UserIdOf(clients[1]));
    EXPECT_EQ(cups.selfData->rankPos, 2);
    GoOn(1);
    const RankData next = Ranking(clients[2], ERankType::NormalTournament);
    EXPECT_THAT(next.rankList, IsEmpty());
    EXPECT_EQ(next.selfData->rankPos, -1);
    EXPECT_EQ(next.lastTopThreeList.size(), 3u);
}

}

}
