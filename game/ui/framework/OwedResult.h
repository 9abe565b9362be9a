// For results that players have earned by playing: they are sent again and again, until the server has them
// or the player gives them up.
#pragma once
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/RequestWithRetry.h"

namespace game {

inline RequestFailure OwedResult(PopupHandler givenUp) {
    return {.question = LocalizeKey::uploadResultFailedRetry(),
            .no = LocalizeKey::no(),
            .noHandler = std::move(givenUp),
            .isOwed = true};
}

}
