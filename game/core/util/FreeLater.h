// For services and states that end themselves.
#pragma once
#include "engine/base/MainThread.h"

#include <memory>

namespace game {

// Keeps the object until none of its methods is running any more: the frame goes on first.
inline void FreeLater(std::shared_ptr<void> object) {
    engine::MainThread::Post([object = std::move(object)]() mutable { object.reset(); });
}

}
