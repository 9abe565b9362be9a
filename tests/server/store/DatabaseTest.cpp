#include "server/store/Database.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/TempFolder.h"
#include "server/store/DatabaseCopy.h"
#include "server/store/RecordKinds.h"
#include "server/store/SavedStates.h"
#include "server/store/SetBack.h"

#include <csignal>
#include <gmock/gmock.h>
#include <sqlite3.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace game::server {

namespace {

struct DatabaseTest : testing::Test {
    // A new file that another program has changed.
    static void Make(const std::filesystem::path& file, const std::string& change) {
        const engine::TempFolder elsewhere;
        const std::filesystem::path made = elsewhere / "server.db";
        Database(made, Durability::Crash).Run("INSERT INTO player DEFAULT VALUES");
        sqlite3* other = nullptr;
        sqlite3_open(made.c_str(), &other);
        EXPECT_EQ(sqlite3_exec(other, change.c_str(), nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(other);
        std::filesystem::copy_file(made, file, std::filesystem::copy_options::overwrite_existing);
    }
    static std::string Newer() {
        const std::int64_t next = Database::LatestVersion() + 1;
        return engine::Concat("PRAGMA user_version = ", next, "; UPDATE written SET version = ", next);
    }

    const engine::TempFolder folder;
    const std::filesystem::path file = folder / "server.db";
};

TEST_F(DatabaseTest, KeepsAllThatWasCommittedWhenKilled) {
    int told[2];
    ASSERT_EQ(pipe(told), 0);
    const pid_t child = fork();
    if (child == 0) {
        Database database(file);
        for (char id = 1;; id++) {
            Transaction change(database);
            database.Run("INSERT INTO player (id) VALUES (?)", {id});
            database.Run("INSERT INTO granted VALUES (?, 'gift', 0)", {id});
            change.Commit();
            if (write(told[1], &id, 1) != 1) _exit(1);
        }
    }
    char last = 0;
    while (last < 20 && read(told[0], &last, 1) == 1) {
    }
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    close(told[0]);
    close(told[1]);
    EXPECT_EQ(last, 20);

    Database database(file);
    EXPECT_GE(database.Number("SELECT count(*) FROM player"), last);
    EXPECT_EQ(database.Number("SELECT count(*) FROM granted"),
              database.Number("SELECT count(*) FROM player"));
}

TEST_F(DatabaseTest, RollsBackWhatIsNotCommitted) {
    Database database(file, Durability::Crash);
    { // left by an exception, say
        Transaction change(database);
        database.Run("INSERT INTO player DEFAULT VALUES");
    }
    EXPECT_EQ(database.Number("SELECT count(*) FROM player"), 0);
    EXPECT_THROW(database.Run("INSERT INTO nowhere VALUES (1)"), DatabaseError);
}

TEST_F(DatabaseTest, LeavesAloneWhatItCantUse) {
    const std::pair<std::string, const char*> files[] = {
        {"PRAGMA application_id = 7", "another program"},
        {"PRAGMA user_version = 4; DROP TABLE written", "before version 1.0"},
        {"PRAGMA user_version = 4; UPDATE written SET version = 4", "before version 1.0"},
        {Newer(), "a newer server"}};
    for (const auto& [change, why] : files) {
        Make(file, change);
        const auto before = engine::ReadFile(file);
        std::string told;
        engine::SetLogWatch([&](auto, auto& line) { told += line; });
        try {
            Database(file, Durability::Crash);
            ADD_FAILURE() << change;
        } catch (const DatabaseError& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(why));
        }
        engine::SetLogWatch({});
        EXPECT_THAT(told, testing::Not(testing::HasSubstr("can't be read")));
        EXPECT_EQ(engine::ReadFile(file), before);
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path), {}), 1);
    }
}

