#pragma once

struct SDL_Window;

namespace engine {

// Lets the desktop darken and lock the screen while nobody touches anything, or not. Cheap to repeat.
void AllowScreenSaver(SDL_Window* window, bool allowed);

}
