// What would happen if. The game goes on in a copy of this process, and whatever is done there, files and the
// server's records too: here nothing has changed. No reply is spoilt there. So a check may try each button,
// or every way out of a window, from the same moment (Hands.h has what `play` needs):
//
//     const auto left = Suppose([] {
//         GoBack();
//         ComeToRest();
//         return Belongings();
//     });
#pragma once
#include <functional>
#include <optional>
#include <string>

// Before the screen opens: the copy has none of the threads that would draw, or play sounds. Without this
// call, nothing is ever supposed.
void PrepareToSuppose();

// What `play` returns. Nothing if it took half a minute of the processor, or crashed.
std::optional<std::string> Suppose(const std::function<std::string()>& play);
