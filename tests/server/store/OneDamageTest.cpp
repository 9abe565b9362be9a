// Whatever is damaged on the disk, players lose no more than that.
#include "server/store/Database.h"

#include "engine/base/TempFolder.h"
#include "server/store/DatabaseCopy.h"
#include "server/store/DatabaseFiles.h"
#include "server/store/RecordKinds.h"
#include "server/store/SetBack.h"
#include "tests/server/Guards.h"
#include "tests/server/store/DatabaseFolder.h"

#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

namespace game::server {

namespace {

// A disk on which the process ends after so many writes. SQLite opens files through it: it is the usual one,
// whose files are all written by the same function, with another one in its place.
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

// One damage to one file, at any moment: the player goes on with the newest state that is whole, and hears of
// a loss only if there is one.
struct OneDamage : testing::Test {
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
            moments["first game, killed"] = {ContentOf(folder.path), coins};
        }
        earlier = ContentOf(folder.path);
        moments["closed well"] = {earlier, coins};
        Database database(file, Durability::Crash);
        Win(database, 5);
        moments["killed while writing"] = {ContentOf(folder.path), coins};
        database.Maintain(2000);
        moments["killed while copying"] = {ContentOf(folder.path), coins};
        Copy(database, 2001);
        Win(database, 2000); // the log begins anew
        moments["killed long after the copy"] = {ContentOf(folder.path), coins};
    }
    // Starts twice, and plays in between. `isSpoilt`: a changed file still has something in it. It must have
    // been put aside if coins are lost, since it may tell more than the database.
    void Expect(std::int64_t newest, std::int64_t least, bool isSpoilt = false) {
        {
            Database database(file, Durability::Crash);
            const std::int64_t left = Coins(database);
            EXPECT_GE(left, least);
            EXPECT_LE(left, newest);
            EXPECT_EQ(HearsOfLoss(database), left < newest) << left << " of " << newest;
            EXPECT_TRUE(left == newest || !isSpoilt || CountDamagedIn(folder.path) > 0);
            EXPECT_EQ(database.Number("SELECT player FROM identity WHERE name = 'key abc'"), 1);
            coins = 10'000;
            Win(database, 1);
        }
        Database again(file, Durability::Crash);
        EXPECT_EQ(Coins(again), 10'001);
    }

    // As after a start that has taken all for damaged. `start`: which of them it is, and also its time; 0:
    // the very first start, before which there was nothing. `players`: how many came since.
    void BeginAnew(int start, int players) {
        constexpr int kChanges = 1'000'000; // more than there are between two starts
        const engine::TempFolder elsewhere;
        const std::filesystem::path fresh = elsewhere / "server.db";
        {
            Database database(fresh, Durability::Crash);
            if (start > 0) {
                database.Run("INSERT INTO granted VALUES (0, ?, ?), (0, ?, 0)",
                             {kSetBack, start, kBegunAnew});
                database.Run(R"(INSERT INTO state VALUES (1, 'mail', '{"mails":[]}'))"); // that tells of it
            }
            database.Run("UPDATE written SET number = ?1, again = ?1", {kChanges * start});
            for (int player = 1; player <= players; player++) {
                database.Run(
                    "INSERT INTO state VALUES (?, 'wallet', ?)",
                    {player, RecordKinds::WithChecksum(player, "wallet",
                                                       engine::Concat(R"({"coin":1,"cash":)", start, '}'))});
                database.Run("INSERT INTO state VALUES (?, 'profile', ?)", {player, kProfile});
            }
            // Much, but no player's.
            database.Run("INSERT INTO state VALUES (200, 'of a sparring partner', hex(zeroblob(9999)))");
        }
        PutAside(file, {"", "-wal"});
        for (const char* ending : {"", ".copy", ".written"})
            std::filesystem::copy_file(fresh.string() + ending, file.string() + ending,
                                       std::filesystem::copy_options::overwrite_existing);
    }

    // A start is killed at its first write, another one at its second, and so on, until one gets through.
    // After each, `expect` gets the database of the next start, and of the one after that.
    void ForEachKilledStart(const std::function<void(Database&)>& expect) {
        constexpr int kMostWrites = 10'000; // of a start; far more than it needs
        const FolderContent before = ContentOf(folder.path);
        int writes = -1, status = 1;
        while (status != 0) {
            PutInto(folder.path, before);
            writes++;
            ASSERT_LT(writes, kMostWrites);
            const pid_t child = fork();
            ASSERT_GE(child, 0);
            if (child == 0) {
                MortalDisk::Begin(writes);
                new Database(file, Durability::Crash); // never closed, which would write more
                _exit(0);
            }
            waitpid(child, &status, 0);
            ASSERT_TRUE(WIFEXITED(status)) << "it crashed";
            SCOPED_TRACE(writes);
            for (int start = 0; start < 2; start++)
                expect(*std::make_unique<Database>(file, Durability::Crash));
        }
        EXPECT_GT(writes, 10);
    }

    const engine::TempFolder folder;
    const std::filesystem::path file = folder / "server.db";
    static constexpr const char* kProfile = R"({"language":"English"})";
    static constexpr std::int64_t kInFirstCopy = 5, kInSecondCopy = 15; // coins, by Play
    std::int64_t coins = 0;
    struct Moment {
        FolderContent files;
        std::int64_t coins;
    };
    std::map<std::string, Moment> moments; // by what has just happened
    FolderContent earlier;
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
            std::int64_t least = kInFirstCopy;
            if (moment == "closed well") least = newest;
            if (moment == "killed long after the copy") least = kInSecondCopy;
            for (const auto& [what, damage] : damages) {
                SCOPED_TRACE(what);
                FolderContent changed = files;
                damage(changed[name]);
                PutInto(folder.path, changed);
                Expect(newest, least, !changed[name].empty());
            }
            FolderContent changed = files;
            changed.erase(name);
            for (const bool isFolder : {false, true}) {
                SCOPED_TRACE(isFolder ? "a folder" : "missing");
                PutInto(folder.path, changed);
                if (isFolder) std::filesystem::create_directories(folder / name / "something");
                Expect(newest, least);
            }
            if (!earlier.contains(name)) continue;
            SCOPED_TRACE("an earlier one");
            changed[name] = earlier[name];
            PutInto(folder.path, changed);
            Expect(newest, least);
        }
    }
}

