// Accounts are free, so strangers could fill any list of those who wait for somebody's answer, such as
// requests to become friends, and any place that has room for a few. This decides whose turn it is, so that
// nobody can keep others out by coming with many accounts.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

constexpr std::size_t kMostAsking = 200; // who wait for the answer of one player or club
constexpr std::size_t kAskingShown = 100;

// Notes where the caller is, as far as these functions need it: players at the same address are neighbours.
void NoteOrigin(Visit& visit);

// Those who wait for somebody's answer, in the order in which that one sees them. Known players come first.
// Then each address has its turn, again and again: with its latest request, its earliest, its second latest
// and so on. However many come from one address, they hide none from another, and of their own neighbours
// neither who asked before nor who asks now.
using IsKnown = std::function<bool(PlayerId player)>;
std::vector<PlayerId> InTurns(Visit& visit, const std::vector<PlayerId>& waiting, const IsKnown& isKnown);

// Adds the caller to a list of those who wait, the latest last. When there are too many, the last in turn
// loses the place. Returns who that is, or 0. `who`: finds the player of an entry, if that has more.
template <class Waiting, class Who = std::identity> PlayerId QueueUp(Visit& visit, Waiting& waiting,
                                                                     typename Waiting::value_type caller,
                                                                     const IsKnown& isKnown, Who who = {}) {
    NoteOrigin(visit);
    waiting.push_back(std::move(caller));
    if (waiting.size() <= kMostAsking) return 0;
    std::vector<PlayerId> players;
    for (const auto& each : waiting) players.push_back(std::invoke(who, each));
    const PlayerId gone = InTurns(visit, players, isKnown).back();
    std::erase_if(waiting, [&](const auto& each) { return std::invoke(who, each) == gone; });
    return gone;
}

// Who leaves when sparring partners need room for a friend or a guest of their club: at the address with most
// players, if these are many, who was away longest; else who was away for `tooLong` seconds. 0: nobody.
PlayerId WhoMakesRoom(Visit& visit, const std::vector<PlayerId>& players, std::int64_t tooLong);

}
