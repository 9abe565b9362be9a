#include "tools/src/throws/ShopBalls.h"

#include "common/lane/ThrowUtil.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/MatchTables.h"
#include "engine/assets/Assets.h"
#include "engine/base/Concat.h"
#include "game/core/service/Module.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"

using namespace game;

namespace {

GameDataHub& LoadTables() {
    const std::filesystem::path tables = engine::Assets::PackageFolder() / "Json";
    GameDataHub& hub = Module<GameDataHub>::Create();
    hub.LoadGameConfig<EquipmentData>(tables / "Equipment.json");
    hub.LoadGameConfig<GlobalConfigData>(tables / "GlobalConfig.json");
    hub.LoadGameConfig<SceneConfigData>(tables / "SceneConfig.json");
    return hub;
}

ShopBall BallAt(int id, int level) {
    const EquipAttributeInfo info = GetEquipAttributeInfo(EquipItem{.id = id, .level = level});
    return {.mass = GameUtil::GetBallMass(info.RealWeight()),
            .radius = kBallRadius * GameUtil::GetBallSize(info.RealSize()),
            .topSpeed = GameUtil::GetBallSpeed(info.RealSpeed()),
            .lineLength = GameUtil::GetBallTrail(info.RealTrail())};
}

}

ShopBall FindShopBall(int id) {
    GameDataHub& hub = LoadTables();
    constexpr int kHighestLevel = 99; // of any ball; those with fewer have their own
    return id == 0 ? BallAt(hub.GlobalConfig()->guideBall, 1) : BallAt(id, kHighestLevel);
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

std::vector<NamedBall> BallsByAttribute(const std::vector<RaisedBall>& shop) {
    static constexpr std::pair<const char*, float ShopBall::*> kAttributes[] = {
        {"heaviest", &ShopBall::mass},
        {"fastest", &ShopBall::topSpeed},
        {"largest", &ShopBall::radius},
        {"with the longest line", &ShopBall::lineLength}};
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
