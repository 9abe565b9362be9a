#include "engine/platform/WindowInput.h"

#include "engine/platform/Desktop.h"
#include "engine/platform/Input.h"
#include "engine/render/Window.h"

#include <SDL.h>
#include <map>

namespace engine {

namespace {

// ---- mouse and touches

// SDL counts from the upper left corner, and not in pixels where the display is scaled.
Vec2 FromWindow(Window& window, float x, float y) {
    int width = 1, height = 1;
    SDL_GetWindowSize(window.Native(), &width, &height);
    return {x / float(width) * float(window.Width()), (1 - y / float(height)) * float(window.Height())};
}

// Displays count fingers by small numbers, some from 0, which is the mouse's too: of both at once, the first
// one counts.
void TellFinger(const SDL_TouchFingerEvent& touch, double at, Window& window) {
    const Vec2 place{touch.x * float(window.Width()), (1 - touch.y) * float(window.Height())};
    const int finger = int(touch.fingerId);
    if (touch.type == SDL_FINGERDOWN) return Input::Press(finger, place, at);
    if (touch.type == SDL_FINGERUP) return Input::Release(finger, place, at);
    Input::Move(finger, place, at);
}

// Mouse events that stand for touches would come twice.
bool IsMouse(Uint32 which) { return which != SDL_TOUCH_MOUSEID; }

void TellButton(const SDL_MouseButtonEvent& event, double at, Window& window) {
    if (event.button != SDL_BUTTON_LEFT || !IsMouse(event.which)) return;
    const Vec2 place = FromWindow(window, float(event.x), float(event.y));
    if (event.type == SDL_MOUSEBUTTONDOWN)
        Input::Press(0, place, at);
    else
        Input::Release(0, place, at);
}

void TellMotion(const SDL_MouseMotionEvent& event, double at, Window& window) {
    if (!IsMouse(event.which)) return;
    const Vec2 place = FromWindow(window, float(event.x), float(event.y));
    Input::Hover(place, at);
    if (event.state & SDL_BUTTON_LMASK) Input::Move(0, place, at);
}

// ---- keys

Key ToKey(SDL_Keycode code) {
    static const std::map<SDL_Keycode, Key> keys = {
        {SDLK_ESCAPE, Key::Back},   {SDLK_AC_BACK, Key::Back},
        {SDLK_RETURN, Key::Enter},  {SDLK_KP_ENTER, Key::Enter},
        {SDLK_TAB, Key::Tab},       {SDLK_BACKSPACE, Key::Backspace},
        {SDLK_DELETE, Key::Delete}, {SDLK_LEFT, Key::Left},
        {SDLK_RIGHT, Key::Right},   {SDLK_UP, Key::Up},
        {SDLK_DOWN, Key::Down},     {SDLK_HOME, Key::Home},
        {SDLK_END, Key::End},       {SDLK_a, Key::A},
        {SDLK_c, Key::C},           {SDLK_v, Key::V},
        {SDLK_x, Key::X},
    };
    const auto found = keys.find(code);
    return found == keys.end() ? Key::Other : found->second;
}

// On keyboards of another script, the Latin letter in the same place: shortcuts are the same there.
SDL_Keycode ToLatin(const SDL_Keysym& key) {
    constexpr SDL_Keycode kOtherScripts = 0x370;
    const bool isLetter = key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z;
    const bool isOther = key.sym >= kOtherScripts && !(key.sym & SDLK_SCANCODE_MASK);
    return isLetter && isOther ? SDLK_a + int(key.scancode - SDL_SCANCODE_A) : key.sym;
}

char ToLetter(SDL_Keycode code) { return code >= SDLK_a && code <= SDLK_z ? char(code) : char(0); }

bool IsCommand(const SDL_Event& event) { // Ctrl and another key
    const SDL_Keysym& key = event.key.keysym;
    return event.type == SDL_KEYDOWN && (key.mod & KMOD_CTRL) && !(key.mod & (KMOD_ALT | KMOD_MODE)) &&
           key.sym != SDLK_LCTRL && key.sym != SDLK_RCTRL;
}

void TellKey(const SDL_KeyboardEvent& event, double at) {
    const SDL_Keysym& key = event.keysym;
    const bool isDesktops = key.mod & (KMOD_ALT | KMOD_GUI);
    if (IsForFullScreen(key) || isDesktops) return;
    const SDL_Keycode code = ToLatin(key);
    Input::PressKey({.key = ToKey(code),
                     .shift = (key.mod & KMOD_SHIFT) != 0,
                     .control = (key.mod & KMOD_CTRL) != 0,
                     .repeated = event.repeat != 0,
                     .letter = ToLetter(code)},
                    at);
}

}

void TellInput(const SDL_Event& event, double at, Window& window) {
    static bool wasCommand = false;
    const bool followsCommand = wasCommand;
    wasCommand = IsCommand(event);
    switch (event.type) {
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        TellButton(event.button, at, window);
        break;
    case SDL_MOUSEMOTION:
        TellMotion(event.motion, at, window);
        break;
    case SDL_MOUSEWHEEL:
        Input::Scroll(event.wheel.preciseY, at);
        break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        TellFinger(event.tfinger, at, window);
        break;
    case SDL_KEYDOWN:
        TellKey(event.key, at);
        break;
    case SDL_TEXTINPUT:
        if (followsCommand) break; // some displays send its letter, though it writes nothing
        Input::Compose({}, at);
        Input::Type(event.text.text, at);
        break;
    case SDL_TEXTEDITING:
        Input::Compose(event.edit.text, at);
        break;
    case SDL_TEXTEDITING_EXT: // a long one
        Input::Compose(event.editExt.text, at);
        SDL_free(event.editExt.text);
        break;
    }
}

}
