// Copies the database into a file beside it while the server uses it, in steps so short that nobody waits.
#pragma once
#include <array>
#include <filesystem>
#include <memory>

struct sqlite3;
struct sqlite3_backup;
struct sqlite3_stmt;

namespace game::server {

// The permissions of the database and its copies, which hold the server's secrets.
inline constexpr auto kOwnersOnly = std::filesystem::perms::owner_read | std::filesystem::perms::owner_write;

class DatabaseCopy {
public:
    // The two copies of a database that are kept: the newest first, then one from about a day before.
    static std::array<std::filesystem::path, 2> Of(const std::filesystem::path& file);

    DatabaseCopy(sqlite3* source, const std::filesystem::path& file); // `source` must stay open
    ~DatabaseCopy();
    DatabaseCopy(const DatabaseCopy&) = delete;

    // Copies a part, or checks some of the copied records. Returns whether there is more to do. In the end,
    // the copy replaces an older one, unless it has a damaged record.
    bool Step();

private:
    bool CopyPages();
    bool CheckRecords();
    void Finish();

    const std::filesystem::path file, unfinished;
    sqlite3* target = nullptr;        // the unfinished copy
    sqlite3_backup* backup = nullptr; // first, while pages are copied
    sqlite3_stmt* records = nullptr;  // then, while records are checked
};

}
