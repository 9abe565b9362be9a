// Pending requests. First come, first served, but whoever has had much work done lately lets others go first:
// a flood of requests only delays its sender, and nobody waits for ever. What was done for all players at an
// address counts a little, too, since one of them may have many accounts. The requests of one player keep
// their order.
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
    };

    explicit FairQueue(std::function<double()> now) : now(std::move(now)) {} // in seconds

    void Add(const Asker& asker, std::function<void()> task) {
        addresses[asker.address].players[asker.player].tasks.push_back({now(), std::move(task)});
    }
    bool DoNext(); // false: the queue was empty
    void Tidy();   // forgets idle askers; call it now and then

private:
    struct Task {
        double since = 0;
        std::function<void()> run;
    };
    class Work { // in seconds; halves every second
    public:
        double Lately(double now) const;
        void Add(double seconds, double now);

    private:
        double done = 0, at = 0;
    };
    struct Player {
        std::deque<Task> tasks;
        Work work;
    };
    struct Address {
        std::map<PlayerId, Player> players;
        Work work;
    };

    const std::function<double()> now;
    std::map<std::string, Address> addresses;
};

}
