// What a season of the ladder brings, whatever the clock and the line do.
#include "tests/server/rules/LeaguesTest.h"

using namespace testing;

namespace game::server {

namespace {

using SeasonRewardsTest = LeaguesTest;

// Places 1 to 3 go up to level 3, places 4 to 7 stay at level 2 and places 8 to 10 go down to
// level 1. The cases sit on both sides of each border. Players count from zero and places from
// one, and players 2 and 3 don't stand in the order of their numbers.
TEST_F(SeasonRewardsTest, PayAndMovePlayersByTheirPlace) {
    constexpr int kLeast = 600, kNext = 1000; // ratings of this league and the next one
    PlaySeasonOfTen();
    // The board has to be read before the season ends, because its coins are the promise that the
    // payment is compared with.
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
        // The rating has to fit the new league: 1,000 or more exactly for those at level 3, and
        // less than 600 exactly for those at level 1.
        EXPECT_EQ(reply.eloScore >= kNext, level == 3);
        EXPECT_EQ(reply.eloScore < kLeast, level == 1);

        const int won = NeedBy(info.rewardList, ERewardItemType::Coin, &RewardItem::type).num;
        // Places start at one and the list at zero, so place 4 reads entry 3.
        EXPECT_EQ(won, board.rankList.at(std::size_t(place) - 1).eloCoin) << "as promised";
        EXPECT_EQ(reply.coin, coins + won);
        // A pair that is already in the set makes emplace return false, which reveals a reward
        // split over two lines. Equipment is exempt and may have several.
        std::set<std::pair<ERewardItemType, int>> lines; // of the window that shows the rewards
        for (const RewardItem& item : info.rewardList)
            EXPECT_TRUE(item.type == ERewardItemType::Equip || lines.emplace(item.type, item.itemId).second)
                << item.itemId << " is on two lines";

        // A repeated request still tells of the reward, whereas the new sign-in below neither
        // tells of it nor pays again.
        EXPECT_TRUE(Repeat<LoginResponse>(client, "UserLogin", LoginRequest{.deviceId = client.device})
                        .data->seasonRewardInfo)
            << "the answer may have been lost";
        const LoginResponse again = SignIn(client).data.value();
        EXPECT_FALSE(again.seasonRewardInfo);
        EXPECT_EQ(again.coin, reply.coin) << "given once";
    }
}

// Both play the first season, but only one plays the second. After two more steps the season just
// over is one that neither played, so the server has to look further back, and to a different
// season for each of them.
TEST_F(SeasonRewardsTest, PayTheLastSeasonThatWasPlayedHoweverLate) {
    PlaySeasonOfTen();
    GoOn(1);
    Client &playsOn = ten[0], &staysAway = ten[1];
    SignIn(playsOn);
    Reach(playsOn, 1300);
    GoOn(2);
    const auto latest = SignIn(playsOn).data->seasonRewardInfo.value();
    // The 1,300 points were reached after the move up, so this result starts from level 3.
    EXPECT_EQ(latest.lastLevel, 3);
    const auto late = SignIn(staysAway).data->seasonRewardInfo.value();
    EXPECT_EQ(late.season, latest.season.value() - 1) << "the one that was played";
    EXPECT_EQ(late.rankPos, 2);
    EXPECT_FALSE(late.rewardList.empty());
    // Who hasn't played is welcomed, and neither rewarded nor moved.
    GoOn(1);
    // There is still a result to show for a season without a match, but its list is empty and the
    // level stays.
    const auto welcome = SignIn(staysAway).data->seasonRewardInfo.value();
    EXPECT_TRUE(welcome.rewardList.empty());
    EXPECT_EQ(welcome.level, welcome.lastLevel);
}

// Nobody's reward, however late they come for it.
TEST_F(SeasonRewardsTest, ForgetOnlyWhatNobodyCanAskForAnyMore) {
    std::vector<Client> clients = Begin(3);
    // The reference stays valid because the vector doesn't grow after this.
    Client& away = clients.back();
    const auto seats = [&] { return servers->store.database.Number("SELECT count(*) FROM league"); };
    const auto play = [&](int players) {
        // Ratings of 900, 899 and 898 leave no ties.
        for (int i = 0; i < players; i++) Reach(clients[std::size_t(i)], 900 - i);
    };
    play(3);
    // The third player stays away for all five seasons, while the other two play on in each.
    for (int season = 0; season < 5; season++) {
        GoOn(1);
        play(2);
    }
    // That makes 7 rows: the 3 of the first room, kept whole since one reward in it is still due,
    // and 2 for each of the latest two seasons. The rooms between them are gone.
    EXPECT_EQ(seats(), 3 + 2 * 2) << "the room of who is away, this season and the last one";
    // Ending the season for the one who was away settles the last open reward, so the old room can
    // go and 4 rows remain. The sign-in must still succeed after that.
    Change(away, [&](Visit& visit) { EndSeason(visit, visit.me); });
    const auto reward = SignIn(away).data;
    ASSERT_TRUE(reward);
    EXPECT_EQ(seats(), 2 * 2);
}

TEST_F(SeasonRewardsTest, WhoStaysSignedInLosesNoReward) {
    Client client = BeginOne();
    // GoOn runs after each match, so two seasons end without a sign-in here and the loop stops in
    // a third one that has no match yet. That is why the place below is -1.
    for (int season = 0; season < 2; season++, GoOn(1)) Reach(client, 100);
    const auto promised = Ranking(client).selfData->rankPos;
    EXPECT_EQ(promised, -1) << "before the first match";
    const auto coins = Owned(client).coin;
    const LoginResponse reply = SignIn(client).data.value();
    EXPECT_GT(reply.coin, coins);
    const auto& rewards = reply.seasonRewardInfo->rewardList;
    // Two seasons were played, yet the window has a single line for coins.
    EXPECT_EQ(std::ranges::count(rewards, ERewardItemType::Coin, &RewardItem::type), 1);
}

TEST_F(SeasonRewardsTest, WhoStaysSignedInHearsOfTheResult) {
    Client client = BeginOne();
    Reach(client, 100);
    // The number has to be noted while the season runs, since the client later asks for the result
    // of just this season.
    const int played = SignIn(client).data->eloSeason;
    const auto ask = [&] {
        return Ask<SeasonResultResponse>(client, "SeasonResult", SeasonResultRequest{.eloSeason = played})
            .data.value();
    };
    EXPECT_FALSE(ask().seasonRewardInfo) << "too early";
    GoOn(1);
    const auto coins = Owned(client).coin;
    // The first answer after the end pays. Asking again shows the same place and leaves the coins
    // alone, and the next sign-in no longer brings the result.
    const SeasonResultResponse reply = ask();
    EXPECT_EQ(reply.eloSeason, played + 1);
    EXPECT_EQ(reply.seasonRewardInfo->season, played);
    EXPECT_GT(reply.belongings.coin, coins);
    EXPECT_EQ(ask().seasonRewardInfo->rankPos, reply.seasonRewardInfo->rankPos) << "the answer may be lost";
    EXPECT_EQ(Owned(client).coin, reply.belongings.coin) << "given once";
    EXPECT_FALSE(SignIn(client).data->seasonRewardInfo);
}

// Four lengths with three seasons each make twelve seasons in a row. The number a player sees must
// rise by exactly one each time, also where the length changes, because a new length alone doesn't
// count as a season.
TEST_F(SeasonRewardsTest, SeasonsOfEachLengthPay) {
    Client client = BeginOne();
    int last = SignIn(client).data->eloSeason;
    // This match is played under the old length, so the first change meets a season that is under
    // way.
    Reach(client, 100);
    for (const std::int64_t length : {std::int64_t(600), 28 * kDay, kDay, 28 * kDay}) {
        SCOPED_TRACE(length);
        seasonLength = length;
        Open();
        for (int i = 0; i < 3; i++) {
            SignIn(client);
            Reach(client, 100);
            WinCup(client);
            // One cup is won in each season, so a value of 1 shows that the count started from
            // zero again.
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

TEST_F(SeasonRewardsTest, SeasonsGetTheirLengthOnceAWrongClockIsSet) {
    Client client = BeginOne();
    for (const int daysAhead : {400, -400}) {
        // The two passes use different lengths, so that each time the server opens with a new
        // length while its clock is wrong.
        seasonLength = daysAhead > 0 ? 600 : 1200;
        // The clock is 400 days ahead in the first pass and 400 days behind in the second, and is
        // put right after the server has opened.
        now += double(daysAhead * kDay);
        Open();
        now -= double(daysAhead * kDay);
        // The step runs with the right clock, before the remaining time is asked for. That time
        // must then lie above zero and within one season.
        servers->game.Step();
        const double left = Ranking(client).timeRemain;
        EXPECT_LE(left, seasonLength) << daysAhead;
        EXPECT_GT(left, 0) << daysAhead;
    }
}

// Nor does it help to set it to and fro.
TEST_F(SeasonRewardsTest, AClockThatWasAheadTakesNoReward) {
    Client client = BeginOne();
    const auto play = [&] {
        Reach(client, 100);
        WinCup(client);
    };
    // Each call signs in and so collects what is due. A result alone doesn't prove a payment,
    // hence the check for a place above zero.
    const auto isPaid = [&] {
        const auto info = SignIn(client).data->seasonRewardInfo;
        return info && info->rankPos > 0;
    };
    play();
    // Counting from the first season as 0, each round visits seasons 4 and 5 and returns to 0. The
    // first round pays for season 0 and for the match played in season 4. The later rounds find
    // both paid already and get nothing.
    for (int i = 0; i < 3; i++) {
        GoOn(4);
        EXPECT_EQ(isPaid(), i == 0) << "the first season, early";
        if (i == 0) play();
        GoOn(1);
        EXPECT_EQ(isPaid(), i == 0) << "the one to come";
        GoOn(-5);
        EXPECT_FALSE(isPaid());
        // The cup of the first season survives the trips of the clock.
        EXPECT_EQ(Ranking(client, ERankType::NormalTournament).selfData->value, 1);
    }
    // Season 0 is played again and ends by the right clock, but it was already paid in the first
    // round.
    play();
    GoOn(1);
    EXPECT_FALSE(isPaid()) << "it was, by the wrong clock";
    // Seasons 1 to 3 were skipped by the wrong clock and never paid, so they pay as usual.
    for (int season = 0; season < 3; season++) {
        play();
        GoOn(1);
        EXPECT_TRUE(isPaid()) << season;
    }
}

// A wrong clock has noted it.
TEST_F(SeasonRewardsTest, ASeasonThatIsStillToComeTakesNoReward) {
    Client client = BeginOne();
    const auto play = [&] {
        Reach(client, 100);
        GoOn(1);
        return SignIn(client).data->seasonRewardInfo;
    };
    ASSERT_TRUE(play());
    // Both notes are moved far ahead: the player's rows in the league and the season that counts
    // as ended. The checksum is removed as well, because the record is changed by hand.
    servers->store.database.Run("UPDATE league SET season = 50239 WHERE player = ?", {IdOf(client)});
    servers->store.database.Run(
        "UPDATE state SET record = json_set(json_remove(record, '$.checksum', '$.paid'), "
        "'$.ended', 50239) WHERE topic = 'season' AND player = ?",
        {IdOf(client)});
    // This sign-in meets the changed notes first; the season played after it must be paid as
    // usual.
    SignIn(client);
    const auto reward = play();
    ASSERT_TRUE(reward);
    EXPECT_EQ(reward->rankPos, 1);
}

// For the first place, and with a complete season pass of which nothing was collected.
TEST_F(SeasonRewardsTest, AllThatASeasonBringsIsNamed) {
    using enum ERewardItemType;
    // Being constexpr, it can be used in the lambda below that captures nothing.
    constexpr int kWins = 1000;
    using Things = std::map<std::pair<ERewardItemType, int>, std::int64_t>;
    // Counts what a player owns by type and id, with id 0 for coins and cash. Fragments are
    // counted by their exp. Equipment is left out, so it is also skipped when the rewards are
    // added up.
    const auto have = [](const SyncDataResponse& owned) {
        Things things{{{Coin, 0}, owned.coin}, {{Cash, 0}, owned.cash}};
        for (const MaterialItem& each : owned.materialList) things[{Material, each.id}] += each.num;
        for (const FragmentSingleItem& each : owned.fragmentList.value())
            things[{Fragment, each.id}] += each.exp;
        return things;
    };
    Client client = BeginOne();
    // The wins fill the pass without collecting from it, so its rewards are still due when the
    // season ends.
    Change(client, [](Visit& visit) { Did(visit, visit.me, Deed::Win, kWins); });
    Reach(client, 100);
    // Starts from what is owned before the end; everything the result and the mails name is added
    // to it.
    Things expected = have(Owned(client));
    GoOn(1);
    const SeasonRewardInfo result = SignIn(client).data->seasonRewardInfo.value();
    EXPECT_EQ(result.rankPos, 1);
    for (const RewardItem& item : result.rewardList)
        if (item.type != Equip) expected[{item.type, item.itemId}] += item.num;
    // Mails and results use different enums for the same things. Types missing here are skipped,
    // since they aren't counted above either.
    const std::map<EItemType, ERewardItemType> types{{EItemType::Coin, Coin},
                                                     {EItemType::Cash, Cash},
                                                     {EItemType::Material, Material},
                                                     {EItemType::Fragment, Fragment}};
    // Only mails marked as given are added, because the others haven't reached the player's
    // belongings.
    const auto mails = MailsOf(client);
    for (const Mail& mail : mails)
        for (const Item& item : mail.reward)
            if (const auto type = types.find(item.type); mail.isGiven && type != types.end())
                expected[{type->second, item.id}] += item.num;
    // Equal maps work both ways: a thing that arrived without being named fails, and so does one
    // that was named but never arrived.
    EXPECT_EQ(have(Owned(client)), expected);
}

}

}
