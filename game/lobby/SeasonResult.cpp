#include "game/lobby/SeasonResult.h"

#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/LeaguesData.h"

namespace game {

bool ShowSeasonResult() {
    UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    if (!user || !user->seasonRewardInfo) return false;
    const SeasonRewardInfo& info = *user->seasonRewardInfo;
    const bool hasRewards = !info.rewardList.empty();
    const EWindow window = hasRewards ? EWindow::SeasonReward : EWindow::LadderCoinWnd;
    UIManager::Instance().ShowPopupWindow(window,
                                          hasRewards ? ShowOption() : ShowOption::Data(LeaguesAfter(info)));
    user->ClearSeasonReward();
    return true;
}

}
