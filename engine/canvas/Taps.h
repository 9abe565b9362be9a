// Whether a finger means what it hits. Only this knows the last touches, and judges each new one by the rules
// in Taps.cpp; all others just tell it what has changed.
#pragma once
#include "engine/math/Vectors.h"

namespace engine {

class Canvas;
class Object;
class TouchTarget;
struct Touch;

namespace Taps {

enum class Tap {
    Stops,   // presses nothing: something else has only just come there
    Felt,    // the control only shows that it was touched
    Doubted, // the control asks, if it can
    Meant,
};

void Change(Object& part); // it has moved, or is about something else now, such as another player

// ---- for what comes by itself
bool IsTappingOn();           // the last touch came soon after another one in the same place
bool IsNoticed(double since); // whether a tap or key can be meant for what came then

// ---- for the touches of the interface
Tap Judge(Canvas& canvas, const Touch& began, const Object& hit, const TouchTarget* pressed);
bool MayClick(const TouchTarget& target, double since); // a finger that came down then; nothing has changed
void Hear(const TouchTarget& target, double since);     // it has clicked
void LookUp(); // the hand was elsewhere: the next tap is for what is there then

}

}
