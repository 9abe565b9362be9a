// Leagues of the ladder: who is ranked with whom, and what a season brings.
#include "server/rules/Leagues.h"

#include "common/records/ClubRecords.h"
#include "common/records/MailRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/SeasonResultRecords.h"
#include "common/records/TournamentRecords.h"
#include "server/rules/Belongings.h"
#include "server/rules/ClubPoints.h"
#include "server/rules/Companions.h"
#include "server/rules/Deeds.h"
#include "server/rules/Times.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class LeaguesTest : public ServerTest {
protected:
    LeaguesTest() {
        Open();
        GoOn(0);
    }
    void GoOn(int seasons) { // to the beginning of a later one, or of an earlier one
        const Visit visit(servers->store, {});
        now = double(SeasonBegins(visit, SeasonOf(visit) + seasons) + 1);
    }
    void Reach(PlayerId player, int rating) { // by a match
        now++;
        Visit visit(servers->store, {player});
        EndSeason(visit, player);
        visit.Mine<Profile>().eloScore = rating;
        NoteRating(visit, player);
        visit.Save();
    }
    RankData Ranking(Client& client, ERankType type = ERankType::Ladder) {
        const auto all = Ask<std::vector<RankData>>(client, "RankInfo", RequestPlayer{}).data.value();
        return *std::ranges::find(all, type, &RankData::type);
    }
    int Coins(int level) { // for a season in this league, as the windows tell
        const Visit visit(servers->store, {});
        return visit.tables.GetData<EloSeasonRewardData>(level - 1)->seasonRewardCoin;
    }
    std::vector<Client> Begin(int count, const std::string& name) {
        std::vector<Client> clients;
        for (int i = 0; i < count; i++) SignIn(clients.emplace_back(Client{engine::Concat(name, i)}));
        return clients;
    }
    Client BeginOne() { return Begin(1, "player")[0]; }
    // All come to the same league. The third and the fourth are equal; the fourth got there first.
    void PlaySeasonOfTen() {
        const int ratings[] = {990, 980, 900, 900, 850, 800, 750, 700, 650, 620};
        ten = Begin(10, "player");
        Reach(IdOf(ten[3]), ratings[3]);
        for (std::size_t i = 0; i < ten.size(); i++)
            if (i != 3) Reach(IdOf(ten[i]), ratings[i]);
    }
    void Step(SparringHall& hall, int tenths) { // of a second
        for (int i = 0; i < tenths; i++) {
            now += 0.1;
            hall.Step(*servers);
        }
    }

    static constexpr int kPier = 2; // the league of those ten
    std::vector<Client> ten;
};

TEST_F(LeaguesTest, RankTenPlayersWhoAreAsGood) {
    PlaySeasonOfTen();
    const RankData board = Ranking(ten[2]);
    ASSERT_EQ(board.rankList.size(), 10u);
    EXPECT_EQ(board.selfData->rankPos, 4);
    EXPECT_EQ(board.selfData->level, kPier);
    EXPECT_TRUE(board.isRiseAble);
    EXPECT_GT(board.rankList[0].eloCoin, board.rankList[9].eloCoin);
    EXPECT_EQ(board.rankList[9].eloCoin, Coins(kPier));
    EXPECT_TRUE(board.lastTopThreeList.empty());

    GoOn(1);
    const auto winners = Ranking(ten[2]).lastTopThreeList;
    ASSERT_EQ(winners.size(), 3);
    for (std::size_t i = 0; i < winners.size(); i++)
        EXPECT_EQ(winners[i].playerInfo->userId, board.rankList[i].playerInfo->userId);
}

