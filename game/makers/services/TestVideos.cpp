#include "game/makers/services/TestVideos.h"

#include "engine/base/MainThread.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/makers/services/ParseEnds.h"

namespace game {

void TestVideos::Use(std::vector<EVideoEnd> ends) {
    Provide(std::make_unique<TestVideos>(std::move(ends)));
    MoPubAdManager::RequestRewardVideo();
}

bool TestVideos::Use(std::string_view text) {
    using enum EVideoEnd;
    static const std::map<std::string_view, EVideoEnd> kMeanings = {
        {"1", Watched}, {"watched", Watched}, {"cut", CutShort}, {"refused", Refused}, {"missing", Missing}};
    const auto ends = ParseEnds(text, kMeanings);
    if (ends) Use(*ends);
    return ends.has_value();
}

EVideoEnd TestVideos::NextEnd() const { return EndAfter(ended, ends); }

// A video that is missing ends here. All others are there, and end when they are shown.
void TestVideos::Load(const std::string& unit) {
    const bool isMissing = NextEnd() == EVideoEnd::Missing;
    if (isMissing) ended++;
    engine::MainThread::Post([isMissing, unit] {
        if (isMissing)
            loadFailed.Raise(unit, 0);
        else
            loaded.Raise(unit);
    });
}

void TestVideos::Show(const std::string& unit) {
    const EVideoEnd end = NextEnd();
    ended++;
    engine::MainThread::Post([unit, end] {
        if (end == EVideoEnd::Refused) return displayFailed.Raise(unit, 0);
        displayed.Raise(unit);
        if (end == EVideoEnd::Watched) rewarded.Raise(unit, "test", 1);
        hidden.Raise(unit);
    });
}

}
