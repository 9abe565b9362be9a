// The part of leaving that GameFramework::Update calls.
#pragma once

namespace game::Leaving {

void Update(); // once a frame, so that a question counts as asked only once the player can have seen it

}