TEST_F(DatabaseTest, TakesNoCopyInPlaceOfANewerFile) {
    Database(file, Durability::Crash).Run("INSERT INTO player DEFAULT VALUES");
    sqlite3* newer = nullptr;
    sqlite3_open(file.c_str(), &newer);
    ASSERT_EQ(sqlite3_exec(newer, Newer().c_str(), nullptr, nullptr, nullptr), SQLITE_OK);
    sqlite3_close(newer);
    const auto all = [&] {
        std::map<std::string, std::optional<std::string>> files;
        for (const auto& each : std::filesystem::directory_iterator(folder.path))
            files[each.path().filename().string()] = engine::ReadFile(each.path());
        return files;
    };
    const auto before = all();
    ASSERT_GT(before.size(), 2) << "its copies are there";
    EXPECT_THROW(Database(file, Durability::Crash), DatabaseError);
    EXPECT_EQ(all(), before);
}

// Such as a disk that can only be read for a while.
TEST_F(DatabaseTest, GoesOnOnceItCanBeOpenedAgain) {
    const std::filesystem::path newer = folder / "newer.db", away = folder / "away.db";
    Make(newer, Newer());
    Database database(file, Durability::Crash);
    database.Run("INSERT INTO player DEFAULT VALUES");
    const auto move = [](const std::filesystem::path& from, const std::filesystem::path& to) {
        std::filesystem::rename(from, to);
        std::filesystem::rename(from.string() + "-wal", to.string() + "-wal");
    };
    database.NoteDamage();
    move(file, away);
    std::filesystem::copy_file(newer, file);
    for (int i = 0; i < 2; i++) {
        EXPECT_THROW(database.Maintain(i), DatabaseError);
        EXPECT_THROW(database.Run("INSERT INTO player DEFAULT VALUES"), DatabaseError);
    }
    move(away, file);
    database.Maintain(2);
    EXPECT_EQ(database.Number("SELECT count(*) FROM player"), 1);
}

// It tries to mend a record, again and again.
TEST_F(DatabaseTest, LeavesNothingOnAFullDisk) {
    Database database(file, Durability::Crash);
    database.Run("INSERT INTO state VALUES (1, 'wallet', 'x')");
    database.NoteDamage();
    const auto files = [&] { return std::distance(std::filesystem::directory_iterator(folder.path), {}); };
    const auto before = files();
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit sizes{};
    getrlimit(RLIMIT_FSIZE, &sizes);
    const rlimit full{1000, sizes.rlim_max}; // bytes of a file
    setrlimit(RLIMIT_FSIZE, &full);
    for (int i = 0; i < 3; i++) EXPECT_THROW(database.Maintain(i), DatabaseError);
    setrlimit(RLIMIT_FSIZE, &sizes);
    EXPECT_LE(files(), before);
    database.Maintain(3);
    EXPECT_EQ(database.Number("SELECT count(*) FROM state WHERE topic = 'wallet'"), 0);
}

// Its log went into the file only in part.
TEST_F(DatabaseTest, LosesNothingWhenTheDiskWasFull) {
    const std::filesystem::path log = file.string() + "-wal";
    std::string logged;
    for (const int changes : {100, 3}) { // more of them earlier than the log knows
        Database database(file);
        for (int i = 0; i < changes; i++) {
            Transaction change(database);
            for (int each = 0; each < (changes > 3 ? 1 : 2000); each++)
                database.Run("INSERT INTO player (token) VALUES (hex(randomblob(16)))");
            change.Commit();
        }
        logged = *engine::ReadFile(log);
    }
    constexpr std::size_t kHead = 100, kPage = 4096; // the first page is in the log, too
    engine::WriteFile(file, engine::ReadFile(file)->replace(kHead, kPage - kHead, kPage - kHead, 'x'));
    engine::WriteFile(log, logged);
    for (const auto& copy : DatabaseCopy::Of(file)) std::filesystem::remove(copy);
    EXPECT_EQ(Database(file).Number("SELECT count(*) FROM player"), 6100);
}

TEST_F(DatabaseTest, PutsADamagedFileAside) {
    const std::string damaged(5000, 'x');
    engine::WriteFile(file, damaged);
    EXPECT_EQ(Database(file, Durability::Crash).Number("SELECT count(*) FROM player"), 0);
    EXPECT_EQ(engine::ReadFile(folder / "server.db.damaged"), damaged);
}

