#pragma once

struct SDL_Window;

namespace engine {

// Also from another workspace, and when it was minimised.
void BringToFront(SDL_Window* window);

}