TEST_F(LeaguesTest, PayAndMovePlayersByTheirPlace) {
    constexpr int kLeast = 600, kNext = 1000; // ratings of this league and the next one
    PlaySeasonOfTen();
    const RankData board = Ranking(ten[2]);
    GoOn(1);
    const struct {
        std::size_t player;
        int place, level;
    } cases[] = {{0, 1, 3}, {3, 3, 3}, {2, 4, 2}, {6, 7, 2}, {7, 8, 1}, {9, 10, 1}};
    for (const auto& [player, place, level] : cases) {
        SCOPED_TRACE(player);
        Client& client = ten[player];
        const auto coins = Owned(client).coin;
        const LoginResponse reply = SignIn(client).data.value();
        const SeasonRewardInfo& info = reply.seasonRewardInfo.value();
        EXPECT_EQ(info.rankPos, place);
        EXPECT_EQ(info.lastLevel, kPier);
        EXPECT_EQ(info.level, level);
        EXPECT_EQ(reply.userEloLevel, level);
        EXPECT_EQ(reply.eloScore >= kNext, level == 3);
        EXPECT_EQ(reply.eloScore < kLeast, level == 1);
        const auto won = std::ranges::find(info.rewardList, ERewardItemType::Coin, &RewardItem::type);
        ASSERT_NE(won, info.rewardList.end());
        EXPECT_EQ(won->num, board.rankList.at(std::size_t(place) - 1).eloCoin) << "as promised";
        EXPECT_EQ(reply.coin, coins + won->num);
        std::set<std::pair<ERewardItemType, int>> lines;
        for (const RewardItem& item : info.rewardList)
            EXPECT_TRUE(item.type == ERewardItemType::Equip || lines.emplace(item.type, item.itemId).second)
                << item.itemId << " is on two lines";
        EXPECT_TRUE(Repeat<LoginResponse>(client, "UserLogin", LoginRequest{.deviceId = client.device})
                        .data->seasonRewardInfo)
            << "the answer may have been lost";
        const LoginResponse again = SignIn(client).data.value();
        EXPECT_FALSE(again.seasonRewardInfo);
        EXPECT_EQ(again.coin, reply.coin) << "given once";
    }
}

TEST_F(LeaguesTest, AreNotLeftAgainByAFewResults) {
    PlaySeasonOfTen();
    GoOn(1);
    const auto levelAfter = [&](Client& client, int points) {
        Reach(IdOf(client), SignIn(client).data->eloScore + points);
        return Ranking(client).selfData->level;
    };
    EXPECT_EQ(levelAfter(ten[3], -60), 3) << "who has just risen";
    EXPECT_EQ(levelAfter(ten[8], 100), 1) << "who has just fallen";
}

TEST_F(LeaguesTest, PayTheLastSeasonThatWasPlayedHoweverLate) {
    PlaySeasonOfTen();
    GoOn(1);
    Client &playsOn = ten[0], &staysAway = ten[1];
    SignIn(playsOn);
    Reach(IdOf(playsOn), 1300);
    GoOn(2);
    const auto latest = SignIn(playsOn).data->seasonRewardInfo.value();
    EXPECT_EQ(latest.lastLevel, 3);
    const auto late = SignIn(staysAway).data->seasonRewardInfo.value();
    EXPECT_EQ(late.season, latest.season.value() - 1) << "the one that was played";
    EXPECT_EQ(late.rankPos, 2);
    EXPECT_FALSE(late.rewardList.empty());
    // Who hasn't played is welcomed, and neither rewarded nor moved.
    GoOn(1);
    const auto welcome = SignIn(staysAway).data->seasonRewardInfo.value();
    EXPECT_TRUE(welcome.rewardList.empty());
    EXPECT_EQ(welcome.level, welcome.lastLevel);
}

