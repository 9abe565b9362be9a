#include "common/lane/ThrowChance.h"

namespace game {

namespace {

constexpr float kFurthestSetting = 0.002f;
constexpr float kUsualDrift = 0.001f, kUsualMomentum = 4 * 5.125f; // of the starter ball

// Two numbers from 0 to 1 that depend on nothing else.
engine::Vec2 Shares(std::uint32_t chance, int use) {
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
    const float distance = kFurthestSetting * std::sqrt(shares.x), way = 2 * engine::kPi * shares.y;
    return {distance * std::cos(way), 0, distance * std::sin(way)};
}

float HandDrift(std::uint32_t chance, float ballMass, float topSpeed) {
    constexpr int kHand = 0xff;
    if (chance == 0) return 0;
    const engine::Vec2 shares = Shares(chance, kHand);
    const float ease = std::sqrt(kUsualMomentum / (ballMass * topSpeed)); // more, and the best never miss
    return kUsualDrift * ease * std::sqrt(-2 * std::log(shares.x)) * std::cos(2 * engine::kPi * shares.y);
}

}
