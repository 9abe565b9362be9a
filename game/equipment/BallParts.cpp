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
    return equipment.coinAdd > 0 ? engine::Format("+{0:P}", equipment.coinAdd) : "";
}

bool AnswerRefusal(WindowBase& window, EErrorCode code) {
    const auto tip = [](const std::string& text) { UIManager::Instance().ShowTip(text, true); };
    switch (code) {
    case EErrorCode::EquipMaxLevel:
    case EErrorCode::EquipMaxGrade:
        tip(LocalizeKey::equipMax());
        break;
    case EErrorCode::LackUpgradeMaterial:
        window.Close();
        tip(LocalizeKey::lackMaterial());
        break;
    case EErrorCode::EquipLevelNotMax:
        window.Close();
        tip(LocalizeKey::equipLevelNotMax());
        break;
    case EErrorCode::EquipNotFound:
        window.Close();
        GameUtil::ErrorTryLaterTip({}, code, "");
        break;
    default:
        return false;
    }
    WaitFor(NetworkManager::SyncDataRequest());
    return true;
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
