// Decides whether a tap is meant for the control that it hits. Windows open, lists move and prices change by
// themselves: then a finger may come down on something that wasn't there when the player aimed. CanvasInput
// asks here about each touch, others tell what has changed. The rules stand in Taps.cpp.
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
    Felt,    // does nothing, but the control shows that it was touched
    Doubted, // may not be meant: the control asks first, if it can
    Meant,
};

// This part has moved, or is about something else now, such as another player.
void NoteChange(Object& part);

// ---- for what comes by itself, such as offers
bool IsTappingOn();           // the last touch came soon after another one in the same place
bool IsNoticed(double since); // whether the player can have noticed by now what came then

// ---- for the touches of the interface. `since`: when the finger came down
Tap Judge(Canvas& canvas, const Touch& began, const Object& hit, const TouchTarget* pressed);
bool MayClick(const TouchTarget& target, double since); // when it is lifted: nothing has changed meanwhile
void NoteClick(const TouchTarget& target, double since);
void ForgetLast(); // the hand was elsewhere: the next tap is for what is there then

}

}
