#include "engine/platform/Input.h"

#include <deque>
#include <map>
#include <set>

namespace engine::Input {

namespace {

constexpr double kLongestMove = 1 / 30.; // seconds of a movement that a frame sees as one straight line
constexpr double kSpeedTime = 0.1;       // seconds over which a speed is measured

// A frame goes through hovering and touches as they come, then the wheel, then the keys.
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

std::deque<Event> waiting; // in the order of their times
double reached = 0;

// What the frame sees.
std::vector<Touch> touches;
std::vector<KeyPress> keys;
float wheel = 0;
Vec2 pointer;
bool hasMouse = false;

struct WayPoint {
    double at;
    Vec2 position;
};
std::map<int, std::deque<WayPoint>> ways; // of each touch, by finger: as far back as its speed asks for

Touch* Find(int finger) {
    const auto touch = std::ranges::find(touches, finger, &Touch::finger);
    return touch == touches.end() ? nullptr : &*touch;
}

// Whatever follows such an event waits for the next frame, which finds the interface changed.
bool MayChangeInterface(const Event& event) {
    if (event.kind == Kind::Key) return event.key.key == Key::Back || event.key.key == Key::Enter;
    return event.kind == Kind::Touch && event.phase == TouchPhase::Ended && Find(event.finger);
}

// Whether the same frame, whose first event was at `begin`, can see both.
bool FitsAfter(const Event& last, const Event& event, double begin) {
    const bool isTooLate = last.kind > std::max(event.kind, Kind::Touch); // the frame has gone on
    if (isTooLate) return false;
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
        ways.at(event.finger).push_back({event.at, position});
    }
}

void Take(const Event& event) {
    switch (event.kind) {
    case Kind::Hover:
        pointer = event.position;
        hasMouse = true;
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
    constexpr double kShortest = 0.03; // seconds: less of a way tells no speed
    std::deque<WayPoint>& way = ways.at(touch.finger);
    while (way.size() > 1 && way[1].at <= touch.at - kSpeedTime) way.pop_front(); // the last one stays
    const double seconds = std::clamp(touch.at - way.front().at, kShortest, kSpeedTime);
    return (touch.position - way.front().position) / float(seconds);
}

void Tell(Event event) {
    if (!waiting.empty()) event.at = std::max(event.at, waiting.back().at);
    waiting.push_back(std::move(event));
}

void TellTouch(TouchPhase phase, int finger, Vec2 position, double at) {
    Tell({.kind = Kind::Touch, .at = at, .position = position, .finger = finger, .phase = phase});
}

}

const std::vector<Touch>& Touches() { return touches; }
const Touch* FindTouch(int finger) { return Find(finger); }
Vec2 Pointer() { return pointer; }
bool HasPointer() { return hasMouse; }
float Wheel() { return wheel; }
const std::vector<KeyPress>& Keys() { return keys; }

void Press(int finger, Vec2 position, double at) { TellTouch(TouchPhase::Began, finger, position, at); }
void Move(int finger, Vec2 position, double at) { TellTouch(TouchPhase::Moved, finger, position, at); }
void Release(int finger, Vec2 position, double at) { TellTouch(TouchPhase::Ended, finger, position, at); }
void Cancel(int finger) { TellTouch(TouchPhase::Canceled, finger, {}, Clock::RealTime()); }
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

static void EndFrame() {
    keys.clear();
    wheel = 0;
    std::erase_if(touches, [](const Touch& touch) { return touch.IsOver(); });
    std::erase_if(ways, [](const auto& way) { return !Find(way.first); });
    for (Touch& touch : touches) {
        touch.phase = TouchPhase::Stationary;
        touch.delta = {};
    }
    if (touches.empty() && waiting.empty()) ForgetClick();
}

// Takes what one frame can see. True: the last of it may change the interface.
static bool TakeWaiting() {
    if (waiting.empty()) return false;
    const double begin = waiting.front().at;
    while (true) {
        const Event event = std::move(waiting.front());
        waiting.pop_front();
        const bool isLast = MayChangeInterface(event); // asked before it is taken
        Take(event);
        reached = event.at;
        if (isLast) return true;
        if (waiting.empty() || !FitsAfter(event, waiting.front(), begin)) return false;
    }
}

void NextFrame() {
    EndFrame();
    const bool mayChangeInterface = TakeWaiting();
    // Else what was let go in time would count as late after a slow frame.
    if (waiting.empty() && !mayChangeInterface) reached = Clock::RealTime();
    for (Touch& touch : touches) {
        if (touch.phase == TouchPhase::Stationary) touch.at = std::max(touch.at, reached);
        touch.speed = SpeedOf(touch);
    }
    if (const Touch* mouse = FindTouch(0)) pointer = mouse->position;
}

bool IsBehind() { return !waiting.empty(); }
double Reached() { return reached; }

}
