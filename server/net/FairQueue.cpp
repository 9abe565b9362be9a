/*
 * Runs waiting tasks one at a time, picking the one with the earliest due time: when it was added,
 * plus a delay for work lately done for its player and address. Add files a task under address,
 * player and connection; DoNext runs the choice of Next and charges the measured time to all
 * three, which shifts later choices. Tidy drops idle entries between tasks, or else the maps would
 * keep growing.
 */
#include "server/net/FairQueue.h"

#include "engine/base/Guard.h"

#include <cmath>

namespace game::server {

namespace {

// How many seconds longer a request waits for each second of recent work: that for its player, for all at the
// address, and for the connection, which is only compared with those of the same player.
constexpr double kWaitForPlayer = 50, kWaitForAddress = 5, kWaitForConnection = 1000;

// Of all that is offered, what is due first.
template <class T> struct FirstDue {
    T found{};
    double due = HUGE_VAL;
    void Offer(const T& each, double itsDue) {
        // On a tie the earlier offer stays. Without any offer `found` keeps its null pointers, by
        // which DoNext sees that nothing waits.
        if (itsDue >= due) return;
        found = each;
        due = itsDue;
    }
};

}

// Four seconds of work with a half-life of 1 count as 4 * 2^-2 = 1 two seconds later.
double FairQueue::Work::Lately(double now) const { return done * std::exp2((at - now) / halfLife); }

void FairQueue::Work::Add(double seconds, double now) {
    done = Lately(now) + seconds;
    at = now;
}

void FairQueue::Add(const Asker& asker, std::function<void()> task) {
    Player& player = addresses[asker.address].players[asker.player];
    // Signed-in players share one queue over all their connections, which keeps their requests in
    // order.
    const std::int64_t connection = asker.player ? 0 : asker.connection;
    player.connections[connection].tasks.push_back({now(), std::move(task)});
}

bool FairQueue::DoNext() {
    const double begun = now();
    const Turn turn = Next(begun);
    if (!turn.connection) return false;
    const std::function<void()> task = std::move(turn.connection->tasks.front().run);
    turn.connection->tasks.pop_front();
    // The task may call Add, since new map entries leave the pointers in `turn` valid. Erasing
    // could break them, so Tidy refuses while this is set.
    isBusy = true;
    engine::RunGuarded("listener", task);
    isBusy = false;
    const double ended = now();
    for (Work* work : {&turn.connection->work, &turn.player->work, &turn.address->work})
        work->Add(ended - begun, ended);
    return true;
}

FairQueue::Turn FairQueue::Next(double now) {
    FirstDue<Turn> next;
    for (auto& [name, address] : addresses) {
        const double waitOfAll = kWaitForAddress * address.work.Lately(now);
        for (auto& [id, player] : address.players) {
            const double wait = kWaitForPlayer * player.work.Lately(now);
            // A task added at 100, with 0.1 seconds of recent work for its player and 0.2 for its
            // address, is due at 100 + 5 + 1 = 106. One added at 105 by a newcomer elsewhere goes
            // first.
            if (Connection* const first = NextOf(player, now))
                next.Offer({&address, &player, first}, first->tasks.front().since + wait + waitOfAll);
        }
    }
    return next.found;
}

FairQueue::Connection* FairQueue::NextOf(Player& player, double now) {
    FirstDue<Connection*> next;
    for (auto& [id, connection] : player.connections)
        if (!connection.tasks.empty())
            next.Offer(&connection,
                       connection.tasks.front().since + kWaitForConnection * connection.work.Lately(now));
    return next.found;
}

void FairQueue::Tidy() {
    if (isBusy) throw engine::Fault("FairQueue: a task can't tidy up");
    constexpr double kNothing = 1e-4; // seconds of work that needn't be remembered
    constexpr double kClosed = 5;     // seconds without work, after which a connection is taken for closed
    const double at = now();
    const auto isIdle = [at](const Work& work) { return work.Lately(at) < kNothing; };
    for (auto& [name, address] : addresses) {
        for (auto& [id, player] : address.players)
            std::erase_if(player.connections, [&](const auto& each) {
                const Connection& connection = each.second;
                return connection.tasks.empty() && at > connection.work.LastDoneAt() + kClosed;
            });
        // Goes from the inside out, so that a player or address emptied here can go in the same
        // pass. After 0.1 seconds of work, a player counts as idle about ten half-lives later.
        std::erase_if(address.players, [&](const auto& player) {
            return player.second.connections.empty() && isIdle(player.second.work);
        });
    }
    std::erase_if(addresses, [&](const auto& address) {
        return address.second.players.empty() && isIdle(address.second.work);
    });
}

}
