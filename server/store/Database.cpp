#include "server/store/Database.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/store/DatabaseCopy.h"
#include "server/store/RecordKinds.h"
#include "server/store/SavedStates.h"

#include <cerrno>
#include <sqlite3.h>
#include <unistd.h>

namespace game::server {

namespace {

// Copies and "….damaged" files are read as they were written: `state`, `identity`, `identity_copy`, `written`
// and `granted` keep their columns, whatever a later step adds.
constexpr const char* kTables =
    // Secrets are stored as digests only. `identity`: by what a player signs in.
    "CREATE TABLE IF NOT EXISTS player (id INTEGER PRIMARY KEY, token TEXT UNIQUE) STRICT;"
    "CREATE TABLE IF NOT EXISTS identity (name TEXT PRIMARY KEY, player INTEGER NOT NULL)"
    " STRICT, WITHOUT ROWID;"
    // Tells when a character of an identity is damaged.
    "CREATE TABLE IF NOT EXISTS identity_copy (name TEXT PRIMARY KEY, player INTEGER NOT NULL,"
    " negative INTEGER NOT NULL) STRICT, WITHOUT ROWID;"
    "CREATE TRIGGER IF NOT EXISTS identity_added AFTER INSERT ON identity BEGIN"
    " DELETE FROM identity_copy WHERE name = NEW.name;"
    " INSERT INTO identity_copy VALUES (NEW.name, NEW.player, -NEW.player); END;"
    "CREATE TRIGGER IF NOT EXISTS identity_removed AFTER DELETE ON identity BEGIN"
    " DELETE FROM identity_copy WHERE name = OLD.name; END;"
    "DELETE FROM identity WHERE name LIKE 'device %';" // digests that would open an account anywhere
    "CREATE TABLE IF NOT EXISTS state (player INTEGER, topic TEXT, record TEXT NOT NULL,"
    " PRIMARY KEY (player, topic)) STRICT, WITHOUT ROWID;"
    // By what players are looked for; the queries must repeat these expressions. Many may have the same name:
    // who was here last is found without a look at all of them.
    "CREATE INDEX IF NOT EXISTS players_by_name ON state (json_extract(record, '$.name') COLLATE NOCASE,"
    " json_extract(record, '$.lastDay'), player) WHERE topic = 'profile';"
    "CREATE INDEX IF NOT EXISTS players_by_outside_name ON state"
    " (json_extract(record, '$.facebookName') COLLATE NOCASE, json_extract(record, '$.lastDay'), player)"
    " WHERE topic = 'profile';"
    "CREATE INDEX IF NOT EXISTS invitation_code ON state (json_extract(record, '$.code'))"
    " WHERE topic = 'invitations';"
    "CREATE TABLE IF NOT EXISTS granted (player INTEGER, what TEXT, at INTEGER NOT NULL,"
    " PRIMARY KEY (player, what)) STRICT, WITHOUT ROWID;"
    // Counts what was committed, twice, and repeats the file's version.
    "CREATE TABLE IF NOT EXISTS written (number INTEGER NOT NULL, again INTEGER NOT NULL,"
    " version INTEGER NOT NULL) STRICT;"
    "INSERT INTO written SELECT 0, 0, 0 WHERE NOT EXISTS (SELECT 1 FROM written);"
    "CREATE TABLE IF NOT EXISTS reply (token TEXT, route TEXT, request INTEGER, at INTEGER NOT NULL,"
    " body TEXT NOT NULL, asked TEXT NOT NULL DEFAULT '', PRIMARY KEY (token, route, request)) STRICT;"
    "CREATE INDEX IF NOT EXISTS reply_age ON reply (at);"
    "CREATE TABLE IF NOT EXISTS letter (id INTEGER PRIMARY KEY, player INTEGER, at INTEGER NOT NULL,"
    " record TEXT NOT NULL) STRICT;"
    "CREATE INDEX IF NOT EXISTS letters_of_player ON letter (player);"
    "CREATE TABLE IF NOT EXISTS match (id TEXT PRIMARY KEY, record TEXT NOT NULL) STRICT;"
    "CREATE TABLE IF NOT EXISTS turn (match TEXT, number INTEGER, record TEXT NOT NULL,"
    " PRIMARY KEY (match, number)) STRICT, WITHOUT ROWID;"
    // By what clubs are found. `name`: without case; `part`: the name from each of its characters on;
    // `room`: 0 when a club is full, 2 for those of sparring partners.
    "CREATE TABLE IF NOT EXISTS club (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT NOT NULL UNIQUE,"
    " room INTEGER NOT NULL, rating INTEGER NOT NULL) STRICT;"
    "CREATE INDEX IF NOT EXISTS club_room ON club (room, id, rating);"
    "CREATE TABLE IF NOT EXISTS clubname (part TEXT, club INTEGER, PRIMARY KEY (part, club))"
    " STRICT, WITHOUT ROWID;"
    "CREATE TABLE IF NOT EXISTS clubpoints (season INTEGER, club INTEGER, points INTEGER NOT NULL,"
    " PRIMARY KEY (season, club)) STRICT, WITHOUT ROWID;"
    "CREATE INDEX IF NOT EXISTS clubpoints_best ON clubpoints (season, points);"
    "CREATE TABLE IF NOT EXISTS clubmessage (id INTEGER PRIMARY KEY AUTOINCREMENT, club INTEGER NOT NULL,"
    " record TEXT NOT NULL) STRICT;"
    "CREATE INDEX IF NOT EXISTS clubmessage_club ON clubmessage (club, id);"
    // A player's seat in each season: `room` counts the rooms of a league, `points` is the rating, reached
    // `at`.
    "CREATE TABLE IF NOT EXISTS league (player INTEGER, season INTEGER, level INTEGER NOT NULL,"
    " room INTEGER NOT NULL, points INTEGER NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, season))"
    " STRICT, WITHOUT ROWID;"
    "CREATE INDEX IF NOT EXISTS league_room ON league (season, level, room);"
    "CREATE TABLE IF NOT EXISTS cups (season INTEGER, player INTEGER, won INTEGER NOT NULL,"
    " PRIMARY KEY (season, player)) STRICT, WITHOUT ROWID;"
    "CREATE INDEX IF NOT EXISTS cups_best ON cups (season, won);";

constexpr std::int64_t kFirst = 6; // the version that the first step leads to

constexpr double kCopyEvery = 600; // seconds

constexpr const char* kWrong =
    " WHERE NOT sound(player, topic, record, (SELECT user_version FROM pragma_user_version))";

// By Condition.
constexpr const char* kTroubles[] = {" is damaged",
                                     " holds nothing",
                                     " belongs to another program",
                                     " comes from before version 1.0, and can't be used",
                                     " belongs to a newer server",
                                     " has records that can't be read"};

// Where this isn't the player's own file, an older state would take its place.
void MakeUsable(const std::filesystem::path& file) {
    using std::filesystem::perms;
    std::error_code error;
    std::filesystem::permissions(file.parent_path(), perms::owner_all, std::filesystem::perm_options::add,
                                 error);
    for (const auto& each : {file, LogOf(file)}) {
        if (!std::filesystem::is_regular_file(each, error)) continue;
        std::filesystem::permissions(each, kOwnersOnly, error); // others are made like these
        if (access(each.c_str(), R_OK | W_OK) != 0)
            throw DatabaseError(engine::Concat(each.string(), " can't be read and written by this user"));
    }
}

std::filesystem::path FolderOfUpgraded(const std::filesystem::path& copy) {
    return copy.string() + "-upgraded";
}
void RemoveUpgraded(const std::filesystem::path& copy) {
    std::error_code none;
    std::filesystem::remove_all(FolderOfUpgraded(copy), none);
}

// What a copy of an earlier version holds after the steps that it lacks. Empty when it can't be used. Where
// only room is missing, it waits for that: records would begin anew that the copy still has.
std::filesystem::path Upgraded(const std::filesystem::path& copy) {
    RemoveUpgraded(copy);
    const std::filesystem::path upgraded = FolderOfUpgraded(copy) / "server.db";
    const bool isDone = engine::RunGuarded("copy of an earlier version", [&] {
        std::filesystem::create_directory(upgraded.parent_path());
        std::filesystem::copy_file(copy, upgraded);
        Database(upgraded, Durability::Crash);
    });
    if (isDone) return upgraded;
    RemoveUpgraded(copy);
    constexpr std::uintmax_t kCopies = 4; // with its log, and copies of its own
    if (std::filesystem::space(copy.parent_path()).available < kCopies * std::filesystem::file_size(copy))
        throw DatabaseError(engine::Concat("no room beside ", copy.string(), ", which damaged records need"));
    return "";
}

}

void ThrowDatabaseError(const std::filesystem::path& file, sqlite3* connection, int code) {
    if (code == SQLITE_BUSY)
        throw DatabaseInUse(file.string() + " can't be used: another program has it open");
    throw DatabaseError(engine::Concat(file.string(), ": ", sqlite3_errmsg(connection)));
}

void Database::Closer::operator()(sqlite3* connection) const { sqlite3_close_v2(connection); }

Database::Database(const std::filesystem::path& file, Durability durability, std::function<bool()> isReplaced)
    : file(file), durability(durability), isReplaced(std::move(isReplaced)),
      last(std::make_unique<LastChange>(file)) {
    OpenNewest();
}
Database::~Database() {
    copy.reset();
    if (isDamaged || isReplaced())
        Close();
    else
        CopyAll();
}

void Database::GiveWay() {
    if (isReplaced()) throw DatabaseInUse(file.string() + " is written by another server now");
}

void Database::CopyAll() {
    engine::RunGuarded("copy of the database", [this] {
        DatabaseCopy whole(connection.get(), file);
        while (whole.Step()) {
        }
    });
}

sqlite3* Database::Connection() const {
    if (!connection) throw DatabaseError("Database: it isn't open");
    return connection.get();
}

// What is damaged isn't written any further.
void Database::Close() {
    if (!connection) return;
    sqlite3_db_config(connection.get(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
    connection.reset();
}

void Database::OpenNewest() {
    MakeUsable(file);
    const std::vector<SavedState> states = SavedStates(file);
    std::int64_t newest = last->Read();
    const bool isKnown = newest > 0;
    const SavedState* chosen = nullptr;
    Condition condition = Condition::Damaged;
    for (const SavedState& state : states) {
        // One damaged byte makes a file spoilt, or another program's. All else is sure.
        const bool isSure = condition > Condition::Foreign && condition != Condition::Spoilt;
        // Without numbers, the order alone says what is newer.
        if (condition > Condition::Blank &&
            (isSure || !state.number || state.number < chosen->number || state.begun != chosen->begun))
            break;
        const Condition found = ConditionOf(state);
        if (found != Condition::Whole && !IsAside(state.file))
            engine::LogWarning(state.file.string(), state.log.empty() ? "" : " with its log",
                               kTroubles[int(found)]);
        if (found > condition) {
            chosen = &state;
            condition = found;
        }
    }
    if (condition > Condition::Blank && condition < Condition::Spoilt)
        throw DatabaseError(engine::Concat(chosen->file.string(), kTroubles[int(condition)]));

    const bool isNew = states.empty() && !isKnown;
    const std::int64_t number = chosen ? chosen->number : 0;
    const bool isOlder = isKnown ? number < newest : !isNew && (!chosen || chosen->file != file);
    for (const SavedState& state : states) newest = std::max(newest, state.number);
    // Also when the last start was on its way to that.
    const bool isBroughtBack =
        chosen && std::ranges::any_of(states, [&](const SavedState& state) {
            const bool goes = state.file == file && chosen->file != file;
            return state.begun > chosen->begun && (goes || state.number > chosen->number);
        });
    const bool isReplaced = chosen && chosen->file != file && HoldsSomething(file) &&
                            ConditionOf({.file = file}) == Condition::Whole;
    const std::filesystem::path before = PutInPlace(chosen ? *chosen : SavedState{}, file);
    if (isReplaced)
        engine::LogWarning(file.string(), isBroughtBack ? " had begun anew beside " : " was older than ",
                           chosen->file.filename().string(), ", which takes its place. It is kept as ",
                           before.filename().string(),
                           "; to go back to it, take all other files out of the folder");
    const bool hasPartOfLog = isOlder && chosen && !chosen->log.empty();
    if (hasPartOfLog || condition == Condition::Spoilt) CopyAside(file);
    Open();
    const bool isEarlier = !states.empty() && Number("PRAGMA user_version") != LatestVersion();
    Transaction change(*this);
    if (condition == Condition::Spoilt) MendRecords();
    Upgrade();
    if (isOlder || isBroughtBack) {
        if (!isBroughtBack)
            engine::LogError(file.string(), ": the last changes are lost, ",
                             chosen ? "it goes on with " + chosen->file.string()
                                    : "and there is no sound copy");
        NoteLoss(isBroughtBack ? kBroughtBack : condition <= Condition::Blank ? kBegunAnew : nullptr);
        Run("INSERT OR REPLACE INTO granted VALUES (0, ?, ?)", {kSetBackFrom, number});
        // What was put aside is older from now on, by more than a log could seem to add to it.
        newest += 100'000;
        Run("UPDATE written SET number = ?1, again = ?1", {newest});
        // Games ask for messages after the last one that they know.
        Run("INSERT INTO clubmessage SELECT max(?, ifnull(max(id), 0) + 100000), 0, '' FROM clubmessage",
            {newest});
        Run("DELETE FROM clubmessage WHERE club = 0");
    }
    change.Commit();
    for (const std::string& copy : Texts("SELECT name FROM pragma_database_list WHERE name LIKE 'copy%'"))
        Execute(engine::Concat("DETACH ", copy).c_str());
    for (const auto& copy : DatabaseCopy::Of(file)) RemoveUpgraded(copy);
    // The log has leapt ahead of its file. What follows counts only once that has caught up.
    if (Number("SELECT 1 FROM granted WHERE player = 0 AND what = ?", {kSetBackFrom})) {
        Execute("PRAGMA wal_checkpoint(TRUNCATE)");
        Run("DELETE FROM granted WHERE player = 0 AND what = ?", {kSetBackFrom});
    }
    // It was compared with all others, for good.
    if (chosen && chosen->begun) Run("UPDATE granted SET at = 1 WHERE player = 0 AND what = ?", {kBegunAnew});
    isDamaged = false;
    if (isEarlier) CopyAll(); // the others lack the steps
}

void Database::NoteLoss(const char* also) {
    Run("DELETE FROM granted WHERE player = 0 AND what LIKE ? || '%' AND what != ?",
        {kSetBack, kSetBackFrom}); // notes of an earlier one
    Run("INSERT INTO granted VALUES (0, ?, 0)", {kSetBack});
    if (also) Run("INSERT INTO granted VALUES (0, ?, 0)", {also});
}

// A record that can't be read would shut its player out. The latest one that can takes its place, or else it
// begins anew.
void Database::MendRecords() {
    std::vector<std::string> sources;
    const auto version = Number("PRAGMA main.user_version");
    int attached = 0;
    // One of an earlier version lacks what a step has changed, and has what it has deleted.
    const auto attach = [&](const std::filesystem::path& source) {
        const std::string name = engine::Concat("copy", attached++);
        Visit(engine::Concat("ATTACH ? AS ", name).c_str(), {source.string()},
              [](sqlite3_stmt*) { return true; });
        if (Number(engine::Concat("PRAGMA ", name, ".user_version").c_str()) != version) return false;
        sources.push_back(name);
        return true;
    };
    for (const auto& copy : DatabaseCopy::Of(file)) {
        if (!HoldsSomething(copy) || ConditionOf({.file = copy}) != Condition::Whole) continue;
        if (attach(copy) || version != LatestVersion()) continue;
        if (const auto upgraded = Upgraded(copy); !upgraded.empty()) attach(upgraded);
    }

    const std::vector<std::string> wrong =
        Texts(engine::Concat("SELECT player || ' ' || topic FROM state", kWrong).c_str());
    const auto devices = Number("SELECT count(*) FROM identity");
    for (const std::string& record : wrong) engine::LogError("The database has a damaged record: ", record);
    // They can't let go of a text that is no JSON.
    constexpr const char* kIndexes =
        " FROM sqlite_schema WHERE type = 'index' AND tbl_name = 'state' AND sql IS NOT NULL";
    const std::vector<std::string> indexes = Texts(engine::Concat("SELECT sql", kIndexes).c_str());
    for (const std::string& name : Texts(engine::Concat("SELECT name", kIndexes).c_str()))
        Execute(engine::Concat("DROP INDEX ", name).c_str());
    Execute(engine::Concat("UPDATE OR REPLACE state SET topic = topic || ' damaged'", kWrong).c_str());
    Execute("DELETE FROM identity_copy WHERE player != -negative;"
            "INSERT OR REPLACE INTO identity SELECT name, player FROM identity_copy;"
            "INSERT OR IGNORE INTO identity_copy SELECT name, player, -player FROM identity");
    for (const std::string& source : sources) {
        // No record is ever deleted: what is missing here was damaged.
        Execute(engine::Concat("INSERT OR IGNORE INTO state SELECT player, topic, record FROM ", source,
                               ".state; INSERT OR IGNORE INTO identity SELECT name, player FROM ", source,
                               ".identity")
                    .c_str());
    }
    for (const std::string& index : indexes) Execute(index.c_str());
    if (!wrong.empty() || Number("SELECT count(*) FROM identity") < devices) NoteLoss();
}

void Database::Maintain(double now) {
    if (isDamaged) {
        copy.reset();
        Close();
        GiveWay();
        OpenNewest();
        copiedAt = 0;
    }
    if (copiedAt == 0)
        Run("UPDATE granted SET at = ? WHERE player = 0 AND what = ? AND at = 0",
            {std::int64_t(now), kSetBack});
    if (!copy && std::abs(now - copiedAt) < kCopyEvery) return; // the clock may be set back
    GiveWay();
    copiedAt = now;
    if (!copy) copy = std::make_unique<DatabaseCopy>(connection.get(), file);
    if (!copy->Step()) copy.reset();
}

void Database::Throw(int code) {
    if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB) isDamaged = true;
    // SQLite has no code of its own for a user's share that is used up.
    if (code == SQLITE_FULL || (code == SQLITE_IOERR && errno == EDQUOT)) lacksRoom = true;
    ThrowDatabaseError(file, connection.get(), code);
}

std::vector<const char*> Database::steps{kTables};

std::int64_t Database::LatestVersion() { return kFirst + std::ssize(steps) - 1; }

bool Database::CanDo(const std::string& sql) {
    sqlite3* opened = nullptr;
    sqlite3_open(":memory:", &opened);
    const std::unique_ptr<sqlite3, Closer> fresh(opened);
    RecordKinds::AddSqlFunctions(opened);
    std::string all;
    for (const char* step : steps) all += step;
    all += sql;
    return sqlite3_exec(opened, all.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK;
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
    std::filesystem::permissions(file, kOwnersOnly, isOthers);

    Execute("PRAGMA locking_mode = EXCLUSIVE");
    RecordKinds::AddSqlFunctions(opened);
    Execute("PRAGMA journal_mode = WAL");
    Execute(durability == Durability::PowerCut ? "PRAGMA synchronous = FULL" : "PRAGMA synchronous = OFF");
}

void Database::Upgrade() {
    const std::int64_t version = *Number("PRAGMA user_version"), latest = LatestVersion();
    if (version == latest) return;
    // JSON functions stop at any other text.
    if (version > 0)
        for (const char* table : {"state", "letter", "match", "turn", "clubmessage"})
            Execute(engine::Concat("UPDATE ", table,
                                   " SET record = json_quote(record) WHERE NOT json_valid(record)")
                        .c_str());
    constexpr const char* kEmpty =
        "SELECT player || ' ' || topic || iif(typeof(key) = 'text', ' ' || key, '')"
        " AS place FROM state, json_tree(record) WHERE type = 'null' ORDER BY place";
    const std::vector<std::string> emptyBefore = version > 0 ? Texts(kEmpty) : std::vector<std::string>();
    for (std::int64_t next = std::max(version + 1, kFirst); next <= latest; next++)
        Execute(steps[std::size_t(next - kFirst)]);
    // Else what they have changed would count as damaged.
    const std::string summed = "summed(player, topic, json_remove(record, '$.checksum'))";
    Execute(engine::Concat("UPDATE state SET record = ", summed,
                           " WHERE iif(json_valid(record), record != ", summed,
                           ", FALSE);"
                           "DELETE FROM identity_copy;"
                           "INSERT INTO identity_copy SELECT name, player, -player FROM identity;"
                           "PRAGMA application_id = ",
                           kApplication, "; PRAGMA user_version = ", latest)
                .c_str());
    Run("UPDATE written SET version = ?", {latest});
    std::vector<std::string> lost =
        Texts(engine::Concat("SELECT player || ' ' || topic FROM state", kWrong).c_str());
    std::ranges::set_difference(Texts(kEmpty), emptyBefore, std::back_inserter(lost));
    if (!lost.empty())
        throw DatabaseError(engine::Concat("The step to version ", latest, " would lose ", lost.size(),
                                           " records or values, such as ", lost.front()));
}

void Database::Execute(const char* sql) {
    const int code = sqlite3_exec(Connection(), sql, nullptr, nullptr, nullptr);
    if (code != SQLITE_OK) Throw(code);
}

void Database::Visit(const char* sql, Values values, const std::function<bool(sqlite3_stmt*)>& onRow) {
    sqlite3_stmt* prepared = nullptr;
    int code = sqlite3_prepare_v2(Connection(), sql, -1, &prepared, nullptr);
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> statement(prepared, sqlite3_finalize);
    int place = 0;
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
    if (code == SQLITE_OK)
        while ((code = sqlite3_step(prepared)) == SQLITE_ROW)
            if (!onRow(prepared)) return;
    if (code != SQLITE_DONE) Throw(code);
}

int Database::Run(const char* sql, Values values) {
    std::optional<Transaction> alone; // so that it's counted
    if (sqlite3_get_autocommit(Connection())) alone.emplace(*this);
    Visit(sql, values, [](sqlite3_stmt*) { return true; });
    const int changes = sqlite3_changes(connection.get());
    if (alone) alone->Commit();
    return changes;
}

std::optional<std::int64_t> Database::Number(const char* sql, Values values) {
    std::optional<std::int64_t> found;
    Visit(sql, values, [&](sqlite3_stmt* row) {
        found = sqlite3_column_int64(row, 0);
        return false;
    });
    return found;
}

std::vector<std::string> Database::Texts(const char* sql, Values values) {
    std::vector<std::string> found;
    Visit(sql, values, [&](sqlite3_stmt* row) {
        auto* text = reinterpret_cast<const char*>(sqlite3_column_text(row, 0));
        found.emplace_back(text ? text : "", std::size_t(sqlite3_column_bytes(row, 0)));
        return true;
    });
    return found;
}

std::vector<std::vector<std::int64_t>> Database::Rows(const char* sql, Values values) {
    std::vector<std::vector<std::int64_t>> found;
    Visit(sql, values, [&](sqlite3_stmt* row) {
        auto& numbers = found.emplace_back();
        for (int i = 0; i < sqlite3_column_count(row); i++) numbers.push_back(sqlite3_column_int64(row, i));
        return true;
    });
    return found;
}

std::optional<std::string> Database::Text(const char* sql, Values values) {
    std::vector<std::string> found = Texts(sql, values);
    if (found.empty()) return std::nullopt;
    return std::move(found.front());
}

Transaction::Transaction(Database& database)
    : database(database), isPart(!sqlite3_get_autocommit(database.Connection())),
      changesBefore(sqlite3_total_changes64(database.connection.get())) {
    database.Execute(isPart ? "SAVEPOINT part" : "BEGIN IMMEDIATE");
}

Transaction::~Transaction() {
    const char* undo = isPart ? "ROLLBACK TO part; RELEASE part" : "ROLLBACK";
    if (isOpen) sqlite3_exec(database.connection.get(), undo, nullptr, nullptr, nullptr);
}

void Transaction::Commit() {
    std::optional<std::int64_t> number;
    if (!isPart && sqlite3_total_changes64(database.connection.get()) != changesBefore) {
        database.GiveWay();
        number =
            database.Number("UPDATE written SET number = number + 1, again = number + 1 RETURNING number");
    }
    database.Execute(isPart ? "RELEASE part" : "COMMIT");
    isOpen = false;
    if (number) Database::lacksRoom = false;
    if (number && !database.isUnhurried) database.last->Write(*number);
}

NoDiskWait::NoDiskWait(Database& database) : database(database) { Set(true); }
NoDiskWait::~NoDiskWait() { Set(false); }

void NoDiskWait::Set(bool isUnhurried) {
    database.isUnhurried = isUnhurried;
    if (database.durability == Durability::PowerCut && database.connection)
        sqlite3_exec(database.connection.get(),
                     isUnhurried ? "PRAGMA synchronous = NORMAL" : "PRAGMA synchronous = FULL", nullptr,
                     nullptr, nullptr);
}

}
