// Pending requests. First come, first served, but whoever has had much work done lately lets others go first:
// a flood of requests only delays its sender, and nobody waits for ever. What was done for all players at an
// address counts a little, too, since one of them may have many accounts. The requests of one player keep
// their order. Those at an address who aren't signed in share one turn, which goes to the connection for
// which least was done, such as that of somebody who has just come.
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

    void Add(const Asker& asker, std::function<void()> task) {
        addresses[asker.address]
            .players[asker.player]
            .connections[asker.player ? 0 : asker.connection]
            .tasks.push_back({now(), std::move(task)});
    }
    bool DoNext(); // false: the queue was empty
    void Tidy();   // forgets idle askers; call it now and then

private:
    struct Task {
        double since = 0;
        std::function<void()> run;
    };
    class Work { // in seconds; halves every second, or so many
    public:
        explicit Work(double halfLife = 1) : halfLife(halfLife) {}
        double Lately(double now) const;
        void Add(double seconds, double now);
        double Since() const { return at; } // the latest

    private:
        double halfLife, done = 0, at = 0;
    };
    struct Connection {
        std::deque<Task> tasks;
        Work work{30}; // there may be hundreds, each of which does little at a time
    };
    struct Player {
        std::map<std::int64_t, Connection> connections; // of those who have signed in: one for all
        Work work;
        Connection* Next(double now); // null: nothing waits
    };
    struct Address {
        std::map<PlayerId, Player> players;
        Work work;
    };

    const std::function<double()> now;
    std::map<std::string, Address> addresses;
};

}
