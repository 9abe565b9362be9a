#include "server/store/SavedStates.h"

#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/store/DatabaseCopy.h"
#include "server/store/RecordKinds.h"

#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <ranges>
#include <sqlite3.h>
#include <unistd.h>

namespace game::server {

namespace fs = std::filesystem;

namespace {

fs::path With(fs::path file, std::string_view ending) { return file += ending; }

fs::path Aside(const fs::path& file, int number) {
    return With(file, engine::Concat(".damaged", number > 1 ? std::to_string(number) : ""));
}

// In their order. Some may be missing, or have left only their log.
std::vector<fs::path> AllAside(const fs::path& file) {
    std::map<int, fs::path> found;
    const std::string start = Aside(file, 1).filename().string();
    for (const auto& each : fs::directory_iterator(file.parent_path())) {
        const std::string name = each.path().filename().string();
        if (!name.starts_with(start)) continue;
        const std::string number = name.substr(start.size());
        if (number.empty() || engine::ParseNumber<int>(number))
            found[engine::ParseNumber<int>(number).value_or(1)] = each.path();
    }
    std::vector<fs::path> files;
    for (auto& [number, each] : found) files.push_back(std::move(each));
    return files;
}

std::string ReadPart(const fs::path& file, std::uintmax_t at, std::size_t size) {
    std::string bytes(size, '\0');
    std::ifstream in(file, std::ios::binary);
    if (!in.seekg(std::streamoff(at)) || !in.read(bytes.data(), std::streamsize(size)))
        throw Unreadable(file);
    return bytes;
}

// SQLite takes wrong numbers there for a later version's, or an order not to write to the file.
bool HasKnownVersions(const fs::path& file) {
    constexpr std::size_t kWriteVersion = 18, kSchemaFormat = 44, kEnd = 48;
    if (fs::file_size(file) < kEnd) return false;
    const std::string head = ReadPart(file, 0, kEnd);
    return (head[kWriteVersion] == 1 || head[kWriteVersion] == 2) &&
           head.substr(kSchemaFormat) <= std::string("\0\0\0\4", 4);
}

struct Damage {}; // that SQLite has found

// A connection that neither writes to the files nor makes others. It answers, throws Damage, or a
// DatabaseError when it can't look: then the file may be whole.
class Look {
public:
    explicit Look(const SavedState& state) : Look() {
        file = state.file;
        if (!HasKnownVersions(file)) throw Damage();
        const fs::path log = LogOf(file);
        if (!state.log.empty() && state.log != log) {
            std::error_code error;
            fs::create_hard_link(state.log, log, error);
            if (error) // some disks know no links
                fs::copy_file(state.log, log, fs::copy_options::overwrite_existing);
            lent = log;
        }
        std::string address = "file:";
        for (const char c : file.string())
            address +=
                std::strchr("%?#", c) ? engine::Concat('%', engine::ToHex({&c, 1})) : std::string(1, c);
        if (state.log.empty()) address += "?immutable=1"; // as if there were none
        sqlite3* opened = nullptr;
        const int code = sqlite3_open_v2(address.c_str(), &opened,
                                         (state.log.empty() ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE) |
                                             SQLITE_OPEN_URI | SQLITE_OPEN_NOMUTEX,
                                         nullptr);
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
        if (!lent.empty()) fs::remove(lent, none);
    }
    Look(const Look&) = delete;

    std::optional<std::int64_t> Number(const std::string& sql) const { // of the first row, if there is one
        sqlite3_stmt* prepared = nullptr;
        int code = sqlite3_prepare_v2(connection.get(), sql.c_str(), -1, &prepared, nullptr);
        const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> statement(prepared, sqlite3_finalize);
        if (code == SQLITE_OK) code = sqlite3_step(prepared);
        if (code == SQLITE_DONE) return {};
        if (code == SQLITE_ERROR && Database::CanDo(sql)) throw Damage(); // to the names of tables
        if (code != SQLITE_ROW) Fail(code);
        return sqlite3_column_int64(prepared, 0);
    }
    bool Has(const std::string& table) const {
        return Number("SELECT 1 FROM sqlite_schema WHERE lower(name) = '" + table + '\'').has_value();
    }

private:
    Look() = default;
    [[noreturn]] void Fail(int code) const {
        if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB) throw Damage();
        ThrowDatabaseError(file, connection.get(), code);
    }

