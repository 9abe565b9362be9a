#include "game/ui/actions/Delivery.h"

#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/NetworkErrors.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/ShopWindowData.h"

namespace game {

void ShowDelivery(const std::vector<RewardItem>& rewards, const std::vector<RewardItem>& chestRewards,
                  int chestId) {
    UIManager& ui = UIManager::Instance();
    if (!chestRewards.empty()) // it waits below the others
        ui.ShowPopupWindow(EWindow::OpenBox,
                           ShowOption::Data(OpenBoxWindowData{.rewardList = chestRewards, .boxId = chestId}));
    if (!rewards.empty()) ui.ShowReward(rewards, {});
}

bool CheckPayment(EErrorCode code) {
    if (code == EErrorCode::None) return true;
    const bool isOrders = code == EErrorCode::OrderVerifyFailed || code == EErrorCode::OrderAlreadyVerified;
    if (isOrders || code == EErrorCode::ConfigChanged)
        GameUtil::CommonNetworkErrorOK(code, {}, "");
    else
        UIManager::Instance().ShowCommonPopupOK("", GameUtil::TroubleText(code, {}, GameUtil::ESent::Payment),
                                                LocalizeKey::ok());
    return false;
}

}
