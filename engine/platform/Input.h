// What the hands do with touches, mouse and keys, in the order and at the times at which they did it. The
// mouse is finger 0.
#pragma once
#include "engine/base/Clock.h"
#include "engine/math/Vectors.h"

#include <string>
#include <vector>

namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

struct Touch {
    int finger = 0;
    TouchPhase phase = TouchPhase::Began;
    Vec2 position;            // pixels from the screen's lower left corner
    Vec2 delta;               // since the last frame
    double since = 0, at = 0; // Clock::RealTime when it began, and when it came to this place
    Vec2 speed = {};          // pixels a second, over the last tenth
    bool IsOver() const { return phase == TouchPhase::Ended || phase == TouchPhase::Canceled; }
};

enum class Key {
    Back,
    Enter,
    Tab,
    Backspace,
    Delete,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    A,
    C,
    V,
    X,
    Other,
    Text,      // no key: finished characters
    Composing, // no key: what an input method has so far, which replaces what it had
};

struct KeyPress {
    Key key = Key::Other;
    bool shift = false, control = false, repeated = false;
    char letter = 0;       // of its key, from a to z; 0 for others
    std::string text = {}; // UTF-8, of Text and Composing
};

namespace Input {

// ---- what the frame sees
// Only as much as it can take at once, touches first and keys last: a finger has one phase, and nothing
// follows what may change the interface under it. The rest waits for the next frame; see RunFrames.
const std::vector<Touch>& Touches();
const Touch* FindTouch(int finger);
Vec2 Pointer();    // also while nothing is pressed
bool HasPointer(); // a mouse has moved here, also if fingers came since
float Wheel();     // steps since the last frame, up is positive
const std::vector<KeyPress>& Keys();

// ---- text, in Typing.cpp
void PrepareTyping(); // once there is a window
// Opens the keyboard where the device has one on the screen. `place` is what it must not cover.
void StartTyping(const Rect& place);
void StopTyping();
void ForgetClick(); // for NextFrame: no click is left that might begin typing
std::string Clipboard();
void SetClipboard(const std::string& text);

// ---- what the platform tells, in order
// Scripted runs and tests speak through the same calls.
void Press(int finger, Vec2 position, double at = Clock::RealTime());
void Move(int finger, Vec2 position, double at = Clock::RealTime());
void Release(int finger, Vec2 position, double at = Clock::RealTime());
void Cancel(int finger);
void CancelAll(); // ends all touches, whose releases may go to another window
void Hover(Vec2 position, double at = Clock::RealTime());
void Scroll(float steps, double at = Clock::RealTime());
void PressKey(const KeyPress& press, double at = Clock::RealTime());
void Type(std::string text, double at = Clock::RealTime());
void Compose(std::string text, double at = Clock::RealTime());

// ---- for the frame loop
void NextFrame(); // goes on to what the next frame sees
bool IsBehind();  // something waits for another one
double Reached(); // the time up to which the hands have been followed

}

}
