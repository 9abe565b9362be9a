#pragma once

struct SDL_Window;

namespace engine {

// Also from another workspace, and when it was minimised.
void BringToFront(SDL_Window* window);

// Without one, a window has the size and place that the program gives it.
bool HasWindowManager(SDL_Window* window);

}
