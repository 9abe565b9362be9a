#include "game/makers/HttpMatchSearch.h"

#include "game/api/MatchRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/Sync.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/net/IRequest.h"
#include "game/ui/framework/NetworkErrors.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {

engine::Handle<IRequest> search;

// False: it has ended already.
bool EndSearch() {
    if (!search) return false;
    search->Abort();
    search.Reset();
    return true;
}

void Begin() {
    EndSearch();
    UIManager::Instance().CloseAllPopupWindow();
    Sync::Ask();                                            // both have paid
    Module<MatchInfoKeeper>::Instance()->firstThrow = true; // of each round, in both games
    GameFramework::StartMatchPlay();
}

void Cancel() {
    if (!EndSearch()) return;
    NetworkManager::MatchSearchCancel([](EErrorCode code, bool isCancelled, const std::string&) {
        if (code != EErrorCode::None && !search) return SearchHttpMatch(); // it may have found somebody
        if (!isCancelled) Begin();                                         // an opponent was there already
    });
}

void OnAnswer(EErrorCode code, const std::string& info) {
    if (code == EErrorCode::MatchSearching || !search) return;
    if (code == EErrorCode::None) return Begin();
    EndSearch();
    UIManager& ui = UIManager::Instance();
    ui.CloseAllPopupWindow();
    if (code == EErrorCode::CoinNotEnough) return ui.ShowLackCoinPopup();
    GameUtil::CommonNetworkErrorOK(code, {}, info);
}

}

void SearchHttpMatch() {
    if (!IsGameState(EGameState::Running) || !GameFramework::IsLoginSuccess) return;
    EndSearch();
    Module<MatchInfoKeeper>::Instance()->InitializeMatch(
        EMatchType::Solo, {}, 0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
    search = NetworkManager::MatchRequest(&OnAnswer);
    UIManager::Instance().ShowCommonPopupOK("", LocalizeKey::Get("searching"), LocalizeKey::Get("cancel"),
                                            &Cancel, &Cancel);
}

}
