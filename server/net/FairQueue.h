// What players have asked for, until it is done. First come, first served, but each has to let others pass
// for the work that was done for them lately: nobody feels how much others want, and nobody waits for ever.
// Of one player's things, the first.
#pragma once
#include "server/store/Lobby.h"

#include <deque>
#include <functional>

namespace game::server {

class FairQueue {
public:
    // A player, or all at an address who aren't signed in.
    using Asker = std::pair<PlayerId, std::string>;

    explicit FairQueue(std::function<double()> now) : now(std::move(now)) {} // in seconds

    void Add(const Asker& asker, std::function<void()> task) {
        askers[asker].tasks.push_back({now(), std::move(task)});
    }
    bool DoNext(); // false: there was nothing to do
    void Tidy();   // now and then

private:
    struct Task {
        double since = 0;
        std::function<void()> run;
    };
    struct State {
        std::deque<Task> tasks;
        double work = 0, workedAt = 0; // seconds, of which half is forgotten in each
        double WorkLately(double now) const;
    };

    const std::function<double()> now;
    std::map<Asker, State> askers;
};

}
