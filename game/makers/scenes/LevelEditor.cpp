// Tries other obstacles on the lane, and draws where they move. Changes last as long as this scene is open.
#include "engine/render/LineRenderer.h"
#include "game/data/GameDataHub.h"
#include "game/makers/ObstacleDrawing.h"
#include "game/makers/scenes/TestScene.h"
#include "game/simulation/RegularBowlingScene.h"

using namespace engine;

namespace game {

class LevelEditor final : public TestScene {
public:
    void OnCreate() override {
        drawings = Object::Create("drawings");
        Open(0);
    }
    void OnDestroy() override {
        if (drawings) Destroy(*drawings);
        if (auto* lane = RegularBowlingScene::Instance()) lane->RoundObstacleSetup({}, 0);
    }
    // l: the next level. r: its next round. a, d: one round more or less. c: a copy of the last obstacle,
    // on the other side of the lane. t: all obstacles begin in the other direction.
    std::string_view Keys() const override { return "lradct"; }
    void OnKey(char letter) override {
        if (letter == 'l') return Open((level.levelID + 1) % kLevelCount);
        if (letter == 'r') round = round % std::max(level.LevelRounds(), 1) + 1;
        if (letter == 'a') level.SetLevelRounds(level.LevelRounds() + 1);
        if (letter == 'd') level.SetLevelRounds(std::max(level.LevelRounds() - 1, 1));
        round = std::min(round, level.LevelRounds());
        if (letter == 'c') CopyObstacle();
        if (letter == 't') ReverseObstacles();
        Show();
    }

private:
    void Open(int id) {
        const LevelConfig* found = Tables().GetLevelConfig(id);
        level = found ? *found : LevelConfig{.levelID = id};
        if (level.LevelRounds() == 0) level.SetLevelRounds(1);
        round = 1;
        Show();
    }
    std::vector<ObstacleConfig>& Placed() {
        return level.roundObstacleList.at(std::size_t(round) - 1).obstacleList;
    }
    void CopyObstacle() {
        if (Placed().empty()) return;
        ObstacleConfig copy = Placed().back();
        copy.xpos = -copy.xpos;
        copy.initXMoveDir = !copy.initXMoveDir;
        Placed().push_back(copy);
    }
    void ReverseObstacles() {
        for (ObstacleConfig& each : Placed())
            for (int* direction : // 0 or 1
                 {&each.initRotateDirection, &each.initXMoveDir, &each.initYMoveDir, &each.initZMoveDir})
                *direction = !*direction;
    }

    void Show() {
        GameLog::LogFormat("Level {0}, round {1} of {2}: {3} obstacles", level.levelID + 1, round,
                           level.LevelRounds(), Placed().size());
        auto* lane = RegularBowlingScene::Instance();
        if (!lane) return;
        lane->RoundObstacleSetup(level, round);
        DestroyChildren(*drawings);
        for (const ObstacleConfig& each : Placed()) {
            const ObstacleDrawing drawing(each, lane->Geometry());
            Draw(drawing.area, ObstacleDrawing::areaColor);
            for (const auto& arrow : drawing.arrows) Draw(arrow, ObstacleDrawing::outlineColor);
        }
    }
    void Draw(const ObstacleDrawing::Line& points, Color color) {
        auto& line = NeedNew("Test/ObstacleLine", *drawings).Need<LineRenderer>();
        line.look.startWidth = line.look.endWidth = ObstacleDrawing::thickness;
        line.look.startColor = line.look.endColor = color;
        line.points = points;
    }

    LevelConfig level; // a copy of the table's
    int round = 1;     // of `level`, from 1; there is always one
    Handle<Object> drawings;
};
REGISTER_COMPONENT(LevelEditor)

}
