// Tells the player that a request has failed.
#pragma once
#include "common/records/ErrorCode.h"
#include "game/ui/framework/CommonPopup.h"

namespace game::GameUtil {

// ---- errors. `info` goes into the report.

// What the player can set right: false for all others.
bool AnswerCommon(EErrorCode code);
// Tells why, with one button.
void CommonNetworkErrorOK(EErrorCode code, PopupHandler okHandler, const std::string& info);
// For faults of connection and server only, with the caller's own words and two buttons.
bool CommonNetworkErrorYesNo(EErrorCode code, const std::string& content, const std::string& ok,
                             const std::string& no, PopupHandler okHandler, PopupHandler noHandler,
                             const std::string& info);
// For every status: offers to try again or to sign in anew. Closing the question does neither.
void CommonNetworkError(EErrorCode code, PopupHandler okHandler, PopupHandler noHandler,
                        const std::string& info);
void CommonNetworkError(
    EErrorCode code, const std::string& title, const std::string& content, const std::string& ok,
    const std::string& no, PopupHandler okHandler, PopupHandler noHandler, const std::string& info,
    PopupHandler closeHandler = [] {});
void ErrorTryLaterTip(PopupHandler okHandler, EErrorCode code, const std::string& info);
void ErrorPopupLog(EErrorCode code, const std::string& info);
void ConnectionFailed();
void WatchVideoFailed();

}
