#include "server/store/Database.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/store/DatabaseCopy.h"
#include "server/store/DatabaseFiles.h"
#include "server/store/RecordKinds.h"
#include "server/store/Recovery.h"
#include "server/store/SetBack.h"
#include "server/store/Tables.h"

#include <cerrno>
#include <sqlite3.h>
#include <unistd.h>

namespace game::server {

namespace fs = std::filesystem;

namespace {

constexpr std::int64_t kFirst = 6; // the version that the first step leads to
constexpr double kSecondsBetweenCopies = 600;

// Lets this user read and write the database if it is theirs. Throws if it isn't: an older state would take
// its place.
void MakeUsable(const fs::path& file) {
    using fs::perms;
    std::error_code error;
    fs::permissions(file.parent_path(), perms::owner_all, fs::perm_options::add, error);
    for (const auto& each : {file, LogOf(file)}) {
        if (!fs::is_regular_file(each, error)) continue;
        fs::permissions(each, kOwnersOnly, error); // SQLite's other files get them, too
        if (access(each.c_str(), R_OK | W_OK) != 0)
            throw DatabaseError(engine::Concat(each.string(), " can't be read and written by this user"));
    }
}

// JSON functions stop at any other text.
void QuoteOtherTexts(Database& database) {
    for (const char* table : {"state", "letter", "match", "turn", "clubmessage"})
        database.Execute(engine::Concat("UPDATE ", table,
                                        " SET record = json_quote(record) WHERE NOT json_valid(record)"));
}

// Without it, what the steps have changed would count as damaged.
void RenewChecksums(Database& database) {
    constexpr const char* kSummed = "summed(player, topic, json_remove(record, '$.checksum'))";
    database.Execute(engine::Concat("UPDATE state SET record = ", kSummed,
                                    " WHERE iif(json_valid(record), record != ", kSummed, ", FALSE)"));
    database.Execute("DELETE FROM identity_copy;"
                     "INSERT INTO identity_copy SELECT name, player, -player FROM identity");
}

std::string FirstText(sqlite3_stmt* row) {
    auto* text = reinterpret_cast<const char*>(sqlite3_column_text(row, 0));
    return {text ? text : "", std::size_t(sqlite3_column_bytes(row, 0))};
}

}

void ThrowDatabaseError(const fs::path& file, sqlite3* connection, int code) {
    if (code == SQLITE_BUSY)
        throw DatabaseInUse(file.string() + " can't be used: another program has it open");
    throw DatabaseError(engine::Concat(file.string(), ": ", sqlite3_errmsg(connection)));
}

Database::Database(const fs::path& file, Durability durability, std::function<bool()> isReplaced)
    : file(file), durability(durability), isReplaced(std::move(isReplaced)),
      connection(nullptr, sqlite3_close_v2), last(std::make_unique<LastChange>(file)) {
    OpenNewest();
}
Database::~Database() {
    copy.reset();
    if (isDamaged || isReplaced())
        Close();
    else
        CopyAll();
}

// ---- opening

void Database::OpenNewest() {
    MakeUsable(file);
    const Recovery recovery(file, *last);
    recovery.TakePlace();
    Open();
    const bool lacksSteps = !recovery.IsFirstStart() && Number("PRAGMA user_version") != LatestVersion();
    Transaction change(*this);
    recovery.MendRecords(*this);
    Upgrade();
    recovery.NoteSetBack(*this);
    change.Commit();
    recovery.Finish(*this);
    isDamaged = false;
    if (lacksSteps) CopyAll(); // the former copies lack them, too
}

void Database::Open() {
    sqlite3* opened = nullptr;
    const int code = sqlite3_open_v2(
        file.c_str(), &opened, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX, nullptr);
    connection.reset(opened);
    if (code != SQLITE_OK) Throw(code);
    sqlite3_extended_result_codes(opened, 0);
    sqlite3_busy_timeout(opened, kPatienceWithOthers);
    std::error_code isOthers;
    fs::permissions(file, kOwnersOnly, isOthers);

    Execute("PRAGMA locking_mode = EXCLUSIVE");
    RecordKinds::AddSqlFunctions(opened);
    Execute("PRAGMA journal_mode = WAL");
    Execute(durability == Durability::PowerCut ? "PRAGMA synchronous = FULL" : "PRAGMA synchronous = OFF");
}

// ---- versions

std::vector<const char*> Database::steps{kTables};

std::int64_t Database::LatestVersion() { return kFirst + std::ssize(steps) - 1; }

bool Database::CanDo(const std::string& sql) {
    sqlite3* opened = nullptr;
    sqlite3_open(":memory:", &opened);
    const decltype(connection) fresh(opened, sqlite3_close_v2);
    RecordKinds::AddSqlFunctions(opened);
    std::string all;
    for (const char* step : steps) all += step;
    all += sql;
    return sqlite3_exec(opened, all.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK;
}

void Database::Upgrade() {
    const std::int64_t version = Number("PRAGMA user_version").value(), latest = LatestVersion();
    if (version == latest) return;
    const bool isNew = version <= 0;
    if (!isNew) QuoteOtherTexts(*this);
    constexpr const char* kNulls = // values without anything, by their places
        "SELECT player || ' ' || topic || iif(typeof(key) = 'text', ' ' || key, '')"
        " AS place FROM state, json_tree(record) WHERE type = 'null' ORDER BY place";
    const std::vector<std::string> nullsBefore = isNew ? std::vector<std::string>() : Texts(kNulls);

    for (std::int64_t next = std::max(version + 1, kFirst); next <= latest; next++)
        Execute(steps[std::size_t(next - kFirst)]);

    RenewChecksums(*this);
    Execute(engine::Concat("PRAGMA application_id = ", kApplication, "; PRAGMA user_version = ", latest));
    Run("UPDATE written SET version = ?", {latest});

    std::vector<std::string> lost =
        Texts(engine::Concat("SELECT player || ' ' || topic FROM state", RecordKinds::kWhereWrong).c_str());
    std::ranges::set_difference(Texts(kNulls), nullsBefore, std::back_inserter(lost));
    if (!lost.empty())
        throw DatabaseError(engine::Concat("The step to version ", latest, " would lose ", lost.size(),
                                           " records or values, such as ", lost.front()));
}

// ---- care, and closing

void Database::Maintain(double now) {
    if (isDamaged) {
        copy.reset();
        Close();
        GiveWay();
        OpenNewest();
        copiedAt = 0;
    }
    if (copiedAt == 0) // since it was opened, when players may have been set back
        Run("UPDATE granted SET at = ? WHERE player = 0 AND what = ? AND at = 0",
            {std::int64_t(now), kSetBack});
    const bool isCopyDue = std::abs(now - copiedAt) >= kSecondsBetweenCopies; // the clock may be set back
    if (!copy && !isCopyDue) return;
    GiveWay();
    copiedAt = now;
    if (!copy) copy = std::make_unique<DatabaseCopy>(connection.get(), file);
    if (!copy->Step()) copy.reset();
}

void Database::CopyAll() {
    engine::RunGuarded("copy of the database", [this] {
        DatabaseCopy whole(connection.get(), file);
        while (whole.Step()) {
        }
    });
}

void Database::GiveWay() {
    if (isReplaced()) throw DatabaseInUse(file.string() + " is written by another server now");
}

// Leaves the file as it is. What is damaged, or another server's, isn't written any further.
void Database::Close() {
    if (!connection) return;
    sqlite3_db_config(connection.get(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
    connection.reset();
}

// ---- statements

sqlite3* Database::Connection() const {
    if (!connection) throw DatabaseError("Database: it isn't open");
    return connection.get();
}

void Database::Throw(int code) {
    if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB) isDamaged = true;
    // SQLite has no code of its own for a used-up share of the disk. `errno` is still that of the write.
    const bool isShareUsedUp = code == SQLITE_IOERR && errno == EDQUOT;
    if (code == SQLITE_FULL || isShareUsedUp) lacksRoom = true;
    ThrowDatabaseError(file, connection.get(), code);
}

void Database::Execute(const std::string& sql) {
    const int code = sqlite3_exec(Connection(), sql.c_str(), nullptr, nullptr, nullptr);
    if (code != SQLITE_OK) Throw(code);
}

void Database::ForEachRow(const char* sql, Values values, const std::function<bool(sqlite3_stmt*)>& onRow) {
    sqlite3_stmt* prepared = nullptr;
    int code = sqlite3_prepare_v2(Connection(), sql, -1, &prepared, nullptr);
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> statement(prepared, sqlite3_finalize);
    int place = 0; // from 1
    for (const Value& value : values) {
        if (code != SQLITE_OK) break;
        place++;
        if (auto* number = std::get_if<std::int64_t>(&value)) {
            code = sqlite3_bind_int64(prepared, place, *number);
        } else {
            const std::string_view text = std::get<std::string_view>(value);
            code = sqlite3_bind_text64(prepared, place, text.empty() ? "" : text.data(), text.size(),
                                       SQLITE_STATIC, SQLITE_UTF8);
        }
    }
    if (code == SQLITE_OK) code = sqlite3_step(prepared);
    while (code == SQLITE_ROW) {
        if (!onRow(prepared)) return;
        code = sqlite3_step(prepared);
    }
    if (code != SQLITE_DONE) Throw(code);
}

int Database::Run(const char* sql, Values values) {
    std::optional<Transaction> alone; // so that the change gets a number
    if (sqlite3_get_autocommit(Connection())) alone.emplace(*this);
    ForEachRow(sql, values, [](sqlite3_stmt*) { return true; });
    const int changes = sqlite3_changes(connection.get());
    if (alone) alone->Commit();
    return changes;
}

std::optional<std::int64_t> Database::Number(const char* sql, Values values) {
    std::optional<std::int64_t> found;
    ForEachRow(sql, values, [&](sqlite3_stmt* row) {
        found = sqlite3_column_int64(row, 0);
        return false;
    });
    return found;
}

std::vector<std::string> Database::Texts(const char* sql, Values values) {
    std::vector<std::string> found;
    ForEachRow(sql, values, [&](sqlite3_stmt* row) {
        found.push_back(FirstText(row));
        return true;
    });
    return found;
}

std::vector<std::vector<std::int64_t>> Database::Rows(const char* sql, Values values) {
    std::vector<std::vector<std::int64_t>> found;
    ForEachRow(sql, values, [&](sqlite3_stmt* row) {
        auto& numbers = found.emplace_back();
        for (int i = 0; i < sqlite3_column_count(row); i++) numbers.push_back(sqlite3_column_int64(row, i));
        return true;
    });
    return found;
}

std::optional<std::string> Database::Text(const char* sql, Values values) {
    std::optional<std::string> found;
    ForEachRow(sql, values, [&](sqlite3_stmt* row) {
        found = FirstText(row);
        return false;
    });
    return found;
}

// ---- transactions

Transaction::Transaction(Database& database)
    : database(database), isPart(!sqlite3_get_autocommit(database.Connection())),
      changesBefore(sqlite3_total_changes64(database.connection.get())) {
    database.Execute(isPart ? "SAVEPOINT part" : "BEGIN IMMEDIATE");
}

Transaction::~Transaction() {
    if (!isOpen) return;
    const char* undo = isPart ? "ROLLBACK TO part; RELEASE part" : "ROLLBACK";
    sqlite3_exec(database.connection.get(), undo, nullptr, nullptr, nullptr);
}

void Transaction::Commit() {
    std::optional<std::int64_t> number; // of this change
    if (!isPart && sqlite3_total_changes64(database.connection.get()) != changesBefore) {
        database.GiveWay();
        number =
            database.Number("UPDATE written SET number = number + 1, again = number + 1 RETURNING number");
    }
    database.Execute(isPart ? "RELEASE part" : "COMMIT");
    isOpen = false;
    if (!number) return;
    Database::lacksRoom = false;
    if (database.waitsForDisk) database.last->Write(*number);
}

NoDiskWait::NoDiskWait(Database& database) : database(database) { Set(false); }
NoDiskWait::~NoDiskWait() { Set(true); }

void NoDiskWait::Set(bool waitsForDisk) {
    database.waitsForDisk = waitsForDisk;
    if (database.durability != Durability::PowerCut || !database.connection) return;
    const char* mode = waitsForDisk ? "PRAGMA synchronous = FULL" : "PRAGMA synchronous = NORMAL";
    sqlite3_exec(database.connection.get(), mode, nullptr, nullptr, nullptr);
}

}
