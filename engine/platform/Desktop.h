// What the program's window asks of the desktop around it, where SDL alone doesn't get it.
#pragma once

struct SDL_Window;

namespace engine {

void BringToFront(SDL_Window* window); // also from another workspace, and when it was minimised

// Without a window manager, a window has the size and place that the program gives it.
bool HasWindowManager(SDL_Window* window);

// Lets the desktop darken and lock the screen while nobody touches anything, or not. Cheap to repeat.
void AllowScreenSaver(SDL_Window* window, bool allowed);

}
