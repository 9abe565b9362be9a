#include "tools/src/throws/Aims.h"

#include "common/lane/ThrowChance.h"
#include "common/lane/ThrowUtil.h"
#include "game/simulation/TuningAssets.h"

#include <random>

using namespace game;

namespace {

// The steps between the aims that are tried first: where the ball starts, and where the stick is drawn.
constexpr float kAcross = 0.004f, kSide = 0.025f, kBack = 0.25f;
constexpr float kFinger = 0.025f;     // half a finger's width, as a share of the screen's
constexpr float kFurthestSide = 0.5f; // the screen's edge
constexpr float kPocket = 0.14f;      // no ball strikes from further beside the head pin

struct Candidate {
    Aim aim;
    int strikes = 0, throws = 0;
    float Share() const { return float(strikes) / float(throws); } // once it was thrown
};

ThrowParam ParamOf(engine::Vec2 stick, const ShopBall& ball) {
    return GameUtil::CaculateShootParam(stick, ball.topSpeed, 0, BowlingPlayConfig());
}

// Whether a player can make it, and it is of this line.
bool IsPossible(const Aim& aim, Line line) {
    const float side = std::abs(aim.stick.x);
    const Line own = side <= kFinger ? Line::Straight : Line::Hook;
    return own == line && side <= kFurthestSide && std::abs(aim.across) <= Tuning().ballHorizonRange;
}

// All that meet the pins near the head pin. The lane is the same on both sides, so one is enough.
std::vector<Candidate> AllAims(const ShopBall& ball, Line line) {
    std::vector<Candidate> all;
    for (float side = 0; side <= kFurthestSide; side += kSide)
        for (float back = 0; back < 1 + kBack / 2; back += kBack) {
            const float bend = BendOf({side, back}, ball);
            for (float arrival = -kPocket; arrival < kPocket; arrival += kAcross)
                if (const Aim aim{arrival - bend, {side, back}}; IsPossible(aim, line)) all.push_back({aim});
        }
    return all;
}

// Throws at each aim so many times more.
void Try(std::vector<Candidate>& candidates, int count, const ShopBall& ball, const Thrower& throwAll) {
    std::vector<SimulatedThrow> throws;
    for (const Candidate& candidate : candidates)
        for (int i = 1; i <= count; i++)
            throws.push_back(ThrowAt(candidate.aim, ball, std::uint32_t(candidate.throws + i)));
    const std::vector<int> fallen = throwAll(throws);
    for (std::size_t i = 0; i < fallen.size(); i++)
        candidates[i / count].strikes += GameUtil::GetScore(fallen[i]) == kPinCount;
    for (Candidate& candidate : candidates) candidate.throws += count;
}

struct SiftRound {
    int throws; // at each aim
    std::size_t kept;
};

// Throws more and more often at fewer and fewer aims.
void Sift(std::vector<Candidate>& candidates, std::initializer_list<SiftRound> rounds, const ShopBall& ball,
          const Thrower& throwAll) {
    for (const auto& [throws, kept] : rounds) {
        Try(candidates, throws, ball, throwAll);
        std::ranges::stable_sort(candidates, std::greater(), &Candidate::Share);
        candidates.resize(std::min(candidates.size(), kept));
    }
}

std::vector<Candidate> AimsAround(const std::vector<Candidate>& candidates, Line line) {
    std::vector<Candidate> around;
    for (const Candidate& candidate : candidates)
        for (float across : {-0.5f, 0.f, 0.5f})
            for (float side : {-0.33f, 0.f, 0.33f})
                for (float back : {-0.33f, 0.f, 0.33f}) {
                    Aim aim = candidate.aim;
                    aim.across += across * kAcross;
                    aim.stick += engine::Vec2{side * kSide, back * kBack};
                    aim.stick.y = engine::Clamp01(aim.stick.y);
                    if (IsPossible(aim, line)) around.push_back({aim});
                }
    return around;
}

}

float BendOf(engine::Vec2 stick, const ShopBall& ball) {
    const ThrowParam param = ParamOf(stick, ball);
    const float way = BowlingPlayConfig().laneDistance + kHeadPinZ - ball.radius;
    const float time = way / param.velocityZ;
    return param.velocityX * time + 0.5f * param.acceleration * time * time;
}

SimulatedThrow ThrowAt(const Aim& aim, const ShopBall& ball, std::uint32_t chance) {
    const ThrowParam param = ParamOf(aim.stick, ball);
    return {.position = {aim.across, 0, -BowlingPlayConfig().laneDistance},
            .velocityX = param.velocityX + param.velocityZ * HandDrift(chance, ball.mass, ball.topSpeed),
            .velocityZ = param.velocityZ,
            .acceleration = param.acceleration,
            .ballMass = ball.mass,
            .ballRadius = ball.radius,
            .chance = chance};
}

Aim FindBestAim(const ShopBall& ball, Line line, const Thrower& throwAll) {
    std::vector<Candidate> candidates = AllAims(ball, line);
    std::ranges::shuffle(candidates, std::mt19937()); // so that none is kept for its place among equals
    Sift(candidates, {{2, 700}, {5, 160}, {20, 16}}, ball, throwAll);
    candidates = AimsAround(candidates, line);
    Sift(candidates, {{16, 50}, {50, 10}, {250, 1}}, ball, throwAll);
    return candidates.at(0).aim;
}
