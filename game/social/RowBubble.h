#pragma once
#include "engine/scene/Object.h"

namespace game {

// Puts a bubble with a "tail" above the row that was tapped or, near the top of the page, below it.
void PutBesideRow(engine::Object& bubble, engine::Object& row);

}
