#include "server/net/FairQueue.h"

#include "engine/base/Guard.h"

#include <cmath>

namespace game::server {

double FairQueue::State::WorkLately(double now) const { return work * std::exp2(workedAt - now); }

bool FairQueue::DoNext() {
    const double begun = now();
    State* next = nullptr;
    double first = 0;
    for (auto& [asker, state] : askers) {
        if (state.tasks.empty()) continue;
        constexpr double kForWork = 50; // seconds that a second of it costs
        const double turn = state.tasks.front().since + kForWork * state.WorkLately(begun);
        if (next && turn >= first) continue;
        next = &state;
        first = turn;
    }
    if (!next) return false;
    const std::function<void()> task = std::move(next->tasks.front().run);
    next->tasks.pop_front();
    engine::RunGuarded("listener", task);
    const double ended = now();
    next->work = next->WorkLately(ended) + ended - begun;
    next->workedAt = ended;
    return true;
}

void FairQueue::Tidy() {
    std::erase_if(askers, [at = now()](const auto& entry) {
        constexpr double kNothing = 1e-4;
        return entry.second.tasks.empty() && entry.second.WorkLately(at) < kNothing;
    });
}

}
