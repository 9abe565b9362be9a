#pragma once
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/RequestWithRetry.h"

namespace game {

// How a result that the player has earned goes on: it is sent until the server has it, or they give it up.
inline RequestFailure OwedResult(PopupHandler givenUp) {
    return {.question = LocalizeKey::uploadResultFailedRetry(),
            .no = LocalizeKey::no(),
            .noHandler = std::move(givenUp),
            .isOwed = true};
}

}
