// What players have is still there after the code has changed.
#include "common/rules/DeviceIds.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "server/rules/Belongings.h"
#include "server/rules/Clubs.h"
#include "server/store/DatabaseCopy.h"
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
            << "would be lost to all players, and to who goes back to an earlier game. Keep it, and add what "
               "is new "
               "beside it.";
    for (const auto& [topic, make] : RecordKinds::All()) {
        const RecordKinds::NewRecord made = make();
        Filler filler;
        made.record.visit(made.record.record, filler);
        const std::string full = Write(made.record);
        EXPECT_THAT(Lost(topic, full, known.contains(topic) ? known[topic] : "{}"), IsEmpty())
            << "is new. Its line in records.txt:\n"
            << topic << '\t' << full;
    }
}

// What servers of version 1.0 have saved: one of a player's own, and one for several machines.
struct SavedDatabase : ServerTest {
    void Empty() {
        servers.reset();
        for (const auto& old : std::filesystem::directory_iterator(folder.path)) std::filesystem::remove(old);
    }
    void Load(const std::string& name) {
        Empty();
        sqlite3* database = nullptr;
        sqlite3_open((folder / "server.db").c_str(), &database);
        char* trouble = nullptr;
        sqlite3_exec(database, engine::ReadFile(kHere / name)->c_str(), nullptr, nullptr, &trouble);
        EXPECT_STREQ(trouble, nullptr);
        sqlite3_close(database);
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
        servers->store.pin = each.pin;
        Database& database = servers->store.database;
        const auto topics = database.Texts("SELECT topic FROM state ORDER BY player, topic");
        const auto records = database.Texts("SELECT record FROM state ORDER BY player, topic");
        EXPECT_EQ(records.size(), each.records);
        for (std::size_t i = 0; i < records.size(); i++)
            EXPECT_THAT(
                Lost(topics[i], RecordKinds::WithoutSum(records[i]), SavedAgain(topics[i], records[i])),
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
        Visit visit(servers->store, {servers->store.PlayerOf(client.token)});
        EXPECT_EQ(visit.Mine<Membership>().club, each.club);
    }
}

struct EarlierDatabase : ServerTest {
    EarlierDatabase() { Run(*engine::ReadFile(kHere / "earlier.sql")); }

