// Tells which request an answer belongs to, while the game takes that answer in: an older answer must not
// overwrite what a newer one has told.
#pragma once
#include "common/records/CommonRecords.h"

namespace game::Session {

// Exists as long as one answer is taken in.
class Answering {
public:
    explicit Answering(int number, bool isLost = false) : number(number), isLost(isLost) { current = this; }
    ~Answering() { current = before; }
    Answering(const Answering&) = delete;
    static Answering* Current() { return current; } // null between answers
    static int Number() { return current ? current->number : 0; }

    const int number;            // of the request; 0 for polls
    const bool isLost;           // no readable answer has come: the server may have done what was asked
    std::vector<RewardItem> got; // what the player has got by it

private:
    static inline Answering* current = nullptr;
    Answering* const before = current;
};

}
