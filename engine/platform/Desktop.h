// What the program's window asks of the desktop around it, where SDL alone doesn't get it.
#pragma once

struct SDL_Keysym;
struct SDL_Window;

namespace engine {

class Window;

void BringToFront(SDL_Window* window); // also from another workspace, and when it was minimised

// Lets the desktop darken and lock the screen while nobody touches anything, or not. Cheap to repeat.
void AllowScreenSaver(SDL_Window* window, bool allowed);

bool IsForFullScreen(const SDL_Keysym& key); // F11, or Enter with Alt
void SwitchFullScreen(Window& window);       // to the full screen, or back

}
