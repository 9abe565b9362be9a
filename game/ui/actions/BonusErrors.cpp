#include "game/ui/actions/BonusErrors.h"

#include "common/records/ErrorCode.h"
#include "game/api/BonusRoutes.h"
#include "game/ui/framework/TroubleText.h"

namespace game {

bool AnswerBonusRefusal(EErrorCode code) {
    if (!GameUtil::IsFailure(code)) NetworkManager::GetBonusInfoRequest({});
    return false;
}

}
