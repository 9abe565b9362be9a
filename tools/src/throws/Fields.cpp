#include "tools/src/throws/Fields.h"

#include "common/lane/ThrowChance.h"
#include "common/lane/ThrowUtil.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/MatchTables.h"
#include "engine/physics/Physics.h"
#include "game/data/GameDataHub.h"
#include "game/simulation/TuningAssets.h"
#include "tools/src/Parallel.h"

#include <atomic>
#include <cstdio>
#include <numeric>
#include <random>

using namespace game;
using engine::Vec3;

namespace {

// Aims are numbered: all starts with the first stick, then with the next.
constexpr float kPlaces[] = {-0.5f, -0.4f, -0.3f, -0.2f, -0.1f, 0, 0.1f, 0.2f, 0.3f, 0.4f, 0.5f};
constexpr float kSides[] = {0, 0.06f, 0.12f, 0.18f, 0.24f}; // how far the stick is drawn aside
constexpr int kStarts = std::size(kPlaces), kAims = kStarts * int(std::size(kSides));
constexpr int kPlain = kStarts / 2; // straight down the middle

Aim AimOf(int number) { return {kPlaces[number % kStarts], {kSides[number / kStarts], 1}}; }

struct Field {
    const char* name;
    float pinMass;
    int rounds;                                             // of a whole play
    std::function<std::vector<Vec3>(std::mt19937&)> layOut; // the pins' places, from the rack centre
    bool isRandom = false;                                  // another one each time, with its own best aim
};

std::vector<Vec3> LayOutDomino(std::mt19937&) {
    const GameConfiguration& config = Tuning();
    std::vector<Vec3> spots;
    for (int pin = 0; pin < config.dominoPinCount; pin++)
        spots.push_back(GameUtil::DominoPinPosition({}, {}, pin, BowlingPlayConfig().pinGap,
                                                    config.pinHorizonGap, config.pinVerticalGap));
    return spots;
}

// Each pin stands a little beside the one before it.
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
    constexpr float kLongestRoll = 8, kShortestFall = 2, kLongestFall = 9; // seconds
    std::vector<StandingPin> standing;
    for (int pin = 0; pin < int(spots.size()); pin++)
        standing.push_back({pin, spots[pin] + PinSetting(thrown.chance, pin), {}});
    lane.Begin(thrown, standing);
    float time = 0;
    const auto step = [&] {
        lane.Step();
        time += engine::Physics::kStep;
    };
    do step();
    while (!lane.IsBallInGutter() && !lane.HasBallHitPin() && time <= kLongestRoll);
    const float rolled = time;
    while (time < kLongestRoll + kLongestFall && time <= rolled + kLongestFall &&
           (time <= rolled + kShortestFall || !lane.AreAllAtRest()))
        step();
    int fallen = 0;
    for (const StandingPin& pin : standing) fallen += lane.IsFallen(pin.pinIndex, kUprightActivityPin);
    return fallen;
}

// For each aim, the fallen pins of each throw. The fields are the same for all aims.
using FallenByAim = std::vector<std::vector<int>>;

FallenByAim ThrowAtField(const Field& field, const ShopBall& ball, int count, unsigned threads) {
    FallenByAim fallen(kAims);
    std::atomic<int> next = 0;
    InParallel(threads, [&](std::size_t) {
        std::mt19937 random;
        ThrowSimulation lane(field.pinMass, kPinBounce, int(field.layOut(random).size()), {.sideLength = 18});
        for (int aim = next++; aim < kAims; aim = next++)
            for (int i = 1; i <= count; i++) {
                random.seed(unsigned(i));
                const SimulatedThrow thrown = ThrowAt(AimOf(aim), ball, std::uint32_t(aim * count + i));
                fallen[aim].push_back(CountFallen(lane, field.layOut(random), thrown));
            }
    });
    return fallen;
}

// Of a player who finds the best aim for each field; rather too high, since that throw was also lucky.
double BestMean(const FallenByAim& fallen, int count) {
    double best = 0;
    for (std::size_t i = 0; i < std::size_t(count); i++) {
        const auto inField = [i](const std::vector<int>& throws) { return throws[i]; };
        best += double(std::ranges::max(fallen, {}, inField)[i]) / count;
    }
    return best;
}

void PrintMeans(const std::vector<double>& means) {
    std::printf("        ");
    for (float across : kPlaces) std::printf("%6.1f", across);
    for (int aim = 0; aim < kAims; aim++) {
        if (aim % kStarts == 0) std::printf("\n  %6.2f", kSides[aim / kStarts]);
        std::printf("%6.1f", means[aim]);
    }
    std::printf("\n");
}

void MeasureField(const Field& field, const ShopBall& ball, int count, unsigned threads) {
    const FallenByAim fallen = ThrowAtField(field, ball, count, threads);
    std::vector<double> means; // by aim
    for (const std::vector<int>& throws : fallen)
        means.push_back(std::accumulate(throws.begin(), throws.end(), 0.) / count);
    const double best = field.isRandom ? BestMean(fallen, count) : std::ranges::max(means);
    const double any = std::accumulate(means.begin(), means.end(), 0.) / kAims;
    std::printf("%s: pins by stick and start\n", field.name);
    PrintMeans(means);
    std::printf("  In %d rounds: %.0f with the best aim, %.0f straight down the middle, %.0f with any\n\n",
                field.rounds, best * field.rounds, means[kPlain] * field.rounds, any * field.rounds);
}

}

void MeasureFields(const ShopBall& ball, int count, unsigned threads) {
    // Domino's pins weigh as much as its hall says, and each kind of them something more.
    const float hall = FindRow<SceneConfigData>(Tables().GlobalConfig()->dominoSceneId)->pinWeight;
    constexpr std::pair<const char*, float> kDominoes[] = {
        {"Domino, light pins", 0.2f}, {"Domino, normal pins", 0.3f}, {"Domino, heavy pins", 0.4f}};
    for (const auto& [name, own] : kDominoes)
        MeasureField({name, hall + own, 3, LayOutDomino}, ball, count, threads);
    MeasureField({"Drunk bowling, first throws", Tuning().drunkPinMass, 5, LayOutDrunk, true}, ball, count,
                 threads);
}
