#include "game/equipment/BallParts.h"

#include "engine/base/Text.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/GameUtil.h"

namespace game {

REGISTER_COMPONENT(UnlockView)
REGISTER_COMPONENT(CrestView)

std::string QualityEvent(EquipQuality quality) {
    return {char(std::tolower(GameUtil::GetQualityLetter(int(quality))[0]))};
}

std::string CoinBonus(const EquipmentData& equipment) {
    return equipment.coinAdd > 0 ? engine::Format("+{0:P}", equipment.coinAdd) : "";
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
