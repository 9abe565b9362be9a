// What players are shown as a benefit makes just that difference.
#include "common/lane/ThrowUtil.h"
#include "common/rules/BallAttributes.h"
#include "common/rules/LadderPoints.h"
#include "server/rules/ClubPoints.h"
#include "server/rules/Subscriptions.h"
#include "server/sparring/Bowler.h"
#include "tests/server/rules/WorthTest.h"

using namespace testing;

namespace game::server {

namespace {

constexpr int kThrownBall = 42; // is in everybody's line-up
constexpr int kFirstHall = 0;

struct PlayedMatch {
    MatchResultResponseData result; // of a match that was won
    ThrowToRecord thrown;           // with all strength, and the ball of that id
};

struct Benefit {
    std::string name;
    std::function<void(Visit&)> have;                  // gives it to a player
    std::function<double(const PlayedMatch&)> measure; // what it changes
    double shown;                                      // by how much, as players are told
};

class BenefitsTest : public WorthTest {
protected:
    // A new player gets a benefit, wins a match and throws a ball.
    PlayedMatch PlayWith(const std::string& device, const std::function<void(Visit&)>& have) {
        Client player{device};
        SignIn(player);
        Visit mine(servers->store, {IdOf(player)});
        have(mine);
        mine.Save();
        const ServerTables& tables = servers->store.tables;
        const EquipItem ball = Pebble(mine);
        const MatchLane lane = LaneOf(tables, 0, 0);
        Bowler bowler(tables, 0, Luck(1), AttributeAddOf(mine, mine.me));
        return {Win(player, kFirstHall), bowler.Throw({0, {0, 1}}, ball, lane, 1, 0)};
    }
    static EquipItem& Pebble(Visit& mine) { // the ball that is thrown
        return *std::ranges::find(MyEquipment(mine).owned, kThrownBall, &EquipItem::id);
    }
};

}

TEST_F(BenefitsTest, MakeTheDifferenceThatIsShown) {
    const ServerTables& tables = servers->store.tables;
    const auto prize = double(PotOf(*tables.Find<SceneConfigData>(kFirstHall)));
    const auto coins = [](const PlayedMatch& outcome) {
        return double(outcome.result.soloRewardInfo->winNum);
    };
    const auto mass = [](const PlayedMatch& outcome) { return double(outcome.thrown.ballMass); };
    const auto speed = [](const PlayedMatch& outcome) { return double(outcome.thrown.thrown.velocityZ); };
    const auto size = [](const PlayedMatch& outcome) { return double(outcome.thrown.ballRadius); };
    const auto freeCards = [](const PlayedMatch& outcome) { return double(outcome.result.soloMaxCount); };

    const EquipmentData& pebble = *tables.Find<EquipmentData>(kThrownBall);
    const EquipAttributeInfo plain =
        ComputeAttributes(pebble, pebble.baseLevel, 0, AttributeScales::Of(tables.Global()));
    const auto heavier = [&](int points) {
        return GameUtil::GetBallMass(plain.GetRealWeight(plain.weight + points)) -
               GameUtil::GetBallMass(plain.RealWeight());
    };
    const auto faster = [&](int points) {
        return GameUtil::GetBallSpeed(plain.GetRealSpeed(plain.speed + points)) -
               GameUtil::GetBallSpeed(plain.RealSpeed());
    };
    const auto larger = [&](int points) {
        return kBallRadius * (GameUtil::GetBallSize(plain.GetRealSize(plain.size + points)) -
                              GameUtil::GetBallSize(plain.RealSize()));
    };
    const auto level = [](Visit& visit) { Pebble(visit).level++; };
    const auto betterClass = [](Visit& visit) { Pebble(visit).quality++; };

    const ClubBuffData& bestClub = tables.GetAllData<ClubBuffData>().front();
    const auto club = [&](Visit& visit) {
        FoundClub(visit, {.name = engine::Concat("Club of ", visit.me)}, visit.me);
        Earn(visit, visit.me, bestClub.points);
    };

    std::vector<Benefit> benefits{
        {"level: weight", level, mass, heavier(pebble.lvlupWeight.front())},
        {"level: speed", level, speed, faster(pebble.lvlupSpeed.front())},
        {"level: size", level, size, larger(pebble.lvlupSize.front())},
        {"class: weight", betterClass, mass, heavier(pebble.lvlupWeight.back())},
        {"class: speed", betterClass, speed, faster(pebble.lvlupSpeed.back())},
        {"class: size", betterClass, size, larger(pebble.lvlupSize.back())},
        {"bonus: weight", [](Visit& visit) { Pebble(visit).weight += 3; }, mass, heavier(3)},
        {"club: weight", club, mass, heavier(bestClub.attributeAdd)},
        {"club: speed", club, speed, faster(bestClub.attributeAdd)},
        {"club: size", club, size, larger(bestClub.attributeAdd)},
        {"subscription: coins", [](Visit& visit) { Subscribe(visit, ESubsriptionType::Basic, "token"); },
         coins, prize * tables.GetAllData<SubscriptionData>()[0].ladderWinCoins / 100.},
        {"subscription: cards", [](Visit& visit) { Subscribe(visit, ESubsriptionType::Basic, "token"); },
         freeCards, double(tables.GetAllData<SubscriptionData>()[0].ladderBlueCardAdd)}};
    for (const EquipmentData& row : tables.GetAllData<EquipmentData>()) {
        if (row.coinAdd <= 0) continue;
        const auto use = [&row](Visit& visit) {
            Equipment& equipment = MyEquipment(visit);
            equipment.owned.push_back(NewItem(row));
            std::string& place =
                row.equipType == EquipType::Pin ? equipment.pinInUse : equipment.ballsInUse.back();
            place = equipment.owned.back().uuid;
        };
        benefits.push_back({row.name + ": coins", use, coins, prize * double(row.coinAdd)});
    }

    const PlayedMatch without = PlayWith("plain", [](Visit&) {});
    for (const Benefit& benefit : benefits) {
        const PlayedMatch with = PlayWith(benefit.name, benefit.have);
        EXPECT_GT(benefit.shown, 0) << benefit.name;
        EXPECT_NEAR(benefit.measure(with) - benefit.measure(without), benefit.shown, 1e-4) << benefit.name;
    }
}

}
