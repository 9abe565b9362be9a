#include "server/store/SavedStates.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/store/DatabaseCopy.h"
#include "server/store/DatabaseFiles.h"
#include "server/store/RecordKinds.h"
#include "server/store/SetBack.h"

#include <fcntl.h>
#include <fstream>
#include <sqlite3.h>
#include <unistd.h>

namespace game::server {

namespace fs = std::filesystem;

// ---- a look into a file

namespace {

std::string ReadPart(const fs::path& file, std::uintmax_t at, std::size_t size) {
    std::string bytes(size, '\0');
    std::ifstream in(file, std::ios::binary);
    if (!in.seekg(std::streamoff(at)) || !in.read(bytes.data(), std::streamsize(size)))
        throw Unreadable(file);
    return bytes;
}

// With wrong numbers there, SQLite would take the file for a later version's, or one that it mustn't change.
bool HasKnownVersions(const fs::path& file) {
    constexpr std::size_t kWriteVersion = 18, kSchemaFormat = 44, kEnd = 48;
    if (fs::file_size(file) < kEnd) return false;
    const std::string head = ReadPart(file, 0, kEnd);
    return (head[kWriteVersion] == 1 || head[kWriteVersion] == 2) &&
           head.substr(kSchemaFormat) <= std::string("\0\0\0\4", 4);
}

struct Damage {}; // thrown when SQLite has found some

// A connection to a state, which changes no file and leaves no others. Its functions throw Damage; or a
// DatabaseError when it can't look, since the file may be whole then.
class Look {
public:
    explicit Look(const SavedState& state) : Look() { // so that the destructor runs if this throws
        file = state.file;
        const bool hasLog = !state.log.empty();
        if (!HasKnownVersions(file)) throw Damage();
        if (hasLog && state.log != LogOf(file)) LendLog(state.log);
        sqlite3* opened = nullptr;
        const char* option = hasLog ? "" : "?immutable=1"; // then SQLite ignores a log beside the file
        const std::string address = engine::Concat("file:", engine::UrlEncode(file.string()), option);
        // SQLite must be allowed to write to read a log. It won't: see the option below.
        const int flags = hasLog ? SQLITE_OPEN_READWRITE : SQLITE_OPEN_READONLY;
        const int code =
            sqlite3_open_v2(address.c_str(), &opened, flags | SQLITE_OPEN_URI | SQLITE_OPEN_NOMUTEX, nullptr);
        connection.reset(opened);
        if (code != SQLITE_OK) Fail(code);
        sqlite3_busy_timeout(opened, kPatienceWithOthers);
        sqlite3_db_config(opened, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
        RecordKinds::AddSqlFunctions(opened);
        Number("PRAGMA locking_mode = EXCLUSIVE");
    }
    ~Look() {
        connection.reset();
        std::error_code none;
        if (!lentLog.empty()) fs::remove(lentLog, none);
    }
    Look(const Look&) = delete;

    // The first column of the first row; nothing without rows.
    std::optional<std::int64_t> Number(const std::string& sql) const {
        sqlite3_stmt* prepared = nullptr;
        int code = sqlite3_prepare_v2(connection.get(), sql.c_str(), -1, &prepared, nullptr);
        const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> statement(prepared, sqlite3_finalize);
        if (code == SQLITE_OK) code = sqlite3_step(prepared);
        if (code == SQLITE_DONE) return {};
        if (code == SQLITE_ERROR && Database::CanDo(sql)) throw Damage(); // a name in the file is wrong
        if (code != SQLITE_ROW) Fail(code);
        return sqlite3_column_int64(prepared, 0);
    }

private:
    Look() = default;
    // SQLite only reads a log beside the file. StatesOf has found none there, or an empty one.
    void LendLog(const fs::path& log) {
        lentLog = LogOf(file); // first, so that no part stays
        std::error_code error;
        fs::create_hard_link(log, lentLog, error);
        if (error) fs::copy_file(log, lentLog, fs::copy_options::overwrite_existing); // a disk without links
    }
    [[noreturn]] void Fail(int code) const {
        if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB) throw Damage();
        ThrowDatabaseError(file, connection.get(), code);
    }

