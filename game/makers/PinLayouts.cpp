#include "game/makers/PinLayouts.h"

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "game/core/log/GameLog.h"
#include "game/core/util/Random.h"
#include "game/data/GameDataHub.h"
#include "game/makers/TestDataPlay.h"
#include "game/simulation/TuningAssets.h"

namespace game {

namespace {
PinData AnyPin(int id) {
    const auto across = [half = Tuning().laneHalfWidth] {
        constexpr int kSteps = 1 << 16;
        return engine::Lerp(-half, half, float(RandomBelow(kSteps)) / (kSteps - 1));
    };
    return {.id = id, .pos = "", .realPos = {across(), 0, across()}};
}
}

PinSolution& PinLayouts::Add() {
    const int index = int(root.size());
    root.push_back(
        {.index = index, .datas = {}, .name = engine::Concat("pinConfigNew", index), .distanceScale = 1});
    SetCount(root.back(), 10);
    return root.back();
}

void PinLayouts::SetCount(PinSolution& layout, int count) {
    if (count <= 0) return;
    count = std::min(count, TestDataPlay::kMostPins);
    while (int(layout.datas.size()) < count) layout.datas.push_back(AnyPin(int(layout.datas.size())));
    layout.datas.resize(std::size_t(count));
}

bool PinLayouts::Save(const std::filesystem::path& file) const {
    const bool isSaved = GameDataHub::Save(file, root);
    if (!isSaved) GameLog::LogError("The layouts can't be written to " + file.string());
    return isSaved;
}

bool PinLayouts::Load(const std::filesystem::path& file) {
    std::vector<PinSolution> rows;
    const auto text = engine::ReadFile(file);
    std::string fault =
        text ? engine::ReadJson(*text, rows, {.size = 1 << 20, .depth = 8, .values = 100'000}).error
             : "it can't be read";
    for (const PinSolution& row : rows)
        if (row.datas.empty() || row.datas.size() > TestDataPlay::kMostPins)
            fault = "a layout has no pins, or too many";
    if (fault.empty())
        loaded = std::move(rows);
    else
        GameLog::LogError(file.string() + ": " + fault);
    root = loaded;
    return fault.empty();
}

}
