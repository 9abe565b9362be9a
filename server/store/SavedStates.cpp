#include "server/store/SavedStates.h"

#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/store/Database.h"
#include "server/store/DatabaseCopy.h"
#include "server/store/RecordKinds.h"

#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <sqlite3.h>
#include <unistd.h>

namespace game::server {

namespace fs = std::filesystem;

namespace {

fs::path With(fs::path file, std::string_view ending) { return file += ending; }

fs::path Aside(const fs::path& file, int number) {
    return With(file, engine::Concat(".damaged", number > 1 ? std::to_string(number) : ""));
}

// A connection that neither writes to the files nor makes others.
class Look {
public:
    explicit Look(const SavedState& state) {
        const fs::path log = LogOf(state.file);
        if (!state.log.empty() && state.log != log) {
            lent = log;
            std::error_code error;
            fs::create_hard_link(state.log, lent, error);
            if (error) fs::copy_file(state.log, lent, error); // some disks know no links
        }
        std::string address = "file:";
        for (const char c : state.file.string())
            address +=
                std::strchr("%?#", c) ? engine::Concat('%', engine::ToHex({&c, 1})) : std::string(1, c);
        if (state.log.empty()) address += "?immutable=1"; // as if there were none
        isOpen = sqlite3_open_v2(address.c_str(), &connection,
                                 (state.log.empty() ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE) |
                                     SQLITE_OPEN_URI | SQLITE_OPEN_NOMUTEX,
                                 nullptr) == SQLITE_OK;
        if (!isOpen) return;
        sqlite3_db_config(connection, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
        sqlite3_exec(connection, "PRAGMA locking_mode = EXCLUSIVE", nullptr, nullptr, nullptr);
        RecordKinds::Teach(connection);
    }
    ~Look() {
        sqlite3_close(connection);
        std::error_code none;
        if (!lent.empty()) fs::remove(lent, none);
    }
    Look(const Look&) = delete;

    std::optional<std::int64_t> Number(const char* sql) const {
        sqlite3_stmt* statement = nullptr;
        std::optional<std::int64_t> found;
        if (isOpen && sqlite3_prepare_v2(connection, sql, -1, &statement, nullptr) == SQLITE_OK &&
            sqlite3_step(statement) == SQLITE_ROW)
            found = sqlite3_column_int64(statement, 0);
        sqlite3_finalize(statement);
        return found;
    }

private:
    sqlite3* connection = nullptr;
    fs::path lent;
    bool isOpen = false;
};

// False: the file doesn't tell it.
bool ReadNumber(SavedState& state) {
    const Look look(state);
    const auto earlier = look.Number("SELECT number FROM change WHERE sum = checksum(number, version)");
    state.hasSums = earlier.has_value();
    const auto written = look.Number("SELECT number FROM written WHERE number = again");
    state.number = written.value_or(0) + earlier.value_or(0);
    return written.has_value();
}

constexpr const char* kRowsWithSums =
    "SELECT readable(topic, record) AND sum = checksum(player, topic, record) AS isRight FROM state"
    " UNION ALL SELECT sum = checksum(name, player) FROM identity";

// How many changes a log holds at most: https://www.sqlite.org/fileformat2.html#walformat
std::int64_t ChangesIn(const fs::path& log) {
    constexpr std::size_t kHead = 32, kFrameHead = 24, kSalts = 8;
    const std::string bytes = engine::ReadFile(log).value_or("");
    const auto number = [&](std::size_t at) {
        std::uint32_t value = 0;
        for (std::size_t i = at; i < at + 4; i++) value = value << 8 | std::uint8_t(bytes[i]);
        return value;
    };
    if (bytes.size() < kHead) return 0;
    const std::size_t frame = kFrameHead + number(8);
    std::int64_t changes = 0;
    for (std::size_t at = kHead; at + frame <= bytes.size(); at += frame) {
        if (bytes.compare(at + 8, kSalts, bytes, 16, kSalts) != 0) break; // left from before
        changes += number(at + 4) != 0;
    }
    return changes;
}

// SQLite takes a file with another one as an order not to write to it.
bool HasWriteVersion(const fs::path& file) {
    constexpr std::size_t kPlace = 18;
    std::ifstream in(file, std::ios::binary);
    in.seekg(kPlace);
    const int version = in.get();
    return version == 1 || version == 2;
}

}

bool HoldsSomething(const fs::path& file) {
    std::error_code isMissing;
    return fs::is_regular_file(file, isMissing) && fs::file_size(file, isMissing) > 0;
}

fs::path LogOf(const fs::path& file) { return With(file, "-wal"); }

std::vector<SavedState> SavedStates(const fs::path& file) {
    std::vector<fs::path> files{file};
    for (const fs::path& copy : DatabaseCopy::Of(file)) files.push_back(copy);
    for (int number = 1; fs::exists(Aside(file, number)); number++) files.push_back(Aside(file, number));

    std::vector<SavedState> states;
    for (const fs::path& each : files) {
        if (!HoldsSomething(each)) continue;
        SavedState alone{.file = each};
        const bool isNumbered = ReadNumber(alone);
        // That of the database continues its copies, too.
        const fs::path log = HoldsSomething(LogOf(each)) ? LogOf(each) : LogOf(file);
        if (const std::int64_t changes = HoldsSomething(log) ? ChangesIn(log) : 0) {
            SavedState continued{.file = each, .log = log};
            ReadNumber(continued);
            // A full disk leaves a part of the log in the file, which can't be read without the rest then.
            const bool isPart = !isNumbered && log == LogOf(each);
            if (isPart || (continued.number >= alone.number && continued.number <= alone.number + changes))
                states.push_back(continued);
        }
        states.push_back(alone);
    }
    std::ranges::stable_sort(states, std::greater(), &SavedState::number);
    return states;
}

Condition ConditionOf(const SavedState& state) {
    if (!HasWriteVersion(state.file)) return Condition::Damaged;
    const Look look(state);
    if (look.Number("SELECT quick_check = 'ok' FROM pragma_quick_check(1)") != 1) return Condition::Damaged;
    if (look.Number("SELECT count(*) FROM sqlite_schema") == 0) return Condition::Blank;
    if (!Database::IsOwn(look.Number("PRAGMA application_id").value_or(0),
                         look.Number("PRAGMA user_version").value_or(0)))
        return Condition::Foreign;
    std::string rows = "SELECT readable(topic, record) AS isRight FROM state";
    for (const auto& [counter, itsRows] :
         {std::pair("change", kRowsWithSums), {"written", RecordKinds::kRows}}) {
        if (!look.Number(engine::Concat("SELECT 1 FROM sqlite_schema WHERE name = '", counter, '\'').c_str()))
            continue;
        if (look.Number(engine::Concat("SELECT version FROM ", counter).c_str()) !=
            look.Number("PRAGMA user_version"))
            return Condition::Damaged; // it would be upgraded again
        rows = itsRows;
        break;
    }
    const std::string isWhole =
        engine::Concat("SELECT NOT EXISTS (SELECT 1 FROM (", rows, ") WHERE isRight IS NOT 1)");
    return look.Number(isWhole.c_str()) == 1 ? Condition::Whole : Condition::Spoilt;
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

void RemoveStatesWithSums(const fs::path& database) {
    for (const SavedState& state : SavedStates(database)) {
        if (!state.hasSums || state.file == database) continue;
        if (ConditionOf(state) == Condition::Whole) fs::remove(state.file);
        PutAside(state.file, {"", "-wal"});
    }
}

LastChange::LastChange(const fs::path& database)
    : file(With(database, ".written")), earlier(With(database, ".last")) {
    std::error_code none;
    if (fs::is_directory(file, none)) PutAside(file);
}
LastChange::~LastChange() {
    if (handle >= 0) close(handle);
}

// Twice, so that a damaged one is noticed.
static std::int64_t ReadTwice(const fs::path& file) {
    constexpr std::size_t kLongest = 100;
    const std::string text = engine::ReadFile(file, kLongest).value_or("");
    const auto parts = engine::Split(text.substr(0, text.find('\n')), " ");
    if (parts.size() != 2 || parts[0] != parts[1]) return 0;
    return engine::ParseNumber<std::int64_t>(parts[0]).value_or(0);
}

std::int64_t LastChange::Read() const { return ReadTwice(file) + ReadTwice(earlier); }

void LastChange::ForgetEarlier() {
    std::error_code none;
    fs::remove(earlier, none);
}

void LastChange::Write(std::int64_t number) {
    if (handle < 0) handle = open(file.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
    const std::string text = engine::Concat(number, ' ', number, '\n');
    if (handle >= 0 && pwrite(handle, text.data(), text.size(), 0) < 0)
        engine::LogWarning(file.string(), " can't be written");
}

}
