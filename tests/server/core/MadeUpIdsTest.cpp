// Requests may name players, clubs and things that don't exist. If anything were saved about them, anybody
// could fill the disk.
#include "server/rules/AllRoutes.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

// Fills a request: all that could be an id is `id`, and all numbers besides are `choice`.
class Naming final : public engine::FieldVisitor {
public:
    using FieldVisitor::operator();
    Naming(int id, int choice) : id(id), choice(choice) {}

    void operator()(const char*, bool& value) override { value = choice % 2; }
    void operator()(const char* name, std::int32_t& value) override { value = IsId(name) ? id : choice; }
    void operator()(const char* name, std::int64_t& value) override { value = IsId(name) ? id : choice; }
    void operator()(const char*, float& value) override { value = float(choice); }
    void operator()(const char*, double& value) override { value = choice; }
    void operator()(const char*, std::string& value) override { value = std::to_string(id); }

private:
    static bool IsId(const char* name) { // or one of a list
        return !name || std::string_view(name).ends_with("Id") || std::string_view(name) == "id";
    }
    bool Enter(const char* name) override { return !name || std::string_view(name) != "requestPlayer"; }
    bool EnterList(const char*, std::size_t& size) override {
        size = 1;
        return true;
    }
    bool EnterMap(const char*, std::vector<std::string>& keys) override {
        keys = {std::to_string(id)};
        return true;
    }
    void Leave() override {}
    bool Presence(const char*, bool& present) override { return present = true; }

    const int id, choice;
};

class MadeUpIdsTest : public NewPlayerTest {
protected:
    // All rows of the database as texts that begin with their table, except those that come with any request.
    std::vector<std::string> Rows() {
        std::vector<std::string> rows;
        Database& database = servers->store.database;
        for (const std::string& table :
             database.Texts("SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT IN ('reply', "
                            "'written') AND name NOT LIKE 'sqlite_%'")) {
            std::string columns;
            for (const std::string& column : database.Texts("SELECT name FROM pragma_table_info(?)", {table}))
                columns += " || ' ' || " + column;
            for (const std::string& row :
                 database.Texts(engine::Concat("SELECT ''", columns, " FROM ", table).c_str()))
                rows.push_back(table + row);
        }
        std::ranges::sort(rows);
        return rows;
    }
    // Whether a request may leave this row: something of the player's own that names nobody, or their words.
    bool MayStay(const std::string& row) const {
        const std::string mine = engine::Concat("state ", me.userId, ' ');
        const bool hasTheirWords = row.starts_with("letter ") || row.starts_with(mine + "profile ");
        const bool isAboutNobody = row.find(std::to_string(kNobody)) != row.npos;
        return hasTheirWords || (row.starts_with(mine) && !isAboutNobody);
    }

    static constexpr int kNobody = 987'654'321;
};

TEST_F(MadeUpIdsTest, LeaveNothingBehind) {
    constexpr int kChoices = 16;
    Client other = SignedIn("other");
    std::vector<std::string> before = Rows();
    const auto ask = [&](const Route& route, int choice) {
        Naming fill(kNobody, choice);
        client.lastRequest++;
        AnswerTo(client, route.key, client.lastRequest,
                 NetMsgHelper::GetEncryptedData(route.rule.sample(fill)));
        std::vector<std::string> after = Rows(), added;
        std::ranges::set_difference(after, before, std::back_inserter(added));
        for (const std::string& row : added) EXPECT_TRUE(MayStay(row)) << route.key << " leaves " << row;
        before = std::move(after);
    };
    for (const Routes& part : AllRoutes())
        for (const Route& route : part)
            for (int choice = 0; choice < kChoices; choice++) ask(route, choice);
}

}

}
