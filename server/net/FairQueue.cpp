#include "server/net/FairQueue.h"

#include "engine/base/Guard.h"

#include <cmath>

namespace game::server {

double FairQueue::Work::Lately(double now) const { return done * std::exp2((at - now) / halfLife); }

void FairQueue::Work::Add(double seconds, double now) {
    done = Lately(now) + seconds;
    at = now;
}

FairQueue::Connection* FairQueue::Player::Next(double now) {
    constexpr double kForWork = 1000; // seconds, as below
    Connection* next = nullptr;
    double first = 0;
    for (auto& [id, connection] : connections) {
        if (connection.tasks.empty()) continue;
        const double turn = connection.tasks.front().since + kForWork * connection.work.Lately(now);
        if (next && turn >= first) continue;
        next = &connection;
        first = turn;
    }
    return next;
}

bool FairQueue::DoNext() {
    constexpr double kForWork = 50,
                     kForAddress = 5; // seconds that a request waits longer for each second of recent work
    const double begun = now();
    Address* from = nullptr;
    Player* next = nullptr;
    Connection* connection = nullptr;
    double first = 0;
    for (auto& [name, address] : addresses) {
        const double ofAll = kForAddress * address.work.Lately(begun);
        for (auto& [id, player] : address.players) {
            Connection* const here = player.Next(begun);
            if (!here) continue;
            const double turn = here->tasks.front().since + kForWork * player.work.Lately(begun) + ofAll;
            if (next && turn >= first) continue;
            from = &address;
            next = &player;
            connection = here;
            first = turn;
        }
    }
    if (!next) return false;
    const std::function<void()> task = std::move(connection->tasks.front().run);
    connection->tasks.pop_front();
    engine::RunGuarded("listener", task);
    const double ended = now();
    for (Work* work : {&connection->work, &next->work, &from->work}) work->Add(ended - begun, ended);
    return true;
}

void FairQueue::Tidy() {
    constexpr double kNothing = 1e-4, kClosed = 5; // seconds
    const double at = now();
    const auto isIdle = [at](const Work& work) { return work.Lately(at) < kNothing; };
    for (auto& [name, address] : addresses) {
        for (auto& [id, player] : address.players)
            std::erase_if(player.connections, [&](const auto& each) {
                return each.second.tasks.empty() && at > each.second.work.Since() + kClosed;
            });
        std::erase_if(address.players, [&](const auto& player) {
            return player.second.connections.empty() && isIdle(player.second.work);
        });
    }
    std::erase_if(addresses, [&](const auto& address) {
        return address.second.players.empty() && isIdle(address.second.work);
    });
}

}
