// When the game is started again while it runs, the second process asks the first one to bring its window to
// the front, by a signal, and ends.
#pragma once
#include <functional>

namespace engine {

// Asks the process that `find` gives (0: there is none), and waits until it has shown its window. False when
// there is none, or no longer, and also when it hasn't answered after ten seconds, though it may still run.
bool ShowOtherProgram(const std::function<int()>& find);

// ---- for the one that is asked
void ListenToOtherPrograms();
void AnswerOtherProgram(const std::function<void()>& show); // if one has asked since the last call

}
