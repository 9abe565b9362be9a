#include "server/store/Database.h"

#include "engine/base/Files.h"
#include "engine/base/TempFolder.h"
#include "server/store/DatabaseCopy.h"

#include <csignal>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

namespace game::server {

namespace {

struct DatabaseTest : testing::Test {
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

TEST_F(DatabaseTest, LeavesForeignAndNewerFilesAlone) {
    for (const char* change : {"PRAGMA application_id = 7", "PRAGMA user_version = 1000"}) {
        for (const auto& old : std::filesystem::directory_iterator(folder.path)) std::filesystem::remove(old);
        Database(file, Durability::Crash).Run(change);
        const auto before = engine::ReadFile(file);
        EXPECT_THROW(Database(file, Durability::Crash), DatabaseError) << change;
        EXPECT_EQ(engine::ReadFile(file), before);
    }
}

TEST_F(DatabaseTest, PutsADamagedFileAside) {
    const std::string damaged(5000, 'x');
    engine::WriteFile(file, damaged);
    EXPECT_EQ(Database(file, Durability::Crash).Number("SELECT count(*) FROM player"), 0);
    EXPECT_EQ(engine::ReadFile(folder / "server.db.damaged"), damaged);
}

TEST_F(DatabaseTest, GoesBackToItsCopyWhateverHasHappened) {
    const auto change = [this](const std::function<void(std::string&)>& how) {
        std::string content = engine::ReadFile(file).value();
        how(content);
        engine::WriteFile(file, content);
    };
    const std::pair<const char*, std::function<void()>> damages[] = {
        {"spoilt pages",
         [&] {
             change([](std::string& content) {
                 for (std::size_t at = 4096; at < content.size(); at++) content[at] ^= 'x';
             });
         }},
        {"half of it", [&] { change([](std::string& content) { content.resize(content.size() / 2); }); }},
        {"an empty file", [&] { change([](std::string& content) { content.clear(); }); }},
        {"no file", [&] { std::filesystem::remove(file); }},
        {"a spoilt record",
         [&] { change([](std::string& content) { content[content.find(R"({"coin")")] = '['; }); }},
    };
    std::int64_t letters = 0;
    for (const auto& [what, damage] : damages) {
        SCOPED_TRACE(what);
        {
            Database database(file, Durability::Crash);
            database.Run(R"(INSERT OR REPLACE INTO state VALUES (1, 'wallet', '{"coin":7}'))");
            for (int i = 0; i < 20; i++) database.Care(1000);
            database.Run("INSERT INTO letter (player, at, record) VALUES (1, 1, ?)",
                         {std::string(9000, 'a')});
            letters++;
        }
        damage();
        for (int start = 0; start < 2; start++) {
            Database database(file, Durability::Crash);
            EXPECT_EQ(database.Number("SELECT count(*) FROM letter"), letters) << "with the very last one";
            EXPECT_EQ(database.Text("SELECT record FROM state"), R"({"coin":7})");
        }
    }
}

TEST_F(DatabaseTest, KeepsACopyOfTheDayBefore) {
    Database database(file, Durability::Crash);
    const std::filesystem::path older = DatabaseCopy::Of(file)[1];
    double now = 0;
    const auto lettersInOlder = [&] { // after another copy
        database.Run("INSERT INTO letter (player, at, record) VALUES (1, 1, 'x')");
        now += 1000;
        for (int i = 0; i < 20; i++) database.Care(now);
        if (!std::filesystem::exists(older)) return std::int64_t(0);
        const std::filesystem::path opened = folder / "opened.db";
        std::filesystem::copy_file(older, opened, std::filesystem::copy_options::overwrite_existing);
        return *Database(opened, Durability::Crash).Number("SELECT count(*) FROM letter");
    };
    for (int letters : {0, 1, 1, 1}) EXPECT_EQ(lettersInOlder(), letters);
    std::filesystem::last_write_time(older, std::filesystem::last_write_time(older) - std::chrono::hours(25));
    EXPECT_EQ(lettersInOlder(), 4);
}

TEST_F(DatabaseTest, KeepsWhatCanBeReadWhenNoCopyIsBetter) {
    {
        Database database(file, Durability::Crash);
        database.Run("INSERT INTO state VALUES (1, 'wallet', 'x'), (2, 'wallet', '{}')");
    }
    EXPECT_EQ(Database(file, Durability::Crash).Number("SELECT count(*) FROM state"), 2);
}

}

}
