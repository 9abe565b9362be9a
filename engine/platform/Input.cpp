#include "engine/platform/Input.h"

#include <SDL.h>
#include <deque>
#include <set>

namespace engine::Input {

namespace {

struct Change {
    int finger;
    TouchPhase phase;
    Vec2 position;
};

struct Told {
    std::vector<KeyPress> keys;
    std::string typed, composing;
    float wheel = 0;
};

std::deque<Change> changes;
std::vector<Touch> touches;
Told next, current;
Vec2 pointer;
bool hovers = false;

bool IsOver(const Touch& touch) {
    return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled;
}

// False when the finger has had its phase for this frame.
bool Take(const Change& change, std::vector<int>& settled) {
    if (std::find(settled.begin(), settled.end(), change.finger) != settled.end()) return false;
    auto touch =
        std::find_if(touches.begin(), touches.end(), [&](auto& t) { return t.finger == change.finger; });
    if (change.phase != TouchPhase::Moved) settled.push_back(change.finger);
    if (change.phase == TouchPhase::Began) {
        if (touch != touches.end()) return true; // pressed twice: keep the first
        touches.push_back({change.finger, change.phase, change.position, {}});
    } else if (touch != touches.end()) {
        if (touch->phase == TouchPhase::Moved && change.phase != TouchPhase::Moved) return false;
        touch->delta += change.position - touch->position;
        touch->position = change.position;
        touch->phase = change.phase;
    }
    return true;
}

}

const std::vector<Touch>& Touches() { return touches; }
const Touch* FindTouch(int finger) {
    for (const Touch& touch : touches)
        if (touch.finger == finger) return &touch;
    return nullptr;
}
Vec2 Pointer() { return pointer; }
bool HasPointer() { return hovers; }
float Wheel() { return current.wheel; }
const std::vector<KeyPress>& Keys() { return current.keys; }
const std::string& Typed() { return current.typed; }
const std::string& Composing() { return current.composing; }

void Press(int finger, Vec2 position) { changes.push_back({finger, TouchPhase::Began, position}); }
void Move(int finger, Vec2 position) { changes.push_back({finger, TouchPhase::Moved, position}); }
void Release(int finger, Vec2 position) { changes.push_back({finger, TouchPhase::Ended, position}); }
void Cancel(int finger) {
    const Touch* touch = FindTouch(finger);
    changes.push_back({finger, TouchPhase::Canceled, touch ? touch->position : Vec2{}});
}
void CancelAll() {
    std::set<int> fingers;
    for (const Touch& touch : touches) fingers.insert(touch.finger);
    for (const Change& change : changes) fingers.insert(change.finger);
    for (int finger : fingers) Cancel(finger);
}
void Hover(Vec2 position) {
    pointer = position;
    hovers = true;
}
void Scroll(float steps) { next.wheel += steps; }
void PressKey(const KeyPress& press) { next.keys.push_back(press); }
void Type(std::string text) { next.typed += text; }
void Compose(std::string text) { next.composing = std::move(text); }

void NextFrame() {
    current = next;
    next = {{}, {}, std::move(next.composing), 0};
    std::erase_if(touches, IsOver);
    for (Touch& touch : touches) {
        touch.phase = TouchPhase::Stationary;
        touch.delta = {};
    }
    std::vector<int> settled;
    std::deque<Change> waiting;
    for (const Change& change : changes) {
        if (Take(change, settled)) continue;
        settled.push_back(change.finger); // keep its changes in order
        waiting.push_back(change);
    }
    changes = std::move(waiting);
    if (const Touch* first = FindTouch(0)) pointer = first->position;
}

void StartTyping(const Rect& place) {
    SDL_Rect area{int(place.x), int(place.y), int(place.width), int(place.height)};
    SDL_SetTextInputRect(&area);
    SDL_StartTextInput();
}
void StopTyping() {
    SDL_StopTextInput();
    next.composing.clear();
}
std::string Clipboard() {
    std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}
void SetClipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

}
