// Fetches the files that a server wants the game to use: tables, texts, pictures and fonts. They serve that
// server alone. So each server has a folder of its own, and nothing there is read before the server has
// listed it again after the game's start.
#pragma once
#include "common/records/ServerConfigRecords.h"
#include "engine/scene/Task.h"

#include <cstdint>
#include <filesystem>

namespace game {

struct DownloadProgress {
    int files = 0;                   // that have to be fetched
    float done = 0;                  // the part of all that, 0..1
    std::uint64_t bytes = 0, of = 0; // received so far; all together, as the server has announced
};

std::filesystem::path ServersFolder(); // with a folder for each server

enum class DownloadEnd {
    Done,
    PartlyUnusable, // done, but the game uses its own files in place of some
    Failed,         // a file can't be had; those before it stay, so that the next try only fetches the rest
    DiskFull,       // the same, since the disk has no more room
};

// Fetches the files that the server lists and this device lacks, one after another. Then all that are
// listed take the place of the game's own.
engine::TaskOf<DownloadEnd> CheckDownloadServerConfigs(std::vector<GameConfig> tables,
                                                       std::vector<GameResource> resources,
                                                       std::function<void(const DownloadProgress&)> progress);

// Uses the game's own files and texts again, until the next sign-in.
void UseOwnFiles();

}
