// Brings tables and files in the writable folder up to date with what the server lists.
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

// Fetches what is missing or differs, one after another. False when one can't be had, which the log explains:
// those before it stay, and the next time only the rest is fetched.
engine::TaskOf<bool> CheckDownloadServerConfigs(std::vector<GameConfig> tables,
                                                std::vector<GameResource> resources,
                                                std::function<void(const DownloadProgress&)> progress);

}
