#include "game/ui/framework/NetworkErrors.h"

#include "engine/base/Clock.h"
#include "game/api/AccountRoutes.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/Reports.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/managers/GAHelper.h"
#include "game/net/Line.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game::GameUtil {

bool AnswerCommon(EErrorCode code) {
    UIManager& ui = UIManager::Instance();
    switch (code) {
    case EErrorCode::ConfigChanged:
        ui.ShowCommonPopupOK("", LocalizeKey::configVersionChanged(), LocalizeKey::ok(),
                             GameFramework::SignInAnew);
        return true;
    case EErrorCode::CoinNotEnough:
        ui.ShowLackCoinPopup();
        NetworkManager::SyncDataRequest();
        return true;
    case EErrorCode::CashNotEnough:
        ui.ShowLackCashPopup();
        NetworkManager::SyncDataRequest();
        return true;
    default:
        return false;
    }
}

// A message about the line closes by itself once the line works again, as if the player had pressed "try
// again". If that has failed a moment ago, it stays for some seconds in any case: time to decide.
static void ShowUntilLineIsBack(EErrorCode code, CommonPopupWindowData message) {
    constexpr double kSecondsToDecide = 5, kLongestTry = 20; // a try may take that many seconds to fail
    static double triedAt = -kLongestTry; // by any of these messages: they are all about one line
    const bool isAboutLine = code == EErrorCode::NetworkError || code == EErrorCode::RequestTimeout;
    if (isAboutLine) {
        const double now = Clock::RealTime();
        const bool hasTriedInVain = now < triedAt + kLongestTry;
        const double earliest = hasTriedInVain ? now + kSecondsToDecide : now;
        message.isOver = [isBack = Line::IsBack(), earliest] {
            return Clock::RealTime() >= earliest && isBack();
        };
        if (message.okHandler)
            message.overHandler = [again = message.okHandler] {
                triedAt = Clock::RealTime();
                again();
            };
    }
    UIManager::Instance().ShowMessage(std::move(message));
}

void CommonNetworkErrorOK(EErrorCode code, PopupHandler okHandler, const std::string& info) {
    if (AnswerCommon(code)) return;
    const bool isLineLost = code == EErrorCode::NetworkError; // then it stays until it is read
    if (IsFailure(code) && !isLineLost) return ErrorTryLaterTip(std::move(okHandler), code, info);
    if (isLineLost) ErrorPopupLog(code, info);
    const std::string why = TroubleText(code, {}, isLineLost ? ESent::Deed : ESent::Request);
    UIManager::Instance().ShowCommonPopupOK("", why, LocalizeKey::ok(), std::move(okHandler));
}

bool CommonNetworkErrorYesNo(EErrorCode code, const std::string& content, const std::string& ok,
                             const std::string& no, PopupHandler okHandler, PopupHandler noHandler,
                             const std::string& info) {
    if (!IsFailure(code)) return false;
    ErrorPopupLog(code, info);
    UIManager::Instance().ShowCommonPopup("", content, ok, no, std::move(okHandler), std::move(noHandler));
    return true;
}

void CommonNetworkError(EErrorCode code, PopupHandler okHandler, PopupHandler noHandler,
                        const std::string& info) {
    CommonNetworkError(code,
                       {.content = TroubleText(code),
                        .okString = LocalizeKey::retry(),
                        .noString = LocalizeKey::relogin(),
                        .okHandler = std::move(okHandler),
                        .noHandler = std::move(noHandler),
                        .closeHandler = [] {}},
                       info);
}

void CommonNetworkError(EErrorCode code, CommonPopupWindowData question, const std::string& info) {
    if (AnswerCommon(code)) return;
    GAHelper::DesignEvent("network_error");
    ErrorPopupLog(code, info);
    ShowUntilLineIsBack(code, std::move(question));
}

void ErrorTryLaterTip(PopupHandler okHandler, EErrorCode code, const std::string& info) {
    ErrorPopupLog(code, info);
    ShowUntilLineIsBack(
        code,
        {.content = TroubleText(code), .okString = LocalizeKey::ok(), .okHandler = std::move(okHandler)});
}

void ErrorPopupLog(EErrorCode code, const std::string& info) {
    const std::string text = Concat("error_popup ", NameOf(code), " ", info);
    GameLog::LogError(text);
    CrashReports::Instance().LogException(text);
}

void ConnectionFailed() {
    UIManager::Instance().ShowCommonPopupOK("", LocalizeKey::connectionFailed(), LocalizeKey::ok());
}
void WatchVideoFailed() { Tip(LocalizeKey::watchVideoFailed()); }

}
