#include "server/net/FairQueue.h"

#include "engine/base/Guard.h"

#include <cmath>

namespace game::server {

double FairQueue::Work::Lately(double now) const { return done * std::exp2(at - now); }

void FairQueue::Work::Add(double seconds, double now) {
    done = Lately(now) + seconds;
    at = now;
}

bool FairQueue::DoNext() {
    constexpr double kForWork = 50,
                     kForAddress = 5; // seconds that a request waits longer for each second of recent work
    const double begun = now();
    Address* from = nullptr;
    Player* next = nullptr;
    double first = 0;
    for (auto& [name, address] : addresses) {
        const double ofAll = kForAddress * address.work.Lately(begun);
        for (auto& [id, player] : address.players) {
            if (player.tasks.empty()) continue;
            const double turn = player.tasks.front().since + kForWork * player.work.Lately(begun) + ofAll;
            if (next && turn >= first) continue;
            from = &address;
            next = &player;
            first = turn;
        }
    }
    if (!next) return false;
    const std::function<void()> task = std::move(next->tasks.front().run);
    next->tasks.pop_front();
    engine::RunGuarded("listener", task);
    const double ended = now();
    for (Work* work : {&next->work, &from->work}) work->Add(ended - begun, ended);
    return true;
}

void FairQueue::Tidy() {
    constexpr double kNothing = 1e-4;
    const auto isIdle = [at = now()](const Work& work) { return work.Lately(at) < kNothing; };
    for (auto& [name, address] : addresses)
        std::erase_if(address.players, [&](const auto& player) {
            return player.second.tasks.empty() && isIdle(player.second.work);
        });
    std::erase_if(addresses, [&](const auto& address) {
        return address.second.players.empty() && isIdle(address.second.work);
    });
}

}
