// Which request an answer belongs to, while it is being taken in.
#pragma once

namespace game::Session {

bool IsBefore(int number, int other); // of two numbers, which was given out earlier

inline int answered = 0;        // its number; 0 between answers, and for polls
inline bool isLineLost = false; // there is none: the server may have done it all the same

class Answering {
public:
    explicit Answering(int number, bool isLost = false) : before(answered), wasLost(isLineLost) {
        answered = number;
        isLineLost = isLost;
    }
    ~Answering() {
        answered = before;
        isLineLost = wasLost;
    }
    Answering(const Answering&) = delete;

private:
    const int before;
    const bool wasLost;
};

}
