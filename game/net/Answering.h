// Which request an answer belongs to, while it is being taken in.
#pragma once
#include "common/records/CommonRecords.h"

namespace game::Session {

bool IsBefore(int number, int other); // of two numbers, which was given out earlier

class Answering {
public:
    explicit Answering(int number, bool isLost = false) : number(number), isLost(isLost) { current = this; }
    ~Answering() { current = before; }
    Answering(const Answering&) = delete;
    static Answering* Current() { return current; } // null between answers
    static int Number() { return current ? current->number : 0; }

    const int number;            // 0 for polls
    const bool isLost;           // none can be read: the server may have done it all the same
    std::vector<RewardItem> got; // with it

private:
    static inline Answering* current = nullptr;
    Answering* const before = current;
};

}
