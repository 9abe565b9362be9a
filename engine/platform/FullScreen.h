#pragma once

struct SDL_Keysym;

namespace engine {

class Window;

bool IsForFullScreen(const SDL_Keysym& key); // F11, or Enter with Alt
void SwitchFullScreen(Window& window);       // to the full screen, or back

}