// One damage to one file, at any moment: the player goes on with the newest state that is whole, and hears of
// a loss only if there is one.
struct OneDamage : DatabaseTest {
    using Files = std::map<std::string, std::string>;

    Files All() const {
        Files files;
        for (const auto& each : std::filesystem::directory_iterator(folder.path))
            files[each.path().filename()] = engine::ReadFile(each.path()).value();
        return files;
    }
    void Put(const Files& files) const {
        for (const auto& old : std::filesystem::directory_iterator(folder.path))
            std::filesystem::remove_all(old);
        for (const auto& [name, content] : files)
            engine::WriteFile(folder / name, content, engine::Sync::Later);
    }
    void Win(Database& database, int times) {
        for (int i = 0; i < times; i++)
            database.Run(
                "INSERT OR REPLACE INTO state VALUES (1, 'wallet', ?)",
                {RecordKinds::WithChecksum(1, "wallet", engine::Concat(R"({"coin":)", ++coins, '}'))});
    }
    static void Copy(Database& database, double now) {
        for (int i = 0; i < 50; i++) database.Maintain(now);
    }
    static std::int64_t Coins(Database& database) {
        return database.Number("SELECT record ->> 'coin' FROM state WHERE topic = 'wallet'").value_or(0);
    }
    static bool HearsOfLoss(Database& database) {
        return database.Number("SELECT count(*) FROM granted WHERE what = ?", {kSetBack}) == 1;
    }

