// Tries what would happen if something were done now, and then goes on as if it had never been done. With it,
// a check can try every button of a window from the same moment:
//
//     const std::string left = Suppose([] {
//         GoBack();
//         ComeToRest();
//         return Belongings(); // what the player has after going back; here, nobody has gone back
//     });
//
// `play` runs in a copy of the process. This one waits, then puts back all files that the copy has changed,
// those of the server too. Hands.h has more that `play` can do.
#pragma once
#include <functional>
#include <string>

// Call it once, before the screen opens. From then on the game draws without threads of its own and plays no
// sound, since a copy has only the thread that made it. Without this call, Suppose tries nothing.
void PrepareToSuppose();

// What `play` returns: for checks, what is wrong. Empty, too, if it crashed or took more than 30 seconds of
// the processor: that is no fault of what is checked, and whoever plays on meets it as well.
std::string Suppose(const std::function<std::string()>& play);
bool SupposeWhether(const std::function<bool()>& play); // the same for a question; then false