// Nobody's reward, however late they come for it.
TEST_F(LeaguesTest, ForgetOnlyWhatNobodyCanAskForAnyMore) {
    std::vector<Client> clients = Begin(3, "player");
    Client& away = clients.back();
    const auto seats = [&] { return servers->store.database.Number("SELECT count(*) FROM league"); };
    const auto play = [&](int players) {
        for (int i = 0; i < players; i++) Reach(IdOf(clients[std::size_t(i)]), 900 - i);
    };
    play(3);
    for (int season = 0; season < 5; season++) {
        GoOn(1);
        play(2);
    }
    EXPECT_EQ(seats(), 3 + 2 * 2) << "the room of who is away, this season and the last one";
    Change(away, [&](Visit& visit) { EndSeason(visit, visit.me); });
    const auto reward = SignIn(away).data;
    ASSERT_TRUE(reward);
    EXPECT_EQ(seats(), 2 * 2);
}

TEST_F(LeaguesTest, WhoStaysSignedInLosesNoReward) {
    Client client = BeginOne();
    for (int season = 0; season < 2; season++, GoOn(1)) Reach(IdOf(client), 100);
    const auto promised = Ranking(client).selfData->rankPos;
    EXPECT_EQ(promised, -1) << "before the first match";
    const auto coins = Owned(client).coin;
    const LoginResponse reply = SignIn(client).data.value();
    EXPECT_GT(reply.coin, coins);
    const auto& rewards = reply.seasonRewardInfo->rewardList;
    EXPECT_EQ(std::ranges::count(rewards, ERewardItemType::Coin, &RewardItem::type), 1);
}

TEST_F(LeaguesTest, WhoStaysSignedInHearsOfTheResult) {
    Client client = BeginOne();
    Reach(IdOf(client), 100);
    const int played = SignIn(client).data->eloSeason;
    const auto ask = [&] {
        return Ask<SeasonResultResponse>(client, "SeasonResult", SeasonResultRequest{.eloSeason = played})
            .data.value();
    };
    EXPECT_FALSE(ask().seasonRewardInfo) << "too early";
    GoOn(1);
    const auto coins = Owned(client).coin;
    const SeasonResultResponse reply = ask();
    EXPECT_EQ(reply.eloSeason, played + 1);
    EXPECT_EQ(reply.seasonRewardInfo->season, played);
    EXPECT_GT(reply.belongings.coin, coins);
    EXPECT_EQ(ask().seasonRewardInfo->rankPos, reply.seasonRewardInfo->rankPos) << "the answer may be lost";
    EXPECT_EQ(Owned(client).coin, reply.belongings.coin) << "given once";
    EXPECT_FALSE(SignIn(client).data->seasonRewardInfo);
}

TEST_F(LeaguesTest, SeasonsOfEachLengthPay) {
    Client client = BeginOne();
    int last = SignIn(client).data->eloSeason;
    Reach(IdOf(client), 100);
    for (const std::int64_t length : {std::int64_t(600), 28 * kDay, kDay, 28 * kDay}) {
        SCOPED_TRACE(length);
        seasonLength = length;
        Open();
        for (int i = 0; i < 3; i++) {
            SignIn(client);
            Reach(IdOf(client), 100);
            Change(client, [](Visit& visit) { Did(visit, visit.me, Deed::Cup); });
            EXPECT_EQ(Ranking(client, ERankType::NormalTournament).selfData->value, 1);
            GoOn(1);
            const LoginResponse reply = SignIn(client).data.value();
            ASSERT_TRUE(reply.seasonRewardInfo);
            EXPECT_EQ(reply.seasonRewardInfo->rankPos, 1);
            EXPECT_EQ(reply.eloSeason, last + 1) << "as players count them";
            last = reply.eloSeason;
        }
    }
}

TEST_F(LeaguesTest, SeasonsGetTheirLengthOnceAWrongClockIsSet) {
    Client client = BeginOne();
    for (const int daysAhead : {400, -400}) {
        seasonLength = daysAhead > 0 ? 600 : 1200;
        now += double(daysAhead * kDay);
        Open();
        now -= double(daysAhead * kDay);
        servers->game.Step();
        const double left = Ranking(client).timeRemain;
        EXPECT_LE(left, seasonLength) << daysAhead;
        EXPECT_GT(left, 0) << daysAhead;
    }
}

