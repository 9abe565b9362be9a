// Whoever asks without end, from however many accounts, can't fill the disk, and holds up nobody else.
#include "common/records/ReportRecords.h"
#include "engine/base/Digest.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

// Uses up what the server allows one address, and then checks who is still served. The constructor
// opens the server, and a test moves the clock by adding to `now`, so what one step has taken is
// still missing at the next and their order matters. Begins goes through a whole sign-in, while
// BeginAllThatMay takes straight from the store, out of the same allowance of new accounts.
class FloodTest : public ServerTest {
protected:
    static constexpr const char* kSchool = "10.0.0.1"; // an address that many share

    FloodTest() { Open(); }
    // Whether a device gets an account, or has one.
    bool Begins(int device, const char* address) {
        Client client{.device = engine::Concat("device ", device), .from = address};
        return SignIn(client).status == EErrorCode::None;
    }
    // Makes no accounts, but takes places for them until one is refused; the clock stands still
    // meanwhile.
    int BeginAllThatMay(const char* address) {
        int begun = 0;
        while (servers->store.lobby.newAccounts.Take(address, now)) begun++;
        return begun;
    }
};

TEST_F(FloodTest, OfAccountsEndsAtItsAddress) {
    EXPECT_TRUE(Begins(0, kSchool));
    EXPECT_THAT(1 + BeginAllThatMay(kSchool), AllOf(Ge(600), Le(1000))) << "a whole school waits for nothing";
    EXPECT_TRUE(Begins(0, kSchool)) << "who has an account";
    EXPECT_FALSE(Begins(1000, kSchool));
    EXPECT_TRUE(Begins(1000, "10.0.0.2"));
    // Five seconds free one place: 1001 gets it, and 1002 is refused again.
    now += 5;
    EXPECT_TRUE(Begins(1001, kSchool));
    EXPECT_FALSE(Begins(1002, kSchool));
}

TEST_F(FloodTest, OfAccountsLeavesTheirTurnToOthers) {
    constexpr int kClassmate = 1;
    int flooder = 2000; // the next device of one who never stops
    // Asks every tenth of a second, with a new device each time, and moves the test's clock while
    // it does.
    const auto flood = [&](double seconds) {
        int begun = 0;
        for (const double end = now + seconds; now < end; now += 0.1) begun += Begins(flooder++, kSchool);
        return begun;
    };
    BeginAllThatMay(kSchool);
    EXPECT_FALSE(Begins(kClassmate, kSchool));
    EXPECT_EQ(flood(2), 0);
    EXPECT_FALSE(Begins(kClassmate, kSchool));
    // A place has come free by now, but it is kept for the classmate, who asked before these
    // devices.
    EXPECT_EQ(flood(5), 0) << "a classmate has waited";
    EXPECT_TRUE(Begins(kClassmate, kSchool));
}

// A line of IPv6 may have many networks, and each of them many addresses.
TEST_F(FloodTest, OfAccountsEndsAtItsLineWhateverNetworksThatHas) {
    const auto begin = [&](const char* line, int network, int times) {
        const std::string address = engine::Concat(line, engine::ToHex(std::string(1, char(network))), "::");
        int begun = 0;
        for (int i = 0; i < times; i++) begun += servers->store.lobby.newAccounts.Take(address, now);
        return begun;
    };
    int campus = 0;
    for (int network = 1; network <= 60; network++) campus += begin("2001:db8:1:", network, 50);
    EXPECT_EQ(campus, 3000) << "nobody waits at a campus";
    int home = 0;
    // 256 networks ask 1000 times each, and of these 256,000 at most 4000 may get through, so
    // counting by network wouldn't do.
    for (int network = 0; network < 256; network++) home += begin("2001:db8:2:", network, 1000);
    EXPECT_LE(home, 4000);
    EXPECT_EQ(begin("2001:db8:3:", 1, 1), 1) << "a neighbour";
}

TEST_F(FloodTest, OfLettersEndsAtItsAddress) {
    const auto write = [&](const std::string& device, int letters) {
        Client client = SignedIn(device, kSchool);
        int written = 0;
        for (int i = 0; i < letters; i++)
            written += StatusOf<EmptyResponse>(client, "Feedback", ContactRequest{.content = "Hello"}) ==
                       EErrorCode::None;
        return written;
    };
    EXPECT_EQ(write("flood", 150), 5);
    int written = 0;
    for (int i = 0; i < 50; i++) written += write(engine::Concat("flood ", i), 10);
    // Each of the 50 accounts has its first letter free. The others share 100 at the address, of
    // which "flood" used 4 with its five: 50 + 96 = 146.
    EXPECT_EQ(written, 50 + 100 - 4) << "after the first letters";
    // The shared 100 are used up, so only the free first letter is taken.
    EXPECT_EQ(write("classmate", 2), 1);
}

TEST_F(FloodTest, OfWordsIsNoSignIn) {
    Client client{"device"};
    const auto signIn = [&](std::size_t length) {
        const std::string text(length, 'x');
        return StatusOf<LoginResponse>(client, "UserLogin",
                                       LoginRequest{.deviceId = "device", .country = text, .language = text});
    };
    EXPECT_EQ(signIn(1000), EErrorCode::Unknow);
    EXPECT_EQ(signIn(10), EErrorCode::None);
}

}

}
