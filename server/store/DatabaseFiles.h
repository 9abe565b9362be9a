// The files beside a database: its log, and what was put aside because it was damaged or older. The copies
// are those of DatabaseCopy::Of. All paths here name a folder, too.
#pragma once
#include <filesystem>
#include <string_view>
#include <vector>

namespace game::server {

std::filesystem::path Beside(std::filesystem::path file, std::string_view ending); // "server.db" and "-wal"
inline constexpr const char* kLogEnding = "-wal"; // of a log, where SQLite keeps it
std::filesystem::path LogOf(const std::filesystem::path& file);
bool HoldsSomething(const std::filesystem::path& file);

// ---- put aside, as "server.db.damaged", "server.db.damaged2" and so on

bool IsAside(const std::filesystem::path& file);
std::vector<std::filesystem::path> AllAside(const std::filesystem::path& file); // in the order of numbers
// Renames a file to the next free name, which it returns. An empty or missing one leaves nothing there.
// `endings`: of files that belong together, and get the same number.
std::filesystem::path PutAside(const std::filesystem::path& file,
                               const std::vector<const char*>& endings = {""});
// Keeps a copy of a database and its log in the same way, before it is mended.
void CopyAside(const std::filesystem::path& database);

}