// Nor does it help to set it to and fro.
TEST_F(LeaguesTest, AClockThatWasAheadTakesNoReward) {
    Client client = BeginOne();
    const auto play = [&] {
        Reach(IdOf(client), 100);
        Change(client, [](Visit& visit) { Did(visit, visit.me, Deed::Cup); });
    };
    const auto isPaid = [&] {
        const auto info = SignIn(client).data->seasonRewardInfo;
        return info && info->rankPos > 0;
    };
    play();
    for (int i = 0; i < 3; i++) {
        GoOn(4);
        EXPECT_EQ(isPaid(), i == 0) << "the first season, early";
        if (i == 0) play();
        GoOn(1);
        EXPECT_EQ(isPaid(), i == 0) << "the one to come";
        GoOn(-5);
        EXPECT_FALSE(isPaid());
        EXPECT_EQ(Ranking(client, ERankType::NormalTournament).selfData->value, 1);
    }
    play();
    GoOn(1);
    EXPECT_FALSE(isPaid()) << "it was, by the wrong clock";
    for (int season = 0; season < 3; season++) {
        play();
        GoOn(1);
        EXPECT_TRUE(isPaid()) << season;
    }
}

// A wrong clock has noted it.
TEST_F(LeaguesTest, ASeasonThatIsStillToComeTakesNoReward) {
    Client client = BeginOne();
    const auto play = [&] {
        Reach(IdOf(client), 100);
        GoOn(1);
        return SignIn(client).data->seasonRewardInfo;
    };
    ASSERT_TRUE(play());
    servers->store.database.Run("UPDATE league SET season = 50239 WHERE player = ?", {IdOf(client)});
    servers->store.database.Run(
        "UPDATE state SET record = json_set(json_remove(record, '$.checksum', '$.paid'), "
        "'$.ended', 50239) WHERE topic = 'season' AND player = ?",
        {IdOf(client)});
    SignIn(client);
    const auto reward = play();
    ASSERT_TRUE(reward);
    EXPECT_EQ(reward->rankPos, 1);
}

// For the first place, and with a complete season pass of which nothing was collected.
TEST_F(LeaguesTest, AllThatASeasonBringsIsNamed) {
    using enum ERewardItemType;
    constexpr int kWins = 1000;
    using Things = std::map<std::pair<ERewardItemType, int>, std::int64_t>;
    const auto have = [](const SyncDataResponse& owned) {
        Things things{{{Coin, 0}, owned.coin}, {{Cash, 0}, owned.cash}};
        for (const MaterialItem& each : owned.materialList) things[{Material, each.id}] += each.num;
        for (const FragmentSingleItem& each : owned.fragmentList.value())
            things[{Fragment, each.id}] += each.exp;
        return things;
    };
    Client client = BeginOne();
    Change(client, [](Visit& visit) { Did(visit, visit.me, Deed::Win, kWins); });
    Reach(IdOf(client), 100);
    Things expected = have(Owned(client));
    GoOn(1);
    const SeasonRewardInfo result = SignIn(client).data->seasonRewardInfo.value();
    EXPECT_EQ(result.rankPos, 1);
    for (const RewardItem& item : result.rewardList)
        if (item.type != Equip) expected[{item.type, item.itemId}] += item.num;
    const std::map<EItemType, ERewardItemType> types{{EItemType::Coin, Coin},
                                                     {EItemType::Cash, Cash},
                                                     {EItemType::Material, Material},
                                                     {EItemType::Fragment, Fragment}};
    const auto mails = MailsOf(client);
    for (const Mail& mail : mails)
        for (const Item& item : mail.reward)
            if (const auto type = types.find(item.type); mail.isGiven && type != types.end())
                expected[{type->second, item.id}] += item.num;
    EXPECT_EQ(have(Owned(client)), expected);
}

