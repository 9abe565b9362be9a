#include "server/net/FairQueue.h"

#include <gmock/gmock.h>

namespace game::server {

TEST(FairQueue, LetsNobodyWaitForAFlood) {
    double now = 0;
    std::string done;
    FairQueue queue([&] { return now; });
    const auto ask = [&](const FairQueue::Asker& asker, char name, double seconds) {
        queue.Add(asker, [&, name, seconds] {
            done += name;
            now += seconds;
        });
    };
    const FairQueue::Asker flooder{1, ""}, player{2, ""}, newcomers{0, "here"}, others{0, "there"};
    for (char name : {'a', 'b', 'c', 'd'}) ask(flooder, name, 0.01);
    for (char name : {'e', 'f', 'g'}) ask(others, name, 0.01);
    queue.DoNext();
    queue.DoNext();
    queue.Tidy(); // which forgets nobody who matters
    ask(player, 'P', 0.001);
    ask(player, 'Q', 0.001);
    ask(newcomers, 'N', 0.001);
    for (int i = 0; i < 3; i++) queue.DoNext();
    EXPECT_THAT(done.substr(2), testing::UnorderedElementsAre('P', 'Q', 'N'));
    EXPECT_LT(done.find('P'), done.find('Q'));
    while (queue.DoNext()) {
    }
    EXPECT_EQ(done.size(), 10u);
    EXPECT_LT(done.find('b'), done.find('g')) << "both go on in turn";
    EXPECT_LT(done.find('f'), done.find('d'));
}

// However many accounts there are at its address.
TEST(FairQueue, LetsNobodyWaitForAnAddress) {
    constexpr PlayerId kAccounts = 300;
    constexpr double kEach = 0.003;
    double now = 0;
    FairQueue queue([&] { return now; });
    const std::function<void(PlayerId)> flood = [&](PlayerId id) {
        queue.Add({id, "flood"}, [&flood, &now, id] {
            now += kEach;
            flood(id);
        });
    };
    for (PlayerId id = 1; id <= kAccounts; id++) flood(id);
    double longest = 0;
    for (int i = 0; i < 100; i++) {
        for (int k = 0; k < 30; k++) queue.DoNext();
        bool isDone = false;
        const double since = now;
        queue.Add({kAccounts + 1, "elsewhere"}, [&] {
            now += kEach;
            isDone = true;
        });
        while (!isDone) queue.DoNext();
        if (i > 0) longest = std::max(longest, now - since);
    }
    EXPECT_LT(longest, 0.05);
}

// Nor for those who have as many connections at the same address as it may have.
TEST(FairQueue, LetsNobodyWaitForTheirNeighbours) {
    constexpr int kConnections = 500, kSteps = 5; // until somebody has signed in
    constexpr double kEach = 0.003;
    double now = 0;
    FairQueue queue([&] { return now; });
    const std::function<void(int)> flood = [&](int connection) {
        queue.Add({0, "home", connection}, [&now, &flood, connection] {
            now += kEach;
            flood(connection);
        });
    };
    for (int i = 1; i <= kConnections; i++) flood(i);
    for (int i = 0; i < 10 * kConnections; i++) queue.DoNext();
    const double since = now;
    for (int step = 0; step < kSteps; step++) {
        bool isDone = false;
        queue.Add({0, "home", kConnections + 1}, [&] {
            now += kEach / kSteps;
            isDone = true;
        });
        while (!isDone) queue.DoNext();
    }
    EXPECT_LT(now - since, 0.1);
}

// Each asks once, and more than can be done at once.
TEST(FairQueue, LetsNobodyWaitForAllWhoCome) {
    constexpr int kPlayers = 1000, kAtOnce = 50;
    constexpr double kEach = 0.002;
    double now = 0, longest = 0;
    int asked = 0;
    FairQueue queue([&] { return now; });
    const auto ask = [&] {
        queue.Add({kPlayers - ++asked, ""}, [&, since = now] {
            longest = std::max(longest, now - since);
            now += kEach;
        });
    };
    for (int i = 0; i < kAtOnce; i++) ask();
    while (queue.DoNext())
        if (asked < kPlayers) ask();
    EXPECT_LT(longest, 2 * kAtOnce * kEach);
}

}
