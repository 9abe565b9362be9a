#include "server/store/Database.h"

#include "engine/base/TempFolder.h"
#include "server/store/DatabaseCopy.h"
#include "tests/server/Guards.h"
#include "tests/server/store/DatabaseFolder.h"

#include <gmock/gmock.h>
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
        ChangeDatabase(made, change);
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
        const LogWatch watch([&](auto, const std::string& line) { told += line; });
        try {
            Database(file, Durability::Crash);
            ADD_FAILURE() << change;
        } catch (const DatabaseError& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(why));
        }
        EXPECT_THAT(told, testing::Not(testing::HasSubstr("can't be read")));
        EXPECT_EQ(engine::ReadFile(file), before);
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path), {}), 1);
    }
}

TEST_F(DatabaseTest, TakesNoCopyInPlaceOfANewerFile) {
    Database(file, Durability::Crash).Run("INSERT INTO player DEFAULT VALUES");
    ChangeDatabase(file, Newer());
    const FolderContent before = ContentOf(folder.path);
    ASSERT_GT(before.size(), 2) << "its copies are there";
    EXPECT_THROW(Database(file, Durability::Crash), DatabaseError);
    EXPECT_EQ(ContentOf(folder.path), before);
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
    {
        const FullDisk full;
        for (int i = 0; i < 3; i++) EXPECT_THROW(database.Maintain(i), DatabaseError);
    }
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
        logged = engine::ReadFile(log).value();
    }
    constexpr std::size_t kHead = 100, kPage = 4096; // the first page is in the log, too
    engine::WriteFile(file, engine::ReadFile(file).value().replace(kHead, kPage - kHead, kPage - kHead, 'x'));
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
        std::optional<LogWatch> watch(std::in_place, [&](auto, const std::string& line) { told += line; });
        Database database(file, Durability::Crash);
        watch.reset();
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