TEST_F(LeaguesTest, RoomsFillUpAndAHigherLeagueOpensAtOnce) {
    std::vector<Client> clients = Begin(11, "player");
    for (const Client& client : clients) Reach(IdOf(client), 100);
    EXPECT_EQ(Ranking(clients[0]).rankList.size(), 10u);
    EXPECT_EQ(Ranking(clients[10]).rankList.size(), 1u);
    Reach(IdOf(clients[0]), 610);
    EXPECT_EQ(Ranking(clients[0]).selfData->level, 2);
    EXPECT_EQ(Ranking(clients[1]).rankList.size(), 9u);
    Reach(IdOf(clients[0]), 580);
    EXPECT_EQ(Ranking(clients[0]).selfData->level, 2) << "a few defeats don't cost it";
    Reach(IdOf(clients[0]), 470);
    EXPECT_EQ(Ranking(clients[0]).selfData->level, 1);
}

TEST_F(LeaguesTest, WhatAFewDefeatsDoNotCostIsToldAsKept) {
    constexpr int kNeon = 4, kNeonCup = 2;
    Client client{"player"};
    SignIn(client);
    Reach(IdOf(client), 1430);
    Change(client, [&](Visit& visit) {
        visit.Mine<Deeds>().bestScore = 1430;
        FoundClub(visit, {.name = "Owls"}, visit.me);
    });
    Reach(IdOf(client), 1374);
    const LoginResponse mine = SignIn(client).data.value();
    EXPECT_EQ(mine.userEloLevel, kNeon);
    EXPECT_EQ(mine.eloSceneList[2].score, 1400) << "the next hall is open";
    EXPECT_EQ(mine.eloSceneList[3].score, 1374);
    EXPECT_EQ(Ask<TournamentInfo>(client, "MatchGetTournamentInfo", RequestPlayer{}).data->id, kNeonCup);
    const auto club = Ask<ClubDashboardResponse>(client, "ClubDashboard", ClubDashboardRequest{}).data;
    EXPECT_EQ(club->clubDetail->membersList[0].eloLevel, kNeon);
}

TEST_F(LeaguesTest, TellWhereThePlayerWasLast) {
    std::vector<Client> clients = Begin(3, "player");
    for (int i = 0; i < 3; i++) Reach(IdOf(clients[std::size_t(i)]), 100 * (3 - i));
    EXPECT_EQ(Ranking(clients[2]).selfData->lastRankPos, 0);
    Reach(IdOf(clients[2]), 500);
    const PlayerRankData now = Ranking(clients[2]).selfData.value();
    EXPECT_EQ(std::pair(now.lastRankPos, now.rankPos), std::pair(3, 1));
}

TEST_F(LeaguesTest, SparringPartnersMoveAsIfTheyPlayed) {
    SparringHall hall(WorkAtOnce);
    Open(1, &hall);
    Client client = BeginOne();
    Ranking(client);
    Step(hall, 100);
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
        Reach(IdOf(client), rating);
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
    Step(hall, 200);
    now += 3600; // rankings are looked up now and then
    for (ERankType type : {ERankType::NormalTournament, ERankType::Club}) {
        const auto rows = Ranking(client, type).rankList;
        ASSERT_GE(rows.size(), 3u);
        EXPECT_GT(rows.front().value, rows.back().value);
    }
    const auto firstClub = [&](const char* language) {
        Change(client, [&](Visit& visit) { visit.Mine<Profile>().language = language; });
        return Ranking(client, ERankType::Club).rankList.front().clubInfo->clubName;
    };
    EXPECT_NE(firstClub("Chinese"), firstClub("English")) << "whoever has asked before";

    // What members have won is what their club has.
    Change(client, [&](Visit& visit) { visit.Mine<Profile>().matchCount = 4; });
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
    std::vector<Client> clients = Begin(3, "player");
    for (std::size_t i : {0, 1, 1, 2})
        Change(clients[i], [&](Visit& visit) { Did(visit, visit.me, Deed::Cup); });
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
