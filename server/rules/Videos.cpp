#include "server/rules/Videos.h"

#include "server/rules/Times.h"

namespace game::server {

namespace {

struct VideosTaken {
    static constexpr const char* kTopic = "videos";
    std::int64_t day = 0, lastAt = 0;
    int taken = 0; // on `day`
    FIELDS(day, lastAt, taken)
};

}

// On developers' servers (`trustsOutsideIds`), there are always videos, and no limit to them.
bool HasVideos(const Visit& visit) {
    return visit.store.world.trustsOutsideIds || visit.store.world.hasVideos();
}

bool TakeVideo(Visit& visit) {
    constexpr std::int64_t kShortestSeconds = 10; // from one video to the next
    if (visit.store.world.trustsOutsideIds) return true;
    if (!HasVideos(visit)) return false;
    VideosTaken& videos = visit.Mine<VideosTaken>();
    if (videos.day != Today(visit)) videos = {.day = Today(visit), .lastAt = videos.lastAt};
    if (videos.taken >= kVideosADay || std::abs(visit.now - videos.lastAt) < kShortestSeconds) return false;
    videos.taken++;
    videos.lastAt = visit.now;
    return true;
}

}