    fs::path file, lentLog;
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> connection{nullptr, sqlite3_close};
};

// Returns what `work` finds in a state, or `damaged`.
template <class Result> Result LookAt(const SavedState& state, Result damaged, const auto& work) {
    const auto look = [&]() -> std::optional<Result> {
        try {
            return work(Look(state));
        } catch (Damage) {
            return {};
        }
    };
    if (const auto found = look()) return *found;
    // SQLite also takes it for damage when a file can't be read at the moment. So all of it is read, which
    // may throw, and SQLite has to find the damage again.
    for (const fs::path& file : {state.file, state.log})
        if (!file.empty()) ReadPart(file, 0, fs::file_size(file));
    return look().value_or(damaged);
}

// ---- the newest state

// When the state was begun anew, plus 1, since that is 0 before the server's first step. Nothing once it was
// compared with all others.
const std::string kSinceBegunAnew = engine::Concat(
    "SELECT max(at) + 1 FROM granted WHERE player = 0 AND what = '", kSetBack,
    "' AND EXISTS (SELECT 1 FROM granted WHERE player = 0 AND what = '", kBegunAnew, "' AND at = 0)");

const std::string kFormerNumber =
    engine::Concat("SELECT at FROM granted WHERE player = 0 AND what = '", kSetBackFrom, '\'');

// Fills in all numbers of the state. False: the file doesn't tell them.
bool ReadNumbers(SavedState& state) {
    return LookAt(state, false, [&](const Look& look) {
        const auto number = look.Number("SELECT number FROM written WHERE number = again");
        state.lastChange = number.value_or(0);
        state.begunAnew = look.Number(kSinceBegunAnew).value_or(0);
        state.setBackFrom = look.Number(kFormerNumber).value_or(-1);
        return number.has_value();
    });
}

// How much players own in it, as the length of their records. Sparring partners, who have no language, don't
// count, nor do letters, since one tells of the loss.
std::int64_t Belongings(const SavedState& state) {
    return LookAt(state, std::int64_t(0), [](const Look& look) {
        constexpr const char* kAll =
            "SELECT sum(length(iif(json_valid(record), json_remove(record, '$.checksum'), record)))"
            " FROM state WHERE topic != 'mail' AND player IN (SELECT player FROM state WHERE"
            " topic = 'profile' AND iif(json_valid(record), record ->> 'language', 'damaged') != '')";
        return look.Number(kAll).value_or(0);
    });
}

// With all that have begun at the same time. Of equally rich ones, the last counts, which is the oldest.
void PutRichestFirst(std::vector<SavedState>& states) {
    std::int64_t most = 0, begun = 0; // what the richest owns, and when it was begun
    for (const SavedState& state : states) {
        const std::int64_t owned = Belongings(state);
        if (owned < most) continue;
        most = owned;
        begun = state.begunAnew;
    }
    std::ranges::stable_partition(states, [&](const SavedState& state) { return state.begunAnew == begun; });
}

// How many changes a log holds at most: https://www.sqlite.org/fileformat2.html#walformat
std::int64_t ChangesIn(const fs::path& log) {
    constexpr std::size_t kHead = 32, kFrameHead = 24, kSalts = 8;
    const std::uintmax_t size = fs::file_size(log);
    if (size < kHead) return 0;
    const auto number = [](const std::string& bytes, std::size_t at) { // the first byte is the highest
        std::uint32_t value = 0;
        for (std::size_t i = at; i < at + 4; i++) value = value << 8 | std::uint8_t(bytes[i]);
        return value;
    };
    const std::string head = ReadPart(log, 0, kHead);
    const std::uintmax_t frame = kFrameHead + number(head, 8);
    std::int64_t changes = 0;
    for (std::uintmax_t at = kHead; at + frame <= size; at += frame) {
        const std::string each = ReadPart(log, at, kFrameHead);
        if (each.compare(8, kSalts, head, 16, kSalts) != 0) break; // this and all after it are older
        const bool endsChange = number(each, 4) != 0;
        if (endsChange) changes++;
    }
    return changes;
}

// The state of a file alone and, before it, that with a log, if there is one that continues the file.
std::vector<SavedState> StatesOf(const fs::path& file, const fs::path& database) {
    if (!HoldsSomething(file)) return {};
    SavedState alone{.file = file};
    const bool isNumbered = ReadNumbers(alone);
    // The database's log may also continue one of its copies.
    const fs::path log = HoldsSomething(LogOf(file)) ? LogOf(file) : LogOf(database);
    const std::int64_t changes = HoldsSomething(log) ? ChangesIn(log) : 0;
    if (changes == 0) return {alone};

    SavedState continued{.file = file, .log = log};
    ReadNumbers(continued);
    // A full disk may leave a part of the log in the file, which can only be read with the rest then.
    const bool isPart = !isNumbered && log == LogOf(file);
    // If the file is at change 50, and the log has 3, both are at 50 to 53, or were until a loss was noted.
    const auto isNext = [&](std::int64_t number) {
        return number >= alone.lastChange && number <= alone.lastChange + changes;
    };
    if (isPart || isNext(continued.lastChange) || isNext(continued.setBackFrom)) return {continued, alone};
    return {alone};
}

// The number is written twice, so that a damaged one is noticed.
std::int64_t ReadTwice(const fs::path& file) {
    constexpr std::size_t kLongest = 100;
    std::error_code fault;
    const std::string text = engine::ReadSavedFile(file, fault, kLongest).value_or("");
    // Only the first line counts: a rest of a longer one may follow.
    if (fault) throw DatabaseError(engine::Concat(file.string(), ": ", fault.message()));
    const auto parts = engine::Split(text.substr(0, text.find('\n')), " ");
    if (parts.size() != 2 || parts[0] != parts[1]) return 0;
    return engine::ParseNumber<std::int64_t>(parts[0]).value_or(0);
}

}

std::vector<SavedState> SavedStates(const fs::path& file) {
    std::vector<fs::path> files{file};
    for (const fs::path& copy : DatabaseCopy::Of(file)) files.push_back(copy);
    for (const fs::path& aside : AllAside(file)) files.push_back(aside);

    std::vector<SavedState> states;
    const std::int64_t last = ReadTwice(Beside(file, ".written"));
    // Whether the database itself was found, and is the newest state. Then what lies beside it isn't needed.
    const auto hasNewest = [&] {
        return last && !states.empty() && states.front().file == file && states.front().lastChange >= last &&
               ConditionOf(states.front()) == Condition::Whole;
    };
    for (const fs::path& each : files) {
        try {
            std::ranges::copy(StatesOf(each, file), std::back_inserter(states));
        } catch (const std::runtime_error& error) { // it may be on a bad part of the disk
            if (each == file || !hasNewest()) throw;
            engine::LogWarning(error.what());
        }
    }
    std::ranges::stable_sort(states, std::greater(), &SavedState::lastChange);
    if (!states.empty() && states.front().begunAnew) PutRichestFirst(states);
    return states;
}

// ---- its condition

static Condition ConditionIn(const Look& look) {
    using enum Condition;
    constexpr std::int64_t kOldest = 5; // the first version that can be taken through the steps
    const bool isOurs = look.Number("PRAGMA application_id") == Database::kApplication;
    const auto version = look.Number("PRAGMA user_version");
    std::optional<std::int64_t> repeated; // the version is written twice, so that a damaged one is noticed
    if (look.Number("SELECT 1 FROM sqlite_schema WHERE lower(name) = 'written'"))
        repeated = look.Number("SELECT version FROM written").value_or(0);

    // This comes first: a later version may have changed all that is looked at below.
    if (isOurs && version == repeated && version > Database::LatestVersion()) return Newer;
    if (look.Number("SELECT quick_check = 'ok' FROM pragma_quick_check") != 1) throw Damage();
    if (look.Number("SELECT count(*) FROM sqlite_schema") == 0) return Blank;
    if (!isOurs) return Foreign;
    if (!repeated) return Earlier;
    if (version != repeated) return Damaged; // steps would be done again
    if (version < kOldest) return Earlier;
    look.Number("EXPLAIN UPDATE state SET record = ''"); // finds damage in the definitions of indexes
    const std::string isWhole = engine::Concat("SELECT NOT EXISTS (SELECT 1 FROM (",
                                               RecordKinds::kCheckEachRow, ") WHERE isRight IS NOT 1)");
    return look.Number(isWhole) == 1 ? Whole : Spoilt;
}

Condition ConditionOf(const SavedState& state) { return LookAt(state, Condition::Damaged, ConditionIn); }

// ---- the number of the last change

LastChange::LastChange(const fs::path& database) : file(Beside(database, ".written")) {
    std::error_code none;
    if (fs::is_directory(file, none)) PutAside(file);
}
LastChange::~LastChange() {
    if (handle >= 0) close(handle);
}

std::int64_t LastChange::Read() const { return ReadTwice(file); }

void LastChange::Write(std::int64_t number) {
    if (handle < 0) handle = open(file.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
    const std::string text = engine::Concat(number, ' ', number, '\n');
    if (handle >= 0 && pwrite(handle, text.data(), text.size(), 0) != std::ssize(text))
        engine::LogWarning(file.string(), " can't be written");
}

}
