#include "tools/src/throws/BallWorth.h"

#include "common/lane/ThrowUtil.h"
#include "game/simulation/TuningAssets.h"

using namespace game;

namespace {

constexpr float kSteadyHand = 0.025f;    // metres that a throw misses by in any case
constexpr float kGuessPerSecond = 0.02f; // and for each second of the way behind the aim line

// Where a hook arrives at the pins, from the head pin. Most throws go where it isn't clear what will fall.
struct Stretch {
    float left, right; // its ends
    float share;       // of the throws
};
constexpr Stretch kStretches[] = {{-0.18f, -0.14f, 0.1f}, {-0.14f, -0.01f, 0.8f}, {-0.01f, 0.02f, 0.1f}};

float WayToPins() { return BowlingPlayConfig().laneDistance + kHeadPinZ; }

float MissOf(const ShopBall& ball) {
    const float unseen = std::max(0.f, WayToPins() - ball.lineLength) / ball.topSpeed;
    return std::hypot(kSteadyHand, kGuessPerSecond * unseen);
}

// The same throw from shortly before the pins: the way there is known, and takes most of the time.
SimulatedThrow Shortened(SimulatedThrow thrown) {
    constexpr float kRest = 0.7f;
    const float time = (kHeadPinZ - kRest - thrown.position.z) / thrown.velocityZ;
    thrown.position.x += thrown.velocityX * time + 0.5f * thrown.acceleration * time * time;
    thrown.position.z = kHeadPinZ - kRest;
    thrown.velocityX += thrown.acceleration * time;
    return thrown;
}

// How far the stick is drawn aside to reach the pins at the best angle: further with a fast ball.
float BestHook(const ShopBall& ball) {
    constexpr float kAngle = 0.075f; // metres to the side for each metre of the way
    const SimulatedThrow widest = ThrowAt({0, {1, 1}}, ball, 0);
    const float time = WayToPins() / widest.velocityZ;
    return kAngle * widest.velocityZ / (widest.velocityX + widest.acceleration * time);
}

// A share from 0 to 1 for each throw. The two steps below spread pairs of them evenly.
float SpreadShare(int index, float step) {
    const float sum = float(index) * step;
    return sum - std::floor(sum);
}

struct Arrival {
    float place; // as in Stretch
    float room;  // that it stands for
};

std::vector<Arrival> SpreadArrivals(int count) {
    std::vector<Arrival> arrivals;
    for (const auto& [left, right, share] : kStretches) {
        const int throws = std::max(1, int(float(count) * share));
        for (int i = 0; i < throws; i++)
            arrivals.push_back({engine::Lerp(left, right, (float(i) + 0.5f) / float(throws)),
                                (right - left) / float(throws)});
    }
    return arrivals;
}

std::vector<SimulatedThrow> HooksTo(const std::vector<Arrival>& arrivals, const ShopBall& ball) {
    const float hook = BestHook(ball);
    std::vector<SimulatedThrow> throws;
    for (int i = 0; i < int(arrivals.size()); i++) {
        const engine::Vec2 stick{hook * engine::Lerp(0.5f, 1.5f, SpreadShare(i, 0.7548777f)),
                                 engine::Lerp(0.9f, 1, SpreadShare(i, 0.5698403f))};
        const Aim aim{arrivals[i].place - BendOf(stick, ball), stick};
        throws.push_back(Shortened(ThrowAt(aim, ball, std::uint32_t(i) + 1)));
    }
    return throws;
}

// For a player who always aims there: throws that arrive near it count more, as they are more likely.
BallWorth WorthOfAim(float aim, float miss, const std::vector<Arrival>& arrivals,
                     const std::vector<int>& fallen) {
    float weights = 0, strikes = 0, pins = 0;
    for (std::size_t i = 0; i < arrivals.size(); i++) {
        const float beside = (arrivals[i].place - aim) / miss;
        const float weight = arrivals[i].room * std::exp(-0.5f * beside * beside);
        const int score = GameUtil::GetScore(fallen[i]);
        weights += weight;
        if (score == kPinCount) strikes += weight;
        pins += weight * float(score);
    }
    return {miss, strikes / weights, pins / weights};
}

}

BallWorth MeasureWorth(const ShopBall& ball, int count, const Thrower& throwAll) {
    constexpr float kLeftmost = -0.12f, kRightmost = -0.04f, kStep = 0.005f; // aims in the pocket
    const std::vector<Arrival> arrivals = SpreadArrivals(count);
    const std::vector<int> fallen = throwAll(HooksTo(arrivals, ball));
    const float miss = MissOf(ball);
    BallWorth best = WorthOfAim(kLeftmost, miss, arrivals, fallen);
    for (float aim = kLeftmost + kStep; aim < kRightmost; aim += kStep) {
        const BallWorth worth = WorthOfAim(aim, miss, arrivals, fallen);
        if (worth.strikes > best.strikes) best = worth;
    }
    return best;
}
