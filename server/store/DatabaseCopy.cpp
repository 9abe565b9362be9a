#include "server/store/DatabaseCopy.h"

#include "engine/base/Log.h"
#include "server/store/DatabaseFiles.h"
#include "server/store/RecordKinds.h"

#include <sqlite3.h>

namespace game::server {

namespace fs = std::filesystem;

std::array<fs::path, 2> DatabaseCopy::Of(const fs::path& file) {
    return {Beside(file, ".copy"), Beside(file, ".copy-before")};
}

DatabaseCopy::DatabaseCopy(sqlite3* source, const fs::path& file)
    : file(file), unfinished(Beside(file, ".copy-unfinished")) {
    std::error_code none;
    fs::remove(unfinished, none);
    for (const auto& place : {unfinished, Of(file)[0], Of(file)[1]})
        if (fs::is_directory(place, none)) PutAside(place);
    sqlite3_open(unfinished.c_str(), &target); // if this fails, so does `backup`, and Step tells it
    fs::permissions(unfinished, kOwnersOnly, none);
    // Waiting for the disk would hold up everybody; a copy is checked before it is used.
    sqlite3_exec(target, "PRAGMA synchronous = OFF; PRAGMA journal_mode = OFF", nullptr, nullptr, nullptr);
    backup = sqlite3_backup_init(target, "main", source, "main");
}

DatabaseCopy::~DatabaseCopy() {
    sqlite3_finalize(records);
    sqlite3_backup_finish(backup);
    sqlite3_close(target);
    std::error_code none;
    fs::remove(unfinished, none);
}

bool DatabaseCopy::Step() { return records ? CheckRecords() : CopyPages(); }

bool DatabaseCopy::CopyPages() {
    constexpr int kPages = 64; // at once
    int code = backup ? sqlite3_backup_step(backup, kPages) : SQLITE_ERROR;
    if (code == SQLITE_OK || code == SQLITE_BUSY || code == SQLITE_LOCKED) return true;
    if (code == SQLITE_DONE) {
        sqlite3_backup_finish(backup);
        backup = nullptr;
        RecordKinds::AddSqlFunctions(target);
        code = sqlite3_prepare_v2(target, RecordKinds::kCheckEachRow, -1, &records, nullptr);
    }
    if (code != SQLITE_OK) engine::LogWarning("The database can't be copied: ", sqlite3_errstr(code));
    return code == SQLITE_OK;
}

bool DatabaseCopy::CheckRecords() {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds kAtOnce{1};
    const auto end = Clock::now() + kAtOnce;
    while (Clock::now() < end) {
        const int code = sqlite3_step(records);
        const bool isRight = code == SQLITE_ROW && sqlite3_column_int(records, 0) == 1;
        if (isRight) continue;
        if (code == SQLITE_DONE)
            Finish();
        else
            engine::LogError("The database has records that can't be read: its copies stay as they are");
        return false;
    }
    return true;
}

void DatabaseCopy::Finish() {
    sqlite3_finalize(records);
    records = nullptr;
    sqlite3_close(target);
    target = nullptr;
    const auto [newest, before] = Of(file);
    std::error_code none, isMissing;
    const auto age = fs::file_time_type::clock::now() - fs::last_write_time(before, isMissing);
    // Damage may take a while to be noticed, so the older copy stays for a day. One from the future was made
    // while the clock was wrong.
    if (isMissing || std::chrono::abs(age) > std::chrono::hours(24)) fs::rename(newest, before, none);
    fs::rename(unfinished, newest, none);
    if (none) engine::LogWarning("The database's new copy can't be kept: ", none.message());
}

}
