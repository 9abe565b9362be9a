#include "game/play/match/MatchEnd.h"

#include "game/api/BattleRequests.h"
#include "game/api/RankRoutes.h"
#include "game/api/ShopRoutes.h"
#include "game/core/log/GameException.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/net/GameRequestManager.h"
#include "game/play/battle/BattleWindow.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"

namespace game {

// The last word of a game that is to close, so that the opponent doesn't wait. Calls `quit` when the server
// has heard it, and after a moment, too: a second call does nothing. False if there is no connection.
static bool TellOfQuitting(const std::function<void()>& quit) {
    constexpr float kPatience = 2; // seconds
    if (!MatchConnection().connectionAlive()) return false;
    const auto request = BattleRequests::LeaveMatch(GameFramework::isShutDown);
    request->OnResponse([quit](auto&&...) { quit(); });
    request->SendContinously(kPatience / 2, kPatience);
    CallAfter(UIManager::Instance(), kPatience, quit);
    return true;
}

std::shared_ptr<void> MatchEnd::HoldFound() {
    return GameFramework::Hold({.price = &BattleWindow::WhatLeavingCosts, .lastWord = &TellOfQuitting});
}

MatchEnd::MatchEnd(NewMatchPlay& match) : match(match) {
    const auto lastWord = [&match](const auto& quit) {
        return !match.link.IsPaused() && TellOfQuitting(quit);
    };
    stake = GameFramework::Hold({.price = [this] { return PriceOfLeaving(); }, .lastWord = lastWord});
}

std::string MatchEnd::PriceOfLeaving() const {
    if (match.IsDecided()) return "";
    const bool isFree =
        match.link.mayLeave && !match.link.IsPaused(); // without a connection, that may have changed
    return isFree ? LocalizeKey::Get("leave_battle_free") : BattleWindow::WhatLeavingCosts();
}

// ---- replies that end the match

void MatchEnd::HandleStatus(EErrorCode code) {
    if (code != EErrorCode::None && !CommonStatusCodeHandle(code)) throw NetworkErrorNotHandleException(code);
}

bool MatchEnd::CommonStatusCodeHandle(EErrorCode code) {
    using enum EErrorCode;
    UIManager& ui = UIManager::Instance();
    switch (code) {
    case ConfigChanged:
        match.link.SetStopped(true);
        ui.ShowCommonPopupOK("", LocalizeKey::configVersionChanged(), LocalizeKey::disconnectedRelogin(),
                             &GameFramework::ReloadGame);
        return true;
    case MatchResultNotFinish:
        return true;
    case OpponentDisconnected:
        MatchPlayFinish(EMatchEndType::RemoteDisconnect);
        return true;
    case PlayerDisconnected:
        MatchPlayFinish(EMatchEndType::LocalDisconnect);
        return true;
    case MatchOver:
        MatchPlayFinish(EMatchEndType::NormalEnd);
        return true;
    case ServerInnerError:
        EndWith(code);
        return true;
    default:
        return false;
    }
}

// The server may still tell the match's result.
void MatchEnd::EndWith(EErrorCode code) {
    match.link.SetStopped(true);
    UIManager::Instance().ShowCommonPopupOK("", GameUtil::TroubleText(code),
                                            LocalizeKey::Get(LocalizeKey::LEAVE),
                                            Guarded(&match, &NewMatchPlay::LeaveMatch));
}

// ---- the ways to the result

void MatchEnd::MatchPlayFinish(EMatchEndType type) {
    if (IsOver()) return;
    GameLog::Log("Match play finish");
    matchEndType = type;
    MatchPlayCleanup();
    match.AskForResult();
}

void MatchEnd::OnMatchResultResponse(EErrorCode code) {
    if (code == EErrorCode::None)
        GotoMatchResult();
    else if (code == EErrorCode::ConfigChanged)
        CommonStatusCodeHandle(code);
    else
        EndWith(code); // there is no match to go back to
}

void MatchEnd::Take(const MatchEndResponseData& end) {
    if (stage == Stage::ResultShown) return;
    // Both enums have the same order. Without a known reason, the end stays as it is.
    static_assert(int(EMatchEndReason::PlayerDisconnected) == int(EMatchEndType::LocalDisconnect) &&
                  int(EMatchEndReason::OpponentLeave) == int(EMatchEndType::RemoteLeave));
    if (end.reason > EMatchEndReason::None && end.reason <= EMatchEndReason::OpponentLeave)
        matchEndType = EMatchEndType(int(end.reason));
    BattleRequests::StoreOnlineResult(end);
    MatchPlayCleanup();
    GotoMatchResult();
}

void MatchEnd::MatchPlayCleanup() {
    if (IsOver()) return;
    stage = Stage::Over;
    stake.reset();
    match.StopThrows();
    if (Match().matchType == EMatchType::Solo) GAHelper::CompleteEloMatch();
    if (Match().matchType == EMatchType::Tournament) GAHelper::CompleteTournament();
}

std::string MatchEnd::Notice() const {
    using enum EMatchEndType;
    const auto& result = Match().matchResult;
    const bool hasLost = !result || result->counts;
    const bool isInTitle = result && result->isShort; // the result's title says that the opponent has left
    switch (matchEndType) {
    case NormalEnd:
        break;
    case LocalDisconnect:
        return hasLost ? LocalizeKey::connectionDisconnectLose() : "";
    case LocalLeave:
        return hasLost ? LocalizeKey::playerMatchGiveup() : "";
    case RemoteDisconnect:
    case RemoteLeave:
        return isInTitle ? "" : LocalizeKey::opponentDisconected();
    }
    return "";
}

void MatchEnd::GotoMatchResult() {
    if (stage == Stage::ResultShown) return;
    stage = Stage::ResultShown;
    match.link.Stop();
    UIManager& ui = UIManager::Instance();
    ui.HideLoading();
    ui.CloseAllPopupWindow();            // questions about the connection among them
    ui.ShowWindow(EWindow::MatchResult); // it has a place for notices
    if (const std::string notice = Notice(); !notice.empty()) ui.ShowTip(notice, true);
    StartTask(match, match.HideBehindResult());
    NetworkManager::GetShopInfo({});
    if (Player().seasonUpdateRemain.IsOver()) NetworkManager::GetSeasonInfo({}); // its end changes ratings
    MatchConnection().InitiativeDisConnect();
}

}
