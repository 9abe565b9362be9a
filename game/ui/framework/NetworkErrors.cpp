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

// What is told of the line goes once the line works again. After a vain try the player has time to decide.
static void TellOfLine(EErrorCode code, CommonPopupWindowData message, PopupHandler then) {
    constexpr double kPause = 5, kVain = 20; // seconds; a try in vain takes a while
    static double triedAt = -kVain;
    if (code == EErrorCode::NetworkError || code == EErrorCode::RequestTimeout) {
        const double now = Clock::RealTime(), earliest = now < triedAt + kVain ? now + kPause : now;
        message.isOver = [isBack = Line::IsBack(), earliest] {
            return Clock::RealTime() >= earliest && isBack();
        };
        if (then)
            message.overHandler = [then = std::move(then)] {
                triedAt = Clock::RealTime();
                then();
            };
    }
    UIManager::Instance().ShowMessage(std::move(message));
}

void CommonNetworkErrorOK(EErrorCode code, PopupHandler okHandler, const std::string& info) {
    if (AnswerCommon(code)) return;
    if (!IsFailure(code))
        return UIManager::Instance().ShowCommonPopupOK("", TroubleText(code), LocalizeKey::ok(),
                                                       std::move(okHandler));
    if (code != EErrorCode::NetworkError) return ErrorTryLaterTip(std::move(okHandler), code, info);
    ErrorPopupLog(code, info);
    UIManager::Instance().ShowCommonPopupOK("", TroubleText(code, {}, ESent::Deed), LocalizeKey::ok(),
                                            std::move(okHandler));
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
    CommonNetworkError(code, "", TroubleText(code), LocalizeKey::retry(), LocalizeKey::relogin(),
                       std::move(okHandler), std::move(noHandler), info);
}

void CommonNetworkError(EErrorCode code, const std::string& title, const std::string& content,
                        const std::string& ok, const std::string& no, PopupHandler okHandler,
                        PopupHandler noHandler, const std::string& info, PopupHandler closeHandler) {
    if (AnswerCommon(code)) return;
    GAHelper::DesignEvent("network_error");
    ErrorPopupLog(code, info);
    const PopupHandler again = okHandler;
    TellOfLine(code,
               {.title = title,
                .content = content,
                .okString = ok,
                .noString = no,
                .okHandler = std::move(okHandler),
                .noHandler = std::move(noHandler),
                .closeHandler = std::move(closeHandler)},
               again);
}

void ErrorTryLaterTip(PopupHandler okHandler, EErrorCode code, const std::string& info) {
    ErrorPopupLog(code, info);
    TellOfLine(code, {.content = TroubleText(code), .okString = LocalizeKey::ok(), .okHandler = okHandler},
               okHandler);
}

void ErrorPopupLog(EErrorCode code, const std::string& info) {
    std::string text = Concat("error_popup ", NameOf(code), " ", info);
    GameLog::LogError(text);
    CrashReporter::LogException(text);
}

void ConnectionFailed() {
    UIManager::Instance().ShowCommonPopupOK("", LocalizeKey::connectionFailed(), LocalizeKey::ok());
}
void WatchVideoFailed() { UIManager::Instance().ShowTip(LocalizeKey::watchVideoFailed(), true); }

}
