// Tells players that a request has failed, in the words of TroubleText. Windows needn't call this, as their
// Request already does. They differ in what players can answer. `info` goes into the report of the error.
#pragma once
#include "common/records/ErrorCode.h"
#include "game/ui/framework/CommonPopup.h"

namespace game::GameUtil {

// True if it has opened the message that helps: the game's tables are too old, or coins or cash are missing.
bool AnswerCommon(EErrorCode code);

// Only tells it, whatever has failed.
void CommonNetworkErrorOK(EErrorCode code, PopupHandler okHandler, const std::string& info);

// Asks in the caller's own words if connection or server are at fault. Else nothing opens: false.
bool CommonNetworkErrorYesNo(EErrorCode code, const std::string& content, const std::string& ok,
                             const std::string& no, PopupHandler okHandler, PopupHandler noHandler,
                             const std::string& info);

// Offers another try or a new sign-in, whatever has failed. Closing the question does neither.
void CommonNetworkError(EErrorCode code, PopupHandler okHandler, PopupHandler noHandler,
                        const std::string& info);
// The same with the caller's own question, whose okHandler tries again.
void CommonNetworkError(EErrorCode code, CommonPopupWindowData question, const std::string& info);

// The popup that CommonNetworkErrorOK opens for most faults of connection and server.
void ErrorTryLaterTip(PopupHandler okHandler, EErrorCode code, const std::string& info);
void ErrorPopupLog(EErrorCode code, const std::string& info); // reports it, and opens nothing
void ConnectionFailed();
void WatchVideoFailed();

}
