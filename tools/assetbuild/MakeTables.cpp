// make-tables SOURCE OUTPUT: turns SOURCE, assets/tables/, into the JSON tables of the game and its server.
// What a ball's row leaves open follows from its class and type, by the rules in assets/tables/rules/.
#include "common/Find.h"
#include "common/tables/AllTables.h"
#include "common/tables/OperationData.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "tools/assetbuild/Program.h"
#include "tools/assetbuild/TableText.h"

using namespace engine;
using namespace game;
namespace fs = std::filesystem;

namespace {

// How balls of one quality begin and grow: see EquipmentData, too. Points count the same for all attributes.
struct BallClass {
    EquipQuality quality{}, upgradeQuality{};
    float coinAdd = 0;
    int aim = 0;
    int unlockEffLevel = 0;
    int shards = 0; // that make one
    int ballWorth = 0;
    float best = 0, rest = 0; // points of the attribute that the type is good at, and of the others
    std::vector<float> bestSteps, restSteps; // points that each level adds
    std::vector<int> lvlupNum, lvlupCoin;
    FIELDS(quality, upgradeQuality, coinAdd, aim, unlockEffLevel, shards, ballWorth, best, rest, bestSteps,
           restSteps, lvlupNum, lvlupCoin)
};

struct BallAttribute {
    EBallType type{};
    float perPoint = 0; // what a point adds to the number that players see
    FIELDS(type, perPoint)
};

class BallRules {
public:
    explicit BallRules(const fs::path& source)
        : classes(ReadTable<BallClass>(source / "rules" / "BallClass.txt")),
          attributes(ReadTable<BallAttribute>(source / "rules" / "BallAttribute.txt")) {}

