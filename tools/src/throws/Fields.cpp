#include "tools/src/throws/Fields.h"

#include "common/lane/ThrowChance.h"
#include "common/lane/ThrowUtil.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/MatchTables.h"
#include "engine/physics/Physics.h"
#include "game/data/GameDataHub.h"
#include "game/simulation/TuningAssets.h"

#include <numeric>

#include <atomic>
#include <cstdio>
#include <random>

using namespace game;
using engine::Vec3;

namespace {

constexpr float kPlaces[] = {-0.5f, -0.4f, -0.3f, -0.2f, -0.1f, 0, 0.1f, 0.2f, 0.3f, 0.4f, 0.5f};
constexpr float kSides[] = {0, 0.06f, 0.12f, 0.18f, 0.24f}; // of the stick
constexpr int kStarts = std::size(kPlaces), kAims = kStarts * int(std::size(kSides));
constexpr int kPlain = kStarts / 2; // straight down the middle

struct Field {
    const char* name;
    float pinMass;
    int rounds;
    std::function<std::vector<Vec3>(std::mt19937&)> layOut; // from the rack centre
    bool isDrawn = false;                                   // anew each time: there is a best aim for each
};

std::vector<Vec3> LayOutDomino(std::mt19937&) {
    const GameConfiguration& config = Tuning();
    std::vector<Vec3> spots;
    for (int pin = 0; pin < config.dominoPinCount; pin++)
        spots.push_back(GameUtil::DominoPinPosition({}, {}, pin, BowlingPlayConfig().pinGap,
                                                    config.pinHorizonGap, config.pinVerticalGap));
    return spots;
}

std::vector<Vec3> LayOutDrunk(std::mt19937& random) {
    const GameConfiguration& config = Tuning();
    const float range = config.drunkBowlingRangeX, step = config.drunkBowlingPinOffset;
    const auto between = [&](float low, float high) {
        return std::uniform_real_distribution<float>(low, high)(random);
    };
    std::vector<Vec3> spots;
    float x = between(-range, range), z = config.drunkBowlingStartDistance - BowlingPlayConfig().laneDistance;
    for (int pin = 0; pin < kPinCount; pin++, z += config.drunkBowlingPinDistance) {
        spots.push_back({x, 0, z});
        x += between(x - step < -range ? 0 : -step, x + step > range ? 0 : step);
    }
    return spots;
}

// As the game counts it, once all pins have come to rest or had their time.
int CountFallen(ThrowSimulation& lane, const std::vector<Vec3>& spots, const SimulatedThrow& thrown) {
    constexpr float kLongestRoll = 8, kLongestFall = 9; // seconds
    std::vector<StandingPin> standing;
    for (int pin = 0; pin < int(spots.size()); pin++)
        standing.push_back({pin, spots[std::size_t(pin)] + PinSetting(thrown.chance, pin), {}});
    lane.Begin(thrown, standing);
    float time = 0, ended = 0;
    while (time < kLongestRoll + kLongestFall) {
        lane.Step();
        time += engine::Physics::kStep;
        if (ended == 0 && (lane.IsBallInGutter() || lane.HasBallHitPin() || time > kLongestRoll))
            ended = time;
        if (ended > 0 && ((time > ended + 2 && lane.AreAllAtRest()) || time > ended + kLongestFall)) break;
    }
    int fallen = 0;
    for (const StandingPin& pin : standing) fallen += lane.IsFallen(pin.pinIndex, kUprightActivityPin);
    return fallen;
}

void Measure(const Field& field, const ShopBall& ball, int count, unsigned threads) {
    std::vector<std::vector<int>> fallen(kAims); // by aim
    std::atomic<int> next = 0;
    const auto work = [&] {
        std::mt19937 random;
        ThrowSimulation lane(field.pinMass, kPinBounce, int(field.layOut(random).size()), {.sideLength = 18});
        for (int aim; (aim = next++) < kAims;)
            for (int i = 1; i <= count; i++) {
                random.seed(unsigned(i)); // the same fields for all
                const Aim stick{kPlaces[aim % kStarts], {kSides[aim / kStarts], 1}};
                fallen[std::size_t(aim)].push_back(CountFallen(
                    lane, field.layOut(random), ThrowAt(stick, ball, std::uint32_t(aim * count + i))));
            }
    };
    std::vector<std::thread> workers;
    for (unsigned i = 1; i < threads; i++) workers.emplace_back(work);
    work();
    for (std::thread& worker : workers) worker.join();

    std::printf("%s: pins by stick and start\n        ", field.name);
    for (float across : kPlaces) std::printf("%6.1f", across);
    std::vector<double> means;
    for (int aim = 0; aim < kAims; aim++) {
        const auto& all = fallen[std::size_t(aim)];
        means.push_back(std::accumulate(all.begin(), all.end(), 0.) / count);
        if (aim % kStarts == 0) std::printf("\n  %6.2f", kSides[aim / kStarts]);
        std::printf("%6.1f", means.back());
    }
    double best = *std::ranges::max_element(means);
    if (field.isDrawn) {
        best = 0;
        for (std::size_t i = 0; i < std::size_t(count); i++)
            best += double(std::ranges::max(fallen, {}, [i](auto& all) { return all[i]; })[i]) / count;
    }
    const double any = std::accumulate(means.begin(), means.end(), 0.) / kAims;
    std::printf("\n  In %d rounds: %.0f with the best aim, %.0f straight down the middle, %.0f with any\n\n",
                field.rounds, best * field.rounds, means[kPlain] * field.rounds, any * field.rounds);
}

}

void MeasureFields(const ShopBall& ball, int count, unsigned threads) {
    const float hall = FindRow<SceneConfigData>(Tables().GlobalConfig()->dominoSceneId)->pinWeight;
    for (auto [name, own] :
         {std::pair("Domino, light pins", 0.2f), {"Domino, normal pins", 0.3f}, {"Domino, heavy pins", 0.4f}})
        Measure({name, hall + own, 3, LayOutDomino}, ball, count, threads);
    Measure({"Drunk bowling, first throws", Tuning().drunkPinMass, 5, LayOutDrunk, true}, ball, count,
            threads);
}
