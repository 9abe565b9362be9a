// Stands in for the videos that players watch for a reward, for makers and tests: nothing is shown, and
// each video ends as they wish. Makers switch it on by the environment variable LANECREST_VIDEOS.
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
    // From now on there are videos. They end in these ways, of which there must be one, in turns.
    static void Use(std::vector<EVideoEnd> ends = {EVideoEnd::Watched});
    // The same for a text such as "watched,cut,refused,missing", or "1" for watched ones. False, and
    // nothing changes, when it says anything else.
    static bool Use(std::string_view ends);
    static void End() { Provide(nullptr); } // there are no videos any more

    explicit TestVideos(std::vector<EVideoEnd> ends) : ends(std::move(ends)) {}
    bool IsInitialized() const override { return true; }
    void Load(const std::string& unit) override;
    void Show(const std::string& unit) override;

private:
    EVideoEnd NextEnd() const;

    std::vector<EVideoEnd> ends;
    std::size_t ended = 0; // videos so far
};

}
