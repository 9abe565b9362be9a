// When the game is started again while it runs, the second process asks the first one to bring its window to
// the front, by a signal, and ends.
#pragma once
#include <functional>

namespace engine {

// Asks the process that `find` gives, and waits until it has shown its window. False when it ends instead, or
// when there is none: then `find` gives 0.
bool ShowOtherProgram(const std::function<int()>& find);

// ---- for the one that is asked
void ListenToOtherPrograms();
void AnswerOtherProgram(const std::function<void()>& show); // if one has asked since the last call

}
