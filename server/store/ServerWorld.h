// What both servers stand on. Tests bring their own clock and seed.
#pragma once
#include "common/records/MailRecords.h"
#include "server/store/Database.h"

#include <filesystem>
#include <functional>
#include <random>

namespace game::server {

double SteadyNow(); // begins at the wall clock and never jumps

struct ServerWorld {
    std::filesystem::path folder;            // of the database
    std::filesystem::path package;           // with the tables that rules go by and players download
    std::function<double()> now = SteadyNow; // seconds since 1970
    std::uint64_t seed = std::uint64_t(std::random_device()()) << 32 | std::random_device()();
    Durability durability = Durability::PowerCut;
    std::int64_t seasonLength = 28 * 24 * 3600;
    std::string newestVersion;     // of the game, which older ones must fetch; empty: any will do
    std::string closedNotice;      // why nobody can play now; empty: they can
    std::string news;              // for everybody who signs in
    std::optional<Mail> mail = {}; // for all players, once
    // Whether an id of a social network, a receipt of a store or any number of videos is taken for true.
    // Nobody here can prove them, so only makers' runs may.
    bool trustsOutsideIds = false;
};

}
