// Which request an answer belongs to, while it is being taken in.
#pragma once

namespace game::Session {

bool IsBefore(int number, int other); // of two numbers, which was given out earlier

inline int answered = 0; // its number; 0 between answers, and for polls

class Answering {
public:
    explicit Answering(int number) : before(answered) { answered = number; }
    ~Answering() { answered = before; }
    Answering(const Answering&) = delete;

private:
    const int before;
};

}
