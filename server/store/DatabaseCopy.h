// Copies a database while it is in use. Each call takes but a moment, however large it is.
#pragma once
#include <array>
#include <filesystem>
#include <memory>

struct sqlite3;
struct sqlite3_backup;

namespace game::server {

class DatabaseCopy {
public:
    static std::array<std::filesystem::path, 2> Of(const std::filesystem::path& file); // the newest first

    DatabaseCopy(sqlite3* source, const std::filesystem::path& file);
    ~DatabaseCopy();
    DatabaseCopy(const DatabaseCopy&) = delete;

    bool Step(); // whether there is more; the finished copy has taken its place

private:
    const std::filesystem::path file, unfinished;
    sqlite3* target = nullptr;
    sqlite3_backup* backup = nullptr;
};

}