    // What the files are like at each moment, and what they were like earlier.
    void Play() {
        {
            Database database(file, Durability::Crash);
            database.Run("INSERT INTO identity VALUES ('key abc', 1)");
            Win(database, 5);
            Copy(database, 1000);
            Win(database, 5);
            moments["first game, killed"] = {All(), coins};
        }
        earlier = All();
        moments["closed well"] = {earlier, coins};
        Database database(file, Durability::Crash);
        Win(database, 5);
        moments["killed while writing"] = {All(), coins};
        database.Maintain(2000);
        moments["killed while copying"] = {All(), coins};
        Copy(database, 2001);
        Win(database, 2000); // the log begins anew
        moments["killed long after the copy"] = {All(), coins};
    }
    // Starts twice, and plays in between.
    void Expect(std::int64_t newest, std::int64_t least) {
        {
            Database database(file, Durability::Crash);
            const std::int64_t left = Coins(database);
            EXPECT_GE(left, least);
            EXPECT_LE(left, newest);
            EXPECT_EQ(HearsOfLoss(database), left < newest) << left << " of " << newest;
            EXPECT_TRUE(left == newest || !isSpoilt || HasKeptDamaged());
            EXPECT_EQ(database.Number("SELECT player FROM identity WHERE name = 'key abc'"), 1);
            coins = 10'000;
            Win(database, 1);
        }
        EXPECT_EQ(Coins(*std::make_unique<Database>(file, Durability::Crash)), 10'001);
    }

    // As after a start that has taken all for damaged.
    void BeginAnew(int start, int players) {
        const engine::TempFolder elsewhere;
        const std::filesystem::path fresh = elsewhere / "server.db";
        {
            Database database(fresh, Durability::Crash);
            if (start > 0) {
                database.Run("INSERT INTO granted VALUES (0, ?, ?), (0, ?, 0)",
                             {kSetBack, start, kBegunAnew});
                database.Run(R"(INSERT INTO state VALUES (1, 'mail', '{"mails":[]}'))"); // that tells of it
            }
            database.Run("UPDATE written SET number = ?1, again = ?1", {1'000'000 * start});
            for (int player = 1; player <= players; player++) {
                database.Run(
                    "INSERT INTO state VALUES (?, 'wallet', ?)",
                    {player, RecordKinds::WithChecksum(player, "wallet",
                                                       engine::Concat(R"({"coin":1,"cash":)", start, '}'))});
                database.Run("INSERT INTO state VALUES (?, 'profile', ?)", {player, kProfile});
            }
            database.Run("INSERT INTO state VALUES (200, 'of a sparring partner', hex(zeroblob(9999)))");
        }
        PutAside(file, {"", "-wal"});
        for (const char* ending : {"", ".copy", ".written"})
            std::filesystem::copy_file(fresh.string() + ending, file.string() + ending,
                                       std::filesystem::copy_options::overwrite_existing);
    }

    void ForEachKilledStart(const std::function<void(Database&)>& expect);

    bool HasKeptDamaged() const {
        return std::ranges::any_of(std::filesystem::directory_iterator(folder.path), [](const auto& each) {
            return each.path().filename().string().find(".damaged") != std::string::npos;
        });
    }

    static constexpr const char* kProfile = R"({"language":"English"})";
    bool isSpoilt = false; // what is left of a file could tell more than the database
    std::int64_t coins = 0;
    std::map<std::string, std::pair<Files, std::int64_t>> moments;
    Files earlier;
};

TEST_F(OneDamage, CostsNothingThatIsStillThere) {
    Play();
    const auto flip = [](std::string& content, std::size_t at) {
        if (!content.empty()) content[std::min(at, content.size() - 1)] ^= 1;
    };
    const std::pair<const char*, std::function<void(std::string&)>> damages[] = {
        {"nothing", [](std::string&) {}},
        {"empty", [](std::string& content) { content.clear(); }},
        {"cut", [](std::string& content) { content.resize(content.size() / 2); }},
        {"spoilt head", [&](std::string& content) { flip(content, 10); }},
        {"spoilt middle", [&](std::string& content) { flip(content, content.size() / 2); }},
        {"spoilt end", [&](std::string& content) { flip(content, content.size() - 3); }},
        {"spoilt all over",
         [](std::string& content) {
             for (char& each : content) each ^= 'x';
         }},
    };
    for (const auto& [moment, left] : moments) {
        const auto& [files, newest] = left;
        for (const auto& [name, content] : files) {
            SCOPED_TRACE(engine::Concat(moment, ", ", name));
            // Only the log has the very last changes, and only until it's written into the database.
            const std::int64_t least = newest > 1000 ? 15 : moment == "closed well" ? newest : 5;
            for (const auto& [what, damage] : damages) {
                SCOPED_TRACE(what);
                Files changed = files;
                damage(changed[name]);
                Put(changed);
                isSpoilt = !changed[name].empty();
                Expect(newest, least);
                isSpoilt = false;
            }
            Files changed = files;
            changed.erase(name);
            Put(changed);
            {
                SCOPED_TRACE("missing");
                Expect(newest, least);
            }
            Put(changed);
            std::filesystem::create_directories(folder / name / "something");
            {
                SCOPED_TRACE("a folder");
                Expect(newest, least);
            }
            if (!earlier.contains(name)) continue;
            changed[name] = earlier[name];
            Put(changed);
            SCOPED_TRACE("an earlier one");
            Expect(newest, least);
        }
    }
}

TEST_F(OneDamage, IsFoundWhereverItIs) {
    Play();
    const auto& [files, newest] = moments["closed well"];
    const auto flip = [&](std::size_t at, char bit) {
        SCOPED_TRACE(at);
        Files changed = files;
        changed["server.db"][at] ^= bit;
        Put(changed);
        Expect(newest, newest);
    };
    const std::string& content = files.at("server.db");
    for (std::size_t at = 0; at < content.size(); at += at < 100 ? 1 : 997) flip(at, 1);
    // SQLite finds a table by its name in either case.
    for (std::size_t at = 0; (at = content.find("written", at)) != content.npos; at++) flip(at, 'w' ^ 'W');
}

TEST_F(OneDamage, IsntSupposedWhereNobodyCanLook) {
    Play();
    const auto& [files, newest] = moments["killed while writing"];
    Put(files);
    sqlite3* other = nullptr; // such as a program that shows databases
    sqlite3_open_v2(file.c_str(), &other, SQLITE_OPEN_READONLY, nullptr);
    sqlite3_exec(other, "BEGIN; SELECT count(*) FROM state", nullptr, nullptr, nullptr);
    EXPECT_THROW(Database(file, Durability::Crash), DatabaseInUse);
    sqlite3_close(other);

    rlimit before{};
    getrlimit(RLIMIT_NOFILE, &before);
    const rlimit none{3, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    EXPECT_THROW(Database(file, Durability::Crash), std::runtime_error);
    setrlimit(RLIMIT_NOFILE, &before);

    for (const auto& [name, content] : files) EXPECT_EQ(engine::ReadFile(folder / name), content) << name;
    EXPECT_FALSE(HasKeptDamaged());
    Expect(newest, newest);
}

// Sound files may look damaged at each start, by a library or a disk: they are put aside, and all begins
// anew.
TEST_F(OneDamage, ThatWasNoneGivesBackWhatWasPutAside) {
    Play();
    const auto& [files, newest] = moments["killed while writing"];
    for (const int playedOn : {0, 2, 3}) { // by many, since the server went on for weeks
        SCOPED_TRACE(playedOn);
        Put(files);
        Database(file, Durability::Crash)
            .Run("INSERT INTO state VALUES (1, 'profile', ?), (1, 'what months have brought', 'much more')",
                 {kProfile});
        for (const int start : {1, 2, 3}) BeginAnew(start, start == playedOn ? 100 : 1);
        auto killed = All(); // before there was another copy
        for (int start = 0; start < 3; start++) {
            Put(killed);
            Database database(file, Durability::Crash);
            EXPECT_EQ(Coins(database), playedOn ? 1 : newest);
            EXPECT_EQ(database.Number("SELECT count(*) FROM granted WHERE what = ?", {kBroughtBack}),
                      playedOn != 3);
            database.Run("DELETE FROM state WHERE player > 1"); // it's decided, whatever they own later
            killed = All();
        }
    }

    Put({});
    for (const int start : {0, 1, 2, 3}) BeginAnew(start, 1);
    EXPECT_EQ(Database(file, Durability::Crash)
                  .Number("SELECT record ->> 'cash' FROM state WHERE topic = 'wallet'"),
              0)
        << "all began alike, and the first is the one that friends know";
}

// A disk on which the process ends after so many writes.
class MortalDisk {
public:
    static void Begin(int writes) {
        left = writes;
        own = *sqlite3_vfs_find(nullptr);
        usual = sqlite3_vfs_find(nullptr);
        own.zName = "mortal";
        own.xOpen = [](sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* given) {
            const int code = usual->xOpen(usual, name, file, flags, given);
            if (!file->pMethods) return code;
            auto& methods = kinds[file->pMethods];
            methods = *file->pMethods;
            write = methods.xWrite;
            methods.xWrite = [](sqlite3_file* to, const void* data, int size, sqlite3_int64 at) {
                if (left-- == 0) _exit(1);
                return write(to, data, size, at);
            };
            file->pMethods = &methods;
            return code;
        };
        sqlite3_vfs_register(&own, 1);
    }

private:
    static inline int left = 0;
    static inline sqlite3_vfs own, *usual = nullptr;
    static inline decltype(sqlite3_io_methods::xWrite) write = nullptr;
    static inline std::map<const sqlite3_io_methods*, sqlite3_io_methods> kinds;
};

// After a start that was killed at any moment, and then at each of two more.
void OneDamage::ForEachKilledStart(const std::function<void(Database&)>& expect) {
    const Files before = All();
    int writes = -1, status = 1;
    while (status != 0) {
        Put(before);
        writes++;
        const pid_t child = fork();
        if (child == 0) {
            MortalDisk::Begin(writes);
            new Database(file, Durability::Crash);
            _exit(0);
        }
        waitpid(child, &status, 0);
        SCOPED_TRACE(writes);
        for (int start = 0; start < 2; start++) expect(*std::make_unique<Database>(file, Durability::Crash));
    }
    EXPECT_GT(writes, 10);
}

TEST_F(OneDamage, ThatWasNoneCostsNothingWheneverTheNextStartIsKilled) {
    Play();
    const auto& [files, newest] = moments["killed while writing"];
    Put(files);
    Database(file, Durability::Crash)
        .Run("INSERT INTO state VALUES (1, 'profile', ?), (1, 'more', 'than a new player has')", {kProfile});
    BeginAnew(1, 1);
    ForEachKilledStart([&](Database& database) {
        EXPECT_EQ(Coins(database), newest);
        EXPECT_EQ(database.Number("SELECT count(*) FROM granted WHERE what = ?", {kBroughtBack}), 1);
    });
}

TEST_F(OneDamage, IsMendedBeforeTheNextStepWheneverThatIsKilled) {
    Play();
    Put(moments["closed well"].first);
    auto spoilt = std::make_unique<Database>(file, Durability::Crash);
    spoilt->Run("UPDATE state SET record = 'x' WHERE topic = 'wallet'");
    const Files killed = All();
    spoilt.reset();
    Put(killed);
    Database::steps.push_back(
        "UPDATE state SET record = json_set(record, '$.coin', (record ->> 'coin') + 1000)"
        " WHERE topic = 'wallet'");
    ForEachKilledStart([&](Database& database) {
        EXPECT_EQ(Coins(database), 1000 + moments["closed well"].second);
        EXPECT_TRUE(HearsOfLoss(database));
    });
    Database::steps.pop_back();
}

TEST_F(DatabaseTest, KeepsACopyOfTheDayBefore) {
    Database database(file, Durability::Crash);
    const std::filesystem::path older = DatabaseCopy::Of(file)[1];
    double now = 0;
    const auto lettersInOlder = [&] { // after another copy
        database.Run("INSERT INTO letter (player, at, record) VALUES (1, 1, 'x')");
        now += 1000;
        for (int i = 0; i < 20; i++) database.Maintain(now);
        if (!std::filesystem::exists(older)) return std::int64_t(0);
        const std::filesystem::path opened = folder / "opened.db";
        std::filesystem::copy_file(older, opened, std::filesystem::copy_options::overwrite_existing);
        return *Database(opened, Durability::Crash).Number("SELECT count(*) FROM letter");
    };
    for (int letters : {0, 1, 1, 1}) EXPECT_EQ(lettersInOlder(), letters);
    std::filesystem::last_write_time(older, std::filesystem::last_write_time(older) - std::chrono::hours(25));
    now -= 30 * 24 * 3600; // the clock was wrong
    EXPECT_EQ(lettersInOlder(), 4);
}

TEST_F(DatabaseTest, SaysWhenItGoesOnWithANewerStateThanWasPutThere) {
    const auto begin = [&](const char* player) {
        std::string told;
        engine::SetLogWatch([&](auto, auto& line) { told += line; });
        Database database(file, Durability::Crash);
        engine::SetLogWatch({});
        database.Run("INSERT INTO identity VALUES (?, 1)", {player});
        return told;
    };
    const auto players = [&](const std::filesystem::path& of) {
        return Database(of, Durability::Crash).Number("SELECT count(*) FROM identity");
    };
    EXPECT_EQ(begin("Ann"), "");
    const std::string yesterday = engine::ReadFile(file).value();
    EXPECT_EQ(begin("Bob"), "");
    engine::WriteFile(file, yesterday);
    EXPECT_THAT(begin("Cem"),
                testing::HasSubstr("server.db was older than server.db.copy, which takes its place."
                                   " It is kept as server.db.damaged"));
    EXPECT_EQ(players(file), 3);

    const std::filesystem::path alone = folder / "alone";
    std::filesystem::create_directory(alone);
    std::filesystem::rename(folder / "server.db.damaged", alone / "server.db.damaged");
    EXPECT_EQ(players(alone / "server.db"), 1) << "who leaves nothing else there goes back to it";
}

TEST_F(DatabaseTest, KeepsWhatCanBeReadWhenNoCopyIsBetter) {
    {
        Database database(file, Durability::Crash);
        database.Run("INSERT INTO state VALUES (1, 'wallet', 'x'), (2, 'wallet', '{}')");
    }
    EXPECT_EQ(Database(file, Durability::Crash).Number("SELECT count(*) FROM state"), 2);
    EXPECT_TRUE(std::filesystem::exists(folder / "server.db.damaged"));
}

}

}