    const BallClass& ClassOf(const EquipmentData& ball) const {
        const BallClass* found = FindBy(classes, ball.equipQuality, &BallClass::quality);
        if (!found)
            throw std::runtime_error(
                Concat("Equipment.txt: ball ", ball.id, " has the unknown class ", int(ball.equipQuality)));
        return *found;
    }
    float PerPoint(EBallType type) const {
        const BallAttribute* found = FindBy(attributes, type, &BallAttribute::type);
        if (!found) throw std::runtime_error("BallAttribute.txt lacks an attribute");
        return found->perPoint;
    }

private:
    std::vector<BallClass> classes;
    std::vector<BallAttribute> attributes;
};

// "ball_07"
std::string PictureName(const char* kind, int id) { return Concat(kind, id < 10 ? "_0" : "_", id); }

// What the attribute is at level 1, and what each further level adds to it.
std::pair<int, std::vector<int>> Growth(const BallRules& rules, const EquipmentData& ball, EBallType type,
                                        int lowest) {
    const BallClass& rule = rules.ClassOf(ball);
    const bool isBest = ball.ballType == type;
    const float perPoint = rules.PerPoint(type);
    float points = isBest ? rule.best : rule.rest;
    const auto value = [&] { return lowest + int(std::lround(points * perPoint)); };
    const int first = value();
    int before = first;
    std::vector<int> steps;
    for (float step : isBest ? rule.bestSteps : rule.restSteps) {
        points += step;
        const int after = std::max(value(), before + 1); // each level adds to everything
        steps.push_back(after - before);
        before = after;
    }
    if (steps.size() != rule.lvlupNum.size() || steps.size() != rule.lvlupCoin.size())
        throw std::runtime_error("BallClass.txt has lists of unlike length");
    return {first, steps};
}

void ApplyRules(const BallRules& rules, EquipmentData& row, const GlobalConfigData& config) {
    const bool isBall = row.equipType == EquipType::Ball;
    row.icon = PictureName(isBall ? "ball" : "pin", row.id);
    row.iconAfter = row.icon;
    row.resource = row.icon;
    if (!isBall) return;
    const BallClass& rule = rules.ClassOf(row);
    row.upgradeQuality = rule.upgradeQuality;
    row.coinAdd = rule.coinAdd;
    row.aim = rule.aim;
    row.unlockEffLevel = rule.unlockEffLevel;
    row.ballWorth = rule.ballWorth;
    row.baseLevel = 1;
    row.maxLevel = 1 + int(rule.lvlupNum.size());
    row.lvlupNum = rule.lvlupNum;
    row.lvlupCoin = rule.lvlupCoin;
    std::tie(row.weightShow, row.lvlupWeight) = Growth(rules, row, EBallType::Weight, config.minWeight);
    std::tie(row.speedShow, row.lvlupSpeed) = Growth(rules, row, EBallType::Speed, config.minSpeed);
    std::tie(row.sizeShow, row.lvlupSize) = Growth(rules, row, EBallType::Size, config.minSize);
    std::tie(row.trailShow, row.lvlupTrail) = Growth(rules, row, EBallType::Trail, config.minTrail);
    if (!row.expBall) return;
    row.maxLevel = row.baseLevel; // it only raises others
    for (auto* steps :
         {&row.lvlupWeight, &row.lvlupSpeed, &row.lvlupSize, &row.lvlupTrail, &row.lvlupNum, &row.lvlupCoin})
        steps->clear();
}

// The rows of a table. Those that need more than their text have a specialisation. `source`: assets/tables/.
template <class T> std::vector<T> ReadRows(const fs::path& file, const fs::path&) {
    return ReadTable<T>(file);
}

template <> std::vector<EquipmentData> ReadRows(const fs::path& file, const fs::path& source) {
    const BallRules rules(source);
    const GlobalConfigData config = ReadTable<GlobalConfigData>(source / "GlobalConfig.txt").at(0);
    std::vector<EquipmentData> rows;
    for (const TextRow& text : ReadTextRows(file)) {
        EquipmentData& row = rows.emplace_back();
        row.sortWeight = int(rows.size());
        FillRecord(file, text, RefTo(row)); // by which the rules go
        ApplyRules(rules, row, config);
        FillRecord(file, text, RefTo(row)); // again: its own text, lists too, replaces what the rules say
    }
    return rows;
}

// The text lists the common fragments; each ball has its own besides.
template <> std::vector<FragmentData> ReadRows(const fs::path& file, const fs::path& source) {
    const BallRules rules(source);
    auto rows = ReadTable<FragmentData>(file);
    for (const EquipmentData& ball : ReadTable<EquipmentData>(source / "Equipment.txt")) {
        if (ball.equipType != EquipType::Ball) continue;
        rows.push_back({.id = ball.id,
                        .name = ball.name,
                        .icon = PictureName("fragment", ball.id),
                        .equipmentId = ball.id,
                        .compoundNum = rules.ClassOf(ball).shards,
                        .equipQuality = ball.equipQuality});
    }
    return rows;
}

// Ten pins by their places across and along the lane.
template <> std::vector<PinSolution> ReadRows(const fs::path& file, const fs::path&) {
    struct Shape {
        int index = 0;
        std::string name;
        std::vector<float> x, z;
        FIELDS(index, name, x, z)
    };
    std::vector<PinSolution> rows;
    for (const Shape& shape : ReadTable<Shape>(file)) {
        if (shape.x.size() != shape.z.size()) throw std::runtime_error(shape.name + " has unlike x and z");
        PinSolution& row =
            rows.emplace_back(PinSolution{.index = shape.index, .name = shape.name, .distanceScale = 1});
        for (int i = 0; i < int(shape.x.size()); i++)
            row.datas.push_back({.id = i, .realPos = {shape.x[i], 0, shape.z[i]}});
    }
    return rows;
}

// Tables whose texts lie in the folder "server" come from the server, all others with the game.
template <class T> void MakeTable(const std::string& name, const fs::path& source, const fs::path& output) {
    const bool comesWithGame = fs::exists(source / (name + ".txt"));
    const fs::path text = source / (comesWithGame ? "" : "server") / (name + ".txt");
    const fs::path table = output / (comesWithGame ? "Json" : "Server") / (name + ".json");
    WriteOutput(table, WriteJson(ReadRows<T>(text, source)));
}

}

int main(int count, char** arguments) {
    return RunProgram("make-tables SOURCE OUTPUT", count, arguments, [&] {
        const fs::path source = arguments[1], output = arguments[2];
        VisitTables([&]<class Row>(Table<Row> table) { MakeTable<Row>(table.name, source, output); });
        MakeTable<OperationData>("Operation", source, output);
    });
}
