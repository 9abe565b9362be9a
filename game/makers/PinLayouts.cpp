#include "game/makers/PinLayouts.h"

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "game/core/log/GameLog.h"
#include "game/core/util/Random.h"
#include "game/data/GameDataHub.h"
#include "game/makers/TestDataPlay.h"
#include "game/simulation/TuningAssets.h"

namespace game {

namespace {

// Within a square as wide as the lane, around the layouts' origin.
PinData PinAtRandomPlace(int id) {
    const auto offset = [half = Tuning().laneHalfWidth] {
        constexpr int kSteps = 1 << 16;
        return engine::Lerp(-half, half, float(RandomBelow(kSteps)) / (kSteps - 1));
    };
    return {.id = id, .pos = "", .realPos = {offset(), 0, offset()}};
}

// What is wrong with the file; empty if `layouts` has all that it holds.
std::string ReadLayouts(const std::filesystem::path& file, std::vector<PinSolution>& layouts) {
    constexpr engine::JsonLimits kLimits{.size = 1 << 20, .depth = 8, .values = 100'000};
    const auto text = engine::ReadFile(file);
    if (!text) return "it can't be read";
    if (const auto result = engine::ReadJson(*text, layouts, kLimits); !result) return result.error;
    const auto isUsable = [](const PinSolution& layout) {
        return !layout.datas.empty() && layout.datas.size() <= TestDataPlay::kMostPins;
    };
    return std::ranges::all_of(layouts, isUsable) ? "" : "a layout has no pins, or too many";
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
    while (int(layout.datas.size()) < count)
        layout.datas.push_back(PinAtRandomPlace(int(layout.datas.size())));
    layout.datas.resize(std::size_t(count));
}

bool PinLayouts::Save(const std::filesystem::path& file) const {
    const bool isSaved = GameDataHub::Save(file, root);
    if (!isSaved) GameLog::LogError("The layouts can't be written to " + file.string());
    return isSaved;
}

bool PinLayouts::Load(const std::filesystem::path& file) {
    std::vector<PinSolution> layouts;
    const std::string fault = ReadLayouts(file, layouts);
    if (fault.empty())
        loaded = std::move(layouts);
    else
        GameLog::LogError(file.string() + ": " + fault);
    root = loaded;
    return fault.empty();
}

}
