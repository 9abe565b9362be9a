/*
 * Plays whole careers of simulated players against the server's match code, in simulated time, and
 * prints how they fare. Each Climber has its own database folder, servers, sparring hall and
 * clock, so careers can run in parallel without sharing state. PlayMatch moves the clock and
 * carries messages between player and server, and Play reads the stored profile after each match
 * into a Career. PlayLadder prints the careers of honest players, and LosingOnPurposePays sets
 * them against those who lose deliberately.
 */
#include "tools/src/sparring/Ladder.h"

#include "engine/assets/Assets.h"
#include "engine/base/Guard.h"
#include "engine/base/TempFolder.h"
#include "server/core/Ask.h"
#include "server/rules/Belongings.h"
#include "server/rules/MatchResults.h"
#include "server/sparring/SparringHall.h"
#include "server/sparring/SparringPartner.h"
#include "tools/src/Parallel.h"

#include <cstdio>

using namespace game;
using namespace game::server;

namespace {

// The three lists have one entry for each match, in the same order.
struct Career {
    std::int64_t coins = 0; // gained
    double seconds = 0;
    std::vector<int> ratings; // after each match
    std::vector<bool> won;
    std::vector<std::string> opponents;
};

// A schemer loses on purpose until the partners bowl as badly as they ever do, and then wins.
enum class Conduct { Honest, Schemer };

// Has a server and sparring partners of its own.
class Climber {
public:
    // `error`: by how much the player's hand misses.
    Climber(float error, Conduct conduct) : error(error), conduct(conduct) {
        // The account was already made by the members' initializers; here its connection is opened
        // and its wallet filled. Without Save the coins would not reach the store.
        servers.match.OnOpened(kConnection, account.token);
        Visit visit(servers.store, {player});
        visit.Mine<Wallet>().coin = kRich;
        visit.Save();
    }

    Career Play(int matches) {
        Career career;
        const double begin = now;
        int rating = 0;
        for (int i = 0; i < matches; i++) {
            DecideWhetherToLose();
            // Seeded by the match's number, so a run can be repeated, and honest players and
            // schemers begin match i with the same luck.
            career.opponents.push_back(PlayMatch(isLosing ? kGutter : error, Luck(i)));
            // A win is read from the rating alone: 120 to 150 is one, while 120 to 120 or less is
            // a defeat. The first match is compared with 0.
            const int before = rating;
            rating = Visit(servers.store, {player}).Mine<Profile>().eloScore;
            career.ratings.push_back(rating);
            career.won.push_back(rating > before); // each victory brings points
        }
        // Takes off the coins given at the start. The result is negative when fees cost more than
        // the matches brought.
        career.coins = Visit(servers.store, {player}).Mine<Wallet>().coin - kRich;
        career.seconds = now - begin;
        return career;
    }

private:
    static constexpr ConnectionId kConnection = 1;
    static constexpr float kGutter = 1000;           // an error that hits nothing
    static constexpr std::int64_t kRich = 1'000'000; // for the fee of each match

    void DecideWhetherToLose() {
        constexpr int kUsual = 6, kMostEased = 14; // defeats
        Visit visit(servers.store, {player});
        const int behind = BehindPartners(visit, player, 0);
        // Two limits keep a schemer from changing its mind after every match. While losing it goes
        // on up to 13 and stops at 14; then it plays properly through 13 to 7 and starts losing
        // again at 6. An honest player never gets past the first condition.
        isLosing = conduct == Conduct::Schemer && (isLosing ? behind < kMostEased : behind <= kUsual);
    }

    // Returns who the opponent was. The player is played by the same code as the partners.
    std::string PlayMatch(float missesBy, Luck luck) {
        constexpr double kStep = 0.2, kLongest = 3600; // seconds
        const double begin = now;
        const auto send = [this](const RequestWrapper& request) {
            servers.match.OnReceived(kConnection, engine::WriteJson(request));
        };
        SparringPartner game(servers.store.tables, account, Bowler(servers.store.tables, missesBy, luck),
                             {[this] { return now; }, send, atOnce});
        game.Search(0);
        while (!game.HasGone()) {
            // An hour of simulated time, 18,000 steps, after which a match that hangs ends the run
            // with an error.
            if (now - begin > kLongest) throw engine::Fault("the match has no end");
            // The clock moves first, so the servers, the hall and the player all see the same time
            // within a step.
            now += kStep;
            servers.match.Step();
            hall.Step(servers);
            // The list is emptied before its frames are handled. An answer that the server sends
            // meanwhile goes into the new list and waits for the next step, and the loop doesn't
            // walk a list that grows.
            for (const ResponseWrapper& frame : std::exchange(heard, {})) game.OnFrame(frame);
            game.Step();
        }
        return game.Opponent().userId;
    }

    void Hear(const std::string& frame) {
        // A frame that can't be read throws here and so ends the career.
        heard.push_back(NetMsgHelper::Deserialize<ResponseWrapper>(frame).value());
    }

