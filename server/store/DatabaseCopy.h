// Copies a database while it is in use, in short steps.
#pragma once
#include <array>
#include <filesystem>
#include <memory>

struct sqlite3;
struct sqlite3_backup;
struct sqlite3_stmt;

namespace game::server {

// Noted in the table `granted` when a copy had to take the place of something. Players are told so once, for
// a day.
inline constexpr const char* kSetBack = "set back";
inline constexpr const char* kBegunAnew = "set back to nothing";  // as well, where there was no copy
inline constexpr const char* kBroughtBack = "set back to before"; // as well, when that had been a mistake
inline constexpr const char* kSetBackFrom = "set back from"; // as well, for a moment: the number until then

// Of the database and its copies: they hold the server's own secrets.
inline constexpr auto kOwnersOnly = std::filesystem::perms::owner_read | std::filesystem::perms::owner_write;

class DatabaseCopy {
public:
    static std::array<std::filesystem::path, 2> Of(const std::filesystem::path& file); // the newest first

    DatabaseCopy(sqlite3* source, const std::filesystem::path& file);
    ~DatabaseCopy();
    DatabaseCopy(const DatabaseCopy&) = delete;

    // Returns whether there is more to do. The finished copy replaces an older one, unless it is damaged.
    bool Step();

private:
    bool CheckRecords(); // checks some of them; returns whether there are more
    void Finish();

    const std::filesystem::path file, unfinished;
    sqlite3* target = nullptr;
    sqlite3_backup* backup = nullptr;
    sqlite3_stmt* records = nullptr;
};

}
