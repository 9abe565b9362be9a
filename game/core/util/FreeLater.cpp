/*
 * Posts a task that shares ownership, so the object lives at least until that task runs.
 */
#include "game/core/util/FreeLater.h"

#include "engine/base/MainThread.h"

namespace game {

void FreeLater(std::shared_ptr<void> object) {
    engine::MainThread::Post([object = std::move(object)]() mutable { object.reset(); });
}

}