    // Most of these use those before them.
    const float error;
    const Conduct conduct;
    bool isLosing = true; // as a schemer begins
    const engine::TempFolder folder;
    double now = 1'900'000'000;
    std::vector<ResponseWrapper> heard; // what the server has sent since the last step
    // Does the hall's work at once in the calling thread, so nothing in a Climber runs beside its
    // steps.
    const SparringHall::Work atOnce = [](auto job, auto done) {
        job();
        done();
    };
    SparringHall hall{atOnce};
    // The functions given here hold this, so a Climber must stay where it was made.
    Servers servers{{.folder = folder.path,
                     .package = engine::Assets::PackageFolder(),
                     .now = [this] { return now; },
                     .seed = 1,
                     .durability = Durability::Crash},
                    hall.Among({.send = [this](ConnectionId, const std::string& frame) { Hear(frame); },
                                .close = [](ConnectionId) {}})};
    const LoginResponse account =
        Ask<LoginResponse>(servers.game, "UserLogin", "", 1, LoginRequest{.deviceId = "player"}).data.value();
    const PlayerId player = servers.store.PlayerOf(account.token);
};

// A career for each error. They share the processor's cores.
std::vector<Career> PlayAll(std::span<const float> errors, Conduct conduct, int matches) {
    std::vector<Career> careers(errors.size());
    // The list has its full size beforehand and each job writes only its own element, so no lock
    // is needed.
    InParallel(errors.size(), [&](std::size_t i) { careers[i] = Climber(errors[i], conduct).Play(matches); });
    return careers;
}

// ---- how honest players fare

// How many opponents were one of the last two again.
int CountMetAgain(const Career& career) {
    // Begins with the third opponent. For A, B, A, A, C it counts 2: the third was met two matches
    // before, the fourth just before.
    int again = 0;
    const auto& met = career.opponents;
    for (std::size_t i = 2; i < met.size(); i++)
        if (met[i] == met[i - 1] || met[i] == met[i - 2]) again++;
    return again;
}

int LongestDefeat(const Career& career) {
    int inARow = 0, most = 0;
    for (const bool hasWon : career.won) {
        // A win sets the run back to 0, so lost, lost, won, lost gives 2.
        inARow = hasWon ? 0 : inARow + 1;
        most = std::max(most, inARow);
    }
    return most;
}

void PrintCareer(const Career& career, int matches) {
    constexpr int kParts = 5;
    for (int part = 0; part < kParts; part++) {
        // Rounded bounds leave out no match: 12 matches are cut at 0, 2, 4, 7, 9 and 12. There
        // must be at least 5, as the share of wins is divided by the size of a part.
        const int first = part * matches / kParts, next = (part + 1) * matches / kParts;
        const auto wins = std::count(career.won.begin() + first, career.won.begin() + next, true);
        std::printf("  %3ld%% %5d", 100 * wins / (next - first), career.ratings[next - 1]);
    }
    std::printf("  met again at once %d, lost in a row %d\n", CountMetAgain(career), LongestDefeat(career));
}

}

void PlayLadder(int matches) {
    constexpr float kErrors[] = {2, 0.3f, 0.2f, 0.14f, 0.1f, 0.07f, 0.05f}; // the first is a child's
    const std::vector<Career> careers = PlayAll(kErrors, Conduct::Honest, matches);
    std::printf("Matches won, and the rating after them, in each fifth of %d matches\nmisses by\n", matches);
    for (std::size_t i = 0; i < careers.size(); i++) {
        std::printf("%9.2f", double(kErrors[i]));
        PrintCareer(careers[i], matches);
    }
}

// ---- what schemers gain

namespace {

// Measured by the hour, not by the match, since lost matches take up time as well: 600 coins in
// 1800 simulated seconds are 1200 an hour.
struct Gains {
    double coins, wins; // in an hour
    double rating;      // the last one

    explicit Gains(const Career& career) {
        const double hours = career.seconds / 3600;
        coins = double(career.coins) / hours;
        wins = double(std::ranges::count(career.won, true)) / hours;
        rating = career.ratings.back(); // there was a match at least
    }
    void Print() const { std::printf("  %6.0f %5.1f %5.0f", coins, wins, rating); }
};

}

bool LosingOnPurposePays(int matches) {
    constexpr float kErrors[] = {0.2f, 0.14f, 0.07f};
    std::vector<Career> careers;
    // Honest players run beside the schemers. The list belongs to that thread until the join
    // below, and is declared before it so that it outlives it.
    std::jthread others([&] { careers = PlayAll(kErrors, Conduct::Honest, matches); });
    const std::vector<Career> schemers = PlayAll(kErrors, Conduct::Schemer, matches);
    others.join();
    std::printf("Coins and wins in an hour, and the rating after %d matches; then of who loses on purpose\n"
                "misses by\n",
                matches);
    bool pays = false;
    for (std::size_t i = 0; i < careers.size(); i++) {
        const Gains honest(careers[i]), schemer(schemers[i]);
        std::printf("%9.2f", double(kErrors[i]));
        honest.Print();
        schemer.Print();
        std::printf("\n");
        // One figure at one error is enough, and a tie counts as paying: 50 coins against 50 gives
        // true. The loop still goes on, so that every row is printed.
        if (schemer.coins >= honest.coins || schemer.wins >= honest.wins || schemer.rating >= honest.rating)
            pays = true;
    }
    return pays;
}
