// Touches, keys and typed text, as they stand during the current frame. The mouse is finger 0.
#pragma once
#include "engine/math/Vectors.h"

#include <string>
#include <vector>

namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

struct Touch {
    int finger = 0;
    TouchPhase phase = TouchPhase::Began;
    Vec2 position; // pixels from the screen's lower left corner
    Vec2 delta;    // since the last frame
};

enum class Key { Back, Enter, Tab, Backspace, Delete, Left, Right, Up, Down, Home, End, A, C, V, X, Other };

struct KeyPress {
    Key key = Key::Other;
    bool shift = false, control = false, repeated = false;
    char letter = 0; // of its key, from a to z; 0 for others
};

namespace Input {

// Each finger has one entry a frame, with one phase: what follows too fast waits for the next frame.
const std::vector<Touch>& Touches();
const Touch* FindTouch(int finger);
Vec2 Pointer();    // also while nothing is pressed
bool HasPointer(); // a mouse hovers; fingers don't
float Wheel();     // steps since the last frame, up is positive

const std::vector<KeyPress>& Keys();
const std::string& Typed();     // UTF-8, finished characters
const std::string& Composing(); // of an input method, not finished yet
// Opens the keyboard where the device has one on the screen. `place` is what it must not cover.
void StartTyping(const Rect& place);
void StopTyping();
std::string Clipboard();
void SetClipboard(const std::string& text);

// ---- What the platform tells; scripted runs and tests speak through the same calls.
void Press(int finger, Vec2 position);
void Move(int finger, Vec2 position);
void Release(int finger, Vec2 position);
void Cancel(int finger);
void CancelAll(); // ends all touches, whose releases may go to another window
void Hover(Vec2 position);
void Scroll(float steps);
void PressKey(const KeyPress& press);
void Type(std::string text);
void Compose(std::string text);
void NextFrame(); // takes in what was told since the last frame

}

}
