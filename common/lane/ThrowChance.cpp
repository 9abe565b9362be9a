#include "common/lane/ThrowChance.h"

namespace game {

namespace {

constexpr float kFurthestSetting = 0.002f;
constexpr float kUsualDrift = 0.001f;
constexpr float kUsualMomentum = 4 * 5.125f; // mass and top speed of the ball that players begin with

// Two numbers between 0 and 1 that look drawn, but are always the same for this chance and this use of it.
engine::Vec2 Shares(std::uint32_t chance, int use) {
    // Multiplications and shifts let each bit of the input change about half of the result's.
    std::uint64_t mixed = (std::uint64_t(chance) << 8 | std::uint64_t(use)) * 0x9e3779b97f4a7c15;
    mixed = (mixed ^ mixed >> 30) * 0xbf58476d1ce4e5b9;
    mixed = (mixed ^ mixed >> 27) * 0x94d049bb133111eb;
    const auto share = [](std::uint64_t bits) { return (float(bits & 0xffff) + 0.5f) / 0x10000; };
    return {share(mixed >> 16), share(mixed >> 40)};
}

}

engine::Vec3 PinSetting(std::uint32_t chance, int pin) {
    if (chance == 0) return {};
    const engine::Vec2 shares = Shares(chance, pin);
    const float distance = kFurthestSetting * std::sqrt(shares.x); // the root spreads them evenly
    const float angle = 2 * engine::kPi * shares.y;
    return {distance * std::cos(angle), 0, distance * std::sin(angle)};
}

float HandDrift(std::uint32_t chance, float ballMass, float topSpeed) {
    constexpr int kHand = 0xff; // the other uses are pins
    if (chance == 0) return 0;
    const engine::Vec2 shares = Shares(chance, kHand);
    // Without the root, players with the best balls would never miss.
    const float ease = std::sqrt(kUsualMomentum / (ballMass * topSpeed));
    // Two even shares make a normal distribution: most throws drift little, few a lot.
    return kUsualDrift * ease * std::sqrt(-2 * std::log(shares.x)) * std::cos(2 * engine::kPi * shares.y);
}

}
