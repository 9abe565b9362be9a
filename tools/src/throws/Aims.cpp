#include "tools/src/throws/Aims.h"

#include "common/lane/ThrowChance.h"
#include "common/lane/ThrowUtil.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/MatchTables.h"
#include "engine/assets/Assets.h"
#include "game/core/service/Module.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/simulation/TuningAssets.h"

#include <random>

using namespace game;

namespace {

constexpr float kAcross = 0.004f, kSide = 0.025f, kBack = 0.25f; // steps of the first look
constexpr float kFinger = 0.025f;                                // half its width, of the screen's
constexpr float kPocket = 0.14f;                                 // no ball strikes from further out

struct Candidate {
    Aim aim;
    int strikes = 0, throws = 0;
    float Share() const { return float(strikes) / float(throws); }
};

ThrowParam ParamOf(engine::Vec2 stick, const ShopBall& ball) {
    return GameUtil::CaculateShootParam(stick, ball.topSpeed, 0, BowlingPlayConfig());
}

// All that meets the head pin. The lane is even: what the stick does to one side, it does to the other.
std::vector<Candidate> AllAims(const ShopBall& ball, Line line) {
    constexpr float kFurthestSide = 0.5f; // the screen's edge
    const float room = Tuning().ballHorizonRange;
    const bool isStraight = line == Line::Straight;
    std::vector<Candidate> all;
    const float nearest = isStraight ? 0 : kFinger, furthest = isStraight ? kFinger : kFurthestSide;
    for (float side = nearest; side <= furthest; side += kSide)
        for (float back = 0; back < 1 + kBack / 2; back += kBack) {
            const float bend = BendOf({side, back}, ball);
            for (float arrival = -kPocket; arrival < kPocket; arrival += kAcross)
                if (const float across = arrival - bend; std::abs(across) <= room)
                    all.push_back({{across, {side, back}}});
        }
    return all;
}

void Try(std::vector<Candidate>& candidates, int count, const ShopBall& ball, const ThrowAll& throwAll) {
    std::vector<SimulatedThrow> throws;
    for (const Candidate& candidate : candidates)
        for (int i = 1; i <= count; i++)
            throws.push_back(ThrowAt(candidate.aim, ball, std::uint32_t(candidate.throws + i)));
    const std::vector<int> fallen = throwAll(throws);
    for (std::size_t i = 0; i < fallen.size(); i++)
        candidates[i / std::size_t(count)].strikes += GameUtil::GetScore(fallen[i]) == kPinCount;
    for (Candidate& candidate : candidates) candidate.throws += count;
}

void KeepBest(std::vector<Candidate>& candidates, std::size_t count) {
    std::ranges::stable_sort(candidates, std::greater(), &Candidate::Share);
    candidates.resize(std::min(candidates.size(), count));
}

}

static GameDataHub& LoadTables() {
    const std::filesystem::path tables = engine::Assets::PackageFolder() / "Json";
    GameDataHub& hub = Module<GameDataHub>::Create();
    hub.LoadGameConfig<EquipmentData>(tables / "Equipment.json");
    hub.LoadGameConfig<GlobalConfigData>(tables / "GlobalConfig.json");
    hub.LoadGameConfig<SceneConfigData>(tables / "SceneConfig.json");
    return hub;
}

static ShopBall BallAt(int id, int level) {
    const EquipAttributeInfo info = GetEquipAttributeInfo(EquipItem{.id = id, .level = level});
    return {GameUtil::GetBallMass(info.RealWeight()), kBallRadius * GameUtil::GetBallSize(info.RealSize()),
            GameUtil::GetBallSpeed(info.RealSpeed()), GameUtil::GetBallTrail(info.RealTrail())};
}

ShopBall FindShopBall(int id) {
    GameDataHub& hub = LoadTables();
    constexpr int kHighestLevel = 99;
    return id ? BallAt(id, kHighestLevel) : BallAt(hub.GlobalConfig()->guideBall, 1);
}

std::vector<RaisedBall> ShopBalls() {
    std::vector<RaisedBall> balls;
    for (const EquipmentData& row : LoadTables().GetAllData<EquipmentData>()) {
        if (row.equipType != EquipType::Ball || row.isPackageBall) continue;
        RaisedBall& ball = balls.emplace_back(RaisedBall{row.name, row.ballType, row.equipQuality, {}});
        for (int level = row.baseLevel; level <= row.maxLevel; level++)
            ball.levels.push_back(BallAt(row.id, level));
    }
    return balls;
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

// Throws more and more often at fewer and fewer aims, and looks around the best ones.
Aim FindBestAim(const ShopBall& ball, Line line, const ThrowAll& throwAll) {
    std::vector<Candidate> candidates = AllAims(ball, line);
    std::ranges::shuffle(candidates, std::mt19937()); // so that none is kept for its place among equals
    for (auto [count, kept] : {std::pair{2, 700}, {5, 160}, {20, 16}}) {
        Try(candidates, count, ball, throwAll);
        KeepBest(candidates, std::size_t(kept));
    }
    std::vector<Candidate> around;
    for (const Candidate& candidate : candidates)
        for (float across : {-0.5f, 0.f, 0.5f})
            for (float side : {-0.33f, 0.f, 0.33f})
                for (float back : {-0.33f, 0.f, 0.33f}) {
                    Aim aim = candidate.aim;
                    aim.across += across * kAcross;
                    aim.stick += engine::Vec2{side * kSide, back * kBack};
                    aim.stick.y = engine::Clamp01(aim.stick.y);
                    if ((std::abs(aim.stick.x) <= kFinger) == (line == Line::Straight))
                        around.push_back({aim});
                }
    candidates = std::move(around);
    for (auto [count, kept] : {std::pair{16, 50}, {50, 10}, {250, 1}}) {
        Try(candidates, count, ball, throwAll);
        KeepBest(candidates, std::size_t(kept));
    }
    return candidates.front().aim;
}
