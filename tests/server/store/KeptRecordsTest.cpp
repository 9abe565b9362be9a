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
            << "would be lost to all players. Carry it over in a new step in server/store/Database.cpp, and "
               "then correct records.txt.";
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

struct EarlierDatabase : ServerTest {
    EarlierDatabase() {
        sqlite3* database = nullptr;
        sqlite3_open((folder / "server.db").c_str(), &database);
        char* trouble = nullptr;
        sqlite3_exec(database, engine::ReadFile(kHere / "earlier.sql")->c_str(), nullptr, nullptr, &trouble);
        EXPECT_STREQ(trouble, nullptr);
        sqlite3_close(database);
    }
};

TEST_F(EarlierDatabase, OpensWithEverythingInIt) {
    Open();
    Database& database = servers->store.database;
    const auto topics = database.Texts("SELECT topic FROM state ORDER BY player, topic");
    const auto records = database.Texts("SELECT record FROM state ORDER BY player, topic");
    ASSERT_GT(records.size(), 50u);
    for (std::size_t i = 0; i < records.size(); i++)
        EXPECT_THAT(Lost(topics[i], records[i], SavedAgain(topics[i], records[i])), IsEmpty());

    now = 1'801'700'000; // minutes after it was closed
    Client ann{"ann"};
    const auto account = SignIn(ann).data;
    ASSERT_TRUE(account);
    EXPECT_EQ(account->name, "Guest 9528");
    const SyncDataResponse owned = Owned(ann);
    EXPECT_EQ(owned.coin, 201'600);
    EXPECT_EQ(owned.cash, 1'950);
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
