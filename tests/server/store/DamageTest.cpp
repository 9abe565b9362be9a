// Records that a bad disk or a fault has spoilt.
#include "engine/base/Text.h"
#include "server/rules/Belongings.h"
#include "server/store/DatabaseCopy.h"
#include "server/store/KeptMatches.h"
#include "tests/server/ServerTest.h"
#include "tests/server/store/DatabaseFolder.h"

using namespace testing;

namespace game::server {

namespace {

struct DamageTest : ServerTest {
    DamageTest() {
        Open();
        SignIn(ann);
        SignIn(bob);
    }
    void ForgetCopies() {
        servers.reset();
        for (const auto& copy : DatabaseCopy::Of(folder / "server.db")) std::filesystem::remove(copy);
    }
    std::int64_t CoinsOf(const Client& player) {
        Visit visit(servers->store, {IdOf(player)});
        return visit.Mine<Wallet>().coin;
    }
    bool HasHeardOfLoss(Client& player) {
        const auto mails = MailsOf(player);
        return std::ranges::any_of(
            mails, [](const Mail& mail) { return mail.title.find("set back") != mail.title.npos; });
    }

    Client ann{"ann"}, bob{"bob"};
};

TEST_F(DamageTest, LetsEverybodyPlayOnWhateverItsKind) {
    const auto spoil = [this](const char* record) {
        return [this, record] { servers->store.database.Run("UPDATE state SET record = ?", {record}); };
    };
    const auto spoilFile = [this] {
        servers.reset();
        const std::filesystem::path file = folder / "server.db";
        engine::WriteFile(file, engine::ReplaceAll(engine::ReadFile(file).value(), "{\"", "[\""));
    };
    for (const std::function<void()>& damage :
         {std::function<void()>(spoil("17")),
          {spoil("null")},
          {spoil("[]")},
          {spoil(R"({"name":[],"coin":"many","owned":7,"mails":"","day":{}})")},
          {spoilFile}}) {
        damage();
        ForgetCopies();
        Open();
        const auto account = SignIn(ann).data;
        ASSERT_TRUE(account);
        EXPECT_NE(account->name, "");
        EXPECT_THAT(account->ownedEquipList, Not(IsEmpty()));
        EXPECT_THAT(account->equipBallUuids, Not(IsEmpty()));
        EXPECT_TRUE(HasHeardOfLoss(ann));
    }
}

TEST_F(DamageTest, CostsNoMoreThanWhatIsSpoilt) {
    Open(); // after a copy was made
    const std::int64_t coins = CoinsOf(bob);
    servers->store.database.Run("UPDATE state SET record = json_set(json_remove(record, '$.checksum'), "
                                "'$.coin', 7) WHERE topic = 'wallet'");
    servers->store.database.Run("UPDATE state SET record = '[]' WHERE topic = 'wallet' AND player = ?",
                                {IdOf(bob)});
    Open();
    EXPECT_EQ(CoinsOf(ann), 7);
    EXPECT_EQ(CoinsOf(bob), coins);
}

TEST_F(DamageTest, OfItsNameCostsNoRecord) {
    Open(); // after a copy was made
    const std::int64_t coins = CoinsOf(ann);
    servers->store.database.Run("UPDATE state SET topic = 'wanlet' WHERE topic = 'wallet'");
    Open();
    EXPECT_EQ(CoinsOf(ann), coins);
    SignIn(ann);
    EXPECT_TRUE(HasHeardOfLoss(ann)) << "the copy may be older";
}

// One wrong digit, which only the record's sum tells; or a text that is no JSON, which its indexes would
// refuse.
TEST_F(DamageTest, IsFoundOnce) {
    for (const char* damage : {"replace(record, '\"coin\":', '\"coin\":1')", "'x' || record"}) {
        for (const char* index : {"players_by_name", "players_by_outside_name"})
            servers->store.database.Run(engine::Concat("DROP INDEX IF EXISTS ", index).c_str());
        servers->store.database.Run(
            engine::Concat("UPDATE state SET record = ", damage, " WHERE topic IN ('wallet', 'profile')")
                .c_str());
        std::vector<std::ptrdiff_t> aside;
        for (int start = 0; start < 3; start++) {
            Open();
            ASSERT_TRUE(SignIn(ann).data);
            aside.push_back(CountDamagedIn(folder.path));
        }
        EXPECT_GE(aside[0], 1);
        EXPECT_EQ(aside[2], aside[0]);
    }
}

TEST_F(DamageTest, OfAMatchOnlyEndsThatMatch) {
    const PlayerId one = IdOf(ann), two = IdOf(bob);
    const std::int64_t coins = CoinsOf(ann);
    for (const bool isOverHttp : {false, true}) {
        Database& database = servers->store.database;
        for (const char* record : {"x", "17", "null", "{}", R"({"players[0]":{}})"})
            database.Run("INSERT INTO match VALUES (?, ?)", {record, record});
        const MatchPlan paid{
            .id = "paid", .players = {one, two}, .rounds = 3, .fee = 100, .isOverHttp = isOverHttp};
        for (const char* turn : {"x", "[]", R"({"step":{"player":7}})"}) {
            KeptMatches::Keep(servers->store.database, paid);
            KeptMatches::KeepTurn(servers->store.database, paid.id, 0, turn);
            Open();
            EXPECT_EQ(servers->store.database.Number("SELECT count(*) FROM match"), 0);
            EXPECT_EQ(servers->store.database.Number("SELECT count(*) FROM turn"), 0);
        }
    }
    EXPECT_EQ(CoinsOf(ann), coins + 6 * 100) << "what a match has cost that can't go on";
}

// The sound copies of an empty file must outlive it.
TEST_F(DamageTest, TellsOnlyWhoHasLostEverything) {
    const std::filesystem::path file = folder / "server.db";
    SignIn(ann);
    for (const bool hasCopies : {true, false}) {
        if (hasCopies)
            servers.reset();
        else
            ForgetCopies();
        engine::WriteFile(file, "x");
        Open();
        EXPECT_EQ(servers->store.database.Number("SELECT count(*) FROM player"), hasCopies ? 2 : 0);
        SignIn(ann);
        const auto mails = MailsOf(ann);
        EXPECT_THAT(mails.back().title, HasSubstr(hasCopies ? "Welcome" : "lost"));
    }
}

}

}
