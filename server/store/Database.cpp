#include "server/store/Database.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/store/DatabaseCopy.h"
#include "server/store/RecordKinds.h"
#include "server/store/SavedStates.h"
#include "server/store/SetBack.h"
#include "server/store/Tables.h"

#include <cerrno>
#include <sqlite3.h>
#include <unistd.h>

namespace game::server {

namespace {

constexpr std::int64_t kFirst = 6; // the version that the first step leads to
constexpr double kSecondsBetweenCopies = 600;

// Finds records that can't be read.
constexpr const char* kWrong =
    " WHERE NOT sound(player, topic, record, (SELECT user_version FROM pragma_user_version))";

const char* TroubleWith(Condition condition) {
    switch (condition) {
    case Condition::Damaged:
        return " is damaged";
    case Condition::Blank:
        return " holds nothing";
    case Condition::Foreign:
        return " belongs to another program";
    case Condition::Earlier:
        return " comes from before version 1.0, and can't be used";
    case Condition::Newer:
        return " belongs to a newer server";
    case Condition::Spoilt:
        return " has records that can't be read";
    case Condition::Whole:
        break;
    }
    return "";
}

// Lets this user read and write the database if it is theirs. Throws if it isn't: an older state would take
// its place.
void MakeUsable(const std::filesystem::path& file) {
    using std::filesystem::perms;
    std::error_code error;
    std::filesystem::permissions(file.parent_path(), perms::owner_all, std::filesystem::perm_options::add,
                                 error);
    for (const auto& each : {file, LogOf(file)}) {
        if (!std::filesystem::is_regular_file(each, error)) continue;
        std::filesystem::permissions(each, kOwnersOnly, error); // SQLite's other files get them, too
        if (access(each.c_str(), R_OK | W_OK) != 0)
            throw DatabaseError(engine::Concat(each.string(), " can't be read and written by this user"));
    }
}

// ---- copies of an earlier version, while damaged records are mended

std::filesystem::path FolderOfUpgraded(const std::filesystem::path& copy) {
    return copy.string() + "-upgraded";
}
void RemoveUpgraded(const std::filesystem::path& copy) {
    std::error_code none;
    std::filesystem::remove_all(FolderOfUpgraded(copy), none);
}

// Makes another copy of this copy, and takes it through the steps that it lacks. Empty when it can't be used.
// Throws when there is no room for it: records would begin anew which the copy still has.
std::filesystem::path Upgraded(const std::filesystem::path& copy) {
    RemoveUpgraded(copy);
    const std::filesystem::path upgraded = FolderOfUpgraded(copy) / "server.db";
    const bool isDone = engine::RunGuarded("copy of an earlier version", [&] {
        std::filesystem::create_directory(upgraded.parent_path());
        std::filesystem::copy_file(copy, upgraded);
        Database(upgraded, Durability::Crash); // does the steps, and ends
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

// ---- opening

void Database::OpenNewest() {
    MakeUsable(file);
    const std::vector<SavedState> states = SavedStates(file);
    const std::int64_t lastKnown = last->Read();
    const Choice chosen = Choose(states);
    const Loss loss = LossWith(chosen, states, lastKnown);
    TakePlace(chosen, loss);

    Open();
    const bool lacksSteps = !states.empty() && Number("PRAGMA user_version") != LatestVersion();
    Transaction change(*this);
    if (chosen.condition == Condition::Spoilt) MendRecords();
    Upgrade();
    if (loss.isOlder || loss.isBroughtBack) NoteSetBack(chosen, loss);
    change.Commit();

    DetachCopies();
    FinishSetBack();
    // It was compared with all others, and need not be again.
    if (chosen.state && chosen.state->begunAnew)
        Run("UPDATE granted SET at = 1 WHERE player = 0 AND what = ?", {kBegunAnew});
    isDamaged = false;
    if (lacksSteps) CopyAll(); // the former copies lack them, too
}

// The first state that can be used; or the best of several that are equally new, since one damaged byte can
// make a file look spoilt, or like that of another program.
Database::Choice Database::Choose(const std::vector<SavedState>& states) {
    Choice chosen;
    for (const SavedState& state : states) {
        if (chosen.condition > Condition::Blank) {
            const bool isSure =
                chosen.condition > Condition::Foreign && chosen.condition != Condition::Spoilt;
            // Where a file doesn't tell its number, the order alone says what is newer.
            const bool isAsNew = state.lastChange && state.lastChange >= chosen.state->lastChange &&
                                 state.begunAnew == chosen.state->begunAnew;
            if (isSure || !isAsNew) break;
        }
        const Condition found = ConditionOf(state);
        if (found != Condition::Whole && !IsAside(state.file))
            engine::LogWarning(state.file.string(), state.log.empty() ? "" : " with its log",
                               TroubleWith(found));
        if (found > chosen.condition) chosen = {&state, found};
    }
    const bool isRefused = chosen.condition > Condition::Blank && chosen.condition < Condition::Spoilt;
    if (isRefused)
        throw DatabaseError(engine::Concat(chosen.state->file.string(), TroubleWith(chosen.condition)));
    return chosen;
}

// `lastKnown`: the number of the last change; 0: unknown.
Database::Loss Database::LossWith(const Choice& chosen, const std::vector<SavedState>& states,
                                  std::int64_t lastKnown) const {
    const SavedState* state = chosen.state;
    Loss loss{.newest = lastKnown};
    for (const SavedState& each : states) loss.newest = std::max(loss.newest, each.lastChange);
    if (lastKnown > 0)
        loss.isOlder = (state ? state->lastChange : 0) < lastKnown;
    else
        loss.isOlder = !states.empty() && (!state || state->file != file);
    // True as well if the last start was interrupted while it did this.
    loss.isBroughtBack =
        state && std::ranges::any_of(states, [&](const SavedState& other) {
            const bool wasInPlace = other.file == file && state->file != file;
            return other.begunAnew > state->begunAnew && (wasInPlace || other.lastChange > state->lastChange);
        });
    return loss;
}

void Database::TakePlace(const Choice& chosen, const Loss& loss) {
    const SavedState state = chosen.state ? *chosen.state : SavedState{};
    const bool replacesSound = chosen.state && state.file != file && HoldsSomething(file) &&
                               ConditionOf({.file = file}) == Condition::Whole;
    const std::filesystem::path before = PutInPlace(state, file);
    if (replacesSound)
        engine::LogWarning(file.string(), loss.isBroughtBack ? " had begun anew beside " : " was older than ",
                           state.file.filename().string(), ", which takes its place. It is kept as ",
                           before.filename().string(),
                           "; to go back to it, take all other files out of the folder");
    const bool lacksPartOfLog = loss.isOlder && !state.log.empty();
    if (lacksPartOfLog || chosen.condition == Condition::Spoilt) CopyAside(file);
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

void Database::NoteSetBack(const Choice& chosen, const Loss& loss) {
    if (!loss.isBroughtBack)
        engine::LogError(file.string(), ": the last changes are lost, ",
                         chosen.state ? "it goes on with " + chosen.state->file.string()
                                      : "and there is no sound copy");
    if (loss.isBroughtBack)
        NoteLoss(kBroughtBack);
    else
        NoteLoss(chosen.condition <= Condition::Blank ? kBegunAnew : nullptr);
    Run("INSERT OR REPLACE INTO granted VALUES (0, ?, ?)",
        {kSetBackFrom, chosen.state ? chosen.state->lastChange : 0});
    // With this number, all that was put aside is older from now on, whatever a log seems to add to it.
    const std::int64_t number = loss.newest + 100'000;
    Run("UPDATE written SET number = ?1, again = ?1", {number});
    // Games ask for messages after the last one that they know: the next one gets a higher number than any
    // before.
    Run("INSERT INTO clubmessage SELECT max(?, ifnull(max(id), 0) + 100000), 0, '' FROM clubmessage",
        {number});
    Run("DELETE FROM clubmessage WHERE club = 0");
}

// `also`: another name of SetBack.h.
void Database::NoteLoss(const char* also) {
    // Notes of an earlier loss.
    Run("DELETE FROM granted WHERE player = 0 AND what LIKE ? || '%' AND what != ?",
        {kSetBack, kSetBackFrom});
    Run("INSERT INTO granted VALUES (0, ?, 0)", {kSetBack});
    if (also) Run("INSERT INTO granted VALUES (0, ?, 0)", {also});
}

// The log already has the new number of NoteSetBack, and the file still the former one. Until the file has
// it, too, kSetBackFrom shows the next start that they belong together.
void Database::FinishSetBack() {
    if (!Number("SELECT 1 FROM granted WHERE player = 0 AND what = ?", {kSetBackFrom})) return;
    Execute("PRAGMA wal_checkpoint(TRUNCATE)");
    Run("DELETE FROM granted WHERE player = 0 AND what = ?", {kSetBackFrom});
}

// ---- damaged records

// A record that can't be read would shut its player out. The latest copy of it that can be read takes its
// place, or else it begins anew.
void Database::MendRecords() {
    const std::vector<std::string> copies = AttachCopies();
    const std::vector<std::string> wrong =
        Texts(engine::Concat("SELECT player || ' ' || topic FROM state", kWrong).c_str());
    const auto identities = Number("SELECT count(*) FROM identity");
    for (const std::string& record : wrong) engine::LogError("The database has a damaged record: ", record);

    // Indexes go first, and are made anew at the end: they can't let go of a text that is no JSON.
    constexpr const char* kIndexes =
        " FROM sqlite_schema WHERE type = 'index' AND tbl_name = 'state' AND sql IS NOT NULL";
    const std::vector<std::string> indexes = Texts(engine::Concat("SELECT sql", kIndexes).c_str());
    for (const std::string& name : Texts(engine::Concat("SELECT name", kIndexes).c_str()))
        Execute(engine::Concat("DROP INDEX ", name).c_str());

    Execute(engine::Concat("UPDATE OR REPLACE state SET topic = topic || ' damaged'", kWrong).c_str());
    Execute("DELETE FROM identity_copy WHERE player != -negative;"
            "INSERT OR REPLACE INTO identity SELECT name, player FROM identity_copy;"
            "INSERT OR IGNORE INTO identity_copy SELECT name, player, -player FROM identity");
    // No record is ever deleted. So what a copy has, and is missing here, was damaged.
    for (const std::string& source : copies)
        Execute(engine::Concat("INSERT OR IGNORE INTO state SELECT player, topic, record FROM ", source,
                               ".state; INSERT OR IGNORE INTO identity SELECT name, player FROM ", source,
                               ".identity")
                    .c_str());
    for (const std::string& index : indexes) Execute(index.c_str());
    if (!wrong.empty() || Number("SELECT count(*) FROM identity") < identities) NoteLoss();
}

// Returns under which names the sound copies can be read, the newest first.
std::vector<std::string> Database::AttachCopies() {
    std::vector<std::string> names;
    const auto version = Number("PRAGMA main.user_version");
    int attached = 0;
    // False for a copy of another version, which lacks what a step has changed, and has what it has deleted.
    const auto attach = [&](const std::filesystem::path& source) {
        const std::string name = engine::Concat("copy", attached);
        attached++;
        Visit(engine::Concat("ATTACH ? AS ", name).c_str(), {source.string()},
              [](sqlite3_stmt*) { return true; });
        if (Number(engine::Concat("PRAGMA ", name, ".user_version").c_str()) != version) return false;
        names.push_back(name);
        return true;
    };
    for (const auto& each : DatabaseCopy::Of(file)) {
        if (!HoldsSomething(each) || ConditionOf({.file = each}) != Condition::Whole) continue;
        if (attach(each) || version != LatestVersion()) continue;
        const std::filesystem::path upgraded = Upgraded(each);
        if (!upgraded.empty()) attach(upgraded);
    }
    return names;
}

void Database::DetachCopies() {
    for (const std::string& name : Texts("SELECT name FROM pragma_database_list WHERE name LIKE 'copy%'"))
        Execute(engine::Concat("DETACH ", name).c_str());
    for (const auto& each : DatabaseCopy::Of(file)) RemoveUpgraded(each);
}

// ---- versions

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

void Database::Upgrade() {
    const std::int64_t version = Number("PRAGMA user_version").value(), latest = LatestVersion();
    if (version == latest) return;
    const bool isNew = version <= 0;
    if (!isNew) // JSON functions stop at any other text
        for (const char* table : {"state", "letter", "match", "turn", "clubmessage"})
            Execute(engine::Concat("UPDATE ", table,
                                   " SET record = json_quote(record) WHERE NOT json_valid(record)")
                        .c_str());
    constexpr const char* kNulls = // values without anything, by their places
        "SELECT player || ' ' || topic || iif(typeof(key) = 'text', ' ' || key, '')"
        " AS place FROM state, json_tree(record) WHERE type = 'null' ORDER BY place";
    const std::vector<std::string> nullsBefore = isNew ? std::vector<std::string>() : Texts(kNulls);

    for (std::int64_t next = std::max(version + 1, kFirst); next <= latest; next++)
        Execute(steps[std::size_t(next - kFirst)]);

    // Without new checksums, what the steps have changed would count as damaged.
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
    if (copiedAt == 0)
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

void Database::Closer::operator()(sqlite3* connection) const { sqlite3_close_v2(connection); }

// ---- statements

sqlite3* Database::Connection() const {
    if (!connection) throw DatabaseError("Database: it isn't open");
    return connection.get();
}

void Database::Throw(int code) {
    if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB) isDamaged = true;
    // SQLite has no code of its own for a user's share of the disk that is used up.
    const bool isShareUsedUp = code == SQLITE_IOERR && errno == EDQUOT;
    if (code == SQLITE_FULL || isShareUsedUp) lacksRoom = true;
    ThrowDatabaseError(file, connection.get(), code);
}

void Database::Execute(const char* sql) {
    const int code = sqlite3_exec(Connection(), sql, nullptr, nullptr, nullptr);
    if (code != SQLITE_OK) Throw(code);
}

void Database::Visit(const char* sql, Values values, const std::function<bool(sqlite3_stmt*)>& onRow) {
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
