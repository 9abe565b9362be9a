// make-tables SOURCE OUTPUT: turns the texts in assets/tables/ into the JSON tables of the game. What a
// ball's row leaves open follows from its class and type; those rules are in assets/tables/rules/.
#include "common/tables/AllTables.h"
#include "common/tables/OperationData.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "tools/assetbuild/TableText.h"

#include <fstream>
#include <iostream>

using namespace game;
namespace fs = std::filesystem;

namespace {

fs::path source;

// How balls of one quality begin and grow. Points count on a scale that is the same for all four attributes.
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
    float perPoint = 0;
    FIELDS(type, perPoint)
};

template <class T> std::vector<T> ReadRule(const char* name) { return ReadTable<T>(source / "rules" / name); }

const BallClass& ClassOf(const EquipmentData& ball) {
    static const std::vector<BallClass> classes = ReadRule<BallClass>("BallClass.txt");
    if (std::size_t(ball.equipQuality) >= classes.size())
        throw std::runtime_error(engine::Concat("Equipment.txt: ball ", ball.id, " has the unknown class ",
                                                int(ball.equipQuality)));
    return classes[std::size_t(ball.equipQuality)];
}

std::string Numbered(const char* kind, int id) { return engine::Concat(kind, id < 10 ? "_0" : "_", id); }

void SetAttribute(const EquipmentData& ball, EBallType type, int lowest, int& show, std::vector<int>& steps) {
    static const std::vector<BallAttribute> attributes = ReadRule<BallAttribute>("BallAttribute.txt");
    const BallClass& rule = ClassOf(ball);
    bool isBest = ball.ballType == type;
    float perPoint = attributes.at(std::size_t(type)).perPoint, points = isBest ? rule.best : rule.rest;
    auto value = [&] { return lowest + int(std::lround(points * perPoint)); };
    show = value();
    int before = show;
    for (float step : isBest ? rule.bestSteps : rule.restSteps) {
        points += step;
        const int after = std::max(value(), before + 1); // each level adds to everything
        steps.push_back(after - before);
        before = after;
    }
}

void ApplyRules(EquipmentData& row, const GlobalConfigData& config) {
    bool isBall = row.equipType == EquipType::Ball;
    row.icon = row.iconAfter = row.resource = Numbered(isBall ? "ball" : "pin", row.id);
    if (!isBall) return;
    const BallClass& rule = ClassOf(row);
    row.upgradeQuality = rule.upgradeQuality;
    row.coinAdd = rule.coinAdd;
    row.aim = rule.aim;
    row.unlockEffLevel = rule.unlockEffLevel;
    row.ballWorth = rule.ballWorth;
    row.baseLevel = 1;
    row.maxLevel = 1 + int(rule.lvlupNum.size());
    row.lvlupNum = rule.lvlupNum;
    row.lvlupCoin = rule.lvlupCoin;
    SetAttribute(row, EBallType::Weight, config.minWeight, row.weightShow, row.lvlupWeight);
    SetAttribute(row, EBallType::Speed, config.minSpeed, row.speedShow, row.lvlupSpeed);
    SetAttribute(row, EBallType::Size, config.minSize, row.sizeShow, row.lvlupSize);
    SetAttribute(row, EBallType::Trail, config.minTrail, row.trailShow, row.lvlupTrail);
    if (!row.expBall) return;
    row.maxLevel = row.baseLevel; // it never rises
    for (auto* steps :
         {&row.lvlupWeight, &row.lvlupSpeed, &row.lvlupSize, &row.lvlupTrail, &row.lvlupNum, &row.lvlupCoin})
        steps->clear();
}

template <class T> std::vector<T> ReadSource(const fs::path& file) { return ReadTable<T>(file); }

// What the row itself says goes before the rules.
template <> std::vector<EquipmentData> ReadSource(const fs::path& file) {
    GlobalConfigData config = ReadTable<GlobalConfigData>(source / "GlobalConfig.txt").at(0);
    std::vector<EquipmentData> rows;
    for (const TextRow& text : ReadTextRows(file)) {
        EquipmentData& row = rows.emplace_back();
        row.sortWeight = int(rows.size());
        FillRecord(file, text, engine::RefTo(row));
        ApplyRules(row, config);
        FillRecord(file, text, engine::RefTo(row));
    }
    return rows;
}

// The text lists the common fragments; each ball has its own besides.
template <> std::vector<FragmentData> ReadSource(const fs::path& file) {
    auto rows = ReadTable<FragmentData>(file);
    for (const EquipmentData& ball : ReadTable<EquipmentData>(source / "Equipment.txt")) {
        if (ball.equipType != EquipType::Ball) continue;
        rows.push_back({.id = ball.id,
                        .name = ball.name,
                        .icon = Numbered("fragment", ball.id),
                        .equipmentId = ball.id,
                        .compoundNum = ClassOf(ball).shards,
                        .equipQuality = ball.equipQuality});
    }
    return rows;
}

// Ten pins by their places across and along the lane.
template <> std::vector<PinSolution> ReadSource(const fs::path& file) {
    struct Shape {
        int index = 0;
        std::string name;
        std::vector<float> x, z;
        FIELDS(index, name, x, z)
    };
    std::vector<PinSolution> rows;
    for (const Shape& shape : ReadTable<Shape>(file)) {
        PinSolution& row = rows.emplace_back(PinSolution{shape.index, {}, shape.name, 1});
        for (int i = 0; i < int(shape.x.size()); i++)
            row.datas.push_back({.id = i, .realPos = {shape.x[i], 0, shape.z.at(i)}});
    }
    return rows;
}

// Tables that the server lists for download have a folder of their own.
template <class T> void MakeTable(const std::string& name, const fs::path& output) {
    bool isShipped = fs::exists(source / (name + ".txt"));
    std::vector<T> rows = ReadSource<T>(source / (isShipped ? "" : "server") / (name + ".txt"));
    fs::path file = output / (isShipped ? "Json" : "Server") / (name + ".json");
    std::ofstream out(file, std::ios::binary);
    if (!(out << engine::WriteJson(rows) && out.flush()))
        throw std::runtime_error(file.string() + ": cannot write");
}

}

int main(int, char** arguments) try {
    source = arguments[1];
    VisitTables([&]<class Row>(Table<Row> table) { MakeTable<Row>(table.name, arguments[2]); });
    MakeTable<OperationData>("Operation", arguments[2]);
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