TEST_F(OneDamage, IsFoundWhereverItIs) {
    Play();
    const auto& [files, newest] = moments["closed well"];
    const auto flip = [&](std::size_t at, char bit) {
        SCOPED_TRACE(at);
        FolderContent changed = files;
        changed["server.db"][at] ^= bit;
        PutInto(folder.path, changed);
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
    PutInto(folder.path, files);
    sqlite3* other = nullptr; // such as a program that shows databases
    ASSERT_EQ(sqlite3_open_v2(file.c_str(), &other, SQLITE_OPEN_READONLY, nullptr), SQLITE_OK);
    EXPECT_EQ(sqlite3_exec(other, "BEGIN; SELECT count(*) FROM state", nullptr, nullptr, nullptr), SQLITE_OK);
    EXPECT_THROW(Database(file, Durability::Crash), DatabaseInUse);
    sqlite3_close(other);

    {
        const ResourceLimit noFiles(RLIMIT_NOFILE, 3);
        EXPECT_THROW(Database(file, Durability::Crash), std::runtime_error);
    }

    for (const auto& [name, content] : files) EXPECT_EQ(engine::ReadFile(folder / name), content) << name;
    EXPECT_EQ(CountDamagedIn(folder.path), 0);
    Expect(newest, newest);
}

// Sound files may look damaged at each start, by a library or a disk: they are put aside, and all begins
// anew.
TEST_F(OneDamage, ThatWasNoneGivesBackWhatWasPutAside) {
    Play();
    const auto& [files, newest] = moments["killed while writing"];
    // After which start many have played, since the server went on for weeks; 0: after none.
    for (const int playedOn : {0, 2, 3}) {
        SCOPED_TRACE(playedOn);
        PutInto(folder.path, files);
        Database(file, Durability::Crash)
            .Run("INSERT INTO state VALUES (1, 'profile', ?), (1, 'what months have brought', 'much more')",
                 {kProfile});
        for (const int start : {1, 2, 3}) BeginAnew(start, start == playedOn ? 100 : 1);
        auto killed = ContentOf(folder.path); // before there was another copy
        for (int start = 0; start < 3; start++) {
            PutInto(folder.path, killed);
            Database database(file, Durability::Crash);
            EXPECT_EQ(Coins(database), playedOn ? 1 : newest);
            EXPECT_EQ(database.Number("SELECT count(*) FROM granted WHERE what = ?", {kBroughtBack}),
                      playedOn != 3)
                << "the last start's state just goes on";
            database.Run("DELETE FROM state WHERE player > 1"); // it's decided, whatever they own later
            killed = ContentOf(folder.path);
        }
    }
}

TEST_F(OneDamage, ThatWasNoneGivesBackTheFirstOfEqualBeginnings) {
    for (const int start : {0, 1, 2, 3}) BeginAnew(start, 1);
    EXPECT_EQ(Database(file, Durability::Crash)
                  .Number("SELECT record ->> 'cash' FROM state WHERE topic = 'wallet'"),
              0)
        << "all began alike, and the first is the one that friends know";
}

TEST_F(OneDamage, ThatWasNoneCostsNothingWheneverTheNextStartIsKilled) {
    Play();
    const auto& [files, newest] = moments["killed while writing"];
    PutInto(folder.path, files);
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
    PutInto(folder.path, moments["closed well"].files);
    auto spoilt = std::make_unique<Database>(file, Durability::Crash);
    spoilt->Run("UPDATE state SET record = 'x' WHERE topic = 'wallet'");
    const FolderContent killed = ContentOf(folder.path);
    spoilt.reset();
    PutInto(folder.path, killed);
    const AddedStep step("UPDATE state SET record = json_set(record, '$.coin', (record ->> 'coin') + 1000)"
                         " WHERE topic = 'wallet'");
    ForEachKilledStart([&](Database& database) {
        EXPECT_EQ(Coins(database), 1000 + moments["closed well"].coins);
        EXPECT_TRUE(HearsOfLoss(database));
    });
}

}

}
