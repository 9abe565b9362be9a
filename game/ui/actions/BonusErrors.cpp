#include "game/ui/actions/BonusErrors.h"

#include "common/records/ErrorCode.h"
#include "game/api/BonusRoutes.h"
#include "game/ui/framework/GameUtil.h"

namespace game {

bool AnswerBonusRefusal(EErrorCode code) {
    if (code != EErrorCode::GetBonusRewardError) return false;
    GameUtil::ErrorTryLaterTip({}, code, "");
    NetworkManager::GetBonusInfoRequest({});
    return true;
}

}
