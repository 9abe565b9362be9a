#pragma once

union SDL_Event;

namespace engine {

class Window;

// Tells Input what an event of the window says about touches, mouse and keys. It wants to see all events, in
// their order and once each, since it frees the text of a long one; the others mean nothing to it. `at`: when
// it was made, by Clock::RealTime.
void TellInput(const SDL_Event& event, double at, Window& window);

}
