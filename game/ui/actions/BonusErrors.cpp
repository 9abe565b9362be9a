#include "game/ui/actions/BonusErrors.h"

#include "common/records/ErrorCode.h"
#include "game/api/BonusRoutes.h"
#include "game/ui/framework/TroubleText.h"

namespace game {

bool AnswerBonusRefusal(EErrorCode code) {
    return GameUtil::IfRefused([] { NetworkManager::GetBonusInfoRequest({}); })(code);
}

}
