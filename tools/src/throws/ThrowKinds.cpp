#include "tools/src/throws/ThrowKinds.h"

#include <cmath>
#include <stdexcept>

using game::SimulatedThrow;

namespace {

// Distributions of the standard library would differ from one library to another.
float Between(std::mt19937& random, float low, float high) {
    return low + (high - low) * float(random() >> 8) / float(1 << 24);
}
float Deviation(std::mt19937& random) { // normal, by the polar form
    const float distance = std::sqrt(-2 * std::log(1 - Between(random, 0, 1)));
    return distance * std::cos(Between(random, 0, 2 * engine::kPi));
}

// ---- hits

// The bounds of a hit at the head pin, as SimulatedThrow::AtHeadPin takes it.
struct HitBounds {
    float nearest, furthest;  // metres beside the pin
    float flattest, steepest; // degrees
    float side = 1;           // -1: mirrored
};

SimulatedThrow HitWithin(const HitBounds& bounds, std::mt19937& random) {
    const float hook = bounds.steepest <= 2 ? 0 : -0.6f; // flat hits are those of straight throws
    const float offset = Between(random, bounds.nearest, bounds.furthest);
    const float angle = Between(random, bounds.flattest, bounds.steepest);
    SimulatedThrow thrown = SimulatedThrow::AtHeadPin(offset, angle, Between(random, 5, 8), hook);
    thrown.position.x *= bounds.side;
    thrown.velocityX *= bounds.side;
    thrown.acceleration *= bounds.side;
    return thrown;
}

// ---- over the full lane

struct PlainBall {
    float mass = 3.2f, radius = 0.11f, topSpeed = 6.5f;
};

// From the start spot as players throw: some hook, aimed at the pocket on its side, missed by about `error`
// metres. Tries until the ball stays on the lane.
SimulatedThrow FullLane(const PlainBall& ball, float error, std::mt19937& random) {
    // The first two as in assets/tuning/BowlingPlayDataConfig.json.
    constexpr float kSidewaysSpeed = 1.6f, kHook = 1.35f, kRoom = 0.5f;
    constexpr float kStartDistance = 16; // before the rack centre
    constexpr float kTouching = 0.16f;   // from the ball's centre to the head pin's, about
    constexpr float kPocket = 0.065f;    // beside the head pin
    for (int tries = 0; tries < 10'000; tries++) {
        const float stick = Between(random, -0.5f, 0.5f), side = stick > 0 ? 1.f : -1.f;
        SimulatedThrow thrown;
        thrown.ballMass = ball.mass;
        thrown.ballRadius = ball.radius;
        thrown.velocityX = -kSidewaysSpeed * stick;
        thrown.velocityZ = ball.topSpeed * Between(random, 0.8f, 1);
        thrown.acceleration = kHook * stick;
        const float time = (kStartDistance + game::kHeadPinZ - kTouching) / thrown.velocityZ;
        const float aim = -side * kPocket + error * Deviation(random);
        thrown.position.z = -kStartDistance;
        thrown.position.x = aim - thrown.velocityX * time - 0.5f * thrown.acceleration * time * time;
        const float turn = std::min(kSidewaysSpeed / kHook, time); // where it is furthest out
        const float widest =
            thrown.position.x + thrown.velocityX * turn + 0.5f * thrown.acceleration * turn * turn;
        if (std::abs(thrown.position.x) <= kRoom && std::abs(widest) <= kRoom) return thrown;
    }
    throw std::runtime_error("no such throw stays on the lane");
}

}

std::vector<ThrowKind> AimlessKinds() {
    const auto hit = [](HitBounds bounds) {
        return [=](std::mt19937& random) { return HitWithin(bounds, random); };
    };
    const auto lane = [](PlainBall ball, float error) {
        return [=](std::mt19937& random) { return FullLane(ball, error, random); };
    };
    return {
        // hits: from how many metres beside the head pin to how many, and between which angles
        {"bands", "pocket", "any pocket hit", hit({0.03f, 0.11f, 1, 7})},
        {"bands", "mirrored", "the same from the left", hit({0.03f, 0.11f, 1, 7, -1})},
        {"bands", "flush", "flush, hooking in", hit({0.045f, 0.08f, 4, 7})},
        {"bands", "light", "light", hit({0.08f, 0.11f, 4, 7})},
        {"bands", "thin", "thin", hit({0.11f, 0.15f, 4, 7})},
        {"bands", "high", "high", hit({0.02f, 0.045f, 4, 7})},
        {"bands", "centre", "dead centre", hit({-0.012f, 0.012f, 0, 2})},
        {"lane", "careful", "full lane, careful aim", lane({}, 0.04f)},
        {"lane", "average", "full lane, average aim", lane({}, 0.10f)},
        {"attributes", "heavier", "the same, heavier ball", lane({.mass = 5}, 0.10f)},
        {"attributes", "larger", "the same, larger ball", lane({.radius = 0.115f}, 0.10f)},
        {"attributes", "smaller", "the same, smaller ball", lane({.radius = 0.095f}, 0.10f)},
        {"attributes", "faster", "the same, faster ball", lane({.topSpeed = 8}, 0.10f)},
    };
}

std::vector<ThrowKind> AimedKinds(const ShopBall& ball, const Thrower& throwAll) {
    const auto best = [&](Line line) {
        const Aim aim = FindBestAim(ball, line, throwAll);
        return [=](std::mt19937& random) { return ThrowAt(aim, ball, random()); };
    };
    return {{"bands", "bestStraight", "best straight gesture", best(Line::Straight)},
            {"bands", "bestHook", "best hooked gesture", best(Line::Hook)}};
}
