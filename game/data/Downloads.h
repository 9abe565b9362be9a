// What a server sends serves that server alone: it lies in a folder of its own, and nothing there is read
// before the server has listed it in this start.
#pragma once
#include "common/records/ServerConfigRecords.h"
#include "engine/scene/Task.h"

#include <cstdint>

namespace game {

struct DownloadProgress {
    int files = 0;                   // to fetch
    float done = 0;                  // the part of it all, 0..1
    std::uint64_t bytes = 0, of = 0; // received; all together, as announced
};

enum class DownloadEnd {
    Done,
    PartlyUnusable, // done, but the game's own take the place of some
    Failed,         // one can't be had: those before it stay, and the next time only the rest is fetched
    DiskFull,       // the same, for want of room
};

// Fetches the tables, texts, atlases and fonts that the server lists and this device lacks, one after
// another. Then they take the place of the game's own.
engine::TaskOf<DownloadEnd> CheckDownloadServerConfigs(std::vector<GameConfig> tables,
                                                       std::vector<GameResource> resources,
                                                       std::function<void(const DownloadProgress&)> progress);

// The game's own files and texts serve again, until a server is signed in to.
void UseOwnFiles();

}
