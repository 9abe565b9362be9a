// What tests do to the files of a database behind its back.
#pragma once
#include "engine/base/Files.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

namespace game::server {

using FolderContent = std::map<std::string, std::string>; // by name of the file

inline FolderContent ContentOf(const std::filesystem::path& folder) {
    FolderContent files;
    for (const auto& each : std::filesystem::directory_iterator(folder))
        files[each.path().filename()] = engine::ReadFile(each.path()).value();
    return files;
}
// In place of all that is there.
inline void PutInto(const std::filesystem::path& folder, const FolderContent& files) {
    for (const auto& old : std::filesystem::directory_iterator(folder)) std::filesystem::remove_all(old);
    for (const auto& [name, content] : files) engine::WriteFile(folder / name, content, engine::Sync::Later);
}

// As another program would.
inline void ChangeDatabase(const std::filesystem::path& file, const std::string& sql) {
    sqlite3* database = nullptr;
    sqlite3_open(file.c_str(), &database);
    EXPECT_EQ(sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr), SQLITE_OK)
        << sqlite3_errmsg(database);
    sqlite3_close(database);
}

// Files that a start has put aside.
inline std::ptrdiff_t CountDamagedIn(const std::filesystem::path& folder) {
    return std::ranges::count_if(std::filesystem::directory_iterator(folder), [](const auto& each) {
        return each.path().filename().string().find(".damaged") != std::string::npos;
    });
}

}
