#include "game/makers/HttpMatchSearch.h"

#include "game/api/MatchRoutes.h"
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

engine::Handle<IRequest> search; // while one is under way

// Comes before its popup closes, which would cancel it.
void EndSearch() {
    if (!search) return;
    search->Abort();
    search.Reset();
}

void BeginHttpMatch() {
    EndSearch();
    UIManager::Instance().CloseAllPopupWindow();
    Sync::Ask();               // both have paid
    Match().firstThrow = true; // in both games, which throw at once
    GameFramework::StartMatchPlay();
}

void CancelSearch() {
    if (!search) return;
    EndSearch();
    NetworkManager::MatchSearchCancel([](EErrorCode code, bool isCancelled, const std::string&) {
        if (search) return; // the player searches again by now: that tells the same
        // Without an answer nobody knows whether it had found somebody: searching again tells.
        if (code != EErrorCode::None) return SearchHttpMatch();
        if (!isCancelled) BeginHttpMatch(); // an opponent was there already
    });
}

void OnSearchAnswer(EErrorCode code, const std::string& info) {
    if (code == EErrorCode::MatchSearching || !search) return;
    if (code == EErrorCode::None) return BeginHttpMatch();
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
    Match().InitializeMatch(EMatchType::Solo, {}, 0, Equipment().useEquipBallList);
    search = NetworkManager::MatchRequest(&OnSearchAnswer);
    UIManager::Instance().ShowCommonPopupOK("", LocalizeKey::Get("searching"), LocalizeKey::Get("cancel"),
                                            &CancelSearch, &CancelSearch);
}

}
