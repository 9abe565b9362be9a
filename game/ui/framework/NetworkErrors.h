// Tells players that a request has failed, in the words of TroubleText. Windows needn't call this, as their
// Request already does. `info` goes into the report of the error.
#pragma once
#include "common/records/ErrorCode.h"
#include "game/ui/framework/CommonPopup.h"

namespace game::GameUtil {

// True if it has opened the message that helps: the game's tables are too old, or coins or cash are missing.
bool AnswerCommon(EErrorCode code);

// One button.
void CommonNetworkErrorOK(EErrorCode code, PopupHandler okHandler, const std::string& info);

// Two buttons and the caller's own words, for faults of connection and server. For all others nothing opens,
// and it returns false.
bool CommonNetworkErrorYesNo(EErrorCode code, const std::string& content, const std::string& ok,
                             const std::string& no, PopupHandler okHandler, PopupHandler noHandler,
                             const std::string& info);

// Two buttons, whatever has failed: to try again, or to sign in anew. Closing the question does neither.
void CommonNetworkError(EErrorCode code, PopupHandler okHandler, PopupHandler noHandler,
                        const std::string& info);
// The same with the caller's own question, whose okHandler tries again.
void CommonNetworkError(EErrorCode code, CommonPopupWindowData question, const std::string& info);

// One button, for faults of connection and server.
void ErrorTryLaterTip(PopupHandler okHandler, EErrorCode code, const std::string& info);
void ErrorPopupLog(EErrorCode code, const std::string& info); // only reports it
void ConnectionFailed();
void WatchVideoFailed();

}
