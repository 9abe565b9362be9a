// What the player has begun to write, one for each type. It outlives the window, also when a match or a new
// sign-in takes that away. Every account has its own.
#pragma once
#include <any>
#include <typeindex>

namespace game {

std::any& DraftOf(std::type_index type);
template <class T> T& Draft() {
    std::any& draft = DraftOf(typeid(T));
    if (!draft.has_value()) draft = T();
    return *std::any_cast<T>(&draft);
}

void ForgetDrafts(); // for UIManager

}
