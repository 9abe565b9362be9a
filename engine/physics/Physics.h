// The physics of the scenes' objects. A body follows its object when the game moves that by hand, and moves
// it otherwise. Runs by itself each frame, or only when asked.
#pragma once
#include "engine/physics/PhysicsWorld.h"

namespace engine {

class Object;

namespace Physics {

inline constexpr float kStep = 0.02f;

bool IsAutomatic();
void SetAutomatic(bool automatic); // on at first
void Advance(float seconds);       // as frames do while it is automatic
// Steps physics by hand, any number of times a frame. Contact callbacks run before it returns.
void Step(float seconds = kStep);
// Makes the following throws repeat to the bit; see PhysicsWorld.
void Restart();

Object* Raycast(Vec3 from, Vec3 to); // the nearest solid object

PhysicsWorld& World();

}

}
