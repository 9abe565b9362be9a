// Pending requests of all players. First come, first served, but those for whom the server has worked much
// lately let others go first: a flood of requests only delays its sender, and nobody waits for ever.
//
// What was done for all players at an address counts a little, too, since one of them may have many accounts.
// The requests of a player keep their order. All at an address who aren't signed in count as one player, but
// among their connections, that comes first for which least was done.
#pragma once
#include "server/store/Lobby.h"

#include <deque>
#include <functional>

namespace game::server {

class FairQueue {
public:
    struct Asker {
        PlayerId player = 0; // 0: all at the address who aren't signed in
        std::string address;
        std::int64_t connection = 0; // of somebody who isn't signed in
    };

    explicit FairQueue(std::function<double()> now) : now(std::move(now)) {} // in seconds

    void Add(const Asker& asker, std::function<void()> task);
    bool DoNext(); // runs the next task; false: there was none
    // Forgets those who ask nothing any more. Call it now and then, but not from a task.
    void Tidy();

private:
    struct Task {
        double since = 0;
        std::function<void()> run;
    };
    // How many seconds of work were done for somebody. After each half-life, only half of it counts.
    class Work {
    public:
        explicit Work(double halfLifeSeconds = 1) : halfLife(halfLifeSeconds) {}
        double Lately(double now) const;
        void Add(double seconds, double now);
        double LastDoneAt() const { return at; }

    private:
        double halfLife, done = 0, at = 0;
    };
    struct Connection {
        std::deque<Task> tasks;
        // Counts for long, since a stranger may have hundreds, each of which does little. Tidy forgets it
        // with the connection, soon after the last task.
        Work work{30};
    };
    struct Player {
        std::map<std::int64_t, Connection> connections; // a player who has signed in has one, 0
        Work work;
    };
    struct Address {
        std::map<PlayerId, Player> players;
        Work work;
    };
    struct Turn { // whose task comes next; null: nobody's
        Address* address = nullptr;
        Player* player = nullptr;
        Connection* connection = nullptr;
    };
    static Connection* NextOf(Player& player, double now); // null: nothing waits
    Turn Next(double now);

    const std::function<double()> now;
    std::map<std::string, Address> addresses;
    bool isBusy = false; // with a task, whose Turn refers into the maps
};

}
