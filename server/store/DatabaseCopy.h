// Copies a database while it is in use. Each call takes but a moment, however large it is.
#pragma once
#include <array>
#include <filesystem>
#include <memory>

struct sqlite3;
struct sqlite3_backup;
struct sqlite3_stmt;

namespace game::server {

// Granted to nobody when a copy had to take the database's place, which players are told for a day.
inline constexpr const char* kSetBack = "set back";

class DatabaseCopy {
public:
    static std::array<std::filesystem::path, 2> Of(const std::filesystem::path& file); // the newest first
    static bool IsSound(const std::filesystem::path& copy);

    DatabaseCopy(sqlite3* source, const std::filesystem::path& file);
    ~DatabaseCopy();
    DatabaseCopy(const DatabaseCopy&) = delete;

    // Whether there is more. The finished copy has taken its place, unless something in it can't be read.
    bool Step();

private:
    bool CheckRecords(); // some of them each time; whether there are more
    void Finish();

    const std::filesystem::path file, unfinished;
    sqlite3* target = nullptr;
    sqlite3_backup* backup = nullptr;
    sqlite3_stmt* records = nullptr;
};

}
