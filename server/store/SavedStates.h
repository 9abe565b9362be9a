// Beside a database there are copies of it, logs of changes, and files that were put aside. Each of them,
// alone or with a log, is a state of the database. This finds the newest one, and tells what condition it is
// in. It changes none of them. LastChange shows if only older states are left.
#pragma once
#include "server/store/Database.h"

#include <cstdint>
#include <filesystem>
#include <vector>

namespace game::server {

struct SavedState {
    std::filesystem::path file;  // the database, one of its copies, or one that was put aside
    std::filesystem::path log;   // changes that aren't in the file yet; empty: none, or they don't count
    std::int64_t lastChange = 0; // changes are numbered; 0: the file doesn't tell the number of its last one
    std::int64_t begunAnew = 0;  // since when, if the server has begun anew, and not compared it since; or 0
    std::int64_t setBackFrom = -1; // `lastChange` before the last start has changed that
};

enum class Condition { // the worst first
    Damaged,
    Blank,   // a database that has never been used
    Foreign, // of another program
    Earlier, // of a version before 1.0
    Newer,   // of a later version
    Spoilt,  // some records can't be read
    Whole,
};

// The disk may be damaged there, or only not answer at the moment.
struct Unreadable : DatabaseError {
    explicit Unreadable(const std::filesystem::path& file)
        : DatabaseError(file.string() + " can't be read. To go on with what lies beside it, rename it"),
          file(file) {}
    const std::filesystem::path file;
};

// All states of a database, the newest first; of equal ones, that which is in place.
//
// There is one exception. A library or a disk may make sound files look damaged: on Monday, server.db is put
// aside, and the server begins anew. On Tuesday, both look sound. Then that comes first in which players own
// most, though it is older.
//
// This and ConditionOf throw when a file can't be looked at.
std::vector<SavedState> SavedStates(const std::filesystem::path& file);
Condition ConditionOf(const SavedState& state);

// The number of the database's last change, in a file of its own.
class LastChange {
public:
    explicit LastChange(const std::filesystem::path& database);
    ~LastChange();
    LastChange(const LastChange&) = delete;

    std::int64_t Read() const; // 0: unknown
    void Write(std::int64_t number);

private:
    const std::filesystem::path file;
    int handle = -1;
};

}
