// What a server needs to know of the world around it: folders, clocks, and what its owner has decided. Tests
// have a clock and a seed of their own.
#pragma once
#include "common/records/MailRecords.h"
#include "server/store/Database.h"
#include "server/store/Seasons.h"

#include <filesystem>
#include <functional>
#include <optional>

namespace game::server {

// Seconds since 1970 by a clock that never jumps: it began with the machine's, but nobody sets it.
double SteadyNow();
// The time by which days begin: that of SteadyNow, or of the machine's clock if that has been set since.
double DateOf(double steady, double clock);

struct ServerWorld {
    std::filesystem::path folder;  // of the database
    std::filesystem::path package; // with the design tables, and the files that players download

    std::function<double()> now = SteadyNow; // seconds since 1970, for all that lasts moments
    std::function<double()> date = {};       // for days, if `now` leaves out a standstill; else empty
    // How many seconds the players' clocks are ahead of UTC at a time, if all of them live at one place. Days
    // then begin at their midnight. Empty: at that of UTC.
    std::function<std::int64_t(std::int64_t at)> aheadOfUtc = {};
    std::optional<std::uint64_t> seed = {}; // of `Luck`, for tests and tools alone
    Durability durability = Durability::PowerCut;
    std::function<bool()> isReplaced = [] { return false; }; // see Database

    std::int64_t seasonLength = kUsualSeason; // seconds
    std::string newestVersion;     // of the game, without which nobody can play; empty: any version will do
    std::string closedNotice;      // why nobody can play now; empty: they can
    std::string news;              // for everybody who signs in
    std::optional<Mail> mail = {}; // for all players, once

    // Accepts ids of a social network, receipts of a store and any number of videos without proof. Only for
    // the servers of developers.
    bool trustsOutsideIds = false;
    // Whether players can pay with real money. If not, all get what only buyers would get.
    std::function<bool()> hasStore = [] { return false; };
    // Whether games can show videos. If not, nothing is given for them.
    std::function<bool()> hasVideos = [] { return false; };

    std::int64_t Date() const { return std::int64_t(date ? date() : now()); }
};

}
