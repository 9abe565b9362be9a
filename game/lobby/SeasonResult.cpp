#include "game/lobby/SeasonResult.h"

#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"

namespace game {

bool ShowSeasonResult() {
    UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    if (!user || !user->seasonRewardInfo) return false;
    const SeasonRewardInfo& info = *user->seasonRewardInfo;
    const bool hasRewards = !info.rewardList.empty();
    const EWindow window = hasRewards ? EWindow::SeasonReward : EWindow::LadderCoinWnd;
    ShowOption option;
    if (!hasRewards) {
        std::vector<int> levels{info.level - 1};
        if (info.lastLevel != info.level) levels.push_back(info.lastLevel - 1);
        option = ShowOption::Data(levels);
    }
    UIManager::Instance().ShowPopupWindow(window, std::move(option));
    user->ClearSeasonReward();
    return true;
}

}
