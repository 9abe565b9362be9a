// What players have is still there after the code has changed.
#include "common/rules/DeviceIds.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "server/rules/Belongings.h"
#include "server/rules/Clubs.h"
#include "server/store/DatabaseCopy.h"
#include "server/store/SetBack.h"
#include "tests/server/Guards.h"
#include "tests/server/ServerTest.h"

#include <nlohmann/json.hpp>
#include <sqlite3.h>

using namespace testing;

namespace game::server {

namespace {

const std::filesystem::path kHere = PROJECT_FOLDER "/tests/server/store";

// Puts a value into each field, and one item into each list.
class Filler final : public engine::FieldVisitor {
public:
    using FieldVisitor::operator();
    void operator()(const char*, bool& value) override { value = true; }
    void operator()(const char*, std::int32_t& value) override { value = 7; }
    void operator()(const char*, std::int64_t& value) override { value = 7; }
    void operator()(const char*, float& value) override { value = 0.5f; }
    void operator()(const char*, double& value) override { value = 0.5; }
    void operator()(const char*, std::string& value) override { value = "x"; }

private:
    bool Enter(const char*) override { return true; }
    bool EnterList(const char*, std::size_t& size) override {
        size = 1;
        return true;
    }
    bool EnterMap(const char*, std::vector<std::string>& keys) override {
        keys = {"1"};
        return true;
    }
    void Leave() override {}
    bool Presence(const char*, bool& present) override { return present = true; }
};

// The paths of what `before` holds and `after` doesn't.
void FindLost(const nlohmann::json& before, const nlohmann::json& after, const std::string& path,
              std::vector<std::string>& lost) {
    if (before.type() != after.type() && !(before.is_number() && after.is_number()))
        return lost.push_back(path);
    if (!before.is_structured()) {
        if (before != after) lost.push_back(path);
        return;
    }
    for (const auto& [key, item] : before.items()) {
        const auto other = nlohmann::json::json_pointer("/" + engine::ReplaceAll(key, "/", "~1"));
        const std::string place = engine::Concat(path, '.', key);
        if (after.contains(other))
            FindLost(item, after.at(other), place, lost);
        else
            lost.push_back(place);
    }
}
std::vector<std::string> Lost(std::string_view topic, const std::string& before, const std::string& after) {
    std::vector<std::string> lost;
    FindLost(nlohmann::json::parse(before), nlohmann::json::parse(after), std::string(topic), lost);
    return lost;
}

std::string Write(const engine::RecordRef& record) { return engine::detail::WriteJson(record, false); }

// As the server keeps it once it has read and saved it.
std::string SavedAgain(const std::string& topic, const std::string& record) {
    const auto kind = RecordKinds::All().find(topic);
    if (kind == RecordKinds::All().end()) return "{}";
    const RecordKinds::NewRecord made = kind->second();
    engine::ReadJsonInto(made.record, record);
    return Write(made.record);
}

}

TEST(KeptRecords, AreReadWhateverTheirFieldsAreCalledNow) {
    std::map<std::string, std::string> known;
    for (const std::string& line : engine::Split(*engine::ReadFile(kHere / "records.txt"), "\n"))
        if (const auto tab = line.find('\t'); tab != line.npos)
            known[line.substr(0, tab)] = line.substr(tab + 1);

    for (const auto& [topic, record] : known)
        EXPECT_THAT(Lost(topic, record, SavedAgain(topic, record)), IsEmpty())
            << "would be lost to all players. Keep it, and add what is new beside it.";
    for (const auto& [topic, make] : RecordKinds::All()) {
        const RecordKinds::NewRecord made = make();
        Filler filler;
        made.record.visit(made.record.record, filler);
        const std::string full = Write(made.record);
        EXPECT_THAT(Lost(topic, full, known.contains(topic) ? known[topic] : "{}"), IsEmpty())
            << "is new. If players must not lose it to an older program, add an empty step to"
               " Database::steps. Its line in records.txt:\n"
            << topic << '\t' << full;
    }
}

// What servers of version 1.0 have saved: one of a player's own, and one for several machines.
struct SavedDatabase : ServerTest {
    void Load(const std::string& name) {
        LoseDisk();
        sqlite3* database = nullptr;
        sqlite3_open((folder / "server.db").c_str(), &database);
        char* trouble = nullptr;
        sqlite3_exec(database, engine::ReadFile(kHere / name)->c_str(), nullptr, nullptr, &trouble);
        EXPECT_STREQ(trouble, nullptr);
        sqlite3_close(database);
    }
    std::map<std::string, std::string> Files() {
        std::map<std::string, std::string> files;
        for (const auto& each : std::filesystem::directory_iterator(folder.path))
            files[each.path().filename()] = engine::ReadFile(each.path()).value();
        return files;
    }
};

TEST_F(SavedDatabase, OpensWithEverythingInIt) {
    const struct {
        const char *name, *pin, *device;
        double closedAt;
        std::size_t records;
        std::int64_t coin, cash;
        std::size_t things;
        ClubId club;
    } saved[] = {{"own.sql", "", "device//KgeXSIr66dxSG9wRNqutDxDBxF6YW1TUbIYR1OsSAHU=", 1'798'604'700, 26,
                  230'600, 1'630, 15, 1},
                 {"shared.sql", "sha256//1jHnB7hs32iIm8lVa4FSmlZFHF9cCLknVJSOBCxex3A=",
                  "device//QDIYBEA7sodISHaRhQZOnFcaOd8AcPPKropczyf755M=", 1'798'406'700, 64, 3'800, 53, 7,
                  1}};
    for (const auto& each : saved) {
        SCOPED_TRACE(each.name);
        Load(each.name);
        now = each.closedAt + 60;
        Open();
        servers->store.keyPin = each.pin;
        Database& database = servers->store.database;
        constexpr const char* kSchema = "SELECT name FROM sqlite_schema ORDER BY name";
        EXPECT_EQ(database.Texts(kSchema), Database(folder / "new.db", Durability::Crash).Texts(kSchema))
            << "only what a new step makes reaches those who play already";
        const auto topics = database.Texts("SELECT topic FROM state ORDER BY player, topic");
        const auto records = database.Texts("SELECT record FROM state ORDER BY player, topic");
        EXPECT_EQ(records.size(), each.records);
        for (std::size_t i = 0; i < records.size(); i++)
            EXPECT_THAT(
                Lost(topics[i], RecordKinds::WithoutChecksum(records[i]), SavedAgain(topics[i], records[i])),
                IsEmpty());
        EXPECT_EQ(database.Number("SELECT count(*) FROM granted WHERE what = ?", {kSetBack}), 0);

        Client client{each.device};
        const auto account = SignIn(client).data;
        ASSERT_TRUE(account);
        EXPECT_EQ(account->name, "Guest 9528");
        const SyncDataResponse owned = Owned(client);
        EXPECT_EQ(owned.coin, each.coin);
        EXPECT_EQ(owned.cash, each.cash);
        EXPECT_EQ(owned.ownedEquipList.size(), each.things);
        Visit visit(servers->store, {IdOf(client)});
        EXPECT_EQ(visit.Mine<Membership>().club, each.club);
        EXPECT_EQ(database.Number("SELECT count(*) FROM identity WHERE name LIKE 'device %'"), 0)
            << "it would open the account anywhere";
    }
}

TEST_F(SavedDatabase, GoesToTheNextVersionOnce) {
    constexpr const char* kNext = "CREATE TABLE lane (number INTEGER) STRICT; INSERT INTO lane VALUES (7);";
    Load("own.sql");
    Open();
    servers.reset();
    std::optional<AddedStep> next(std::in_place, kNext);
    std::map<std::string, std::string> killed;
    for (int start = 0; start < 4; start++) {
        if (start == 3) // damaged: it goes on with the copy
            engine::WriteFile(folder / "server.db", "x");
        Open();
        EXPECT_EQ(servers->store.database.Number("SELECT sum(number) FROM lane"), 7);
        if (start == 0) killed = Files();
    }
    servers.reset();
    const auto closed = Files();
    next.reset();
    for (const auto& files : {closed, killed}) {
        LoseDisk();
        for (const auto& [name, content] : files)
            engine::WriteFile(folder / name, content, engine::Sync::Later);
        EXPECT_THROW(Open(), DatabaseError);
        EXPECT_TRUE(Files() == files) << "this version has touched them";
    }
}

TEST_F(SavedDatabase, StaysAsItWasWhenAStepWouldLoseWhatPlayersOwn) {
    Load("own.sql");
    Open();
    servers.reset();
    for (const char* change :
         {"(record ->> 'coin') || ' coins'", "(record ->> 'coin') - (record ->> 'debt')"}) {
        const std::string step = engine::Concat("UPDATE state SET record = json_set(record, '$.coin', ",
                                                change, ") WHERE topic = 'wallet'");
        {
            const AddedStep next(step.c_str());
            for (int start = 0; start < 2; start++) EXPECT_THROW(Open(), DatabaseError) << step;
        }
        Open();
        EXPECT_EQ(
            servers->store.database.Number("SELECT record ->> 'coin' FROM state WHERE topic = 'wallet'"),
            230'600);
        servers.reset();
    }
}

TEST_F(SavedDatabase, LetsAStepShortenAList) {
    Load("own.sql");
    Open();
    servers->store.database.Run("INSERT INTO state VALUES (7, 'daily challenge', summed(7, 'daily challenge',"
                                " '{\"rewards\":[{\"num\":7},{\"num\":8,\"equipItem\":null}]}'))");
    servers.reset();
    const AddedStep step("UPDATE state SET record = json_remove(record, '$.rewards[0]') WHERE player = 7");
    EXPECT_NO_THROW(Open());
    EXPECT_EQ(
        servers->store.database.Number("SELECT record ->> '$.rewards[0].num' FROM state WHERE player = 7"),
        8);
}

// Damage is met before the step, or when all copies may still be from before it, and each start is killed.
TEST_F(SavedDatabase, KeepsWhatAStepHasChangedAndLetsEverybodyIn) {
    constexpr const char* kNext =
        "CREATE TABLE founder (club INTEGER, player INTEGER) STRICT;"
        "INSERT INTO founder SELECT player, record ->> '$.members[0].player' FROM state WHERE topic = 'club';"
        "ALTER TABLE letter ADD COLUMN title TEXT;"
        "UPDATE letter SET title = record ->> 'title';"
        "UPDATE state SET record = json_set(record, '$.coin', (record ->> 'coin') + 1, '$.gold', 7)"
        " WHERE topic = 'wallet';"
        "UPDATE state SET record = json_remove(json_set(record, '$.introduction', record ->> 'announcement'),"
        " '$.announcement') WHERE topic = 'club';"
        "UPDATE identity SET name = 'key x' || substr(name, 6);"
        "DELETE FROM state WHERE topic = 'treasure'";
    const auto change = [this](const std::string& sql) {
        sqlite3* database = nullptr;
        sqlite3_open((folder / "server.db").c_str(), &database);
        EXPECT_EQ(sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(database);
    };
    const auto put = [this](const std::map<std::string, std::string>& files) {
        LoseDisk();
        for (const auto& [name, content] : files)
            engine::WriteFile(folder / name, content, engine::Sync::Later);
    };
    for (const char* damage : {"record", "replace(record, '\":', '\":1')", "'x' || record"})
        for (const int damagedAt : {0, 1, 2, 3}) {
            SCOPED_TRACE(engine::Concat(damage, " at start ", damagedAt));
            Load("own.sql");
            change("INSERT INTO letter VALUES (99, 7, 7, 'x')");
            Open();
            servers.reset();
            const auto before = Files();
            const AddedStep next(kNext);
            for (int start = 0; start < 4; start++) {
                if (start == 3) { // there was never room for newer copies
                    for (const auto& copy : DatabaseCopy::Of(folder / "server.db"))
                        std::filesystem::remove(copy);
                    engine::WriteFile(folder / "server.db.copy", before.at("server.db.copy"),
                                      engine::Sync::Later);
                }
                if (start == damagedAt)
                    change(engine::Concat("UPDATE state SET record = ", damage,
                                          " WHERE topic IN ('wallet', 'club')"));
                Open();
                Database& database = servers->store.database;
                for (const auto& [sql, number] : std::initializer_list<std::pair<const char*, int>>{
                         {"SELECT record ->> 'coin' FROM state WHERE topic = 'wallet'", 230'601},
                         {"SELECT count(*) FROM state WHERE topic = 'club' AND record ->> 'announcement' IS "
                          "NULL"
                          " AND length(record ->> 'name') > 5",
                          3},
                         {"SELECT count(*) FROM founder WHERE player > 0", 3},
                         {"SELECT count(*) FROM letter WHERE title != ''", 0},
                         {"SELECT count(*) FROM identity WHERE name LIKE 'key x%'", 1},
                         {"SELECT count(*) FROM state WHERE topic = 'treasure'", 0}})
                    EXPECT_EQ(database.Number(sql), number) << sql << " at start " << start;
                const auto killed = Files();
                servers.reset();
                put(killed);
            }
        }
}

// What a server hears opens nothing at another one.
TEST_F(SavedDatabase, KnowsDevicesByWhatIsMeantForThisServerAlone) {
    const std::string digest = Sha256Hex("ann"), pin = "sha256//ours=", device = DeviceIdFor(pin, digest);
    const auto signIn = [&](const std::string& as) {
        Client client{as};
        return SignIn(client).data.value().userId;
    };
    Open();
    servers->store.keyPin = pin;
    const std::string ann = signIn(device);
    EXPECT_EQ(signIn(device), ann);
    for (const char* other : {"", "sha256//theirs=", "https://ours"})
        EXPECT_NE(signIn(DeviceIdFor(other, digest)), ann) << "heard by " << other;
    servers.reset();
    const std::filesystem::path file = folder / "server.db";
    for (const auto& each : {file, DatabaseCopy::Of(file)[0]}) {
        EXPECT_EQ(engine::ReadFile(each).value().find(device), std::string::npos)
            << "it would open the account";
        EXPECT_EQ(std::filesystem::status(each).permissions(), kOwnersOnly);
    }
}

}
