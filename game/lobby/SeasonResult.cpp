#include "game/lobby/SeasonResult.h"

#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/LeaguesData.h"

namespace game {

bool ShowSeasonResult() {
    UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    if (!user || !user->seasonRewardInfo) return false;
    const SeasonRewardInfo& info = *user->seasonRewardInfo;
    UIManager& ui = UIManager::Instance();
    if (!info.rewardList.empty())
        ui.ShowPopupWindow(EWindow::SeasonReward); // it has read the keeper when this returns
    else
        ui.ShowPopupWindow(EWindow::LadderCoinWnd, ShowOption::Data(LeaguesAfter(info)));
    ui.OfferNext([](UIManager&) { CheckOffers(); });
    user->ClearSeasonReward();
    return true;
}

}