    // As another program.
    void Run(const std::string& sql) {
        servers.reset();
        sqlite3* database = nullptr;
        sqlite3_open((folder / "server.db").c_str(), &database);
        char* trouble = nullptr;
        sqlite3_exec(database, sql.c_str(), nullptr, nullptr, &trouble);
        EXPECT_STREQ(trouble, nullptr);
        sqlite3_close(database);
    }
    // The columns of each table, and the file's version.
    std::string Tables() {
        return servers->store.database
            .Text("SELECT group_concat(line, char(10)) FROM (SELECT tables.name || ': ' ||"
                  " group_concat(columns.name || ' ' || columns.type, ', ') AS line FROM sqlite_schema AS "
                  "tables,"
                  " pragma_table_xinfo(tables.name) AS columns WHERE tables.type = 'table'"
                  " AND tables.name NOT LIKE 'sqlite%' GROUP BY tables.name ORDER BY tables.name)")
            .value();
    }
    bool TellsOfLoss() {
        return servers->store.database.Number("SELECT count(*) FROM granted WHERE what = ?", {kSetBack}) != 0;
    }
};

// Whoever goes back to an earlier game has its server read this, and write to it. What is new lies in tables
// and fields that it doesn't know.
TEST_F(EarlierDatabase, StaysAsEarlierServersKnowIt) {
    Open();
    const std::string known = Tables();
    for (const char* table :
         {"player: id INTEGER, token TEXT", "identity: name TEXT, player INTEGER",
          "state: player INTEGER, topic TEXT, record TEXT", "granted: player INTEGER, what TEXT, at INTEGER",
          "reply: token TEXT, route TEXT, request INTEGER, at INTEGER, body TEXT, asked TEXT",
          "letter: id INTEGER, player INTEGER, at INTEGER, record TEXT", "match: id TEXT, record TEXT",
          "turn: match TEXT, number INTEGER, record TEXT",
          "club: id INTEGER, name TEXT, room INTEGER, rating INTEGER", "clubname: part TEXT, club INTEGER",
          "clubpoints: season INTEGER, club INTEGER, points INTEGER",
          "clubmessage: id INTEGER, club INTEGER, record TEXT",
          "league: player INTEGER, season INTEGER, level INTEGER, room INTEGER, points INTEGER, at INTEGER",
          "cups: season INTEGER, player INTEGER, won INTEGER"})
        EXPECT_THAT(engine::Split(known, "\n"), Contains(table));

    Client ann{"ann"};
    SignIn(ann);
    const std::int64_t coins = Owned(ann).coin;
    EXPECT_EQ(servers->store.database.Number("PRAGMA user_version"), 5) << "it couldn't be opened";
    for (int times = 0; times < 2; times++) {
        Run("INSERT OR REPLACE INTO state SELECT player, topic, json_remove(json_set(record, '$.coin',"
            " record ->> 'coin' + 7), '$.checksum') FROM state WHERE topic = 'wallet';"
            "INSERT INTO player DEFAULT VALUES;"
            "INSERT INTO identity VALUES ('device of somebody', last_insert_rowid());"
            "INSERT INTO granted VALUES (1, 'match/x', 1)");
        Open();
        SignIn(ann);
        EXPECT_EQ(Owned(ann).coin, coins + 7 * (times + 1));
        EXPECT_FALSE(TellsOfLoss());
        Run("DELETE FROM identity WHERE name = 'device of somebody'");
    }
}

// In a game's own folder, where the player's key lies anyway.
TEST_F(EarlierDatabase, LetsWhoBeganLaterSignInAsEarlierGamesDo) {
    Open();
    engine::WriteFile(folder / "player.key", "eve\n\tsum\n");
    Client eve{DeviceIdFor("", Secret("eve"))}, bob{DeviceIdFor("", Secret("bob"))};
    SignIn(eve);
    SignIn(bob);
    const auto accounts = [&](const char* key) {
        return servers->store.database.Number("SELECT count(*) FROM identity WHERE name = ?",
                                              {"device " + Secret(key)});
    };
    EXPECT_EQ(accounts("eve"), 1);
    EXPECT_EQ(accounts("bob"), 0) << "whose key isn't here";
    servers->store.pin = "sha256//ours=";
    SignIn(bob);
    EXPECT_EQ(accounts("eve"), 0);
    EXPECT_EQ(servers->store.database.Number("PRAGMA user_version"), 6) << "earlier ones would know nobody";
}

TEST_F(EarlierDatabase, KnowsDevicesByWhatIsMeantForThisServerAlone) {
    const std::string digest = Secret("ann"), pin = "sha256//ours=";
    const auto signIn = [&](const std::string& device) {
        Client client{device};
        return SignIn(client).data.value().userId;
    };
    const auto holds = [&](const std::filesystem::path& file) {
        return engine::ReadFile(file).value().find(digest) != std::string::npos;
    };
    Open();
    servers->store.pin = pin;
    const std::string ann = signIn(DeviceIdFor(pin, digest));
    EXPECT_EQ(ann, "1");
    EXPECT_EQ(signIn("ann"), ann) << "an earlier game";
    for (const char* other : {"", "sha256//theirs=", "https://ours"}) {
        const std::string heard = DeviceIdFor(other, digest);
        EXPECT_NE(signIn(heard), ann) << "heard by " << other;
    }
    const std::string bob = signIn("bob"), eve = signIn(DeviceIdFor(pin, Secret("eve")));
    EXPECT_EQ(signIn(DeviceIdFor(pin, Secret("bob"))), bob) << "who has the new game now";
    EXPECT_EQ(signIn("eve"), eve) << "who went back to an earlier one";

    servers.reset();
    const std::filesystem::path file = folder / "server.db", copy = DatabaseCopy::Of(file)[0];
    for (const auto& each : {file, copy}) {
        EXPECT_FALSE(holds(each)) << "it would open the account elsewhere";
        EXPECT_EQ(std::filesystem::status(each).permissions(), kOwnersOnly);
    }
    Open(); // in a game, for its player alone
    EXPECT_EQ(signIn(DeviceIdFor("", digest)), ann);
    // What going back to an old copy does, while the server runs
    servers->store.database.Run("DELETE FROM identity");
    servers->store.database.Run("INSERT INTO identity VALUES (?, 1)", {"device " + digest});
    EXPECT_EQ(signIn(DeviceIdFor("", digest)), ann);
}

}
