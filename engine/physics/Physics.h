// The physics of the scenes' objects, which have a RigidBody or colliders. A body follows its object when the
// game moves that, and moves it otherwise. It steps by itself in each frame, or only when it is told to: a
// throw can then be run ahead.
#pragma once
#include "engine/physics/PhysicsWorld.h"

namespace engine {

class Object;

namespace Physics {

inline constexpr float kStep = 0.02f; // seconds

bool IsAutomatic(); // as it is at first
void SetAutomatic(bool automatic);
void Advance(float seconds); // what each frame calls; does nothing unless it is automatic
// Makes one step now. Contacts are told before it returns.
void Step(float seconds = kStep);
// Makes the following steps repeat to the bit; see PhysicsWorld.
void Restart();

Object* Raycast(Vec3 from, Vec3 to); // the nearest solid object between these points, or null

PhysicsWorld& World();

}

}
