#include "engine/platform/Input.h"

#include "engine/platform/Screen.h"

#include <SDL.h>
#include <deque>
#include <map>
#include <set>

namespace engine::Input {

namespace {

constexpr double kLongestMove = 1 / 30.; // that a frame sees at once, so that the turns of a way aren't lost
constexpr double kSpeedTime = 0.1;

// In the order in which a frame goes through them.
enum class Kind { Hover, Touch, Wheel, Key };

struct Event {
    Kind kind = Kind::Touch;
    double at = 0;
    Vec2 position = {};
    int finger = 0;
    TouchPhase phase = TouchPhase::Began;
    float wheel = 0;
    KeyPress key = {};
};

struct Place {
    double at;
    Vec2 position;
};

std::deque<Event> waiting;
std::vector<Touch> touches;
std::map<int, std::deque<Place>> ways; // of the touches, as far back as their speed asks for
std::vector<KeyPress> keys;
float wheel = 0;
Vec2 pointer;
bool hovers = false;
double reached = 0;
bool isTyping = false, isTypingExpected = false;

bool IsOver(const Touch& touch) {
    return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled;
}

Touch* Find(int finger) {
    const auto touch = std::ranges::find(touches, finger, &Touch::finger);
    return touch == touches.end() ? nullptr : &*touch;
}

// What may change the interface, so that all that follows must find it changed.
bool Acts(const Event& event) {
    if (event.kind == Kind::Key) return event.key.key == Key::Back || event.key.key == Key::Enter;
    return event.kind == Kind::Touch && event.phase == TouchPhase::Ended && Find(event.finger);
}

// Into the same frame, which began at that time.
bool FitsAfter(const Event& last, const Event& event, double begin) {
    if (event.kind < last.kind && last.kind > Kind::Touch) return false;
    const Touch* touch = event.kind == Kind::Touch ? Find(event.finger) : nullptr;
    if (!touch) return true;
    if (event.phase == TouchPhase::Moved && event.at > begin + kLongestMove) return false;
    return touch->phase == TouchPhase::Stationary ||
           (touch->phase == TouchPhase::Moved && event.phase == TouchPhase::Moved);
}

void TakeTouch(const Event& event) {
    Touch* touch = Find(event.finger);
    if (event.phase == TouchPhase::Began) {
        if (touch) return; // pressed twice: keep the first
        touches.push_back({event.finger, event.phase, event.position, {}, event.at, event.at});
        ways[event.finger] = {{event.at, event.position}};
    } else if (touch) {
        const Vec2 position = event.phase == TouchPhase::Canceled ? touch->position : event.position;
        touch->delta += position - touch->position;
        touch->position = position;
        touch->phase = event.phase;
        touch->at = event.at;
        ways[event.finger].push_back({event.at, position});
    }
}

void Take(const Event& event) {
    switch (event.kind) {
    case Kind::Hover:
        pointer = event.position;
        hovers = true;
        break;
    case Kind::Touch:
        TakeTouch(event);
        break;
    case Kind::Wheel:
        wheel += event.wheel;
        break;
    case Kind::Key:
        keys.push_back(event.key);
        break;
    }
}

Vec2 SpeedOf(const Touch& touch) {
    constexpr double kShortest = 0.03; // a way can't have taken less
    std::deque<Place>& way = ways[touch.finger];
    while (way.size() > 1 && way[1].at <= touch.at - kSpeedTime) way.pop_front();
    const double seconds = std::clamp(touch.at - way.front().at, kShortest, kSpeedTime);
    return (touch.position - way.front().position) / float(seconds);
}

// Which counts from its upper left corner, and not in pixels where the display is scaled.
SDL_Rect InWindow(const Rect& place) {
    int width = Screen::Width(), height = Screen::Height();
    if (SDL_Window* window = SDL_GL_GetCurrentWindow()) SDL_GetWindowSize(window, &width, &height);
    const float across = float(width) / float(Screen::Width()),
                down = float(height) / float(Screen::Height());
    return {int(place.x * across), int(float(height) - (place.y + place.height) * down),
            int(place.width * across), int(place.height * down)};
}

// Letters may follow the click on their field before any frame has seen it: they count until one has.
int ExpectTyping(void*, SDL_Event* event) {
    if (event->type != SDL_MOUSEBUTTONDOWN || SDL_HasScreenKeyboardSupport()) return 0;
    isTypingExpected = true;
    if (!SDL_IsTextInputActive()) SDL_StartTextInput();
    return 0;
}

void Tell(Event event) {
    if (!waiting.empty()) event.at = std::max(event.at, waiting.back().at);
    waiting.push_back(std::move(event));
}

}

const std::vector<Touch>& Touches() { return touches; }
const Touch* FindTouch(int finger) { return Find(finger); }
Vec2 Pointer() { return pointer; }
bool HasPointer() { return hovers; }
float Wheel() { return wheel; }
const std::vector<KeyPress>& Keys() { return keys; }

void Press(int finger, Vec2 position, double at) {
    Tell({Kind::Touch, at, position, finger, TouchPhase::Began});
}
void Move(int finger, Vec2 position, double at) {
    Tell({Kind::Touch, at, position, finger, TouchPhase::Moved});
}
void Release(int finger, Vec2 position, double at) {
    Tell({Kind::Touch, at, position, finger, TouchPhase::Ended});
}
void Cancel(int finger) { Tell({Kind::Touch, Clock::RealTime(), {}, finger, TouchPhase::Canceled}); }
void CancelAll() {
    std::set<int> fingers;
    for (const Touch& touch : touches) fingers.insert(touch.finger);
    for (const Event& event : waiting)
        if (event.kind == Kind::Touch) fingers.insert(event.finger);
    for (int finger : fingers) Cancel(finger);
}
void Hover(Vec2 position, double at) { Tell({Kind::Hover, at, position}); }
void Scroll(float steps, double at) { Tell({.kind = Kind::Wheel, .at = at, .wheel = steps}); }
void PressKey(const KeyPress& press, double at) { Tell({.kind = Kind::Key, .at = at, .key = press}); }
void Type(std::string text, double at) {
    if (!text.empty()) PressKey({.key = Key::Text, .text = std::move(text)}, at);
}
void Compose(std::string text, double at) { PressKey({.key = Key::Composing, .text = std::move(text)}, at); }

void NextFrame() {
    keys.clear();
    wheel = 0;
    std::erase_if(touches, IsOver);
    if (isTypingExpected && touches.empty() && waiting.empty()) {
        isTypingExpected = false;
        if (!isTyping) SDL_StopTextInput();
    }
    for (Touch& touch : touches) {
        touch.phase = TouchPhase::Stationary;
        touch.delta = {};
    }
    const double begin = waiting.empty() ? 0 : waiting.front().at;
    bool hasActed = false;
    for (bool goesOn = !waiting.empty(); goesOn;) {
        const Event event = std::move(waiting.front());
        waiting.pop_front();
        hasActed = Acts(event);
        Take(event);
        reached = event.at;
        goesOn = !hasActed && !waiting.empty() && FitsAfter(event, waiting.front(), begin);
    }
    if (waiting.empty() && !hasActed) reached = Clock::RealTime();
    for (Touch& touch : touches) {
        if (touch.phase == TouchPhase::Stationary) touch.at = std::max(touch.at, reached);
        touch.speed = SpeedOf(touch);
    }
    if (const Touch* first = FindTouch(0)) pointer = first->position;
}

bool IsBehind() { return !waiting.empty(); }
double Reached() { return reached; }

void StartTyping(const Rect& place) {
    const SDL_Rect area = InWindow(place);
    SDL_SetTextInputRect(&area);
    if (!std::exchange(isTyping, true)) SDL_StartTextInput();
}
void StopTyping() {
    SDL_DelEventWatch(ExpectTyping, nullptr);
    SDL_AddEventWatch(ExpectTyping, nullptr);
    SDL_StopTextInput(); // an input method forgets what it has, and leaves the keys alone
    isTyping = false;
    if (isTypingExpected) SDL_StartTextInput();
}
std::string Clipboard() {
    std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}
void SetClipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

}
