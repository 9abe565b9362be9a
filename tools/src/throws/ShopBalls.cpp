/*
 * Turns rows of the equipment table into the physical values that a throw needs. BallAt does this
 * for one ball at one level; FindShopBall and ShopBalls use it for a single ball and for the whole
 * shop. BallsByAttribute then works on the finished list and needs no tables.
 */
#include "tools/src/throws/ShopBalls.h"

#include "common/lane/LanePhysics.h"
#include "common/lane/ThrowUtil.h"
#include "engine/base/Concat.h"
#include "game/data/EquipValues.h"
#include "tools/src/LaneTables.h"

using namespace game;

namespace {

// The size is a factor on kBallRadius, while the other three values are used as they come.
ShopBall BallAt(int id, int level) { // once the tables are loaded
    const EquipAttributeInfo info = GetEquipAttributeInfo(EquipItem{.id = id, .level = level});
    return {.mass = GameUtil::GetBallMass(info.RealWeight()),
            .radius = kBallRadius * GameUtil::GetBallSize(info.RealSize()),
            .topSpeed = GameUtil::GetBallSpeed(info.RealSpeed()),
            .lineLength = GameUtil::GetBallTrail(info.RealTrail())};
}

}

ShopBall FindShopBall(int id) {
    // Comes first for every id, not just 0, because BallAt relies on loaded tables.
    const int starter = LoadLaneTables().GlobalConfig()->guideBall;
    if (id == 0) return BallAt(starter, 1);
    return BallAt(id, RowOf<EquipmentData>(id).maxLevel);
}

std::vector<RaisedBall> ShopBalls() {
    std::vector<RaisedBall> balls;
    for (const EquipmentData& row : LoadLaneTables().GetAllData<EquipmentData>()) {
        if (row.equipType != EquipType::Ball || row.isPackageBall) continue;
        RaisedBall& ball = balls.emplace_back(RaisedBall{row.name, row.ballType, row.equipQuality, {}});
        // Both ends are included: levels 1 to 5 give five entries, with the base level at index 0.
        for (int level = row.baseLevel; level <= row.maxLevel; level++)
            ball.levels.push_back(BallAt(row.id, level));
    }
    return balls;
}

// Reads only the first and last level of each ball, so it relies on attributes not falling as the
// level rises, and on no ball being without levels.
std::vector<NamedBall> BallsByAttribute(const std::vector<RaisedBall>& shop) {
    static constexpr std::pair<const char*, float ShopBall::*> kAttributes[] = {
        {"heaviest", &ShopBall::mass},
        {"fastest", &ShopBall::topSpeed},
        {"largest", &ShopBall::radius},
        {"with the longest line", &ShopBall::lineLength}};
    // These may mix several balls: masses 4 and 5 with radii 0.11 and 0.10 make a least of 4 and
    // 0.10.
    ShopBall least = shop.at(0).levels.at(0), most = least;
    for (const RaisedBall& raised : shop)
        for (const auto& [name, attribute] : kAttributes) {
            least.*attribute = std::min(least.*attribute, raised.levels.front().*attribute);
            most.*attribute = std::max(most.*attribute, raised.levels.back().*attribute);
        }
    std::vector<NamedBall> balls{{"weakest in all", least}};
    for (const auto& [name, attribute] : kAttributes) {
        NamedBall& better = balls.emplace_back(NamedBall{engine::Concat("the same, ", name), least});
        better.ball.*attribute = most.*attribute;
    }
    balls.push_back({"strongest in all", most});
    return balls;
}
