#include "game/makers/services/TestVideos.h"

#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "game/data/managers/MoPubAdManager.h"

namespace game {

void TestVideos::Use(std::vector<EVideoEnd> ends) {
    Provide(std::make_unique<TestVideos>(std::move(ends)));
    MoPubAdManager::RequestRewardVideo();
}

bool TestVideos::Use(std::string_view text) {
    static const std::map<std::string_view, EVideoEnd> kWords = {{"1", EVideoEnd::Watched},
                                                                 {"watched", EVideoEnd::Watched},
                                                                 {"cut", EVideoEnd::CutShort},
                                                                 {"refused", EVideoEnd::Refused},
                                                                 {"missing", EVideoEnd::Missing}};
    std::vector<EVideoEnd> ends;
    for (const auto& word : engine::Split(text, ",")) {
        const auto end = kWords.find(word);
        if (end == kWords.end()) return false;
        ends.push_back(end->second);
    }
    Use(std::move(ends));
    return true;
}

void TestVideos::Load(const std::string& unit) {
    const bool isMissing = ends[shown % ends.size()] == EVideoEnd::Missing;
    if (isMissing) shown++;
    engine::MainThread::Post([=] { isMissing ? loadFailed.Raise(unit, 0) : loaded.Raise(unit); });
}

void TestVideos::Show(const std::string& unit) {
    engine::MainThread::Post([unit, end = Next()] {
        if (end == EVideoEnd::Refused) return displayFailed.Raise(unit, 0);
        displayed.Raise(unit);
        if (end == EVideoEnd::Watched) rewarded.Raise(unit, "test", 1);
        hidden.Raise(unit);
    });
}

}
