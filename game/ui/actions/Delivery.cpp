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
    // The chest opens first, as it lies below the other rewards and is seen after them.
    if (!chestRewards.empty())
        ui.ShowPopupWindow(EWindow::OpenBox,
                           ShowOption::Data(OpenBoxWindowData{.rewardList = chestRewards, .boxId = chestId}));
    if (!rewards.empty()) ui.ShowReward(rewards, {});
}

bool CheckPayment(EErrorCode code) {
    using enum EErrorCode;
    if (code == None) return true;
    const bool isFinal = code == OrderVerifyFailed || code == OrderAlreadyVerified || code == ConfigChanged;
    if (isFinal)
        GameUtil::CommonNetworkErrorOK(code, {}, "");
    else // what was paid is delivered later
        UIManager::Instance().ShowCommonPopupOK("", GameUtil::TroubleText(code, {}, GameUtil::ESent::Payment),
                                                LocalizeKey::ok());
    return false;
}

}
