// The configuration of both servers. Tests set their own clock and seed.
#pragma once
#include "common/records/MailRecords.h"
#include "server/store/Database.h"

#include <filesystem>
#include <functional>
#include <optional>

namespace game::server {

double SteadyNow(); // begins at the wall clock and never jumps
// What days go by: `steady`, or the machine's clock if that has been set since.
double DateOf(double steady, double clock);

struct ServerWorld {
    std::filesystem::path folder;            // of the database
    std::filesystem::path package;           // with the design tables, and the files that players download
    std::function<double()> now = SteadyNow; // seconds since 1970
    std::function<double()> date = {};       // the same for days, where `now` leaves out a standstill
    // Seconds at that time, where all players live at one place: days then change at their midnight.
    std::function<std::int64_t(std::int64_t at)> aheadOfUtc = {};
    std::optional<std::uint64_t> seed = {}; // of `Luck`, for tests and tools alone
    Durability durability = Durability::PowerCut;
    std::function<bool()> isReplaced = [] { return false; }; // see Database
    std::int64_t seasonLength = 28 * 24 * 3600;
    std::string newestVersion;     // of the game, which older ones must fetch; empty: any will do
    std::string closedNotice;      // why nobody can play now; empty: they can
    std::string news;              // for everybody who signs in
    std::optional<Mail> mail = {}; // for all players, once
    // Accepts ids of a social network, receipts of a store and any number of videos without proof. Only for
    // developers' own servers.
    bool trustsOutsideIds = false;
    // Whether players have a store to pay with real money. Where they have none, what only buyers get is for
    // all.
    std::function<bool()> hasStore = [] { return false; };
    std::function<bool()> hasVideos = [] { return false; }; // else nothing is given for one

    std::int64_t Date() const { return std::int64_t(date ? date() : now()); }
};

}
