#include "game/equipment/BallParts.h"

#include "engine/base/Text.h"
#include "game/api/AccountRoutes.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

namespace game {

REGISTER_COMPONENT(UnlockView)
REGISTER_COMPONENT(CrestView)

std::string QualityEvent(EquipQuality quality) {
    return {char(std::tolower(GameUtil::GetQualityLetter(int(quality))[0]))};
}

std::string CoinBonus(const EquipmentData& equipment) {
    return equipment.coinAdd > 0 ? GameUtil::GetBonusString(equipment.coinAdd) : "";
}

bool AnswerRefusal(WindowBase& window, EErrorCode code) {
    const bool isTop = code == EErrorCode::EquipMaxLevel || code == EErrorCode::EquipMaxGrade;
    const bool isWrong = code == EErrorCode::LackUpgradeMaterial || code == EErrorCode::EquipLevelNotMax ||
                         code == EErrorCode::EquipNotFound;
    if (isWrong) window.Close();
    if (isWrong || isTop) WaitFor(NetworkManager::SyncDataRequest());
    return false;
}

void UnlockView::Show(const EquipmentData& ball) {
    const auto unlock = GameUtil::GetUnlockInfo(ball);
    Owner().SetActive(true);
    unlockEloIcon->Owner().SetActive(unlock.eloId >= 0);
    if (unlock.eloId >= 0) unlockEloIcon->SetSprite(GameResManager::GetEloIconById(unlock.eloId));
    unlockEloNameTxt->SetText(unlock.text);
}

void CrestView::Show(int quality) {
    crest->SetSprite(GameResManager::GetQualityBackgroundBar(quality));
    letter->SetText(GameUtil::GetQualityLetter(quality));
}

}
