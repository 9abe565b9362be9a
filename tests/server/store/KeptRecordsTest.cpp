// What players have is still there after the code has changed.
#include "common/rules/DeviceIds.h"
#include "engine/base/Text.h"
#include "server/rules/Belongings.h"
#include "server/rules/Clubs.h"
#include "server/store/DatabaseCopy.h"
#include "server/store/SetBack.h"
#include "tests/server/Guards.h"
#include "tests/server/ServerTest.h"
#include "tests/server/store/DatabaseFolder.h"

#include <nlohmann/json.hpp>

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
        const std::string escaped = engine::ReplaceAll(engine::ReplaceAll(key, "~", "~0"), "/", "~1");
        const nlohmann::json::json_pointer other("/" + escaped);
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

// As the server keeps it once it has read and saved it; null, if it knows no such records any more.
std::string SavedAgain(const std::string& topic, const std::string& record) {
    const auto kind = RecordKinds::All().find(topic);
    if (kind == RecordKinds::All().end()) return "null";
    const RecordKinds::NewRecord made = kind->second();
    engine::ReadJsonInto(made.record, record);
    return Write(made.record);
}

}

TEST(KeptRecords, AreReadWhateverTheirFieldsAreCalledNow) {
    std::map<std::string, std::string> known;
    for (const std::string& line : engine::Split(engine::ReadFile(kHere / "records.txt").value(), "\n"))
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
        ChangeDatabase(file, engine::ReadFile(kHere / name).value());
    }
    std::int64_t Number(const char* sql) { return servers->store.database.Number(sql).value(); }

    // ---- what a step of the next version does to it: SQL that changes the tables, see Database::steps

    static constexpr const char* kNextStep =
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
    void ExpectNextStepDone() {
        const std::pair<const char*, int> results[] = {
            {"SELECT record ->> 'coin' FROM state WHERE topic = 'wallet'", kCoins + 1},
            {"SELECT count(*) FROM state WHERE topic = 'club' AND record ->> 'announcement' IS NULL"
             " AND length(record ->> 'name') > 5",
             kClubs},
            {"SELECT count(*) FROM founder WHERE player > 0", kClubs},
            {"SELECT count(*) FROM letter WHERE title != ''", 0}, // but the column is there
            {"SELECT count(*) FROM identity WHERE name LIKE 'key x%'", 1},
            {"SELECT count(*) FROM state WHERE topic = 'treasure'", 0}};
        for (const auto& [sql, number] : results)
            EXPECT_EQ(servers->store.database.Number(sql), number) << sql;
    }

    static constexpr int kCoins = 230'600; // of the player in own.sql
    static constexpr int kClubs = 3;       // there
    const std::filesystem::path file = folder / "server.db";
};

TEST_F(SavedDatabase, OpensWithEverythingInIt) {
    const struct {
        const char *name, *pin, *device;
        double closedAt;
        std::size_t records, things; // things: of the player on that device
        std::int64_t coin, cash;
    } saved[] = {{.name = "own.sql",
                  .pin = "",
                  .device = "device//KgeXSIr66dxSG9wRNqutDxDBxF6YW1TUbIYR1OsSAHU=",
                  .closedAt = 1'798'604'700,
                  .records = 26,
                  .things = 15,
                  .coin = kCoins,
                  .cash = 1'630},
                 {.name = "shared.sql",
                  .pin = "sha256//1jHnB7hs32iIm8lVa4FSmlZFHF9cCLknVJSOBCxex3A=",
                  .device = "device//QDIYBEA7sodISHaRhQZOnFcaOd8AcPPKropczyf755M=",
                  .closedAt = 1'798'406'700,
                  .records = 64,
                  .things = 7,
                  .coin = 3'800,
                  .cash = 53}};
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
        ASSERT_EQ(records.size(), each.records);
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
        EXPECT_EQ(visit.Mine<Membership>().club, 1);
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
    FolderContent killed;
    for (int start = 0; start < 4; start++) {
        if (start == 3) // damaged: it goes on with the copy
            engine::WriteFile(file, "x");
        Open();
        EXPECT_EQ(Number("SELECT sum(number) FROM lane"), 7);
        if (start == 0) killed = ContentOf(folder.path);
    }
    servers.reset();
    const FolderContent closed = ContentOf(folder.path);
    next.reset();
    for (const auto& files : {closed, killed}) {
        PutInto(folder.path, files);
        EXPECT_THROW(Open(), DatabaseError);
        EXPECT_TRUE(ContentOf(folder.path) == files) << "this version has touched them";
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
        EXPECT_EQ(Number("SELECT record ->> 'coin' FROM state WHERE topic = 'wallet'"), kCoins);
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
    EXPECT_EQ(Number("SELECT record ->> '$.rewards[0].num' FROM state WHERE player = 7"), 8);
}

// Damage is met before the step, or when all copies may still be from before it, and each start is killed.
TEST_F(SavedDatabase, KeepsWhatAStepHasChangedAndLetsEverybodyIn) {
    constexpr int kStarts = 4;
    for (const char* damage : {"record", "replace(record, '\":', '\":1')", "'x' || record"})
        for (int damagedAt = 0; damagedAt < kStarts; damagedAt++) {
            SCOPED_TRACE(engine::Concat(damage, " at start ", damagedAt));
            Load("own.sql");
            ChangeDatabase(file, "INSERT INTO letter VALUES (99, 7, 7, 'x')");
            Open();
            servers.reset();
            const std::string copyBeforeStep = engine::ReadFile(folder / "server.db.copy").value();
            const AddedStep next(kNextStep);
            for (int start = 0; start < kStarts; start++) {
                SCOPED_TRACE(start);
                if (start == kStarts - 1) { // as if there had never been room for a copy after the step
                    for (const auto& copy : DatabaseCopy::Of(file)) std::filesystem::remove(copy);
                    engine::WriteFile(folder / "server.db.copy", copyBeforeStep, engine::Sync::Later);
                }
                if (start == damagedAt)
                    ChangeDatabase(file, engine::Concat("UPDATE state SET record = ", damage,
                                                        " WHERE topic IN ('wallet', 'club')"));
                Open();
                ExpectNextStepDone();
                const FolderContent killed = ContentOf(folder.path);
                servers.reset();
                PutInto(folder.path, killed);
            }
        }
}

// What a server hears opens nothing at another one.
TEST_F(SavedDatabase, KnowsDevicesByWhatIsMeantForThisServerAlone) {
    const std::string digest = Sha256Hex("ann"), pin = "sha256//ours=", device = DeviceIdFor(pin, digest);
    const auto signIn = [&](const std::string& as) {
        Client client{as};
        return SignIn(client).data->userId;
    };
    Open();
    servers->store.keyPin = pin;
    const std::string ann = signIn(device);
    EXPECT_EQ(signIn(device), ann);
    for (const char* other : {"", "sha256//theirs=", "https://ours"})
        EXPECT_NE(signIn(DeviceIdFor(other, digest)), ann) << "heard by " << other;
    servers.reset();
    for (const auto& each : {file, DatabaseCopy::Of(file)[0]}) {
        EXPECT_EQ(engine::ReadFile(each).value().find(device), std::string::npos)
            << "it would open the account";
        EXPECT_EQ(std::filesystem::status(each).permissions(), kOwnersOnly);
    }
}

}
