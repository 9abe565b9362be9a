// How all windows with bonuses go on when the server refuses one.
#pragma once
#include "game/api/BonusRoutes.h"
#include "game/ui/framework/TroubleText.h"

namespace game {

// For RequestFailure::answer: asks anew which bonuses there are. False, as the player is still to be told.
inline bool AnswerBonusRefusal(EErrorCode code) {
    return GameUtil::IfRefused([] { NetworkManager::GetBonusInfoRequest({}); })(code);
}

}
