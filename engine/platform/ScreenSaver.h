#pragma once

struct SDL_Window;

namespace engine {

// Whether the desktop may darken and lock the screen while nobody touches anything. Cheap to repeat.
void AllowScreenSaver(SDL_Window* window, bool allowed);

}