    fs::path file, lent;
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> connection{nullptr, sqlite3_close};
};

// When it was begun anew because nothing sound was left.
const std::string kBegun = engine::Concat(
    "SELECT max(at) + 1 FROM granted WHERE player = 0 AND what = '", kSetBack,
    "' AND EXISTS (SELECT 1 FROM granted WHERE player = 0 AND what = '", kBegunAnew, "' AND at = 0)");

const std::string kBefore =
    engine::Concat("SELECT at FROM granted WHERE player = 0 AND what = '", kSetBackFrom, '\'');

// What can't be read at the moment is damage to SQLite, too: it has to find it again after all could be read.
template <class Result>
Result LookAt(const SavedState& state, Result damaged, const std::function<Result(const Look&)>& work) {
    for (const bool isProven : {false, true}) {
        try {
            return work(Look(state));
        } catch (Damage) {
            if (isProven) break;
        }
        for (const fs::path& file : {state.file, state.log})
            if (!file.empty()) ReadPart(file, 0, fs::file_size(file));
    }
    return damaged;
}

// False: the file doesn't tell it.
bool ReadNumber(SavedState& state) {
    return LookAt<bool>(state, false, [&](const Look& look) {
        const auto number = look.Number("SELECT number FROM written WHERE number = again");
        state.number = number.value_or(0);
        state.begun = look.Number(kBegun).value_or(0);
        state.before = look.Number(kBefore).value_or(-1);
        return number.has_value();
    });
}

// How much players own in it. Sparring partners speak no language, and a letter tells of what is lost.
std::int64_t Belongings(const SavedState& state) {
    return LookAt<std::int64_t>(state, 0, [](const Look& look) {
        constexpr const char* kAll =
            "SELECT sum(length(iif(json_valid(record), json_remove(record, '$.checksum'), record)))"
            " FROM state WHERE topic != 'mail' AND player IN (SELECT player FROM state WHERE"
            " topic = 'profile' AND iif(json_valid(record), record ->> 'language', 'damaged') != '')";
        return look.Number(kAll).value_or(0);
    });
}

// How many changes a log holds at most: https://www.sqlite.org/fileformat2.html#walformat
std::int64_t ChangesIn(const fs::path& log) {
    constexpr std::size_t kHead = 32, kFrameHead = 24, kSalts = 8;
    const std::uintmax_t size = fs::file_size(log);
    if (size < kHead) return 0;
    const auto number = [](const std::string& bytes, std::size_t at) {
        std::uint32_t value = 0;
        for (std::size_t i = at; i < at + 4; i++) value = value << 8 | std::uint8_t(bytes[i]);
        return value;
    };
    const std::string head = ReadPart(log, 0, kHead);
    const std::uintmax_t frame = kFrameHead + number(head, 8);
    std::int64_t changes = 0;
    for (std::uintmax_t at = kHead; at + frame <= size; at += frame) {
        const std::string each = ReadPart(log, at, kFrameHead);
        if (each.compare(8, kSalts, head, 16, kSalts) != 0) break; // left from before
        changes += number(each, 4) != 0;
    }
    return changes;
}

}

// Twice, so that a damaged one is noticed.
static std::int64_t ReadTwice(const fs::path& file) {
    constexpr std::size_t kLongest = 100;
    std::error_code fault;
    const std::string text = engine::ReadSavedFile(file, fault, kLongest).value_or("");
    if (fault) throw DatabaseError(engine::Concat(file.string(), ": ", fault.message()));
    const auto parts = engine::Split(text.substr(0, text.find('\n')), " ");
    if (parts.size() != 2 || parts[0] != parts[1]) return 0;
    return engine::ParseNumber<std::int64_t>(parts[0]).value_or(0);
}

bool HoldsSomething(const fs::path& file) { return fs::is_regular_file(file) && fs::file_size(file) > 0; }

bool IsAside(const fs::path& file) { return file.filename().string().find(".damaged") != std::string::npos; }

fs::path LogOf(const fs::path& file) { return With(file, "-wal"); }

std::vector<SavedState> SavedStates(const fs::path& file) {
    std::vector<fs::path> files{file};
    for (const fs::path& copy : DatabaseCopy::Of(file)) files.push_back(copy);
    for (const fs::path& aside : AllAside(file)) files.push_back(aside);

    std::vector<SavedState> states;
    const auto look = [&](const fs::path& each) {
        if (!HoldsSomething(each)) return;
        SavedState alone{.file = each};
        const bool isNumbered = ReadNumber(alone);
        // That of the database continues its copies, too.
        const fs::path log = HoldsSomething(LogOf(each)) ? LogOf(each) : LogOf(file);
        if (const std::int64_t changes = HoldsSomething(log) ? ChangesIn(log) : 0) {
            SavedState continued{.file = each, .log = log};
            ReadNumber(continued);
            // A full disk leaves a part of the log in the file, which can't be read without the rest then.
            const bool isPart = !isNumbered && log == LogOf(each);
            const auto isNext = [&](std::int64_t number) {
                return number >= alone.number && number <= alone.number + changes;
            };
            if (isPart || isNext(continued.number) || isNext(continued.before)) states.push_back(continued);
        }
        states.push_back(alone);
    };
    // What lies beside the newest state may be on a bad part of the disk.
    const auto hasNewest = [&, last = ReadTwice(With(file, ".written"))] {
        return last && !states.empty() && states.front().file == file && states.front().number >= last &&
               ConditionOf(states.front()) == Condition::Whole;
    };
    for (const fs::path& each : files) {
        try {
            look(each);
        } catch (const std::runtime_error& error) {
            if (each == file || !hasNewest()) throw;
            engine::LogWarning(error.what());
        }
    }
    std::ranges::stable_sort(states, std::greater(), &SavedState::number);
    if (!states.empty() && states.front().begun) {
        const std::int64_t begun =
            std::ranges::max_element(states | std::views::reverse, {}, Belongings)->begun;
        std::ranges::stable_partition(states, [&](const SavedState& state) { return state.begun == begun; });
    }
    return states;
}

