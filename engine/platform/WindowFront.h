#pragma once

struct SDL_Window;

namespace engine {

void BringToFront(SDL_Window* window); // also from another workspace, and when it was minimised

// Without a window manager, a window has the size and place that the program gives it.
bool HasWindowManager(SDL_Window* window);

}
