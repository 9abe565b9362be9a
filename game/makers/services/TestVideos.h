// Videos for makers and tests: nothing is shown, and each ends as wished.
#pragma once
#include "game/core/providers/VideoProvider.h"

#include <vector>

namespace game {

enum class EVideoEnd {
    Watched,
    CutShort, // closed before its reward
    Refused,  // it was there, but couldn't be shown
    Missing   // none could be loaded
};

class TestVideos final : public VideoProvider {
public:
    // One after another, then from the first again. From now on.
    static void Use(std::vector<EVideoEnd> ends = {EVideoEnd::Watched});
    // "watched,cut,refused,missing", or "1" for watched ones. False when it says anything else.
    static bool Use(std::string_view ends);
    static void End() { Provide(nullptr); }

    explicit TestVideos(std::vector<EVideoEnd> ends) : ends(std::move(ends)) {}
    bool IsInitialized() const override { return true; }
    void Load(const std::string& unit) override;
    void Show(const std::string& unit) override;

private:
    EVideoEnd Next() { return ends[shown++ % ends.size()]; }

    std::vector<EVideoEnd> ends;
    std::size_t shown = 0;
};

}
