#include "tools/src/throws/Promises.h"

#include "common/lane/ThrowUtil.h"
#include "engine/base/Log.h"
#include "game/simulation/TuningAssets.h"

using namespace game;

namespace {

constexpr float kSteadyHand = 0.025f, kGuess = 0.02f; // the latter for each second of the way without a line

// Where a hook to the right meets the pins, or nearly. Most throws go where it isn't clear what will fall.
struct Stretch {
    float left, right;
    float share; // of the throws
};
constexpr Stretch kStretches[] = {{-0.18f, -0.14f, 0.1f}, {-0.14f, -0.01f, 0.8f}, {-0.01f, 0.02f, 0.1f}};

float WayToPins() { return BowlingPlayConfig().laneDistance + kHeadPinZ; }

float MissOf(const ShopBall& ball) {
    const float unseen = std::max(0.f, WayToPins() - ball.lineLength) / ball.topSpeed;
    return std::hypot(kSteadyHand, kGuess * unseen);
}

// Begins shortly before the pins: the way there is known, and takes most of the time.
SimulatedThrow Shortened(SimulatedThrow thrown) {
    constexpr float kRest = 0.7f;
    const float time = (kHeadPinZ - kRest - thrown.position.z) / thrown.velocityZ;
    thrown.position.x += thrown.velocityX * time + 0.5f * thrown.acceleration * time * time;
    thrown.position.z = kHeadPinZ - kRest;
    thrown.velocityX += thrown.acceleration * time;
    return thrown;
}

// For a hook that reaches the pins at the angle that carries best: a fast ball takes more of it.
float BestHook(const ShopBall& ball) {
    constexpr float kAngle = 0.075f;
    const SimulatedThrow widest = ThrowAt({0, {1, 1}}, ball, 0);
    const float time = WayToPins() / widest.velocityZ;
    return kAngle * widest.velocityZ / (widest.velocityX + widest.acceleration * time);
}

// Spread evenly, and the same for each ball.
float Share(int index, float step) {
    const float sum = float(index) * step;
    return sum - std::floor(sum);
}

}

BallWorth Measure(const ShopBall& ball, int count, const ThrowAll& throwAll) {
    std::vector<std::pair<float, float>> arrivals; // with the room that each stands for
    for (const auto& [left, right, share] : kStretches) {
        const int throws = std::max(1, int(float(count) * share));
        for (int i = 0; i < throws; i++)
            arrivals.emplace_back(engine::Lerp(left, right, (float(i) + 0.5f) / float(throws)),
                                  (right - left) / float(throws));
    }
    count = int(arrivals.size());
    const auto arrivalOf = [&](int i) { return arrivals[std::size_t(i)].first; };
    const float hook = BestHook(ball);
    std::vector<SimulatedThrow> throws;
    for (int i = 0; i < count; i++) {
        const engine::Vec2 stick{hook * engine::Lerp(0.5f, 1.5f, Share(i, 0.7548777f)),
                                 engine::Lerp(0.9f, 1, Share(i, 0.5698403f))};
        const Aim aim{arrivalOf(i) - BendOf(stick, ball), stick};
        throws.push_back(Shortened(ThrowAt(aim, ball, std::uint32_t(i) + 1)));
    }
    const std::vector<int> fallen = throwAll(throws);

    BallWorth best{.miss = MissOf(ball)};
    for (float aim = -0.12f; aim < -0.04f; aim += 0.005f) {
        float weights = 0, strikes = 0, pins = 0;
        for (int i = 0; i < count; i++) {
            const float beside = (arrivalOf(i) - aim) / best.miss,
                        weight = arrivals[std::size_t(i)].second * std::exp(-0.5f * beside * beside);
            const int score = GameUtil::GetScore(fallen[std::size_t(i)]);
            weights += weight;
            strikes += score == kPinCount ? weight : 0;
            pins += weight * float(score);
        }
        if (strikes / weights > best.strikes) best = {best.miss, strikes / weights, pins / weights};
    }
    return best;
}

std::vector<NamedBall> BallsByAttribute(const std::vector<RaisedBall>& shop) {
    static constexpr std::pair<const char*, float ShopBall::*> kAttributes[] = {
        {"heaviest", &ShopBall::mass},
        {"fastest", &ShopBall::topSpeed},
        {"largest", &ShopBall::radius},
        {"with the longest line", &ShopBall::lineLength}};
    ShopBall least = shop.front().levels.front(), most = least;
    for (const RaisedBall& raised : shop)
        for (const auto& [name, attribute] : kAttributes) {
            least.*attribute = std::min(least.*attribute, raised.levels.front().*attribute);
            most.*attribute = std::max(most.*attribute, raised.levels.back().*attribute);
        }
    std::vector<NamedBall> balls{{"weakest in all", least}};
    for (const auto& [name, attribute] : kAttributes) {
        balls.push_back({engine::Concat("the same, ", name), least});
        balls.back().ball.*attribute = most.*attribute;
    }
    balls.push_back({"strongest in all", most});
    return balls;
}
