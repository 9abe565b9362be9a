// The part of Input.h that is about text.
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"

#include <SDL.h>

namespace engine::Input {

namespace {

bool isTyping = false;
bool isTypingExpected = false; // a click may be about to call StartTyping

// Letters may follow the click on their field before any frame has seen it: they count until one has.
int ExpectTyping(void*, SDL_Event* event) {
    if (event->type != SDL_MOUSEBUTTONDOWN || SDL_HasScreenKeyboardSupport()) return 0;
    isTypingExpected = true;
    if (!SDL_IsTextInputActive()) SDL_StartTextInput();
    return 0;
}

// The reverse of FromWindow in WindowInput.cpp.
SDL_Rect InWindow(const Rect& place) {
    int width = Screen::Width(), height = Screen::Height();
    if (SDL_Window* window = SDL_GL_GetCurrentWindow()) SDL_GetWindowSize(window, &width, &height);
    const float across = float(width) / float(Screen::Width()),
                down = float(height) / float(Screen::Height());
    return {int(place.x * across), int(float(height) - (place.y + place.height) * down),
            int(place.width * across), int(place.height * down)};
}

}

void PrepareTyping() {
    SDL_DelEventWatch(ExpectTyping, nullptr); // the last window's, if SDL still has it
    SDL_AddEventWatch(ExpectTyping, nullptr);
    StopTyping(); // SDL begins with letters
}
void StartTyping(const Rect& place) {
    const SDL_Rect area = InWindow(place);
    SDL_SetTextInputRect(&area);
    if (!isTyping) SDL_StartTextInput();
    isTyping = true;
}
void StopTyping() {
    SDL_StopTextInput(); // an input method forgets what it has, and leaves the keys alone
    isTyping = false;
    if (isTypingExpected) SDL_StartTextInput();
}
void ForgetClick() {
    if (isTypingExpected && !isTyping) SDL_StopTextInput();
    isTypingExpected = false;
}

std::string Clipboard() {
    std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}
void SetClipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

}
