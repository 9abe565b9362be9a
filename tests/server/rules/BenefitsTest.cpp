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

constexpr int kFirstHall = 0;

class BenefitsTest : public WorthTest {
protected:
    struct PlayedMatch {
        MatchResultResponseData result; // of a match that was won
        ThrowToRecord thrown;           // with all strength, and a Pebble
    };
    struct Benefit {
        std::string name;
        std::function<void(Visit&)> have;                  // gives it to a player
        std::function<double(const PlayedMatch&)> measure; // what it changes
        double shown;                                      // by how much, as players are told
    };

    // A new player gets a benefit, wins a match and throws a ball.
    PlayedMatch PlayWith(const std::string& device, const std::function<void(Visit&)>& have) {
        Client player = SignedIn(device);
        Visit mine(servers->store, {IdOf(player)});
        have(mine);
        mine.Save();
        const EquipItem ball = PebbleOf(mine);
        const MatchLane lane = LaneOf(tables, 0, 0);
        Bowler bowler(tables, 0, Luck(1), AttributeAddOf(mine, mine.me));
        return {Win(player, kFirstHall), bowler.Throw({0, {0, 1}}, ball, lane, 1, 0)};
    }
    static EquipItem& PebbleOf(Visit& mine) { // which is in everybody's line-up
        return NeedBy(MyEquipment(mine).owned, kPebbleId, &EquipItem::id);
    }

    // ---- what a match shows

    static double CoinsOf(const PlayedMatch& match) { return double(match.result.soloRewardInfo->winNum); }
    static double FreeCardsOf(const PlayedMatch& match) { return double(match.result.soloMaxCount); }
    static double MassOf(const PlayedMatch& match) { return double(match.thrown.ballMass); }
    static double SpeedOf(const PlayedMatch& match) { return double(match.thrown.thrown.velocityZ); }
    static double SizeOf(const PlayedMatch& match) { return double(match.thrown.ballRadius); }

    // ---- by how much a Pebble differs with so many points more

    double Heavier(int points) const {
        return GameUtil::GetBallMass(plain.GetRealWeight(plain.weight + points)) -
               GameUtil::GetBallMass(plain.RealWeight());
    }
    double Faster(int points) const {
        return GameUtil::GetBallSpeed(plain.GetRealSpeed(plain.speed + points)) -
               GameUtil::GetBallSpeed(plain.RealSpeed());
    }
    double Larger(int points) const {
        return kBallRadius * (GameUtil::GetBallSize(plain.GetRealSize(plain.size + points)) -
                              GameUtil::GetBallSize(plain.RealSize()));
    }

    // ---- all benefits

    std::vector<Benefit> OfBetterBalls() const {
        const auto level = [](Visit& visit) { PebbleOf(visit).level++; };
        const auto betterClass = [](Visit& visit) { PebbleOf(visit).quality++; };
        const auto bonus = [](Visit& visit) { PebbleOf(visit).weight += 3; };
        return {{"level: weight", level, MassOf, Heavier(pebble.lvlupWeight.front())},
                {"level: speed", level, SpeedOf, Faster(pebble.lvlupSpeed.front())},
                {"level: size", level, SizeOf, Larger(pebble.lvlupSize.front())},
                {"class: weight", betterClass, MassOf, Heavier(pebble.lvlupWeight.back())},
                {"class: speed", betterClass, SpeedOf, Faster(pebble.lvlupSpeed.back())},
                {"class: size", betterClass, SizeOf, Larger(pebble.lvlupSize.back())},
                {"bonus: weight", bonus, MassOf, Heavier(3)}};
    }
    std::vector<Benefit> OfTheBestClub() const {
        const ClubBuffData& best = tables.GetAllData<ClubBuffData>().front();
        const auto club = [&best](Visit& visit) {
            FoundClub(visit, {.name = engine::Concat("Club of ", visit.me)}, visit.me);
            Earn(visit, visit.me, best.points);
        };
        return {{"club: weight", club, MassOf, Heavier(best.attributeAdd)},
                {"club: speed", club, SpeedOf, Faster(best.attributeAdd)},
                {"club: size", club, SizeOf, Larger(best.attributeAdd)}};
    }
    std::vector<Benefit> OfASubscription() const {
        const SubscriptionData& row = tables.GetAllData<SubscriptionData>().front();
        const auto subscribe = [](Visit& visit) { Subscribe(visit, ESubsriptionType::Basic, "token"); };
        return {{"subscription: coins", subscribe, CoinsOf, prize * row.ladderWinCoins / 100.},
                {"subscription: cards", subscribe, FreeCardsOf, double(row.ladderBlueCardAdd)}};
    }
    std::vector<Benefit> OfBallsAndPinsThatBringCoins() const {
        std::vector<Benefit> benefits;
        for (const EquipmentData& row : tables.GetAllData<EquipmentData>()) {
            if (row.coinAdd <= 0) continue;
            const auto use = [&row](Visit& visit) {
                Equipment& equipment = MyEquipment(visit);
                equipment.owned.push_back(NewItem(row));
                std::string& place =
                    row.equipType == EquipType::Pin ? equipment.pinInUse : equipment.ballsInUse.back();
                place = equipment.owned.back().uuid;
            };
            benefits.push_back({row.name + ": coins", use, CoinsOf, prize * double(row.coinAdd)});
        }
        return benefits;
    }

    static constexpr int kPebbleId = 42;
    const ServerTables& tables = servers->store.tables;
    const double prize = double(PotOf(RowOf<SceneConfigData>(tables, kFirstHall)));
    const EquipmentData& pebble = RowOf<EquipmentData>(tables, kPebbleId);
    const EquipAttributeInfo plain =
        ComputeAttributes(pebble, pebble.baseLevel, 0, AttributeScales::Of(tables.Global()));
};

TEST_F(BenefitsTest, MakeTheDifferenceThatIsShown) {
    const PlayedMatch without = PlayWith("plain", [](Visit&) {});
    for (const auto& benefits :
         {OfBetterBalls(), OfTheBestClub(), OfASubscription(), OfBallsAndPinsThatBringCoins()})
        for (const Benefit& benefit : benefits) {
            const PlayedMatch with = PlayWith(benefit.name, benefit.have);
            EXPECT_GT(benefit.shown, 0) << benefit.name;
            EXPECT_NEAR(benefit.measure(with) - benefit.measure(without), benefit.shown, 1e-4)
                << benefit.name;
        }
}

}

}
