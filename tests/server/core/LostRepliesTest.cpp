// Replies are lost and the server dies, while some players win levels. Each level's reward is paid once, and
// once more when it is doubled.
#include "common/records/LevelRecords.h"
#include "tests/server/ServerTest.h"

namespace game::server {

namespace {

// Plays levels at random for three accounts, loses answers and reopens the server in between, and
// compares coins and cash at the end with a sum made from the tables. EndSomeLevel notes in the
// account what the server has confirmed, and ExpectEachRewardOnce adds up the rewards from these
// notes. All chance comes from one generator, so a seed repeats a run only as long as the draws
// keep their number and order.
class LostRepliesTest : public ServerTest {
protected:
    struct Account {
        Client client;
        std::int64_t coin = 0, cash = 0; // at first
        // Sets, because a level may be won again but pays only once.
        std::set<int> passed, doubled;   // levels for which the server has said so
    };

    void Play(unsigned seed) {
        random.seed(seed);
        Open(seed);
        std::vector<Account> accounts{{{"a"}}, {{"b"}}, {{"c"}}};
        for (Account& account : accounts) {
            const LoginResponse begun = SignIn(account.client).data.value();
            account.coin = begun.coin;
            account.cash = begun.cash;
        }
        for (int i = 0; i < 100; i++) EndSomeLevel(accounts[random() % accounts.size()]);
        for (Account& account : accounts) ExpectEachRewardOnce(account);
    }

    // The game asks until it hears an answer.
    void EndSomeLevel(Account& account) {
        // With three levels passed, this gives 0 to 4: old ones, the next one, and one too far,
        // which the server may refuse.
        const int level = int(random() % (account.passed.size() + 2));
        const bool isDoubled = random() % 3 == 0;
        const int lostReplies = int(random() % 3);
        // One number for all tries at this level, so that the server can tell a repetition from a
        // new win.
        account.client.lastRequest++;
        now += 120; // to play it
        // The answers are thrown away, though the server may have paid. Half of them are followed
        // by a restart.
        for (int i = 0; i < lostReplies; i++) {
            AskForReward(account.client, level, isDoubled);
            if (random() % 2) Open(random());
            now += 5;
        }
        const EErrorCode status = AskForReward(account.client, level, isDoubled);
        if (random() % 10 == 0) SignIn(account.client);
        // Only the last answer counts. If an earlier try was paid and this one refused, the sums
        // at the end differ.
        if (status == EErrorCode::None) (isDoubled ? account.doubled : account.passed).insert(level);
    }
    EErrorCode AskForReward(const Client& client, int level, bool isDoubled) {
        if (isDoubled)
            return Repeat<PassLevelResponse>(client, "UploadCheckpointDouble",
                                             DoubleGetLevelRewardRequest{.levelId = level})
                .status;
        const LevelConfig* row = servers->store.tables.Level(level);
        if (!row) throw engine::Fault("there are too few levels for so many tries");
        return Repeat<PassLevelResponse>(
                   client, "UploadCheckpoint",
                   PassLevelRequest{.levelId = level, .passResult = true, .score = row->completeScore})
            .status;
    }

    void ExpectEachRewardOnce(Account& account) {
        std::int64_t coin = account.coin, cash = account.cash;
        // A level in both sets adds its reward twice, once for the win and once for the doubling.
        for (const std::set<int>* rewarded : {&account.passed, &account.doubled})
            for (int level : *rewarded) {
                const auto* row = servers->store.tables.Find<SingleGameRewardData>(level);
                ASSERT_TRUE(row);
                (row->rewardType == CurrencyType::Cash ? cash : coin) += row->rewardNum;
            }
        // Without a single win, the sums would agree and prove nothing.
        EXPECT_FALSE(account.passed.empty());
        EXPECT_EQ(Owned(account.client).coin, coin);
        EXPECT_EQ(Owned(account.client).cash, cash);
    }

    std::mt19937 random;
};

// LANECREST_SEED repeats one that has failed.
TEST_F(LostRepliesTest, PayEverythingOnce) {
    std::vector<unsigned> seeds{1, 2, 3};
    if (const char* chosen = std::getenv("LANECREST_SEED")) seeds = {unsigned(std::atoi(chosen))};
    for (unsigned seed : seeds) {
        SCOPED_TRACE(seed);
        // The accounts have the same names for each seed and must begin anew.
        LoseDisk();
        Play(seed);
    }
}

}

}
