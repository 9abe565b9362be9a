// What the player has begun to write, such as a long message. It outlives its window, also when a match or a
// new sign-in takes that away. There is one draft of each type, and every account has its own.
//
//     Draft<ClubLetter>().text = input->Value();
#pragma once
#include <any>
#include <typeindex>

namespace game {

std::any& DraftOf(std::type_index type); // empty at first

template <class T> T& Draft() {
    std::any& draft = DraftOf(typeid(T));
    if (!draft.has_value()) draft = T();
    return *std::any_cast<T>(&draft);
}

void ForgetDrafts(); // when the game begins; for UIManager

}
