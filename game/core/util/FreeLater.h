// For services and states that end themselves.
#pragma once
#include <memory>

namespace game {

// Keeps the object until none of its methods is running any more: the frame goes on first.
void FreeLater(std::shared_ptr<void> object);

}
