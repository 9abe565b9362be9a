// The files beside a database that may hold what players own, and which of them is the newest. Looking at
// them changes none.
#pragma once
#include "server/store/Database.h"

#include <cstdint>
#include <filesystem>
#include <vector>

namespace game::server {

struct SavedState {
    std::filesystem::path file; // the database, one of its copies, or a damaged one that was put aside
    std::filesystem::path log;  // of changes that aren't in the file yet; empty when none counts
    std::int64_t number = 0;    // of its last change; 0 when the file doesn't tell it
    std::int64_t begun = 0;     // other than 0 when it was begun anew because nothing sound was left
    std::int64_t before = -1;   // its number until the last start has set it back
};

enum class Condition {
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

// The newest first; of equal ones, that which is in place. A log only counts with a file that it continues.
// Where a library or a disk has made sound files look damaged, a server has begun anew, perhaps at each
// start: what players own most in comes first then, once; of equal ones, the oldest. This and all below throw
// when a file can't be looked at, before anything is changed.
std::vector<SavedState> SavedStates(const std::filesystem::path& file);
Condition ConditionOf(const SavedState& state);
// What isn't part of the state moves aside, and is kept. An empty one: all of it. Returns where the database
// that was there is now; empty when it is part of the state.
std::filesystem::path PutInPlace(const SavedState& state, const std::filesystem::path& file);

bool HoldsSomething(const std::filesystem::path& file);
std::filesystem::path LogOf(const std::filesystem::path& file);
bool IsAside(const std::filesystem::path& file);
// Renames whatever is there to "….damaged", or the next free name, which it returns. `endings`: of those that
// belong together.
std::filesystem::path PutAside(const std::filesystem::path& file,
                               const std::vector<const char*>& endings = {""});

void CopyAside(const std::filesystem::path& database); // with its log, before it is mended in place

// The number of the last change, in a file of its own. So it's known when only older states are left.
class LastChange {
public:
    explicit LastChange(const std::filesystem::path& database);
    ~LastChange();
    LastChange(const LastChange&) = delete;

    std::int64_t Read() const; // 0 when it's unknown
    void Write(std::int64_t number);

private:
    const std::filesystem::path file;
    int handle = -1;
};

}