static Condition ConditionIn(const Look& look) {
    constexpr std::int64_t kOldest = 5; // that version 1.0 meets
    const bool isOurs = look.Number("PRAGMA application_id") == Database::kApplication;
    const auto version = look.Number("PRAGMA user_version");
    std::optional<std::int64_t> repeated;
    if (look.Has("written")) repeated = look.Number("SELECT version FROM written").value_or(0);
    if (isOurs && version == repeated && version > Database::LatestVersion())
        return Condition::Newer; // whatever this one thinks of the rest
    if (look.Number("SELECT quick_check = 'ok' FROM pragma_quick_check") != 1) throw Damage();
    if (look.Number("SELECT count(*) FROM sqlite_schema") == 0) return Condition::Blank;
    if (!isOurs) return Condition::Foreign;
    if (!repeated) return Condition::Earlier;
    if (version != repeated) return Condition::Damaged; // steps would run again
    if (version < kOldest) return Condition::Earlier;
    look.Number("EXPLAIN UPDATE state SET record = ''"); // needs what its indexes say
    const std::string isWhole = engine::Concat("SELECT NOT EXISTS (SELECT 1 FROM (",
                                               RecordKinds::kCheckEachRow, ") WHERE isRight IS NOT 1)");
    return look.Number(isWhole) == 1 ? Condition::Whole : Condition::Spoilt;
}

Condition ConditionOf(const SavedState& state) {
    return LookAt<Condition>(state, Condition::Damaged, ConditionIn);
}

static int FreeNumber(const fs::path& file, const std::vector<const char*>& endings) {
    const auto isFree = [&](int number) {
        return std::ranges::none_of(endings, [&](const char* ending) {
            return fs::exists(fs::symlink_status(With(Aside(file, number), ending)));
        });
    };
    int number = 1;
    while (!isFree(number)) number++;
    return number;
}

fs::path PutAside(const fs::path& file, const std::vector<const char*>& endings) {
    const int number = FreeNumber(file, endings);
    for (const char* ending : endings) {
        const fs::path from = With(file, ending);
        if (fs::is_regular_file(from) && fs::file_size(from) == 0)
            fs::remove(from);
        else if (fs::exists(fs::symlink_status(from)))
            fs::rename(from, With(Aside(file, number), ending));
    }
    return Aside(file, number);
}

fs::path PutInPlace(const SavedState& state, const fs::path& file) {
    const fs::path log = LogOf(file);
    std::vector<const char*> others;
    if (state.file != file) others.push_back("");
    if (state.log != log) others.push_back("-wal");
    const fs::path aside = PutAside(file, others);
    // Left when a new file was being made: SQLite would empty whatever is there now.
    fs::remove(With(file, "-journal"));
    // It needs no room. Whenever it's interrupted, the next start finds the same again.
    if (!state.log.empty() && state.log != log) fs::rename(state.log, log);
    if (!state.file.empty() && state.file != file) fs::rename(state.file, file);
    return state.file != file ? aside : "";
}

void CopyAside(const fs::path& database) {
    const std::vector<const char*> endings{"", "-wal"};
    const fs::path aside = Aside(database, FreeNumber(database, endings));
    std::error_code error, none;
    for (const char* ending : endings)
        if (!error && HoldsSomething(With(database, ending)))
            fs::copy_file(With(database, ending), With(aside, ending), error);
    if (!error) return;
    engine::LogWarning(aside.string(), " can't be kept: ", error.message());
    for (const char* ending : endings) fs::remove(With(aside, ending), none); // a part only takes room
}

LastChange::LastChange(const fs::path& database) : file(With(database, ".written")) {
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
    if (handle >= 0 && pwrite(handle, text.data(), text.size(), 0) < 0)
        engine::LogWarning(file.string(), " can't be written");
}

}
