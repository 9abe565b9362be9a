// Pending requests. First come, first served, but whoever has had much work done lately lets others go first:
// a flood of requests only delays its sender, and nobody waits for ever. The requests of one player keep
// their order.
#pragma once
#include "server/store/Lobby.h"

#include <deque>
#include <functional>

namespace game::server {

class FairQueue {
public:
    // A player, or an address for all who aren't signed in.
    using Asker = std::pair<PlayerId, std::string>;

    explicit FairQueue(std::function<double()> now) : now(std::move(now)) {} // in seconds

    void Add(const Asker& asker, std::function<void()> task) {
        askers[asker].tasks.push_back({now(), std::move(task)});
    }
    bool DoNext(); // false: the queue was empty
    void Tidy();   // forgets idle askers; call it now and then

private:
    struct Task {
        double since = 0;
        std::function<void()> run;
    };
    struct State {
        std::deque<Task> tasks;
        double work = 0, workedAt = 0; // seconds of work done for this asker; halves every second
        double WorkLately(double now) const;
    };

    const std::function<double()> now;
    std::map<Asker, State> askers;
};

}
