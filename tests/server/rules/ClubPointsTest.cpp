// What clubs and their members get for victories.
#include "tests/server/rules/ClubsTest.h"

using namespace testing;

namespace game::server {

namespace {

class ClubPointsTest : public ClubsTest {
protected:
    // Moving the clock by this much leads to the same point of the next season, whatever day the
    // test starts on.
    static constexpr double kSeason = 28 * kDay;

    // Books points straight in the store, without a match, so that tests can hit exact thresholds.
    void EarnPoints(int points) {
        Change(ann, [&](Visit& visit) { Earn(visit, visit.me, points); });
    }
    Answered<ClubRankAwardResponse> Take(Client& client) { // the reward of past seasons
        return Ask<ClubRankAwardResponse>(client, "ClubRankAward", ClubRankAwardRequest{});
    }
    // Clubs come last in the list of rankings.
    RankData Ranking() { // of clubs
        return Ask<std::vector<RankData>>(ann, "RankInfo", RequestPlayer{}).data->back();
    }
    // The free chest comes back daily. The other kind has to be shared by a member first.
    Answered<OpenClubFreeBoxResponse> OpenChest(Client& client, bool isFree) {
        return Ask<OpenClubFreeBoxResponse>(client, "OpenClubFreeBox", OpenClubFreeBoxRequest{{}, isFree});
    }
};

TEST_F(ClubPointsTest, BringAChestForEveryoneEachDay) {
    EXPECT_EQ(OpenChest(ann, true).status, ClubPlayerNoJoin);
    const int club = Found(ann).clubId;
    Join(bob, club);
    const std::int64_t coins = Owned(bob).coin;
    const auto opened = OpenChest(bob, true);
    EXPECT_EQ(opened.status, None);
    EXPECT_THAT(opened.data->chestRewardItems, SizeIs(1));
    EXPECT_GT(Owned(bob).coin, coins);
    const auto again = OpenChest(bob, true);
    EXPECT_EQ(again.status, ClubBoxNotOpen);
    // The refusal still has data, which tells how long to wait.
    EXPECT_GT(again.data->coolDown, 0);
    EXPECT_EQ(OpenChest(bob, false).status, ClubBoxNotOpen);

    // Ann's chest goes to the others: Bob has one to open and she has none.
    Change(ann, [](Visit& visit) { ShareChest(visit); });
    EXPECT_EQ(ClubOf(ann)->inviteBoxCount, 0);
    EXPECT_EQ(ClubOf(bob)->inviteBoxCount, 1);
    EXPECT_EQ(OpenChest(bob, false).status, None);
    EXPECT_EQ(ClubOf(bob)->clubIntegral, 300);
    now += kDay;
    EXPECT_EQ(OpenChest(bob, true).status, None);
}

TEST_F(ClubPointsTest, ComeFromVictoriesOfTheSeason) {
    const int club = Found(ann).clubId;
    Change(ann, [&](Visit& visit) {
        CountForClub(visit, {.players = {visit.me, IdOf(bob)}}, 0);
        EXPECT_EQ(PointsOf(visit, club, 1), 0) << "of another season";
        // One point or two: the test leaves the exact number open.
        EXPECT_THAT(visit.Mine<Membership>().earned.points, AllOf(Ge(1), Le(2)));
    });
}

TEST_F(ClubPointsTest, BringTheClubABonusForItsPlace) {
    Found(ann);
    EXPECT_EQ(ClubOf(ann)->buffLevel, 1);
    // Bob's points mustn't turn up in the ranking, whose only entry below is Ann's club with 400.
    Change(bob, [](Visit& visit) { Earn(visit, visit.me, 50); }); // who has no club
    EarnPoints(399);
    EXPECT_EQ(ClubOf(ann)->buffLevel, 4) << "the first place alone isn't enough";
    // The 400th point lifts the bonus from 4 to 5. The club was first before it too, so the place
    // and the points both have to be right.
    EarnPoints(1);
    const ClubDetail best = ClubOf(ann).value();
    EXPECT_EQ(best.clubIntegral, 400);
    EXPECT_EQ(best.membersList.at(0).integral, 400);
    EXPECT_EQ(best.rankLevel, 1);
    EXPECT_EQ(best.buffLevel, 5);
    EXPECT_EQ(Ranking().selfData.value().rankPos, 1);
    EXPECT_THAT(Ranking().rankList, ElementsAre(Field(&PlayerRankData::value, 400)));
}

TEST_F(ClubPointsTest, BringAReward) {
    const int club = Found(ann).clubId;
    EarnPoints(400);
    EXPECT_EQ(Take(ann).status, ClubCantGetAward) << "before the season's end";
    now += kSeason;
    SignIn(ann);
    // Bob joins when the season has changed, so he has no share in the reward for the one before.
    Join(bob, club);
    EXPECT_EQ(ClubOf(ann)->clubIntegral, 0);
    EXPECT_EQ(ClubOf(ann)->rankLevel, 1) << "until they have a better one";
    EXPECT_EQ(ClubOf(ann)->awardStatus, 1);
    EXPECT_EQ(Take(bob).status, ClubCantGetAward);
    EXPECT_EQ(Ranking().awardStatus, 1);
    EXPECT_THAT(Ranking().rankList, IsEmpty());
    EXPECT_THAT(Ranking().lastTopThreeList, SizeIs(1));
    EXPECT_EQ(Take(ann).status, None);
    EXPECT_EQ(Take(ann).status, ClubAwardRepeat);
    EXPECT_EQ(ClubOf(ann)->awardStatus, 0);
}

TEST_F(ClubPointsTest, BringTheirRewardThoughTheClubHasEnded) {
    Found(ann);
    EarnPoints(600);
    now += kSeason;
    SignIn(ann);
    // Ann is the only member, so the club ends here. Her reward has to hang on her and not on the
    // club.
    EXPECT_EQ(Quit(ann), None);
    EXPECT_EQ(Take(ann).status, None);
}

TEST_F(ClubPointsTest, BringTheirRewardByMailAfterASeasonMore) {
    Found(ann);
    EarnPoints(600);
    now += 2 * kSeason;
    // The second time shows that the mail isn't sent again.
    for (int i = 0; i < 2; i++) SignIn(ann);
    const std::vector<Mail> mails = MailsOf(ann);
    EXPECT_EQ(std::ranges::count(mails, "Your club's reward", &Mail::title), 1);
    EXPECT_THAT(mails.back().reward, SizeIs(1));
}

TEST_F(ClubPointsTest, BringEachSeasonsBestRewardWhateverHasComeSince) {
    Found(ann);
    EarnPoints(600);
    EXPECT_EQ(Quit(ann), None) << "which closes it";
    // Lets the pause after quitting pass, but stays in the season. The single point for the new
    // club mustn't replace the 600 of the old one.
    now += kDay;
    Found(ann);
    EarnPoints(1);
    now += kSeason;
    EarnPoints(600);
    now += kSeason;
    EarnPoints(1);
    // One item for the 600 of the first season and one for the 600 of the second. The point of the
    // third season, which still runs, brings nothing yet.
    EXPECT_THAT(Take(ann).data->items, ElementsAre(Field(&RewardItem::num, 20), Field(&RewardItem::num, 20)));
    SignIn(ann);
    EXPECT_THAT(TitlesOfMails(ann), Not(Contains("Your club's reward"))) << "once";
}

TEST_F(ClubPointsTest, CountOnAsEarlierServersHaveNotedThem) {
    Found(ann);
    EarnPoints(600);
    Change(ann, [](Visit& visit) { // after a wrong clock
        Membership& mine = visit.Mine<Membership>();
        // Moves this season's points to where those of an earlier one belong and leaves the
        // current ones empty. The next point has to be added to them: 600 + 1 = 601.
        mine.earnedBefore = std::exchange(mine.earned, {});
    });
    EarnPoints(1);
    EXPECT_EQ(ClubOf(ann)->membersList.at(0).integral, 601);
    now += kSeason;
    EXPECT_EQ(Take(ann).status, None);
    EXPECT_EQ(Take(ann).status, ClubAwardRepeat);
}

TEST_F(ClubPointsTest, BringNoRewardAgainWhenAWrongClockIsSet) {
    Found(ann);
    EarnPoints(600);
    now += kSeason;
    EXPECT_EQ(Take(ann).status, None);
    now -= kSeason;
    EXPECT_EQ(ClubOf(ann)->awardStatus, 0);
    // After the clock went back, the first round earns and ends the season whose reward Ann has
    // taken already, so there is nothing new. The second round ends the following season, which
    // has a reward of its own. So isNew is also the expected awardStatus.
    for (const bool isNew : {false, true}) { // the same season, and the next one
        EarnPoints(600);
        now += kSeason;
        EXPECT_EQ(ClubOf(ann)->awardStatus, isNew);
        EXPECT_EQ(Take(ann).status, isNew ? None : ClubAwardRepeat);
    }
}

}

}
