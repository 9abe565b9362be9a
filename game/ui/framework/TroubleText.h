// What players read when a request fails: one text for each status, whoever has asked.
#pragma once
#include "common/records/ErrorCode.h"

#include <string>

namespace game::GameUtil {

// Whether the line or the server is at fault, so that another try may help. Everything else is the server's
// answer: it refuses.
bool IsFailure(EErrorCode code);

// For RequestFailure::answer: after a refusal, `renew` asks anew for what was shown. The player is told in
// any case.
template <class F> auto IfRefused(F renew) {
    return [renew](EErrorCode code) {
        if (!IsFailure(code)) renew();
        return false;
    };
}

// What was sent. The same answer may mean something else.
enum class ESent {
    Request,
    Result,  // of a play
    Payment, // the receipt for real money: what was paid comes later
    Deed     // what players can do again themselves, such as saying something
};

// `player`: the name of whom the request was about, for texts that have it. When the player's own server has
// failed, this tries whether the disk still takes a file.
std::string TroubleText(EErrorCode code, const std::string& player = {}, ESent sent = {});
void TipTrouble(EErrorCode code); // also for what needn't be sent, since the server would say so
bool IsDiskFull();                // where the game keeps its files

}
