#pragma once
#include <memory>

namespace game {

// Frees an object between frames, so that one of its methods may still be running.
void FreeLater(std::shared_ptr<void> object);

}
