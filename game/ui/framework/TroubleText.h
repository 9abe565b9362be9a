// What players read when a request fails: one text for each status, whoever has asked.
#pragma once
#include "common/records/ErrorCode.h"

#include <string>

namespace game::GameUtil {

// The line or the server is at fault, so that another try may help. Everything else is the server's answer.
bool IsFailure(EErrorCode code);

// For RequestFailure::answer: the server knows better, so that what was shown is asked for anew.
template <class F> auto IfRefused(F renew) {
    return [renew](EErrorCode code) {
        if (!IsFailure(code)) renew();
        return false;
    };
}

// What was sent, where the same answer means something else.
enum class ESent { Request, Result, Payment, Deed };

// `player`: whom the request was about, for texts that name them.
std::string TroubleText(EErrorCode code, const std::string& player = {}, ESent sent = {});
bool IsDiskFull();                // where the game keeps its files
void TipTrouble(EErrorCode code); // also for what needn't be sent, since the server would say so

}
