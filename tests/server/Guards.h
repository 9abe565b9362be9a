// What a test changes for the whole program. When one of these ends, also by a failure, all is as it was.
#pragma once
#include "engine/base/Concat.h"
#include "engine/base/Log.h"
#include "server/store/Database.h"

#include <csignal>
#include <sys/resource.h>

namespace game::server {

// Sees each line of the log, from any thread.
class LogWatch {
public:
    explicit LogWatch(engine::LogSink watch) { engine::SetLogWatch(std::move(watch)); }
    ~LogWatch() { engine::SetLogWatch({}); }
    LogWatch(const LogWatch&) = delete;
};

// Leaves the program less of something than it had, such as open files (RLIMIT_NOFILE).
class ResourceLimit {
public:
    ResourceLimit(int resource, rlim_t most) : resource(resource) {
        getrlimit(resource, &before);
        const rlimit less{most, before.rlim_max};
        setrlimit(resource, &less);
    }
    ~ResourceLimit() { setrlimit(resource, &before); }
    ResourceLimit(const ResourceLimit&) = delete;

private:
    const int resource;
    rlimit before{};
};

// No file can be written beyond its first kilobyte.
class FullDisk {
public:
    ~FullDisk() {
        limit.reset();
        std::signal(SIGXFSZ, signalBefore);
    }

private:
    const sighandler_t signalBefore = std::signal(SIGXFSZ, SIG_IGN); // which would end the program
    std::optional<ResourceLimit> limit{std::in_place, RLIMIT_FSIZE, 1000};
};

// Changes of one kind fail, such as "INSERT ON turn", as if the disk were full.
class NoRoomFor {
public:
    NoRoomFor(Database& database, std::string_view change) : database(database) {
        database.Run(
            engine::Concat("CREATE TRIGGER full BEFORE ", change, " BEGIN SELECT RAISE(ABORT, 'full'); END")
                .c_str());
    }
    ~NoRoomFor() { database.Run("DROP TRIGGER full"); }
    NoRoomFor(const NoRoomFor&) = delete;

private:
    Database& database;
};

// The program is of a later version, which changes the database by this SQL.
class AddedStep {
public:
    explicit AddedStep(const char* sql) { Database::steps.push_back(sql); }
    ~AddedStep() { Database::steps.pop_back(); }
    AddedStep(const AddedStep&) = delete;
};

}
